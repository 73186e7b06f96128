#pragma once

#include "Common/InputOutPutFormater/Pixels.h"
#include "kro.h"

// Pack 16 pixels in the order of a raster. Bytes are the upper halves of their words.
namespace formatters {

inline Words bytePair(Words first, Words second) { return first >> 8 | (second & 0xFF00); }

inline void storeBytes(const Pixels422 &p, DF_ColorComponentOrder_t order, uint8_t *dst) {
  const Words chroma[] = {interleaveLow(p.cb, p.cr), interleaveHigh(p.cb, p.cr)};
  for (int i = 0; i < 2; ++i)
    store(dst + 16 * i, order == DF_ORDER_CBYCRY ? bytePair(chroma[i], p.y[i]) : bytePair(p.y[i], chroma[i]));
}

// How the components of an RGB pixel are arranged.
struct PixelOrder {
  bool blueFirst, alphaFirst;
  int components;
};
constexpr PixelOrder pixelOrder(DF_ColorComponentOrder_t order) {
  return {order == DF_ORDER_BGRA || order == DF_ORDER_BGR || order == DF_ORDER_ABGR,
          order == DF_ORDER_ARGB || order == DF_ORDER_ABGR, order == DF_ORDER_RGB || order == DF_ORDER_BGR ? 3 : 4};
}

inline void storeBytes(const Pixels444 &p, PixelOrder order, uint8_t *dst) {
  const Words opaque = Words{} + 0xFFFF;
  __m128i pixels[4];
  for (int i = 0; i < 2; ++i) {
    const Words green = p.component[1][i];
    const Words first = p.component[order.blueFirst ? 2 : 0][i], third = p.component[order.blueFirst ? 0 : 2][i];
    const Words low = order.alphaFirst ? bytePair(opaque, first) : bytePair(first, green);
    const Words high = order.alphaFirst ? bytePair(green, third) : bytePair(third, opaque);
    pixels[2 * i] = __m128i(interleaveLow(low, high)), pixels[2 * i + 1] = __m128i(interleaveHigh(low, high));
  }
  if (order.components == 4) {
    for (int i = 0; i < 4; ++i) store(dst + 16 * i, Words(pixels[i]));
    return;
  }
  const __m128i dropFourth = _mm_setr_epi8(0, 1, 2, 4, 5, 6, 8, 9, 10, 12, 13, 14, -1, -1, -1, -1);
  for (__m128i &four : pixels) four = _mm_shuffle_epi8(four, dropFourth);
  store(dst, Words(pixels[0] | _mm_slli_si128(pixels[1], 12)));
  store(dst + 16, Words(_mm_srli_si128(pixels[1], 4) | _mm_slli_si128(pixels[2], 8)));
  store(dst + 32, Words(_mm_srli_si128(pixels[2], 8) | _mm_slli_si128(pixels[3], 4)));
}

}  // namespace formatters
