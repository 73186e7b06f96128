#include "kro/KROEncoder.h"

#include "kro/status.h"

int KROEncoder::set_io_types(const CompInfo_t *comp, const UncompInfo_t *uncomp, CodecOperation_t op) {
  return setup(comp, uncomp, op, 0, requestedRowBytes, requestedInterFieldGap);
}

int KROEncoder::set_threads(unsigned long) { return KRO_SUCCESS; }

int KROEncoder::encode_frame(const void *, void *, unsigned, unsigned, unsigned *) { return KRO_ERROR_OPERATION; }
