/*
 * Converts 4:4:4 macroblocks between R, G, B and Y, Cb, Cr one coefficient at a time in double
 * precision. Both directions run through convertMacroblock, whose clamping result reaches the
 * caller when encoding and is dropped when decoding.
 */
#include "Common/transforms/BaseColorConversionDCT.h"

#include <algorithm>
#include <cmath>

#include "Common/transforms/ColorKernels.h"

using namespace transforms;

namespace {

// Converts a macroblock by f(first, second, third colour); true when a result had to be clamped.
template <class Convert>
bool convertMacroblock(const int16_t *src, int16_t *dst, Convert convert) {
  bool clamped = false;
  forEachColour<1>([&](size_t k) {
    // All three colours are read before one is written, which lets src and dst coincide.
    const std::array<double, 3> out = convert(src[k], src[k + nextColour], src[k + 2 * nextColour]);
    for (size_t i = 0; i < 3; ++i) {
      const double value = std::round(out[i]);
      const double inRange = std::clamp<double>(value, smallestColour, largestColour);
      // Red 4095 with green and blue at -4096 gives a Cr of 4189, which is cut to 4095 and sets
      // the flag.
      clamped |= inRange != value;
      dst[k + i * nextColour] = int16_t(inRange);
    }
  });
  return clamped;
}

// A double, so that redOfCr / unit is 1.5397 and not 1.
constexpr double unit = 1 << 14;

}  // namespace

void BaseColorConversionDCT::RGB2YCbCr_enc(const short *src, short *dst, unsigned short mbCount, _zelBool *clamped) {
  const auto toYCbCr = [](double r, double g, double b) {
    const auto row = [=](const int(&w)[3]) { return (w[0] * r + w[1] * g + w[2] * b) / unit; };
    return std::array{row(toYCbCrWeights[0]), row(toYCbCrWeights[1]), row(toYCbCrWeights[2])};
  };
  for (size_t m = 0; m < mbCount; ++m, src += colourMacroblock, dst += colourMacroblock)
    clamped[m] = convertMacroblock(src, dst, toYCbCr);
}

void BaseColorConversionDCT::YCbCr2RGB_dec(const short *src, short *dst, unsigned short mbCount,
                                           const _zelBool *converted) {
  const auto toRGB = [](double y, double cb, double cr) {
    return std::array{y + redOfCr / unit * cr, y - greenOfCr / unit * cr - greenOfCb / unit * cb,
                      y + blueOfCb / unit * cb};
  };
  // A macroblock without its flag is skipped, not copied: dst keeps what it held.
  for (size_t m = 0; m < mbCount; ++m, src += colourMacroblock, dst += colourMacroblock)
    if (converted[m]) convertMacroblock(src, dst, toRGB);
}
