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

}  // namespace transforms
