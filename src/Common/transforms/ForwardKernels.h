#pragma once

#include <array>
#include <utility>

#include "Common/transforms/CoefficientOrder.h"
#include "Common/transforms/Lanes.h"

// The forward transform of one block in registers, for samples of the coded depth less half its range: nothing
// overflows for these. Coefficients are orthonormal, at 12 bits a quarter of that.
namespace transforms {

// Horizontal frequency in each lane of a transformed block; row v holds vertical frequency v. Whatever reads the rows
// next has tables of its own, which absorb this order.
inline constexpr std::array<int, 8> forwardLanes = {0, 2, 1, 3, 4, 5, 7, 6};

namespace forward {

// Cosines and sines of k / 16 pi, 15 fraction bits.
enum : int { cos1 = 32138, sin1 = 6393, cos3 = 27246, sin3 = 18205, cos6 = 30274, sin6 = 12540, cos4 = 23170 };

inline Short8 pairs(int even, int odd) { return _mm_set1_epi32(int(uint32_t(odd) << 16 | uint16_t(even))); }
inline Short8 lowAndHigh(Int4 low, Int4 high) { return _mm_blend_epi16(low.v, high.v, 0xAA); }
inline Int4 lowLanesOf(Int4 a, Int4 b) { return _mm_unpacklo_epi32(a.v, b.v); }
inline Int4 highLanesOf(Int4 a, Int4 b) { return _mm_unpackhi_epi32(a.v, b.v); }
inline Int4 lowPairsOf(Int4 a, Int4 b) { return _mm_unpacklo_epi64(a.v, b.v); }
inline Int4 highPairsOf(Int4 a, Int4 b) { return _mm_unpackhi_epi64(a.v, b.v); }
template <int Lanes>
Short8 select(Short8 a, Short8 b) {
  return _mm_castps_si128(_mm_shuffle_ps(_mm_castsi128_ps(a.v), _mm_castsi128_ps(b.v), Lanes));
}

// Four rows to eight horizontal frequencies, one row in each lane, with 15 fraction bits and `round` added to them.
// Frequencies 0 and 4 are whole numbers and stay so.
[[gnu::always_inline]] inline void rowPass(const Short8 (&rows)[4], Int4 round, Int4 (&out)[8]) {
  Short8 sums[2], differences[2];
  for (int i = 0; i < 2; ++i) {
    const __m128i a = rows[2 * i].v, b = rows[2 * i + 1].v;
    const __m128i mirror = _mm_setr_epi8(6, 7, 4, 5, 2, 3, 0, 1, 14, 15, 12, 13, 10, 11, 8, 9);
    const Short8 left = _mm_unpacklo_epi64(a, b), right = _mm_shuffle_epi8(_mm_unpackhi_epi64(a, b), mirror);
    sums[i] = left + right;
    differences[i] = left - right;
  }
  const Short8 s01 = select<0x88>(sums[0], sums[1]), s23 = select<0xDD>(sums[0], sums[1]);
  const Short8 s32 = _mm_shuffle_epi8(s23.v, _mm_setr_epi8(2, 3, 0, 1, 6, 7, 4, 5, 10, 11, 8, 9, 14, 15, 12, 13));
  const Short8 e01 = s01 + s32, e23 = s01 - s32;
  const Short8 d01 = select<0x88>(differences[0], differences[1]), d23 = select<0xDD>(differences[0], differences[1]);
  const Short8 d03 = _mm_blend_epi16(d01.v, d23.v, 0xAA), d21 = _mm_blend_epi16(d23.v, d01.v, 0xAA);

  const Int4 a = pairProducts(d03, pairs(cos3, -sin3)) + round, b = pairProducts(d21, pairs(cos1, sin1));
  const Int4 c = pairProducts(d03, pairs(sin3, cos3)), d = pairProducts(d21, pairs(-sin1, cos1));
  const Int4 ab = a + b, cd = c + d;
  out[0] = pairProducts(e01, pairs(1, 1));
  out[1] = ab + cd;
  out[2] = pairProducts(e23, pairs(cos6, sin6)) + round;
  out[3] = a - b;
  out[4] = pairProducts(e01, pairs(1, -1));
  out[5] = c - d + round;
  out[6] = pairProducts(e23, pairs(sin6, -cos6)) + round;
  out[7] = ab - cd;
}

// The odd half of a column pass: the two rotations of the differences (0 - 7, 3 - 4) and (1 - 6, 2 - 5).
struct Rotations {
  Int4 a, b, c, d;
  Rotations(Short8 d0734, Short8 d1625)
      : a(pairProducts(d0734, pairs(cos3, -sin3))),
        b(pairProducts(d1625, pairs(sin1, cos1))),
        c(pairProducts(d0734, pairs(sin3, cos3))),
        d(pairProducts(d1625, pairs(cos1, -sin1))) {}
};

// The horizontal frequencies 0, 1, 4 and 7 leave the row pass sqrt(2) too large, the others 2, 3, 5 and 6 at scale.
// The column passes take the two groups apart and leave eight times the coefficients.
inline constexpr int groups[2][4] = {{0, 1, 4, 7}, {2, 3, 5, 6}};

// A column's sums and differences are linear, so they come first, on whole rows of samples. Of every pair of rows that
// the column pass multiplies together, one is in `even`, the other in `odd`.
inline void columnPass8(const Int4 (&even)[8], const Int4 (&odd)[8], Short8 (&rows)[8]) {
  const Int4 half(1 << 14);
  Short8 by04[2], by26[2], by17[2], by35[2];
  for (int group = 0; group < 2; ++group) {
    Int4 in[4];
    for (int i = 0; i < 4; ++i) {
      const int u = groups[group][i];
      in[i] = u % 4 ? lowAndHigh(even[u] >> 13, odd[u] << 3).v : lowAndHigh(even[u] << 2, odd[u] << 18).v;
    }
    const Int4 low01 = lowLanesOf(in[0], in[1]), low23 = lowLanesOf(in[2], in[3]);
    const Int4 high01 = highLanesOf(in[0], in[1]), high23 = highLanesOf(in[2], in[3]);
    const Short8 f04 = lowPairsOf(low01, low23).v, g = highPairsOf(low01, low23).v;
    const auto [a, b, c, d] = Rotations(lowPairsOf(high01, high23).v, highPairsOf(high01, high23).v);

    by04[group] = highHalf(f04, Short8(group ? cos4 : 16383));
    by26[group] = highHalf(saturated((pairProducts(g, pairs(cos6, sin6)) + half) >> 15,
                                     (pairProducts(g, pairs(sin6, -cos6)) + half) >> 15),
                           Short8(group ? 32767 : cos4));
    if (group == 0) {
      const Int4 p = (a + b) >> 1, q = (c + d) >> 1;
      by17[group] = saturated((p + q) >> 16, (p - q) >> 16);
      by35[group] = highHalf(saturated((a - b + half) >> 15, (c - d + half) >> 15), Short8(cos4));
    } else {
      const Int4 p = (a + b + half) >> 15, q = (c + d + half) >> 15;
      by17[group] = highHalf(saturated(p + q, p - q), Short8(cos4));
      // Frequency 5 is only halved. There is no factor 32768, so it goes in negated.
      by35[group] = highHalf(saturated((a - b + half) >> 15, (d - c + Int4(32767)) >> 15),
                             _mm_setr_epi16(32767, 32767, 32767, 32767, -32768, -32768, -32768, -32768));
    }
  }
  rows[0] = lowAndHigh(by04[0].v, Int4(by04[1].v) << 16);
  rows[4] = lowAndHigh(Int4(by04[0].v) >> 16, by04[1].v);
  rows[2] = interleaveLow(by26[0], by26[1]), rows[6] = interleaveHigh(by26[0], by26[1]);
  rows[1] = interleaveLow(by17[0], by17[1]), rows[7] = interleaveHigh(by17[0], by17[1]);
  rows[3] = interleaveLow(by35[0], by35[1]), rows[5] = interleaveHigh(by35[0], by35[1]);
}

// At 10 and 12 bits the sums keep their fraction bits.
template <int Depth>
[[gnu::always_inline]] inline void columnPassDeep(const Int4 (&even)[8], const Int4 (&odd)[8], Short8 (&rows)[8]) {
  constexpr int sumShift = Depth == 10 ? 1 : 3, differenceShift = Depth == 10 ? 14 : 16;
  const Int4 one(1), half(1 << 12);
  Int4 out[2][8];  // 2^19 times the coefficients
  for (int group = 0; group < 2; ++group) {
    const auto &u = groups[group];
    const Int4 even01 = lowLanesOf(even[u[0]], even[u[1]]), even23 = lowLanesOf(even[u[2]], even[u[3]]);
    const Int4 odd01 = lowLanesOf(odd[u[0]], odd[u[1]]), odd23 = lowLanesOf(odd[u[2]], odd[u[3]]);
    const Int4 s07 = lowPairsOf(even01, even23) >> sumShift, s16 = highPairsOf(even01, even23) >> sumShift;
    const Int4 s34 = lowPairsOf(odd01, odd23) >> sumShift, s25 = highPairsOf(odd01, odd23) >> sumShift;
    Int4 in[4];
    for (int i = 0; i < 4; ++i)
      in[i] = lowAndHigh(even[u[i]] >> differenceShift, odd[u[i]] << (16 - differenceShift)).v;
    const Int4 high01 = highLanesOf(in[0], in[1]), high23 = highLanesOf(in[2], in[3]);
    const Rotations r(lowPairsOf(high01, high23).v, highPairsOf(high01, high23).v);
    const Int4 a = (r.a + one) >> 1, b = (r.b + one) >> 1, c = (r.c + one) >> 1, d = (r.d + one) >> 1;

    const Int4 e0 = (s07 + s34 + one) >> 1, e1 = (s16 + s25 + one) >> 1, quarter(1 << 10), g(1 << 13);
    const Short8 g23 = lowAndHigh((s07 - s34 + g) >> 14, (s16 - s25 + g) << 2);
    const Int4 scale04(group ? cos4 : 16383), scale26(group ? 32767 : cos4);
    Int4(&f)[8] = out[group];
    f[0] = ((e0 + e1 + quarter) >> 11) * scale04;
    f[4] = ((e0 - e1 + quarter) >> 11) * scale04;
    f[2] = ((pairProducts(g23, pairs(cos6, sin6)) + half) >> 13) * scale26;
    f[6] = ((pairProducts(g23, pairs(sin6, -cos6)) + half) >> 13) * scale26;
    f[3] = ((a - b + half) >> 13) * scale26;
    Int4 p = (a + b) >> 1, q = (c + d) >> 1;
    if (group == 0) {
      f[5] = ((c - d + half) >> 13) * Int4(cos4);
    } else {
      f[5] = (c - d) << 2;
      p = (((p + half) >> 13) * Int4(cos4)) >> 1;
      q = (((q + half) >> 13) * Int4(cos4)) >> 1;
    }
    f[1] = (p + q) << 2;
    f[7] = (p - q) << 2;
  }
  for (int v = 0; v < 8; ++v) rows[v] = lowAndHigh(out[0][v] >> 16, out[1][v]);
}

}  // namespace forward

// A block between its two passes.
struct HalfTransformed {
  Int4 even[8], odd[8];
};

// From samples, row by row.
template <int Depth>
[[gnu::always_inline]] inline void forwardRows(const Short8 (&x)[8], HalfTransformed &half) {
  static_assert(Depth == 8 || Depth == 10 || Depth == 12);
  const Short8 s07 = x[0] + x[7], s34 = x[3] + x[4], s16 = x[1] + x[6], s25 = x[2] + x[5];
  const Short8 d07 = x[0] - x[7], d34 = x[3] - x[4], d16 = x[1] - x[6], d25 = x[2] - x[5];
  auto &[even, odd] = half;
  if constexpr (Depth == 8) {
    const Short8 e0 = s07 + s34, e1 = s16 + s25;
    const Int4 round(1 << 12);
    forward::rowPass({e0 + e1, s07 - s34, d07, d16}, round, even);
    forward::rowPass({e0 - e1, s16 - s25, d34, d25}, round, odd);
  } else {
    const Int4 round = Depth == 10 ? _mm_setr_epi32(1, 1, 1 << 13, 1 << 13) : _mm_setr_epi32(4, 4, 1 << 15, 1 << 15);
    forward::rowPass({s07, s16, d07, d16}, round, even);
    forward::rowPass({s34, s25, d34, d25}, round, odd);
    for (int u : {0, 4}) even[u] = (even[u] << 15) + round, odd[u] = (odd[u] << 15) + round;
  }
}

// To coefficients, lanes in the order of `forwardLanes`.
template <int Depth>
[[gnu::always_inline]] inline void forwardColumns(const HalfTransformed &half, Short8 (&rows)[8]) {
  if constexpr (Depth == 8)
    forward::columnPass8(half.even, half.odd, rows);
  else
    forward::columnPassDeep<Depth>(half.even, half.odd, rows);
  for (Short8 &row : rows) row = roundedProduct15(row, Short8(1 << 12));  // (row + 4) >> 3
}

template <int Depth>
[[gnu::always_inline]] inline void forwardBlock(const Short8 (&x)[8], Short8 (&rows)[8]) {
  HalfTransformed half;
  forwardRows<Depth>(x, half);
  forwardColumns<Depth>(half, rows);
}

// Lanes of a transformed block to the places that `order` gives to the natural positions. Two rows may have been packed
// into one vector of bytes.
template <const std::array<int16_t, 64> &Order, size_t Vectors>
[[gnu::always_inline]] inline void storeOrdered(const Short8 (&in)[Vectors], void *out) {
  static_assert(Vectors == 4 || Vectors == 8);
  constexpr int bytes = Vectors / 4, perVector = 16 / bytes;  // of an element, and elements
  using Mask = std::array<int8_t, 16>;
  static constexpr Mask none = [] {
    Mask mask{};
    mask.fill(-1);
    return mask;
  }();
  static constexpr auto masks = [] {
    std::array<std::array<Mask, Vectors>, Vectors> all{};  // [to][from]
    for (auto &to : all) to.fill(none);
    for (int i = 0; i < 64; ++i) {
      const int place = Order[i / 8 * 8 + forwardLanes[i % 8]];
      Mask &mask = all[place / perVector][i / perVector];
      for (int byte = 0; byte < bytes; ++byte)
        mask[place % perVector * bytes + byte] = int8_t(i % perVector * bytes + byte);
    }
    return all;
  }();
  const auto part = [&]<size_t I>(__m128i &places) {
    constexpr const Mask &mask = masks[I / Vectors][I % Vectors];
    if constexpr (mask != none)
      places = _mm_or_si128(
          places, _mm_shuffle_epi8(in[I % Vectors].v, _mm_loadu_si128(reinterpret_cast<const __m128i *>(mask.data()))));
  };
  [&]<size_t... I>(std::index_sequence<I...>) {
    __m128i places[Vectors] = {};
    (part.template operator()<I>(places[I / Vectors]), ...);
    for (size_t i = 0; i < Vectors; ++i) _mm_store_si128(static_cast<__m128i *>(out) + i, places[i]);
  }
  (std::make_index_sequence<Vectors * Vectors>());
}

}  // namespace transforms
