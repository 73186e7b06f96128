#pragma once

#include "Common/transforms/InverseDeep.h"

// The inverse transform of one block at full resolution, in registers: eight rows of coefficients in the order of
// IZigZag88 become eight rows of samples. The steps are scaleBlock (8 bits only; a decoder can do its work in tables),
// inverseBlock and macroblockData.
namespace transforms {

[[gnu::always_inline]] inline void scaleBlock(Short8 (&block)[8]) {
  for (int i = 0; i < 8; ++i) block[i] = normalised(max(min(block[i], Short8(1023)), Short8(-1024)) << 5, i);
}

// Delivers sums with the offset: shifted right by Rounding<depth>::shift they are samples, not yet limited to their
// range.
template <int depth>
[[gnu::always_inline]] inline void inverseBlock(Short8 (&block)[8]) {
  if constexpr (depth == 8) {
    // The first coefficient only adds to the sums, so the level comes in with it.
    constexpr int level = Rounding<depth>::offset(0);
    block[0] = block[0] + Short8(_mm_cvtsi32_si128(level));
    inverse8(block, roundedTimes);
    transpose(block);
    inverse8(block, roundedTimes);
    for (int i = 1; i < 8; i += 2) block[i] = block[i] + Short8(Rounding<depth>::offset(i) - level);
  } else {
    inverseDeep<depth>(block);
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
