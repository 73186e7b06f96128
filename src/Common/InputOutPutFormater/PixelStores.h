#pragma once

#include "Common/InputOutPutFormater/Pixels.h"
#include "kro.h"

// Packs 16 pixels in the order of a raster.
namespace formatters {

// Samples are packed as Cb Y Cr Y or R G B A and then shuffled, so that an order is data and not a branch.
struct ComponentOrder {
  alignas(16) uint8_t shuffle[16] = {};    // of the bytes of four pixels
  alignas(16) uint8_t unshuffle[16] = {};  // back; what isn't stored becomes 0
  int samplesPerPixel;

  // `places` are those of the stored samples among the four.
  template <class... Place>
  constexpr ComponentOrder(int samplesPerPixel, Place... places) : samplesPerPixel(samplesPerPixel) {
    const int place[] = {places...}, stored = sizeof...(places);
    for (uint8_t &byte : unshuffle) byte = 0x80;
    for (int i = 0; i < 16; ++i) {
      const int at = i / stored * 4 + place[i % stored];
      shuffle[i] = uint8_t(i < 4 * stored ? at : 0x80);
      if (i < 4 * stored) unshuffle[at] = uint8_t(i);
    }
  }
};

inline const ComponentOrder &componentOrder(DF_ColorComponentOrder_t order) {
  static constexpr ComponentOrder cbYCrY(2, 0, 1, 2, 3), yCbYCr(2, 1, 0, 3, 2);
  static constexpr ComponentOrder rgba(4, 0, 1, 2, 3), abgr(4, 3, 2, 1, 0), argb(4, 3, 0, 1, 2), bgra(4, 2, 1, 0, 3);
  static constexpr ComponentOrder rgb(3, 0, 1, 2), bgr(3, 2, 1, 0);
  switch (order) {
    case DF_ORDER_RGBA:
      return rgba;
    case DF_ORDER_ABGR:
      return abgr;
    case DF_ORDER_ARGB:
      return argb;
    case DF_ORDER_BGRA:
      return bgra;
    case DF_ORDER_RGB:
      return rgb;
    case DF_ORDER_BGR:
      return bgr;
    case DF_ORDER_CBYCRY:
      return cbYCrY;
    default:
      return yCbYCr;
  }
}

// The upper bytes of words as pairs. `clampReserved` keeps off 0 and 255, which are reserved for synchronisation.
template <bool clampReserved>
Words bytePairs(Words first, Words second) {
  const __m128i pairs = __m128i(first >> 8 | (second & 0xFF00));
  if constexpr (!clampReserved) return Words(pairs);
  return Words(_mm_max_epu8(_mm_min_epu8(pairs, _mm_set1_epi8(char(254))), _mm_set1_epi8(1)));
}

template <bool clampReserved>
void storeBytes(const Pixels422 &p, const ComponentOrder &order, uint8_t *dst) {
  const Words chroma[] = {interleaveLow(p.cb, p.cr), interleaveHigh(p.cb, p.cr)};
  for (int i = 0; i < 2; ++i)
    store(dst + 16 * i, shuffleBytes(bytePairs<clampReserved>(chroma[i], p.y[i]), order.shuffle));
}

template <bool clampReserved>
void storeBytes(const Pixels444 &p, const ComponentOrder &order, uint8_t *dst) {
  __m128i four[4];
  for (int i = 0; i < 2; ++i) {
    const Words redGreen = bytePairs<clampReserved>(p.component[0][i], p.component[1][i]);
    const Words blueAlpha = bytePairs<clampReserved>(p.component[2][i], Words{}) | 0xFF00;
    four[2 * i] = __m128i(shuffleBytes(interleaveLow(redGreen, blueAlpha), order.shuffle));
    four[2 * i + 1] = __m128i(shuffleBytes(interleaveHigh(redGreen, blueAlpha), order.shuffle));
  }
  if (order.samplesPerPixel == 4) {
    for (int i = 0; i < 4; ++i) store(dst + 16 * i, Words(four[i]));
  } else {  // 12 bytes each
    store(dst, Words(four[0] | _mm_slli_si128(four[1], 12)));
    store(dst + 16, Words(_mm_srli_si128(four[1], 4) | _mm_slli_si128(four[2], 8)));
    store(dst + 32, Words(_mm_srli_si128(four[2], 8) | _mm_slli_si128(four[3], 4)));
  }
}

}  // namespace formatters
