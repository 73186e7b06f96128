#pragma once

#include "Common/transforms/DCTInfo.h"
#include "Common/types/ZelBool.h"

// Divisors by which a quantising forward transform divides its coefficients.
struct FDCTStruct {
  const float *lumaDivisors = nullptr;  // 64 for blocks of type 1
  const float *chromaDivisors = nullptr;
};

// Turns macroblocks of samples into coefficients. Buffers start on 16 bytes and may be the same.
class CForwardDCT {
 public:
  virtual ~CForwardDCT() = default;

  // Returns 0, -1 before the parameters are set or -2 for a null buffer.
  virtual int ForwardDCT(const short *src, short *dst, unsigned short mbCount, const unsigned char *blockTypes,
                         const FDCTStruct *fdct) = 0;
  virtual int SetForwardDCTFunc(_zelBool select) = 0;

  int SetForwardDCTParameters(const DCTInfo_t *info) {
    scanOrderOutput = info->scanOrderOutput;
    blocksPerMB = info->blocksPerMB;
    parametersSet = true;
    return 0;
  }

 protected:
  uint8_t scanOrderOutput = 1;
  uint32_t blocksPerMB = 0;
  bool parametersSet = false;
};
