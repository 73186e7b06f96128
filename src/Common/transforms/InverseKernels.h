#pragma once

#include <algorithm>

#include "Common/transforms/InverseButterfly.h"

// The inverse transform of one block at full resolution, in registers: eight rows of coefficients in the order of
// IZigZag88 become eight rows of samples. The steps are scaleBlock (8 bits only; a decoder can do its work in tables),
// inverseBlock and macroblockData.
namespace transforms {

// Each coefficient is normalised once for both directions: by 1/2 where both frequencies are 0 or 4, by 1 / sqrt(2)
// where one of them is. These frequencies stand in the first two rows and lanes.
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

// A coefficient of 8-bit coding as the transform takes it. `place` is its entry in the block.
constexpr int16_t scaledCoefficient(int value, int place) {
  const int twice = 32 * std::clamp(value, -1024, 1023);
  return int16_t((twice - (twice * losses16.at(place / 8, place % 8) >> 16)) >> 1);
}

// The same for a row of twice the coefficients, already multiplied by 16.
inline Short8 normalised(Short8 twice, int row) { return (twice - highHalf(twice, losses16.row(row))) >> 1; }

[[gnu::always_inline]] inline void scaleBlock(Short8 (&block)[8]) {
  for (int i = 0; i < 8; ++i) block[i] = normalised(max(min(block[i], Short8(1023)), Short8(-1024)) << 5, i);
}

// The transform's sums plus the level and a half, shifted right, are samples. Halves are rounded up in some rows and
// down in the others, so that they cancel out.
template <int depth>
struct Rounding {
  static constexpr int shift = depth == 8 ? 6 : depth == 10 ? 5 : 3, level = 1 << (depth - 1 + shift);
  static constexpr int half(int row) {
    const bool up = depth == 8 ? row % 2 == 0 : row == 1 || row == 4;
    return (1 << (shift - 1)) - !up;
  }
  static constexpr int offset(int row) { return level + half(row); }
};

// 8 bits: sums wrap, products are rounded and saturated.
inline Short8 roundedTimes(Product product, Short8 v) {
  const Factor f = factors[product];
  const int whole = f.value >> f.fractionBits, fraction = (f.value << (15 - f.fractionBits)) - (whole << 15);
  const Short8 part = roundedProduct15(v, Short8(fraction));
  return whole == 0 ? part : addSaturated(whole == 1 ? v : addSaturated(v, v), part);
}

// 32-bit lanes. Even factors are halved, or else a checkerboard of single black and white pixels would exceed them;
// the second pass halves some operands instead.
template <bool second, class Lanes>
inline Lanes wideTimes(Product product, Lanes v) {
  const Factor f = factors[product];
  const bool halveOperand =
      second && (product == evenOuter || product == oddOuter || product == join0 || product == join1);
  const bool halveFactor = !halveOperand && f.value % 2 == 0;
  const int bits = f.fractionBits - (halveOperand || halveFactor);
  return ((halveOperand ? v >> 1 : v) * Lanes(f.value >> halveFactor) + Lanes(1 << (bits - 1))) >> bits;
}

// 10 and 12 bits: 32-bit lanes, saturated to 16 bits after each pass.
template <class Finish>
[[gnu::always_inline]] inline void inverseWide(Short8 (&block)[8], Finish finish) {
  const auto pass = [&block](auto widen, auto times, auto narrow) __attribute__((always_inline)) {
    Int4 low[8], high[8];
    for (int i = 0; i < 8; ++i) {
      low[i] = widen(lowLanes(block[i]), lowLanes(factors15.row(i)));
      high[i] = widen(highLanes(block[i]), highLanes(factors15.row(i)));
    }
    inverse8(low, times);
    inverse8(high, times);
    for (int i = 0; i < 8; ++i) block[i] = saturated(narrow(low[i], i), narrow(high[i], i));
  };
  pass([](Int4 v, Int4 factor) { return (v * factor + Int4(1024)) >> 11; }, wideTimes<false, Int4>,
       [](Int4 v, int) { return (v + Int4(1)) >> 1; });
  transpose(block);
  pass([](Int4 v, Int4) { return v; }, wideTimes<true, Int4>, finish);
}

// Delivers sums with the offset: shifted right by Rounding<depth>::shift they are samples, not yet limited to their
// range.
template <int depth>
[[gnu::always_inline]] inline void inverseBlock(Short8 (&block)[8]) {
  using Round = Rounding<depth>;
  if constexpr (depth == 8) {
    inverse8(block, roundedTimes);
    transpose(block);
    inverse8(block, roundedTimes);
    for (int i = 0; i < 8; ++i) block[i] = block[i] + Short8(Round::offset(i));
  } else {
    inverseWide(block, [](Int4 v, int row) { return v + Int4(Round::offset(row)); });
  }
}

// What inverseBlock delivers in a row of a block that has nothing but a DC coefficient (not scaled).
template <int depth>
constexpr int flatSum(int dc, int row) {
  const int sum = depth == 8 ? 8 * std::clamp(dc, -1024, 1023) : std::clamp(4 * dc, -32768, 32767);
  return std::min(sum + Rounding<depth>::offset(row), 32767);
}

// Limits a row of sums to the range of samples at the 14-bit scale, without the bits that the coded depth lacks.
template <int depth>
inline Short8 macroblockData(Short8 sums) {
  if constexpr (depth == 8) return max(min(sums, Short8(16383)), Short8(0)) & Short8(-64);
  return max(sums, Short8(0)) >> 1 & Short8(-(1 << (14 - depth)));
}

}  // namespace transforms
