#pragma once

#include "Common/InputOutPutFormater/kernels/ComponentOrder.h"
#include "Common/InputOutPutFormater/kernels/Pixels.h"

// How each layout stores 16 pixels.
namespace formatters {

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

// Four registers of pixels; without a fourth component only 12 bytes of each count.
inline void storeFour(const Words (&pixels)[4], int samplesPerPixel, uint8_t *dst) {
  if (samplesPerPixel == 4) {
    for (int i = 0; i < 4; ++i) store(dst + 16 * i, pixels[i]);
    return;
  }
  const __m128i a = __m128i(pixels[0]), b = __m128i(pixels[1]), c = __m128i(pixels[2]), d = __m128i(pixels[3]);
  store(dst, Words(a | _mm_slli_si128(b, 12)));
  store(dst + 16, Words(_mm_srli_si128(b, 4) | _mm_slli_si128(c, 8)));
  store(dst + 32, Words(_mm_srli_si128(c, 8) | _mm_slli_si128(d, 4)));
}

template <bool clampReserved>
void storeBytes(const Pixels444 &p, const ComponentOrder &order, uint8_t *dst) {
  const auto &[red, green, blue] = p.component;
  Words pixels[4];
  for (int i = 0; i < 2; ++i) {
    const Words redGreen = bytePairs<clampReserved>(red[i], green[i]);
    const Words blueAlpha = bytePairs<clampReserved>(blue[i], Words{}) | 0xFF00;
    pixels[2 * i] = shuffleBytes(interleaveLow(redGreen, blueAlpha), order.shuffle);
    pixels[2 * i + 1] = shuffleBytes(interleaveHigh(redGreen, blueAlpha), order.shuffle);
  }
  storeFour(pixels, order.samplesPerPixel, dst);
}

// 8 bits. A code keeps the upper byte after `rounding` has been added.
template <class Given, bool clampReserved, int rounding = 128>
struct StoreBytes {
  using Pixels = Given;
  static constexpr DF_ComponentType_t type = DF_COMPONENT_UCHAR;
  static void put(const Pixels &pixels, const ComponentOrder &order, uint8_t *dst) {
    const auto rounded = [](Words v) { return addSaturated(v, rounding); };
    storeBytes<clampReserved>(eachSample(pixels, rounded), order, dst);
  }
};

}  // namespace formatters
