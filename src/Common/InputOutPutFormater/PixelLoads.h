#pragma once

#include "Common/InputOutPutFormater/ComponentOrder.h"
#include "Common/InputOutPutFormater/Pixels.h"

// Unpack 16 pixels of a raster; the counterparts of the stores. Bytes become the upper halves of their words.
namespace formatters {

inline Pixels422 loadBytes422(const uint8_t *src, const ComponentOrder &order) {
  const Words first = shuffleBytes(load(src), order.unshuffle), second = shuffleBytes(load(src + 16), order.unshuffle);
  return {{first & 0xFF00, second & 0xFF00}, firstWords(first << 8, second << 8), secondWords(first << 8, second << 8)};
}

inline Pixels444 loadBytes444(const uint8_t *src, const ComponentOrder &order) {
  Words four[4];  // pixels of R, G, B and alpha
  for (int i = 0; i < 4; ++i) {
    Words stored;
    if (order.samplesPerPixel == 4)
      stored = load(src + 16 * i);
    else if (i < 3)
      stored = load(src + 12 * i);
    else  // with the pixel before them, so that nothing behind them is read
      stored = Words(_mm_srli_si128(__m128i(load(src + 32)), 4));
    four[i] = shuffleBytes(stored, order.unshuffle);
  }
  Pixels444 pixels;
  for (int i = 0; i < 2; ++i) {
    const Words redGreen = firstWords(four[2 * i], four[2 * i + 1]);
    pixels.component[0][i] = redGreen << 8;
    pixels.component[1][i] = redGreen & 0xFF00;
    pixels.component[2][i] = secondWords(four[2 * i], four[2 * i + 1]) << 8;
  }
  return pixels;
}

}  // namespace formatters
