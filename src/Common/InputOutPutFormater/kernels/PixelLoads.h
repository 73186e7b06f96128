#pragma once

#include "Common/InputOutPutFormater/kernels/ComponentOrder.h"
#include "Common/InputOutPutFormater/kernels/Pixels.h"

// How each layout reads 16 pixels; the counterparts of the stores. Bytes become the upper halves of their words.
namespace formatters {

template <class Pixels>
Pixels loadBytes(const uint8_t *src, const ComponentOrder &order);

template <>
inline Pixels422 loadBytes(const uint8_t *src, const ComponentOrder &order) {
  const Words first = shuffleBytes(load(src), order.unshuffle), second = shuffleBytes(load(src + 16), order.unshuffle);
  return {{first & 0xFF00, second & 0xFF00}, firstWords(first << 8, second << 8), secondWords(first << 8, second << 8)};
}

// Four registers of pixels of R, G, B and alpha, out of 12 bytes each when there is no fourth component.
inline void loadFour(const uint8_t *src, int samplesPerPixel, const uint8_t (&unshuffle)[16], Words (&four)[4]) {
  for (int i = 0; i < 4; ++i) {
    Words stored;
    if (samplesPerPixel == 4)
      stored = load(src + 16 * i);
    else if (i < 3)
      stored = load(src + 12 * i);
    else  // with the pixel before them, so that nothing behind them is read
      stored = Words(_mm_srli_si128(__m128i(load(src + 32)), 4));
    four[i] = shuffleBytes(stored, unshuffle);
  }
}

template <>
inline Pixels444 loadBytes(const uint8_t *src, const ComponentOrder &order) {
  Words four[4];
  loadFour(src, order.samplesPerPixel, order.unshuffle, four);
  Pixels444 pixels;
  for (int i = 0; i < 2; ++i) {
    const Words redGreen = firstWords(four[2 * i], four[2 * i + 1]);
    pixels.component[0][i] = redGreen << 8;
    pixels.component[1][i] = redGreen & 0xFF00;
    pixels.component[2][i] = secondWords(four[2 * i], four[2 * i + 1]) << 8;
  }
  return pixels;
}

template <class Given>
struct LoadBytes {
  using Pixels = Given;
  static constexpr DF_ComponentType_t type = DF_COMPONENT_UCHAR;
  static constexpr bool rounds(bool, bool) { return false; }  // a byte fits every coded depth
  static Pixels get(const uint8_t *src, const ComponentOrder &order) { return loadBytes<Pixels>(src, order); }
};

}  // namespace formatters
