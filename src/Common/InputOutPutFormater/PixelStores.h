/*
 * Rounding is the caller's task: the stores keep the upper byte of each 16-bit sample as it is.
 * Samples are paired into words, interleaved into groups of four bytes, and put in the raster's
 * order by one shuffle.
 */
#pragma once

#include "Common/InputOutPutFormater/ComponentOrder.h"
#include "Common/InputOutPutFormater/Pixels.h"

// Packs 16 pixels in the order of a raster.
namespace formatters {

// The upper bytes of words as pairs. `clampReserved` keeps off 0 and 255, which are reserved for synchronisation.
template <bool clampReserved>
Words bytePairs(Words first, Words second) {
  // `first` takes the lower byte, which comes first in memory.
  const __m128i pairs = __m128i(first >> 8 | (second & 0xFF00));
  if constexpr (!clampReserved) return Words(pairs);
  // Limits bytes to 1 to 254, so 0xFF00 is stored as 254 and not 255.
  return Words(_mm_max_epu8(_mm_min_epu8(pairs, _mm_set1_epi8(char(254))), _mm_set1_epi8(1)));
}

template <bool clampReserved>
void storeBytes(const Pixels422 &p, const ComponentOrder &order, uint8_t *dst) {
  // Alternating Cb and Cr words, each paired with a luma byte, give Cb Y Cr Y.
  const Words chroma[] = {interleaveLow(p.cb, p.cr), interleaveHigh(p.cb, p.cr)};
  for (int i = 0; i < 2; ++i)
    store(dst + 16 * i, shuffleBytes(bytePairs<clampReserved>(chroma[i], p.y[i]), order.shuffle));
}

template <bool clampReserved>
void storeBytes(const Pixels444 &p, const ComponentOrder &order, uint8_t *dst) {
  __m128i four[4];
  for (int i = 0; i < 2; ++i) {
    const Words redGreen = bytePairs<clampReserved>(p.component[0][i], p.component[1][i]);
    // Alpha is set after the clamping, so it is 255 in either case.
    const Words blueAlpha = bytePairs<clampReserved>(p.component[2][i], Words{}) | 0xFF00;
    four[2 * i] = __m128i(shuffleBytes(interleaveLow(redGreen, blueAlpha), order.shuffle));
    four[2 * i + 1] = __m128i(shuffleBytes(interleaveHigh(redGreen, blueAlpha), order.shuffle));
  }
  if (order.samplesPerPixel == 4) {
    for (int i = 0; i < 4; ++i) store(dst + 16 * i, Words(four[i]));
  } else {  // 12 bytes each
    // The shuffle has cleared the upper four bytes of each group, so neighbours can be joined by
    // OR. The 48 bytes are made of 12 + 4, 8 + 8 and 4 + 12.
    store(dst, Words(four[0] | _mm_slli_si128(four[1], 12)));
    store(dst + 16, Words(_mm_srli_si128(four[1], 4) | _mm_slli_si128(four[2], 8)));
    store(dst + 32, Words(_mm_srli_si128(four[2], 8) | _mm_slli_si128(four[3], 4)));
  }
}

}  // namespace formatters
