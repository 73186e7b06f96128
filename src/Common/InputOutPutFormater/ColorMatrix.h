#pragma once

#include "Common/InputOutPutFormater/Pixels.h"

namespace formatters {

// BT.709 in 1/16384. Chroma is scaled so that RGB keeps the video range of luma: black is 16, white 235.
struct ColorMatrix {
  int16_t row[3][3];
};
constexpr ColorMatrix fromRGB{{{3483, 11718, 1183}, {-1920, -6459, 8379}, {8379, -7611, -768}}};
constexpr ColorMatrix fromYCbCr{{{16384, 0, 25226}, {16384, -3001, -7499}, {16384, 29724, 0}}};

// Three components, ready to be multiplied.
class ColorVector {
 public:
  ColorVector(Words a, Words b, Words c) {
    // Around 0, samples fit into signed words. As weights add up to 1 or 0, the results are around 0 then, too.
    a ^= 0x8000, b ^= 0x8000, c ^= 0x8000;
    const Words one = Words{} + 1;
    ab[0] = interleaveLow(a, b), ab[1] = interleaveHigh(a, b);
    c1[0] = interleaveLow(c, one), c1[1] = interleaveHigh(c, one);
  }

  // Rounded to the nearest. No sum reaches 2^31: weights add up to less than 65536 - 8192 without their signs.
  Words operator*(const int16_t (&weights)[3]) const {
    const __m128i forAB = _mm_set1_epi32(uint16_t(weights[0]) | weights[1] * 65536);
    const __m128i forC = _mm_set1_epi32(uint16_t(weights[2]) | 8192 << 16);
    __m128i sum[2];
    for (int i = 0; i < 2; ++i)
      sum[i] = _mm_srai_epi32(
          _mm_add_epi32(_mm_madd_epi16(__m128i(ab[i]), forAB), _mm_madd_epi16(__m128i(c1[i]), forC)), 14);
    return Words(_mm_packs_epi32(sum[0], sum[1])) ^ 0x8000;
  }

 private:
  Words ab[2], c1[2];
};

// Even pixels have chroma of their own, odd ones take the mean of their neighbours'. Runs of `run` pixels keep to
// themselves: the last one repeats the chroma before it.
template <int run>
Pixels444 widenChroma(const Pixels422 &p) {
  Pixels444 out{{{p.y[0], p.y[1]}, {}, {}}};
  const Words *chroma[] = {&p.cb, &p.cr};
  for (int i = 0; i < 2; ++i) {
    const Words c = *chroma[i];
    constexpr auto right = [](int lane) { return uint16_t((lane + 1) % (run / 2) ? lane + 1 : lane); };
    const Words next =
        __builtin_shuffle(c, Words{right(0), right(1), right(2), right(3), right(4), right(5), right(6), right(7)});
    const Words mean = Words(_mm_avg_epu16(__m128i(c), __m128i(next)));  // exact: all samples are even
    out.component[i + 1][0] = interleaveLow(c, mean);
    out.component[i + 1][1] = interleaveHigh(c, mean);
  }
  return out;
}

template <int run>
Pixels444 toRGB(const Pixels422 &p) {
  const Pixels444 wide = widenChroma<run>(p);
  const auto &c = wide.component;
  Pixels444 out;
  for (int i = 0; i < 2; ++i) {
    const ColorVector pixels(c[0][i], c[1][i], c[2][i]);
    for (int k = 0; k < 3; ++k) out.component[k][i] = pixels * fromYCbCr.row[k];
  }
  return out;
}

// Two pixels take the chroma of the left one.
inline Pixels422 toYCbCr(const Pixels444 &p) {
  const auto &c = p.component;
  const auto left = [](const Words(&v)[2]) {
    const __m128i even = _mm_set1_epi32(0xFFFF);
    return Words(_mm_packus_epi32(__m128i(v[0]) & even, __m128i(v[1]) & even));
  };
  const ColorVector pixels(left(c[0]), left(c[1]), left(c[2]));
  return {{ColorVector(c[0][0], c[1][0], c[2][0]) * fromRGB.row[0],
           ColorVector(c[0][1], c[1][1], c[2][1]) * fromRGB.row[0]},
          pixels * fromRGB.row[1],
          pixels * fromRGB.row[2]};
}

}  // namespace formatters
