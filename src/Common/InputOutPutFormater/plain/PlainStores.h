#pragma once

#include <algorithm>
#include <cstring>

#include "Common/InputOutPutFormater/plain/OutputRules.h"

// How each layout holds its samples, said for one sample. Values run from 0 to 65535; an 8-bit code counts 256.
//
//   code(value)         the stored form of luma, red, green or blue
//   chroma(left, right) that of the Cb or Cr of a pair, from those of its two pixels
//   opaque              the highest alpha
//   put(line, i, code)  stores sample i of a line; a line's samples come from left to right
namespace formatters {

// One sample after the other, at any address.
template <class Sample>
struct SideBySide {
  static void put(LineStart<uint8_t> line, int i, Sample code) {
    std::memcpy(line.samples + size_t(i) * sizeof code, &code, sizeof code);
  }
};

struct Bytes : SideBySide<uint8_t> {
  static uint8_t code(int value) { return uint8_t(std::min((value + 128) >> 8, 255)); }
  static uint8_t chroma(int left, int right) { return uint8_t((code(left) + code(right)) / 2); }
  static constexpr uint8_t opaque = 255;
  static constexpr int one = 256;  // the value of code 1
};

// 16 bits, or 10 at the top of 16: what lies below those 10 is stored too.
struct Words16 : SideBySide<uint16_t> {
  static uint16_t code(int value) { return uint16_t(value); }
  static uint16_t chroma(int left, int right) { return uint16_t((left + right) / 2); }
  static constexpr uint16_t opaque = 65535;
};

// Signed, 16384 standing for 1. Black to white is 0 to 1, and chroma runs from -1/2 to 1/2.
struct Fixed2_14 : SideBySide<int16_t> {
  static int16_t code(int value) { return int16_t((value * Y_S214_Mul_Const - Y_S214_Add_Const) >> 12); }
  static int16_t chroma(int left, int right) {
    const auto map = [](int64_t value) { return (value * C_S214_Mul_Const - C_S214_Add_Const) >> 17; };
    return int16_t((map(left) + map(right)) / 2);
  }
  static constexpr int16_t opaque = 16384;
};

// The same ranges. Black is 16 codes, white 219 more, and chroma spans 224.
struct Floats : SideBySide<float> {
  static float code(int value) { return float(value - 16 * 256) * (1.f / (219 * 256)); }
  static float chroma(int left, int right) { return float(left + right - 65536) * (1.f / (224 * 256)) / 2; }
};

// 10 bits: the upper 8 as in Bytes, the lower 2 in a plane of their own, four to a byte from its lowest bits on.
struct Split10 : Words16 {
  static void put(LineStart<uint8_t> line, int i, uint16_t code) {
    line.samples[i] = uint8_t(code >> 8);
    const int earlier = i % 4 ? line.lowBits[i / 4] : 0;
    line.lowBits[i / 4] = uint8_t(earlier | (code >> 6 & 3) << i % 4 * 2);
  }
};

// 10 bits, three to a 32-bit word from its lowest bits on. What lies above the last sample in its word is 0.
struct V210 : Words16 {
  static void put(LineStart<uint8_t> line, int i, uint16_t code) {
    const auto [wordOffset, shift] = v210Field(i);
    uint8_t *const place = line.samples + wordOffset;
    uint32_t word = 0;
    if (shift) std::memcpy(&word, place, sizeof word);
    word = (word & ((1u << shift) - 1)) | uint32_t(code >> 6) << shift;
    std::memcpy(place, &word, sizeof word);
  }
};

// YCbCr 4:2:2: four samples for two pixels.
template <class Layout>
void storePairs(PixelAt at, int pixels, const LineTarget &to) {
  int i = usedFields(to.v210State);
  for (int x = 0; x < pixels; x += 2) {
    const Pixel left = at(x), right = at(x + 1);
    const std::array codes{Layout::chroma(left[1], right[1]), Layout::code(left[0]), Layout::chroma(left[2], right[2]),
                           Layout::code(right[0])};
    for (int k = 0; k < 4; ++k) Layout::put(to.start, i++, codes[to.order->shuffle[k]]);
  }
}

// A run of V210 that may begin inside a word. Returns the state in which the next run begins.
inline V210_BROKEN_LONG storeV210Run(PixelAt at, uint32_t pixels, uint32_t *words, V210_BROKEN_LONG state) {
  const LineTarget to{.start = {reinterpret_cast<uint8_t *>(words), nullptr},
                      .order = componentOrder(DF_ORDER_CBYCRY, true),
                      .v210State = state};
  storePairs<V210>(at, int(pixels), to);
  return v210Field(usedFields(state) + 2 * int(pixels)).state;
}

// RGB: three samples a pixel, or four with alpha.
template <class Layout>
void storeColors(PixelAt at, int pixels, const LineTarget &to) {
  using Code = decltype(Layout::code(0));
  int i = 0;
  for (int x = 0; x < pixels; ++x) {
    const Pixel p = at(x);
    const Code codes[] = {Layout::code(p[0]), Layout::code(p[1]), Layout::code(p[2]),
                          to.opaque ? Layout::opaque : Code(0)};
    for (int k = 0; k < to.order->samplesPerPixel; ++k) Layout::put(to.start, i++, codes[to.order->shuffle[k]]);
  }
}

}  // namespace formatters
