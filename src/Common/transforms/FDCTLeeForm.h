/*
 * Transforms an 8x8 block in scalar integers, first the rows, then the columns of their results.
 * Both passes fold their input into sums of mirrored values, which lead to the even frequencies,
 * and differences, which lead to the odd ones. The row pass leaves its results scaled up, and the
 * last weights of the column pass take that out.
 */
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>

// The forward transform in Lee's form, 8 bits: few products, each by 1 / (2 cos t). The encoder prefers the rotation
// form, which is more exact.
namespace transforms {

using LeeBlock = std::array<std::array<int16_t, 8>, 8>;  // [vertical][horizontal frequency]

namespace lee {

// Halves go up, also below zero: rounded(-3, 1, 1) is -1. The product must fit in an int.
constexpr int rounded(int v, int factor, int shift) { return (v * factor + (1 << (shift - 1))) >> shift; }
constexpr int16_t saturate(int v) { return int16_t(std::clamp(v, -32768, 32767)); }

// One row. Sums wrap in 16 bits, which extreme blocks need: later sums bring them back.
inline std::array<int16_t, 8> row(const int16_t *x) {
  using S = int16_t;
  const auto times = [](S v, int factor, int shift) { return saturate(rounded(v, factor, shift)); };
  const S s07 = S((x[0] + x[7]) * 32), s16 = S((x[1] + x[6]) * 32);
  const S s25 = S((x[2] + x[5]) * 32), s34 = S((x[3] + x[4]) * 32);
  const S e0 = S(s07 + s34), e1 = S(s16 + s25);
  const S f = times(S(s07 - s34), 17734, 15), g = times(S(s16 - s25), 21407, 14), h = times(S(f - g), 23170, 15);

  // These differences lack the factor 32 of the sums, so the shifts are five smaller: 16705 / 2^10
  // is 32 * 0.5098.
  const S a = times(S(x[0] - x[7]), 16705, 10), b = times(S(x[3] - x[4]), 20995, 8);
  const S c = times(S(x[1] - x[6]), 19705, 10), d = times(S(x[2] - x[5]), 29490, 10);
  const S p = S(a + b), q = S(c + d);
  const S r = times(S(a - b), 17734, 15), t = times(S(c - d), 21407, 14), k = times(S(r - t), 23170, 15);
  // Halved, p - q fits in 16 bits; shifting by 14 instead of 15 restores the factor 2.
  const S n = times(saturate((p - q) >> 1), 23170, 14), rtk = S(r + t + k);
  return {S(e0 + e1), S(p + q + rtk), S(f + g + h), S(rtk + n), S(e0 - e1), S(n + k), h, k};
}

}  // namespace lee

inline LeeBlock forwardLee(const int16_t *samples) {
  using lee::rounded;
  LeeBlock rows, out;
  for (int y = 0; y < 8; ++y) rows[y] = lee::row(samples + 8 * y);
  for (int u = 0; u < 8; ++u) {
    const auto sum = [&](int i) { return (rows[i][u] + rows[7 - i][u] + 1) >> 1; };
    const auto difference = [&](int i) { return rows[i][u] - rows[7 - i][u]; };
    const int e0 = sum(0) + sum(3), e1 = sum(1) + sum(2);
    const int f = rounded(sum(0) - sum(3), 8867, 14), g = rounded(sum(1) - sum(2), 21407, 14);
    const int h = rounded(f - g, 11585, 14);

    // Half the factors of the row pass, to match the halving in `sum`: 8352 / 2^15 is 0.5098 / 2.
    const int a = rounded(difference(0), 8352, 15), b = rounded(difference(3), 20995, 14);
    const int c = rounded(difference(1), 9852, 15), d = rounded(difference(2), 14745, 15);
    const int p = a + b, q = c + d;
    const int r = rounded(a - b, 8867, 14), s = rounded(c - d, 21407, 14), t = rounded(r - s, 11585, 14);
    const int rst = r + s + t, n = rounded(p - q, 11585, 14);

    // Row results of frequencies 0 and 4 are sqrt(2) too large against the others, hence the
    // smaller weights. For samples of 100, rows[i][0] is 25600, e0 + e1 is 102400, and 102400 *
    // 8191 / 2^20 rounds to 800.
    const bool plain = u % 4 == 0;
    const int weight04 = plain ? 8191 : 11585, weight = plain ? 11585 : 16384;
    const int even[4] = {(e0 + e1) * weight04, (f + g + h) * weight, (e0 - e1) * weight04, h * weight};
    const int odd[4] = {(p + q + rst) * weight, (n + rst) * weight, (n + t) * weight, t * weight};
    for (int i = 0; i < 4; ++i) {
      out[2 * i][u] = lee::saturate((even[i] + (1 << 19)) >> 20);
      // An exact half goes down here but up in the even rows.
      out[2 * i + 1][u] = lee::saturate((odd[i] + (1 << 19) - 1) >> 20);
    }
  }
  return out;
}

}  // namespace transforms
