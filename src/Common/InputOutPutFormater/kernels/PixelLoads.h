#pragma once

#include "Common/InputOutPutFormater/kernels/ComponentOrder.h"
#include "Common/InputOutPutFormater/kernels/Pixels.h"
#include "Common/types/RasterGeometry.h"

// How each layout reads 16 pixels; the counterparts of the stores. A load is a small struct:
//
//   struct Load {
//     using Pixels = Pixels422;  // or Pixels444
//     // From pixel x on, a multiple of 16. Reads nothing but these pixels, or in V210 their groups.
//     static Pixels get(SourceLine line, int x, const ComponentOrder &order);
//   };
namespace formatters {

// ---- bytes, which become the upper halves of their words

template <class Pixels>
Pixels loadBytes(const uint8_t *src, const ComponentOrder &order);

template <>
inline Pixels422 loadBytes(const uint8_t *src, const ComponentOrder &order) {
  const Words first = shuffleBytes(load(src), order.unshuffle), second = shuffleBytes(load(src + 16), order.unshuffle);
  return {{first & 0xFF00, second & 0xFF00}, firstWords(first << 8, second << 8), secondWords(first << 8, second << 8)};
}

// Four registers, out of 12 bytes each when pixels have no fourth component.
inline void loadFour(const uint8_t *src, int samplesPerPixel, Words unshuffle, Words (&four)[4]) {
  for (int i = 0; i < 4; ++i) {
    Words stored;
    if (samplesPerPixel == 4)
      stored = load(src + 16 * i);
    else if (i < 3)
      stored = load(src + 12 * i);
    else  // with the pixel before them, so that nothing behind them is read
      stored = Words(_mm_srli_si128(__m128i(load(src + 32)), 4));
    four[i] = Words(_mm_shuffle_epi8(__m128i(stored), __m128i(unshuffle)));
  }
}

template <>
inline Pixels444 loadBytes(const uint8_t *src, const ComponentOrder &order) {
  Words four[4];
  loadFour(src, order.samplesPerPixel, load(order.unshuffle), four);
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
  static Pixels get(SourceLine line, int x, const ComponentOrder &order) {
    return loadBytes<Pixels>(line.samples + x * order.samplesPerPixel, order);
  }
};

// ---- words

inline Words lowHalves(Words a, Words b) { return Words(_mm_unpacklo_epi64(__m128i(a), __m128i(b))); }
inline Words highHalves(Words a, Words b) { return Words(_mm_unpackhi_epi64(__m128i(a), __m128i(b))); }
inline Words lowPairs(Words a, Words b) { return Words(_mm_unpacklo_epi32(__m128i(a), __m128i(b))); }
inline Words highPairs(Words a, Words b) { return Words(_mm_unpackhi_epi32(__m128i(a), __m128i(b))); }

// A quad is a register of four 4:2:2 pixels as Y Y Y Y Cb Cb Cr Cr. This makes one of Cb Y Cr Y Cb Y Cr Y; applied to a
// shuffle that gives those, it makes the shuffle that gives a quad.
inline Words quadOf(Words v) { return __builtin_shufflevector(v, v, 1, 3, 5, 7, 0, 4, 2, 6); }

inline Pixels422 joinQuads(const Words (&quads)[4]) {
  const Words left = highPairs(quads[0], quads[1]), right = highPairs(quads[2], quads[3]);
  return {
      {lowHalves(quads[0], quads[1]), lowHalves(quads[2], quads[3])}, lowHalves(left, right), highHalves(left, right)};
}

template <class Pixels>
Pixels loadWords(const uint8_t *src, const ComponentOrder &order);

template <>
inline Pixels422 loadWords(const uint8_t *src, const ComponentOrder &order) {
  Words quads[4];
  loadFour(src, 4, quadOf(load(order.wordUnshuffle)), quads);
  return joinQuads(quads);
}

template <>
inline Pixels444 loadWords(const uint8_t *src, const ComponentOrder &order) {
  const Words toPixels = load(order.wordUnshuffle);
  const Words toPairs = __builtin_shufflevector(toPixels, toPixels, 0, 4, 1, 5, 2, 6, 3, 7);  // R R G G B B A A
  Pixels444 pixels;
  for (int i = 0; i < 2; ++i) {
    Words four[4];
    loadFour(src + 16 * order.samplesPerPixel * i, order.samplesPerPixel, toPairs, four);
    const Words left = lowPairs(four[0], four[1]), right = lowPairs(four[2], four[3]);
    pixels.component[0][i] = lowHalves(left, right);
    pixels.component[1][i] = highHalves(left, right);
    pixels.component[2][i] = lowHalves(highPairs(four[0], four[1]), highPairs(four[2], four[3]));
  }
  return pixels;
}

// From stored words to the common scale.
using WordMap = Words(Words);

inline Words wholeWords(Words w) { return w; }
inline Words tenBitsOf(Words w) { return w & 0xFFC0; }

// (3 + fraction / 2^15) * v + offset, rounded to the nearest and limited. Where 3 * v leaves the signed range the rest
// has its sign, so limited sums do.
template <int fraction, int offset>
Words scaledAroundHalf(__m128i v) {
  const __m128i rest = _mm_add_epi16(_mm_mulhrs_epi16(v, _mm_set1_epi16(fraction)), _mm_set1_epi16(offset));
  return Words(_mm_adds_epi16(_mm_adds_epi16(_mm_adds_epi16(v, v), v), rest)) ^ 0x8000;
}

// Signed 2.14. Luma from 0 to 1 becomes the codes 16 to 235, a factor of 219 / 64; its middle is 2.5 codes below 128.
inline Words lumaFrom2_14(Words w) {
  return scaledAroundHalf<27 * 512, -640>(_mm_subs_epi16(__m128i(w), _mm_set1_epi16(8192)));
}
// Chroma from -0.5 to 0.5 becomes 16 to 240, a factor of 3.5.
inline Words chromaFrom2_14(Words w) { return scaledAroundHalf<16384, 0>(__m128i(w)); }

// `chroma` maps the second and the third component.
template <class Given, WordMap luma, WordMap chroma = luma>
struct LoadWords {
  using Pixels = Given;
  static Pixels get(SourceLine line, int x, const ComponentOrder &order) {
    return eachSample(
        loadWords<Pixels>(line.samples + 2 * x * order.samplesPerPixel, order), [](Words w) { return luma(w); },
        [](Words w) { return chroma(w); });
  }
};

// ---- split 10-bit: a byte of low bits for each pair, the first stored sample's at the bottom

struct LoadSplit {
  using Pixels = Pixels422;
  static Pixels get(SourceLine line, int x, const ComponentOrder &order) {
    const Pixels422 high = loadBytes<Pixels422>(line.samples + 2 * x, order);
    const Words low = Words(_mm_cvtepu8_epi16(_mm_loadu_si64(line.lowBits + x / 2)));
    const auto bitsOf = [&](int sample) { return low << (6 - 2 * order.unshuffle[sample]) & 0xC0; };
    const Words even = bitsOf(1), odd = bitsOf(3);
    return {{high.y[0] | interleaveLow(even, odd), high.y[1] | interleaveHigh(even, odd)},
            high.cb | bitsOf(0),
            high.cr | bitsOf(2)};
  }
};

// ---- V210: Cb Y Cr Y without gaps, three fields of 10 bits in every 32-bit word

// Two groups of six pixels are three quads. Quad i lies in the 16 bytes from byte 8 * i on, from their field 2 * i on.
// Each field lies within two bytes, which a factor then aligns to the left.
struct V210Quad {
  int offset = 0;
  alignas(16) uint16_t bytes[8] = {}, factors[8] = {};

