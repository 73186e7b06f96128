#pragma once

#include "Common/InputOutPutFormater/PixelStores.h"

// Unpack 16 pixels of a raster; the counterparts of the stores. Bytes become the upper halves of their words.
namespace formatters {

// Every second word of eight pairs.
inline Words firstWords(Words a, Words b) {
  const __m128i first = _mm_set1_epi32(0xFFFF);
  return Words(_mm_packus_epi32(__m128i(a) & first, __m128i(b) & first));
}
inline Words secondWords(Words a, Words b) {
  return Words(_mm_packus_epi32(_mm_srli_epi32(__m128i(a), 16), _mm_srli_epi32(__m128i(b), 16)));
}

inline Pixels422 loadBytes422(const uint8_t *src, DF_ColorComponentOrder_t order) {
  Words first[2], second[2];
  for (int i = 0; i < 2; ++i) {
    const Words pairs = load(src + 16 * i);
    first[i] = pairs << 8, second[i] = pairs & 0xFF00;
  }
  const auto &chroma = order == DF_ORDER_CBYCRY ? first : second, &luma = order == DF_ORDER_CBYCRY ? second : first;
  return {{luma[0], luma[1]}, firstWords(chroma[0], chroma[1]), secondWords(chroma[0], chroma[1])};
}

inline Pixels444 loadBytes444(const uint8_t *src, PixelOrder order) {
  Words four[4];  // pixels of four bytes each
  for (int i = 0; i < 4; ++i) {
    if (order.components == 4) {
      four[i] = load(src + 16 * i);
      continue;
    }
    // The last pixels are loaded with those before them, so that nothing behind them is read.
    const __m128i addFourth = _mm_setr_epi8(0, 1, 2, -1, 3, 4, 5, -1, 6, 7, 8, -1, 9, 10, 11, -1);
    const __m128i bytes = __m128i(load(src + (i < 3 ? 12 * i : 32)));
    four[i] = Words(_mm_shuffle_epi8(i < 3 ? bytes : _mm_srli_si128(bytes, 4), addFourth));
  }
  Pixels444 pixels;
  for (int i = 0; i < 2; ++i) {
    const Words low = firstWords(four[2 * i], four[2 * i + 1]), high = secondWords(four[2 * i], four[2 * i + 1]);
    const Words first = order.alphaFirst ? low & 0xFF00 : low << 8;
    const Words third = order.alphaFirst ? high & 0xFF00 : high << 8;
    pixels.component[order.blueFirst ? 2 : 0][i] = first;
    pixels.component[1][i] = order.alphaFirst ? high << 8 : low & 0xFF00;
    pixels.component[order.blueFirst ? 0 : 2][i] = third;
  }
  return pixels;
}

}  // namespace formatters
