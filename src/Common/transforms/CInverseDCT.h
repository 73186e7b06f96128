#pragma once

#include "Common/transforms/DCTInfo.h"

// Where the samples of one call go in planar output.
struct IDCTStruct {
  uint32_t planarLayout = 0;   // not 0: the blocks of a component side by side
  uint32_t planarOffset = 0;   // of the macroblock in the planar rows: twice its luma samples' offset in bytes
  uint32_t planarLayout2 = 0;  // not 0: the lines of both fields
};

// Turns blocks of dequantised coefficients into samples. Coefficients stand in the order of IZigZag88; buffers start
// on 16 bytes and may be the same. Samples of every depth leave at the 14-bit scale.
class CInverseDCT {
 public:
  virtual ~CInverseDCT() = default;

  // Takes 8x8 blocks, not macroblocks. Returns 0, -1 before the parameters are set, -2 for a null buffer, and 1 from
  // this class, which transforms nothing.
  virtual int InverseDCT(const short *src, short *dst, unsigned short blockCount, const unsigned char *blockTypes,
                         const IDCTStruct *idct);

  int SetInverseDCTParameters(const DCTInfo_t *info);

 protected:
  DCTInfo_t info;
  bool parametersSet = false;
};
