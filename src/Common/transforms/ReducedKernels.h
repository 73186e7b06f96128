#pragma once

#include <array>

#include "Common/transforms/InverseKernels.h"

// The inverse transform at half width and full height, of which half and quarter resolution choose rows. Luma takes the
// four lowest horizontal frequencies, chroma every second position of all eight. 16-bit values, all of which wrap.
namespace transforms {

// A product is the high half of operand times factor, doubled as often as the factor's format asks. Doubling the
// operand instead is more exact where it has room; this tells how often, by product.
using EarlyDoublings = std::array<int, productCount>;

struct ReducedPasses {
  int coefficientBits, normalisedBits;  // by which values are shifted left before and after they are normalised
  EarlyDoublings across, down;
  int shift;  // from sums to samples
};

template <int depth, bool luma>
inline constexpr ReducedPasses reducedPasses{};
template <>
inline constexpr ReducedPasses reducedPasses<8, true> = {4, 3, {1, 0, 0, 0, 1}, {0, 1, 0, 0, 1, 0, 1, 0, 0, 0, 1}, 6};
template <>
inline constexpr ReducedPasses reducedPasses<8, false> = {
    4, 1, {1, 1, 0, 1, 1, 0, 1, 0, 0, 1, 2}, {1, 1, 0, 0, 1, 0, 1, 0, 0, 0, 1}, 6};
template <>
inline constexpr ReducedPasses reducedPasses<10, true> = {3, 1, {}, {}, 3};
template <>
inline constexpr ReducedPasses reducedPasses<10, false> = {
    3, 0, {1, 1, 1, 1, 1, 0, 1, 0, 0, 1, 2}, {1, 1, 0, 0, 1, 0, 1, 0, 0, 0, 1}, 4};

template <class Lanes, class HighHalf>
inline Lanes truncatedTimes(const EarlyDoublings &early, Product product, Lanes v, HighHalf high) {
  const Factor f = factors[product];
  const bool shorter = product >= join0 && f.fractionBits == 15;
  const int doublings = 16 - f.fractionBits + shorter;
  return high(v << early[product], Lanes(f.value >> shorter)) << (doublings - early[product]);
}

// 32768 times the factors by which coefficients are normalised. To luma, frequency 2 is what 4 is to chroma.
constexpr int16_t reducedFactor(bool luma, int row, int lane) {
  constexpr Normalising eightPoints = {16384, 23168, 32764}, fourPoints = {4096, 5792, 8191};
  return luma ? int16_t(fourPoints.at(row / 2, lane) - (row == 2)) : eightPoints.at(row, lane);
}

template <bool luma, class Lanes, class Times>
[[gnu::always_inline]] inline void inverseAcross(Lanes (&x)[8], Lanes (&columns)[4], Times times) {
  if constexpr (luma) {
    inverse4(x[0], x[2], x[4], x[6], columns, times);
  } else {
    inverse8(x, times);
    for (int i = 0; i < 4; ++i) columns[i] = x[2 * i];
  }
}

// Coefficients to be shifted left by `bits`.
struct Coefficients {
  const int16_t *block;
  int bits;
};

template <int depth, bool luma>
[[gnu::always_inline]] inline void inverseAcross(const Coefficients &coefficients, Short8 (&columns)[4]) {
  constexpr const ReducedPasses &passes = reducedPasses<depth, luma>;
  Short8 x[8];
  for (int i = 0; i < 8; i += luma ? 2 : 1) {
    const int16_t first = reducedFactor(luma, i, 0), other = reducedFactor(luma, i, 2);
    const Short8 factor = _mm_setr_epi16(first, first, other, other, other, other, other, other);
    x[i] = highHalf(Short8::load(coefficients.block + 8 * i) << coefficients.bits, factor) << passes.normalisedBits;
  }
  inverseAcross<luma>(x, columns, [](Product p, Short8 v) { return truncatedTimes(passes.across, p, v, highHalf); });
}

template <int depth, bool luma>
[[gnu::always_inline]] inline void reducedSums(const Coefficients (&blocks)[2], Short8 (&sums)[8]) {
  Short8 first[4], second[4];
  inverseAcross<depth, luma>(blocks[0], first);
  inverseAcross<depth, luma>(blocks[1], second);
  for (int i = 0; i < 4; ++i) sums[i] = first[i], sums[4 + i] = second[i];
  transpose(sums);
  inverse8(sums, [](Product p, Short8 v) { return truncatedTimes(reducedPasses<depth, luma>.down, p, v, highHalf); });
}

// Samples at half width and full height at the 14-bit scale, four columns of each of two blocks.
struct HalfWidthRows {
  alignas(16) int16_t rows[8][8];
};

template <int depth, bool luma>
[[gnu::always_inline]] inline HalfWidthRows reducedSamples(const Short8 (&sums)[8]) {
  HalfWidthRows samples;
  constexpr int shift = reducedPasses<depth, luma>.shift, level = 1 << (depth - 1 + shift), half = 1 << (shift - 1);
  for (int y = 0; y < 8; ++y) {
    const Short8 row = (sums[y] + Short8(level + half)) >> shift;
    (max(min(row, Short8((1 << depth) - 1)), Short8(0)) << (14 - depth)).store(samples.rows[y]);
  }
  return samples;
}

}  // namespace transforms
