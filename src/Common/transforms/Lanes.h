/*
 * Wraps SSE registers so that transforms can be written with ordinary operators. Short8, Int4 and
 * Int1 share addition, subtraction and shifts, which lets one template such as inverse8 run on
 * eight lanes, four lanes or a single value, with the multiplication passed in separately.
 * Constructors from __m128i are implicit, so functions can return the result of an intrinsic
 * directly. The processor must support SSE4.1.
 */
#pragma once

#include <smmintrin.h>

#include <cstdint>

// The lanes of vector registers, with the few operations that the transforms need. Sums and shifts wrap.
namespace transforms {

// Eight 16-bit lanes.
struct Short8 {
  __m128i v;

  Short8() = default;
  Short8(__m128i lanes) : v(lanes) {}
  // Keeps the low 16 bits of `all`, so 32768 becomes -32768. Being explicit, it stops a plain
  // number from turning into lanes unnoticed.
  explicit Short8(int all) : v(_mm_set1_epi16(short(all))) {}
  // load and store need a 16-byte boundary and may fault without one; storeAnywhere takes any
  // address.
  static Short8 load(const int16_t *p) { return _mm_load_si128(reinterpret_cast<const __m128i *>(p)); }
  void store(int16_t *p) const { _mm_store_si128(reinterpret_cast<__m128i *>(p), v); }
  void storeAnywhere(int16_t *p) const { _mm_storeu_si128(reinterpret_cast<__m128i *>(p), v); }

  friend Short8 operator+(Short8 a, Short8 b) { return _mm_add_epi16(a.v, b.v); }
  friend Short8 operator-(Short8 a, Short8 b) { return _mm_sub_epi16(a.v, b.v); }
  friend Short8 operator&(Short8 a, Short8 b) { return _mm_and_si128(a.v, b.v); }
  friend Short8 operator|(Short8 a, Short8 b) { return _mm_or_si128(a.v, b.v); }
  friend Short8 operator<<(Short8 a, int bits) { return _mm_slli_epi16(a.v, bits); }
  // Copies of the sign move in, so results round down: -3 >> 1 is -2.
  friend Short8 operator>>(Short8 a, int bits) { return _mm_srai_epi16(a.v, bits); }
};

inline Short8 min(Short8 a, Short8 b) { return _mm_min_epi16(a.v, b.v); }
inline Short8 max(Short8 a, Short8 b) { return _mm_max_epi16(a.v, b.v); }
inline Short8 addSaturated(Short8 a, Short8 b) { return _mm_adds_epi16(a.v, b.v); }
inline Short8 highHalf(Short8 a, Short8 b) { return _mm_mulhi_epi16(a.v, b.v); }           // a * b >> 16
inline Short8 roundedProduct15(Short8 a, Short8 b) { return _mm_mulhrs_epi16(a.v, b.v); }  // (a * b + 16384) >> 15

// Each lane takes bytes 0 and 1, which are the first lane.
inline Short8 firstInAll(Short8 a) { return _mm_shuffle_epi8(a.v, _mm_set1_epi16(0x0100)); }
inline Short8 withoutFirst(Short8 a) { return _mm_blend_epi16(a.v, _mm_setzero_si128(), 1); }
inline Short8 nextLane(Short8 a) { return _mm_srli_si128(a.v, 2); }
inline Short8 evenLanes(Short8 a) {  // in the lower half
  return _mm_shuffle_epi8(a.v, _mm_setr_epi8(0, 1, 4, 5, 8, 9, 12, 13, 0, 1, 4, 5, 8, 9, 12, 13));
}
inline Short8 lowHalves(Short8 a, Short8 b) { return _mm_unpacklo_epi64(a.v, b.v); }
inline Short8 highHalves(Short8 a, Short8 b) { return _mm_unpackhi_epi64(a.v, b.v); }
inline uint64_t lowBytes(Short8 a) { return uint64_t(_mm_cvtsi128_si64(_mm_packus_epi16(a.v, a.v))); }  // of 0 to 255
inline bool allZero(Short8 a) { return _mm_testz_si128(a.v, a.v); }

// The same lanes without sign.
inline Short8 magnitude(Short8 a) { return _mm_abs_epi16(a.v); }
// Saturates at 65535, so a sum that is too large cannot wrap around and pass a later test against
// a limit.
inline Short8 addUnsigned(Short8 a, Short8 b) { return _mm_adds_epu16(a.v, b.v); }
// With a limit of 1060, 1070 gives 10 and 1000 gives 0. Results for several limits can thus be
// joined with | and tested by one allZero.
inline Short8 excess(Short8 a, int limit) { return _mm_subs_epu16(a.v, Short8(limit).v); }  // 0 up to the limit

// Four 32-bit lanes.
struct Int4 {
  __m128i v;

