/*
 * Converts macroblocks of 16-bit values between RGB and YCbCr; the forward direction writes a flag
 * for each one, the inverse reads one.
 */
#include "Common/transforms/OptColorConversionDCT.h"

#include "Common/transforms/ColorKernels.h"

using namespace transforms;

namespace {

template <class Convert>
void convertMacroblock(const int16_t *src, int16_t *dst, Convert convert) {
  forEachColour<8>([&](size_t k) { convertEight(src + k, dst + k, convert); });
}

}  // namespace

void OptColorConversionDCT::RGB2YCbCr_enc(const short *src, short *dst, unsigned short mbCount, _zelBool *clamped) {
  for (size_t m = 0; m < mbCount; ++m, src += colourMacroblock, dst += colourMacroblock) {
    // Starts from zero for each macroblock, so that bits of one can't set the flag of the next.
    Short8 bits(0);
    convertMacroblock(src, dst, [&](const Colours &rgb) { return toYCbCr(rgb, bits); });
    clamped[m] = !_mm_testz_si128(bits.v, bits.v);
  }
}

void OptColorConversionDCT::YCbCr2RGB_dec(const short *src, short *dst, unsigned short mbCount,
                                          const _zelBool *converted) {
  // A macroblock whose flag is 0 is skipped, and its part of dst keeps what it held.
  for (size_t m = 0; m < mbCount; ++m, src += colourMacroblock, dst += colourMacroblock)
    if (converted[m]) convertMacroblock(src, dst, toRGB);
}
