#pragma once

#include <algorithm>

#include "Common/transforms/InverseButterfly.h"

// The inverse transform of one block at full resolution, in registers: eight rows of coefficients in the order of
// IZigZag88 become eight rows of samples. At 8 bits scaleBlock comes first; a decoder can do its work in tables.
namespace transforms {

// Each coefficient is normalised once for both directions: by 1/2 where both frequencies are 0 or 4, by 1 / sqrt(2)
// where one of them is. These stand in the first two rows and lanes.
struct Normalising {
  int16_t both, one, neither;

  constexpr int16_t at(int row, int lane) const {
    return row < 2 && lane < 2 ? both : row < 2 || lane < 2 ? one : neither;
  }
  Short8 row(int i) const {
    const int16_t first = at(i, 0), other = at(i, 2);
    return _mm_setr_epi16(first, first, other, other, other, other, other, other);
  }
};
inline constexpr Normalising factors15 = {16384, 23168, 32767};  // 32768 * factor
inline constexpr Normalising losses16 = {32767, 19200, 8};       // 65536 * (1 - factor)

// A coefficient of 8-bit coding at the transform's scale. It depends on nothing but its value and its place.
constexpr int16_t scaledCoefficient(int value, int place) {
  const int twice = 32 * std::clamp(value, -1024, 1023);
  return int16_t((twice - (twice * losses16.at(place / 8, place % 8) >> 16)) >> 1);
}

inline Short8 limitedTo11Bits(Short8 v) { return max(min(v, Short8(1023)), Short8(-1024)); }

// Coefficients that are already multiplied by 16.
[[gnu::always_inline]] inline void normaliseBlock(Short8 (&block)[8]) {
  for (int i = 0; i < 8; ++i) {
    const Short8 twice = block[i] << 1;
    block[i] = (twice - highHalf(twice, losses16.row(i))) >> 1;
  }
}

[[gnu::always_inline]] inline void scaleBlock(Short8 (&block)[8]) {
  for (Short8 &row : block) row = limitedTo11Bits(row) << 4;
  normaliseBlock(block);
}

// The last step: (sum + offset) >> shift is a sample. Halves are rounded up in some rows and down in the others, so
// that they cancel out. Without a level the samples are signed.
template <int depth, bool levelled = true>
struct Rounding {
  static constexpr int shift = depth == 8 ? (levelled ? 6 : 5) : depth == 10 ? 5 : 3;
  static constexpr int offset(int row) {
    const bool halfUp = depth == 8 ? row % 2 == 0 : row == 1 || row == 4;
    return (levelled ? 1 << (depth - 1 + shift) : 0) + (1 << (shift - 1)) - !halfUp;
  }
};

// 8 bits: sums wrap, products are rounded and saturated.
inline Short8 roundedTimes(Product product, Short8 v) {
  const Factor f = factors[product];
  const int whole = f.value >> f.fractionBits, fraction = (f.value << (15 - f.fractionBits)) - (whole << 15);
  const Short8 part = roundedProduct15(v, Short8(fraction));
  return whole == 0 ? part : addSaturated(whole == 1 ? v : addSaturated(v, v), part);
}

// 10 and 12 bits: 32-bit lanes. Even factors are halved, or else a checkerboard of single black and white pixels would
// exceed them. The second pass halves some operands instead.
template <bool second, class Lanes>
inline Lanes wideTimes(Product product, Lanes v) {
  const Factor f = factors[product];
  const bool halveOperand =
      second && (product == evenOuter || product == oddOuter || product == join0 || product == join1);
  const bool halveFactor = !halveOperand && f.value % 2 == 0;
  const int bits = f.fractionBits - (halveOperand || halveFactor);
  return ((halveOperand ? v >> 1 : v) * Lanes(f.value >> halveFactor) + Lanes(1 << (bits - 1))) >> bits;
}

template <int depth, bool levelled>
[[gnu::always_inline]] inline void inverseWide(Short8 (&block)[8]) {
  const auto pass = [&block](auto widen, auto times, auto narrow) __attribute__((always_inline)) {
    Int4 low[8], high[8];
    for (int i = 0; i < 8; ++i) {
      low[i] = widen(lowLanes(block[i]), i, false);
      high[i] = widen(highLanes(block[i]), i, true);
    }
    inverse8(low, times);
    inverse8(high, times);
    for (int i = 0; i < 8; ++i) block[i] = saturated(narrow(low[i], i), narrow(high[i], i));
  };
  pass(
      [](Int4 v, int row, bool high) {
        const Short8 factor = factors15.row(row);
        return (v * (high ? highLanes(factor) : lowLanes(factor)) + Int4(1024)) >> 11;
      },
      wideTimes<false, Int4>, [](Int4 v, int) { return (v + Int4(1)) >> 1; });
  transpose(block);
  using Round = Rounding<depth, levelled>;
  pass([](Int4 v, int, bool) { return v; }, wideTimes<true, Int4>,
       [](Int4 v, int row) { return (v + Int4(Round::offset(row))) >> Round::shift; });
}

// Samples at the coded depth, not yet limited to its range.
template <int depth, bool levelled = true>
[[gnu::always_inline]] inline void inverseBlock(Short8 (&block)[8]) {
  if constexpr (depth == 8) {
    using Round = Rounding<depth, levelled>;
    inverse8(block, roundedTimes);
    transpose(block);
    inverse8(block, roundedTimes);
    for (int i = 0; i < 8; ++i) block[i] = (block[i] + Short8(Round::offset(i))) >> Round::shift;
  } else {
    inverseWide<depth, levelled>(block);
  }
}

// What inverseBlock delivers in a row of a block that has nothing but a DC coefficient.
template <int depth>
constexpr int flatSample(int dc, int row) {
  using Round = Rounding<depth>;
  const int sum = depth == 8 ? 8 * std::clamp(dc, -1024, 1023) : std::clamp(4 * dc, -32768, 32767);
  return (sum + Round::offset(row)) >> Round::shift;
}

// Limits samples to their depth and brings them to the 14-bit scale.
template <int depth>
inline Short8 macroblockData(Short8 samples) {
  return max(min(samples, Short8((1 << depth) - 1)), Short8(0)) << (14 - depth);
}

}  // namespace transforms
