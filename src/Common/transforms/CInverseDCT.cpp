/*
 * Keeps a copy of the caller's parameters for derived transforms and touches no sample buffer.
 */
#include "Common/transforms/CInverseDCT.h"

int CInverseDCT::InverseDCT(const short *, short *, unsigned short, const unsigned char *, const IDCTStruct *) {
  return 1;
}

int CInverseDCT::SetInverseDCTParameters(const DCTInfo_t *parameters) {
  info = *parameters;
  parametersSet = true;
  return 0;
}
