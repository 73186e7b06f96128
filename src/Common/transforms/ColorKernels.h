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

struct Sums {
  Int4 low, high;
  friend Sums operator+(Sums a, Sums b) { return {a.low + b.low, a.high + b.high}; }
};

inline Sums weighted(Short8 a, int wa, Short8 b, int wb) {
  const Short8 weights = _mm_set1_epi32(int(uint32_t(wb) << 16 | uint16_t(wa)));
  return {pairProducts(interleaveLow(a, b), weights), pairProducts(interleaveHigh(a, b), weights)};
}

inline Short8 rounded(Sums sums) {
  const Int4 half(1 << 13);
  return saturated((sums.low + half) >> 14, (sums.high + half) >> 14);
}

inline Short8 clamp(Short8 value) { return max(min(value, Short8(largestColour)), Short8(smallestColour)); }

}  // namespace color

// `clamped` collects bits wherever a result leaves the range.
inline Colours toYCbCr(const Colours &rgb, Short8 &clamped) {
  Colours out;
  for (int i = 0; i < 3; ++i) {
    const auto &w = toYCbCrWeights[i];
    const Short8 value =
        color::rounded(color::weighted(rgb[0], w[0], Short8(0), 0) + color::weighted(rgb[1], w[1], rgb[2], w[2]));
    out[i] = color::clamp(value);
    clamped = _mm_or_si128(clamped.v, _mm_xor_si128(out[i].v, value.v));
  }
  return out;
}

inline Colours toRGB(const Colours &yCbCr) {
  const auto [y, cb, cr] = yCbCr;
  const Short8 green = _mm_subs_epi16(y.v, color::rounded(color::weighted(cb, greenOfCb, cr, greenOfCr)).v);
  return {color::clamp(color::rounded(color::weighted(y, 1 << 14, cr, redOfCr))), color::clamp(green),
          color::clamp(color::rounded(color::weighted(y, 1 << 14, cb, blueOfCb)))};
}

// Calls f with the place of every `step`th coefficient of the first component of a macroblock; those of the others
// follow `nextColour` and twice as many places behind.
inline constexpr size_t colourMacroblock = 12 * 64, nextColour = 2 * 64;
template <int Step, class F>
void forEachColour(F f) {
  for (size_t upperOrLower : {0, 6 * 64})
    for (size_t k = 0; k < nextColour; k += Step) f(upperOrLower + k);
}

}  // namespace transforms