  constexpr V210Quad(int quad) : offset(32 * (quad / 3) + 8 * (quad % 3)) {
    constexpr int places[8] = {1, 3, 5, 7, 0, 4, 2, 6};
    for (int lane = 0; lane < 8; ++lane) {
      const int field = 2 * (quad % 3) + places[lane], byte = field / 3 * 4 + field % 3;
      bytes[lane] = uint16_t(byte | (byte + 1) << 8);
      factors[lane] = uint16_t(64 >> 2 * (field % 3));
    }
  }
};

// `unit` is where the 48 pixels begin that the quad is counted in.
inline Words Opt_Unpack_V210(const uint8_t *unit, const V210Quad &quad) {
  const Words fields = Words(_mm_shuffle_epi8(__m128i(load(unit + quad.offset)), __m128i(load(quad.bytes))));
  return tenBitsOf(fields * load(quad.factors));
}

struct LoadV210 {
  using Pixels = Pixels422;
  static Pixels get(SourceLine line, int x, const ComponentOrder &) {
    // Runs of 16 pixels and groups meet again after 48 pixels, or 128 bytes.
    static constexpr V210Quad runs[3][4] = {{0, 1, 2, 3}, {4, 5, 6, 7}, {8, 9, 10, 11}};
    const unsigned run = unsigned(x) / 16;
    Words quads[4];
    for (int i = 0; i < 4; ++i) quads[i] = Opt_Unpack_V210(line.samples + run / 3 * 128, runs[run % 3][i]);
    return joinQuads(quads);
  }
};

}  // namespace formatters
