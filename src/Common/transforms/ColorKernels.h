#pragma once

#include <array>
#include <cstddef>

#include "Common/transforms/Lanes.h"

// The colour matrices of 4:4:4 coding (BT.709, colour differences times 224 / 219) on co-sited coefficients.
namespace transforms {

inline constexpr int largestColour = 4095, smallestColour = -4096;

// Weights have 14 fraction bits. Rows: Y, Cb, Cr; columns: R, G, B.
inline constexpr int toYCbCrWeights[3][3] = {{3483, 11718, 1183}, {-1920, -6459, 8379}, {8379, -7611, -768}};
inline constexpr int redOfCr = 25226, greenOfCb = 3001, greenOfCr = 7499, blueOfCb = 29724;

using Colours = std::array<Short8, 3>;

namespace color {

// a * wa + b * wb, rounded. |wa| + |wb| < 2^14, so the result fits.
inline Short8 weighted(Short8 a, int wa, Short8 b, int wb) {
  const Short8 weights = _mm_set1_epi32(int(uint32_t(wb) << 16 | uint16_t(wa)));
  const Int4 half(1 << 13);
  return saturated((pairProducts(interleaveLow(a, b), weights) + half) >> 14,
                   (pairProducts(interleaveHigh(a, b), weights) + half) >> 14);
}

// a + b * weight, for weights from 1 to 2. The first sum saturates only where the second leads further out.
inline Short8 plusWeighted(Short8 a, Short8 b, int weight) {
  return addSaturated(addSaturated(a, b), roundedProduct15(b, Short8(2 * (weight - (1 << 14)))));
}

inline Short8 clamp(Short8 value) { return max(min(value, Short8(largestColour)), Short8(smallestColour)); }

}  // namespace color

// For coefficients of the forward transforms: |value| < 2^14. `clamped` collects bits wherever a result leaves the
// range. The weights of Y add up to 1 and those of Cb and Cr to 0, so the distances from green suffice.
inline Colours toYCbCr(const Colours &rgb, Short8 &clamped) {
  const Short8 red = rgb[0] - rgb[1], blue = rgb[2] - rgb[1];
  Colours out;
  for (int i = 0; i < 3; ++i) {
    Short8 value = color::weighted(red, toYCbCrWeights[i][0], blue, toYCbCrWeights[i][2]);
    if (i == 0) value = value + rgb[1];
    out[i] = color::clamp(value);
    clamped = _mm_or_si128(clamped.v, _mm_xor_si128(out[i].v, value.v));
  }
  return out;
}

inline Colours toRGB(const Colours &yCbCr) {
  const auto [y, cb, cr] = yCbCr;
  const Short8 green = _mm_subs_epi16(y.v, color::weighted(cb, greenOfCb, cr, greenOfCr).v);
  return {color::clamp(color::plusWeighted(y, cr, redOfCr)), color::clamp(green),
          color::clamp(color::plusWeighted(y, cb, blueOfCb))};
}

// Converts eight coefficients of each colour by convert(colours).
inline constexpr size_t nextColour = 2 * 64;  // from one component to the next
template <class Convert>
inline void convertEight(const int16_t *src, int16_t *dst, Convert convert) {
  Colours colours;
  for (size_t i = 0; i < 3; ++i) colours[i] = Short8::load(src + i * nextColour);
  colours = convert(colours);
  for (size_t i = 0; i < 3; ++i) colours[i].store(dst + i * nextColour);
}

// Calls f with the place of every `step`th coefficient of the first component of a macroblock; those of the others
// follow `nextColour` and twice as many places behind.
inline constexpr size_t colourMacroblock = 12 * 64;
template <int Step, class F>
void forEachColour(F f) {
  for (size_t upperOrLower : {0, 6 * 64})
    for (size_t k = 0; k < nextColour; k += Step) f(upperOrLower + k);
}

}  // namespace transforms