  Int4() = default;
  Int4(__m128i lanes) : v(lanes) {}
  explicit Int4(int all) : v(_mm_set1_epi32(all)) {}

  friend Int4 operator+(Int4 a, Int4 b) { return _mm_add_epi32(a.v, b.v); }
  friend Int4 operator-(Int4 a, Int4 b) { return _mm_sub_epi32(a.v, b.v); }
  friend Int4 operator*(Int4 a, Int4 b) { return _mm_mullo_epi32(a.v, b.v); }
  friend Int4 operator<<(Int4 a, int bits) { return _mm_slli_epi32(a.v, bits); }
  friend Int4 operator>>(Int4 a, int bits) { return _mm_srai_epi32(a.v, bits); }
};

// One 32-bit value with the same operations, for transforms that go value by value.
struct Int1 {
  int32_t v;

  Int1() = default;
  explicit Int1(int32_t value) : v(value) {}

  // Signed overflow is undefined in C++, so the arithmetic goes through unsigned values and wraps
  // as the lanes of Int4 do.
  friend Int1 operator+(Int1 a, Int1 b) { return Int1(int32_t(uint32_t(a.v) + uint32_t(b.v))); }
  friend Int1 operator-(Int1 a, Int1 b) { return Int1(int32_t(uint32_t(a.v) - uint32_t(b.v))); }
  friend Int1 operator*(Int1 a, Int1 b) { return Int1(int32_t(uint32_t(a.v) * uint32_t(b.v))); }
  friend Int1 operator<<(Int1 a, int bits) { return Int1(int32_t(uint32_t(a.v) << bits)); }
  friend Int1 operator>>(Int1 a, int bits) { return Int1(a.v >> bits); }
};

inline Int4 lowLanes(Short8 a) { return _mm_cvtepi16_epi32(a.v); }
inline Int4 highLanes(Short8 a) { return _mm_cvtepi16_epi32(_mm_srli_si128(a.v, 8)); }
// Puts back together what lowLanes and highLanes split, limiting each value to 16 bits: 40000
// becomes 32767.
inline Short8 saturated(Int4 low, Int4 high) { return _mm_packs_epi32(low.v, high.v); }

// The order becomes 1, 0, 3, 2. Adding the result to the original leaves the sum of each two
// neighbours in both of their lanes.
inline Int4 swapPairs(Int4 a) { return _mm_shuffle_epi32(a.v, 0b10110001); }

// a0 * b0 + a1 * b1 of every pair of lanes.
inline Int4 pairProducts(Short8 a, Short8 b) { return _mm_madd_epi16(a.v, b.v); }
inline Short8 interleaveLow(Short8 a, Short8 b) { return _mm_unpacklo_epi16(a.v, b.v); }
inline Short8 interleaveHigh(Short8 a, Short8 b) { return _mm_unpackhi_epi16(a.v, b.v); }

// Turns rows into columns. Three perfect shuffles: each moves one bit of the row number into the lane number.
[[gnu::always_inline]] inline void transpose(Short8 (&rows)[8]) {
  // The first lane of row 1 goes to row 2, then to row 4, and the last step puts it into lane 1 of
  // row 0.
  for (int step = 0; step < 3; ++step) {
    // A separate array is needed because writing next[1] in place would destroy row 1 before the
    // following round reads it.
    Short8 next[8];
    for (int i = 0; i < 4; ++i) {
      next[2 * i] = interleaveLow(rows[i], rows[i + 4]);
      next[2 * i + 1] = interleaveHigh(rows[i], rows[i + 4]);
    }
    for (int i = 0; i < 8; ++i) rows[i] = next[i];
  }
}

}  // namespace transforms
