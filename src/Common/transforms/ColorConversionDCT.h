#pragma once

#include "Common/types/ZelBool.h"

// Colour conversion of 4:4:4 macroblocks by their coefficients. Buffers start on 16 bytes and may be the same.
class ColorConversionDCT {
 public:
  virtual ~ColorConversionDCT() = default;

  // Sets a macroblock's flag when a result had to be clamped, so that it is better coded as R, G, B.
  virtual void RGB2YCbCr_enc(const short *src, short *dst, unsigned short mbCount, _zelBool *clamped) = 0;

  // Converts only the macroblocks whose flag is set.
  virtual void YCbCr2RGB_dec(const short *src, short *dst, unsigned short mbCount, const _zelBool *converted) = 0;
};
