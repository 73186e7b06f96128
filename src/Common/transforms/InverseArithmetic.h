#pragma once

#include <algorithm>

#include "Common/transforms/InverseButterfly.h"

// How the inverse transforms at full resolution compute: normalised coefficients, products, rounding of the samples.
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

// The second pass of 10 and 12 bits drops the lowest bit of the operands of these products.
constexpr bool dropsBit(Product product) {
  return product == evenOuter || product == oddOuter || product == join0 || product == join1;
}

// 32-bit lanes. Even factors are halved, or else a checkerboard of single black and white pixels would exceed them.
template <bool second, class Lanes>
inline Lanes wideTimes(Product product, Lanes v) {
  const Factor f = factors[product];
  const bool halveOperand = second && dropsBit(product), halveFactor = !halveOperand && f.value % 2 == 0;
  const int bits = f.fractionBits - (halveOperand || halveFactor);
  return ((halveOperand ? v >> 1 : v) * Lanes(f.value >> halveFactor) + Lanes(1 << (bits - 1))) >> bits;
}

}  // namespace transforms
