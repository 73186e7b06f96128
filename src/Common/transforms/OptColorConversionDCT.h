/*
 * Overrides both directions of the macroblock colour conversion in a final class that adds no
 * state of its own.
 */
#pragma once

#include "Common/transforms/ColorConversionDCT.h"

class OptColorConversionDCT final : public ColorConversionDCT {
 public:
  void RGB2YCbCr_enc(const short *src, short *dst, unsigned short mbCount, _zelBool *clamped) override;
  void YCbCr2RGB_dec(const short *src, short *dst, unsigned short mbCount, const _zelBool *converted) override;
};
