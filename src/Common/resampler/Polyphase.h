#pragma once

#include <smmintrin.h>

#include <algorithm>

#include "Common/resampler/FilterBanks.h"

namespace resampler {

// How far the filters reach beyond the ends of a line when they work on four groups at a time.
constexpr int before = 7, after = 32;

// The sums of four groups.
struct PlainSums {
  template <const FILTERBANK &bank>
  static void add(const int16_t *group, int32_t *sums) {
    for (int i = 0; i < 4 * bank.outputs; ++i) {
      const FILTERBANK::Phase &phase = bank.phases[size_t(i % bank.outputs)];
      const int16_t *window = group + i / bank.outputs * bank.inputs + phase.first;
      sums[i] = 0;
      for (int k = 0; k < bank.window; ++k) sums[i] += phase.taps[size_t(k)] * window[k];
    }
  }
};
struct SimdSums {
  template <const FILTERBANK &bank>
  static void add(const int16_t *group, int32_t *sums) {
    const auto load = [](const int16_t *p) { return _mm_loadu_si128(reinterpret_cast<const __m128i *>(p)); };
    const auto products = [&](int i) {
      const FILTERBANK::Phase &phase = bank.phases[size_t(i % bank.outputs)];
      const int16_t *window = group + i / bank.outputs * bank.inputs + phase.first;
      __m128i sum = _mm_madd_epi16(load(window), load(phase.taps.data()));
      if (bank.window == 16) sum = _mm_add_epi32(sum, _mm_madd_epi16(load(window + 8), load(phase.taps.data() + 8)));
      return sum;
    };
#pragma GCC unroll 4
    for (int i = 0; i < 4 * bank.outputs; i += 4)
      _mm_storeu_si128(reinterpret_cast<__m128i *>(sums + i),
                       _mm_hadd_epi32(_mm_hadd_epi32(products(i), products(i + 1)),
                                      _mm_hadd_epi32(products(i + 2), products(i + 3))));
  }
};

// A rule says how samples enter a filter and what becomes of a sum.

// Copies every `step`th sample, n of them, to `work` and repeats the first and the last one, as far as filters reach.
template <class Rule, class Sample>
const int16_t *prolong(const Sample *line, int n, int step, int16_t *work) {
  int16_t *samples = work + before;
  for (int i = 0; i < n; ++i) samples[i] = int16_t(Rule::enter(line[i * step]));
  std::fill_n(work, before, samples[0]);
  std::fill_n(samples + n, after, samples[n - 1]);
  return samples;
}

template <class Sums, const FILTERBANK &bank, class Rule, class Sample>
void filterGroups(const int16_t *samples, int groups, Sample *out) {
  const auto filterFour = [&](int group, Sample *to) {
    int32_t sums[4 * bank.outputs];
    Sums::template add<bank>(samples + group * bank.inputs, sums);
    for (int i = 0; i < 4 * bank.outputs; ++i) to[i] = Sample(Rule::leave(sums[i], bank.shift));
  };
  int group = 0;
  for (; group + 4 <= groups; group += 4) filterFour(group, out + group * bank.outputs);
  if (group == groups) return;
  Sample rest[4 * bank.outputs];
  filterFour(group, rest);
  std::copy_n(rest, (groups - group) * bank.outputs, out + group * bank.outputs);
}

// Changes the width of a line of n samples. `work` has room for `before` and `after` samples more.
template <class Sums, const FILTERBANK &bank, class Rule, class Sample>
void polyphase(const Sample *line, int n, int16_t *work, Sample *out) {
  filterGroups<Sums, bank, Rule>(prolong<Rule>(line, n, 1, work), (n + bank.inputs - 1) / bank.inputs, out);
}

// value / 2^bits to the nearest integer, halves away from zero.
constexpr int rounded(int value, int bits) { return (value + (1 << (bits - 1)) - (value < 0)) >> bits; }

// Samples at the 10-bit scale pass the filters with a precision of 8 bits, as multiples of 4 around 0.
struct Narrowed {
  static int enter(int x) { return 4 * rounded(std::clamp(x, -508, 507), 2); }
  static int leave(int sum, int shift) { return std::clamp(4 * rounded(sum, shift + 2), -508, 507); }
};
struct Widened {
  static int enter(int x) { return Narrowed::enter(x - 512); }
  static int leave(int sum, int shift) { return 512 + 4 * std::clamp(rounded(sum, shift + 2), -127, 126); }
};
// The same for bytes.
struct NarrowedBytes {
  static int enter(int x) { return std::clamp(4 * x - 512, -508, 507); }
  static int leave(int sum, int shift) { return 128 + std::clamp(rounded(sum, shift + 2), -128, 127); }
};
struct WidenedBytes {
  static int enter(int x) { return 4 * x - 512; }
  static int leave(int sum, int shift) { return 128 + std::clamp(rounded(sum, shift + 2), -127, 126); }
};
struct PlainBytes {
  static int enter(int x) { return x; }
  static int leave(int sum, int shift) { return std::clamp((sum + (1 << (shift - 1))) >> shift, 0, 255); }
};

}  // namespace resampler
