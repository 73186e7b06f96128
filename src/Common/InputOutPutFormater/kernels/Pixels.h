#pragma once

#include <smmintrin.h>

#include <cstdint>

namespace formatters {

// Eight samples on the scale on which all formatters meet: unsigned, and an 8-bit code counts 256. No source has more
// than 14 bits, so the lowest two are 0 until a colour matrix has been applied.
using Words = uint16_t __attribute__((vector_size(16)));

// 16 pixels of a line.
struct Pixels422 {
  static constexpr bool pairs = true;
  Words y[2], cb, cr;
};
struct Pixels444 {
  static constexpr bool pairs = false;
  Words component[3][2];  // R, G, B; or Y, Cb, Cr
};

inline Words load(const void *p) { return Words(_mm_loadu_si128(static_cast<const __m128i *>(p))); }
inline void store(void *p, Words v) { _mm_storeu_si128(static_cast<__m128i *>(p), __m128i(v)); }

inline Words interleaveLow(Words a, Words b) { return Words(_mm_unpacklo_epi16(__m128i(a), __m128i(b))); }
inline Words interleaveHigh(Words a, Words b) { return Words(_mm_unpackhi_epi16(__m128i(a), __m128i(b))); }

// Every second word of eight pairs.
inline Words firstWords(Words a, Words b) {
  const __m128i first = _mm_set1_epi32(0xFFFF);
  return Words(_mm_packus_epi32(__m128i(a) & first, __m128i(b) & first));
}
inline Words secondWords(Words a, Words b) {
  return Words(_mm_packus_epi32(_mm_srli_epi32(__m128i(a), 16), _mm_srli_epi32(__m128i(b), 16)));
}

inline Words shuffleBytes(Words v, const uint8_t (&order)[16]) {
  return Words(_mm_shuffle_epi8(__m128i(v), __m128i(load(order))));
}

inline Words allWords(int value) { return Words(_mm_set1_epi16(short(value))); }
inline Words addSaturated(Words v, int value) { return Words(_mm_adds_epu16(__m128i(v), __m128i(allWords(value)))); }

// `first` for luma or red, `others` for the other two components.
template <class First, class Others>
Pixels422 eachSample(const Pixels422 &p, First first, Others others) {
  return {{first(p.y[0]), first(p.y[1])}, others(p.cb), others(p.cr)};
}
template <class First, class Others>
Pixels444 eachSample(const Pixels444 &p, First first, Others others) {
  const auto &[a, b, c] = p.component;
  return {{{first(a[0]), first(a[1])}, {others(b[0]), others(b[1])}, {others(c[0]), others(c[1])}}};
}
template <class Pixels, class Function>
Pixels eachSample(const Pixels &p, Function f) {
  return eachSample(p, f, f);
}

// Zeros from a lane on.
inline Words firstLanes(Words v, int count) {
  return Words(__m128i(v) & _mm_cmpgt_epi16(_mm_set1_epi16(short(count)), _mm_setr_epi16(0, 1, 2, 3, 4, 5, 6, 7)));
}
inline Pixels422 firstPixels(const Pixels422 &p, int count) {
  return {{firstLanes(p.y[0], count), firstLanes(p.y[1], count - 8)},
          firstLanes(p.cb, count / 2),
          firstLanes(p.cr, count / 2)};
}
inline Pixels444 firstPixels(Pixels444 p, int count) {
  for (auto &c : p.component) c[0] = firstLanes(c[0], count), c[1] = firstLanes(c[1], count - 8);
  return p;
}

}  // namespace formatters
