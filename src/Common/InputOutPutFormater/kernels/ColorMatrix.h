#pragma once

#include <type_traits>

#include "Common/InputOutPutFormater/kernels/ColorWeights.h"
#include "Common/InputOutPutFormater/kernels/Pixels.h"

// BT.709 for 16 pixels at a time.
//
// The arithmetic is signed, with half the range subtracted; each matrix row adds up to 1 or 0, so that results need no
// further offset. They are exact, rounded to the nearest and limited to the range.
namespace formatters {

inline __m128i centred(Words v) { return __m128i(v ^ 0x8000); }
inline Words fromCentred(__m128i v) { return Words(v) ^ 0x8000; }

// Rounded sums of two products for each pair of lanes.
inline __m128i pairSums(__m128i pairs, int first, int second) {
  return _mm_madd_epi16(pairs, _mm_set1_epi32(int(uint16_t(first) | uint32_t(second) << 16)));
}

// ---- RGB to YCbCr

// Eight pixels, in pairs of components for the multiplication.
class RGBVector {
 public:
  RGBVector(Words red, Words green, Words blue) {
    const __m128i r = centred(red), g = centred(green), b = centred(blue), one = _mm_set1_epi16(1);
    redGreen[0] = _mm_unpacklo_epi16(r, g), redGreen[1] = _mm_unpackhi_epi16(r, g);
    blueOne[0] = _mm_unpacklo_epi16(b, one), blueOne[1] = _mm_unpackhi_epi16(b, one);
  }

  Words operator*(const RGBWeights &w) const {
    __m128i sum[2];
    for (int i = 0; i < 2; ++i)
      sum[i] =
          _mm_srai_epi32(_mm_add_epi32(pairSums(redGreen[i], w.red, w.green), pairSums(blueOne[i], w.blue, 8192)), 14);
    return fromCentred(_mm_packs_epi32(sum[0], sum[1]));
  }

 private:
  __m128i redGreen[2], blueOne[2];
};

// Two pixels take the chroma of the left one.
inline Pixels422 toYCbCr(const Pixels444 &p) {
  const auto &[red, green, blue] = p.component;
  const RGBVector left(firstWords(red[0], red[1]), firstWords(green[0], green[1]), firstWords(blue[0], blue[1]));
  return {{RGBVector(red[0], green[0], blue[0]) * toYCbCr709.y, RGBVector(red[1], green[1], blue[1]) * toYCbCr709.y},
          left * toYCbCr709.cb,
          left * toYCbCr709.cr};
}

// ---- YCbCr to RGB

// Even pixels have chroma of their own, odd ones take the mean of their neighbours'. Runs of `run` pixels keep to
// themselves: the last one repeats the chroma before it.
template <int run>
void widenChroma(Words chroma, __m128i (&wide)[2]) {
  constexpr auto right = [](int lane) { return (lane + 1) % (run / 2) ? lane + 1 : lane; };
  const Words next = __builtin_shufflevector(chroma, chroma, right(0), right(1), right(2), right(3), right(4), right(5),
                                             right(6), right(7));
  const Words mean = Words(_mm_avg_epu16(__m128i(chroma), __m128i(next)));  // exact, as samples are even
  wide[0] = centred(interleaveLow(chroma, mean)), wide[1] = centred(interleaveHigh(chroma, mean));
}

// y + weight * c for weights from 1 to 2. The two parts of the product have the same sign, so limited sums do.
template <int weight>
Words addChroma(__m128i y, __m128i c) {
  const __m128i rest = _mm_mulhrs_epi16(c, _mm_set1_epi16(2 * (weight - 16384)));
  return fromCentred(_mm_adds_epi16(_mm_adds_epi16(y, c), rest));
}

template <int run>
Pixels444 toRGB(const Pixels422 &p) {
  __m128i cb[2], cr[2];
  widenChroma<run>(p.cb, cb), widenChroma<run>(p.cr, cr);
  const auto green = [](__m128i pairs) {
    return _mm_srai_epi32(_mm_add_epi32(pairSums(pairs, -toRGB709.greenCb, -toRGB709.greenCr), _mm_set1_epi32(8192)),
                          14);
  };
  Pixels444 out;
  auto &[r, g, b] = out.component;
  for (int i = 0; i < 2; ++i) {
    const __m128i y = centred(p.y[i]);
    const __m128i chroma =
        _mm_packs_epi32(green(_mm_unpacklo_epi16(cb[i], cr[i])), green(_mm_unpackhi_epi16(cb[i], cr[i])));
    r[i] = addChroma<toRGB709.redCr>(y, cr[i]);
    g[i] = fromCentred(_mm_adds_epi16(y, chroma));
    b[i] = addChroma<toRGB709.blueCb>(y, cb[i]);
  }
  return out;
}

// ---- either or none

// `run`: of pixels that widened chroma keeps to.
template <class Pixels, int run = 16, class Given>
Pixels convert(const Given &pixels) {
  if constexpr (std::is_same_v<Pixels, Given>)
    return pixels;
  else if constexpr (std::is_same_v<Pixels, Pixels444>)
    return toRGB<run>(pixels);
  else
    return toYCbCr(pixels);
}

}  // namespace formatters
