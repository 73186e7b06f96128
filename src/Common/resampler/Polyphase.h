#pragma once

#include <smmintrin.h>

#include <algorithm>
#include <vector>

#include "Common/resampler/FilterBanks.h"

namespace resampler {

// How far the filters reach beyond the ends of a line when they work on four groups at a time.
constexpr int before = 7, after = 32;

// value / 2^bits to the nearest integer. Halves are rounded up, or away from zero.
template <bool up>
constexpr int rounded(int value, int bits) {
  return (value + (1 << (bits - 1)) + (up ? 0 : value >> 31)) >> bits;
}

// The filtered samples of four groups, divided by 2^bits.
struct PlainSums {
  template <const FILTERBANK &bank, int bits, bool up>
  static void filter(const int16_t *group, int16_t *out) {
    for (int i = 0; i < 4 * bank.outputsPerGroup; ++i) {
      const FILTERBANK::Phase &phase = bank.phases[size_t(i % bank.outputsPerGroup)];
      const int16_t *window = group + i / bank.outputsPerGroup * bank.inputsPerGroup + phase.first;
      int sum = 0;
      for (int k = 0; k < bank.window; ++k) sum += phase.taps[size_t(k)] * window[k];
      out[i] = int16_t(rounded<up>(sum, bits));
    }
  }
};
struct SimdSums {
  // The sums of neighbouring lanes. The instruction that does the same takes longer than these three.
  static __m128i addPairs(__m128i a, __m128i b) {
    const __m128 left = _mm_castsi128_ps(a), right = _mm_castsi128_ps(b);
    return _mm_add_epi32(_mm_castps_si128(_mm_shuffle_ps(left, right, 0b10001000)),
                         _mm_castps_si128(_mm_shuffle_ps(left, right, 0b11011101)));
  }

  template <const FILTERBANK &bank, int bits, bool up>
  static void filter(const int16_t *group, int16_t *out) {
    const auto load = [](const int16_t *p) { return _mm_loadu_si128(reinterpret_cast<const __m128i *>(p)); };
    const auto products = [&](int i) {
      const FILTERBANK::Phase &phase = bank.phases[size_t(i % bank.outputsPerGroup)];
      const int16_t *window = group + i / bank.outputsPerGroup * bank.inputsPerGroup + phase.first;
      __m128i sum = _mm_madd_epi16(load(window), load(phase.taps.data()));
      if (bank.window == 16) sum = _mm_add_epi32(sum, _mm_madd_epi16(load(window + 8), load(phase.taps.data() + 8)));
      return sum;
    };
#pragma GCC unroll 4
    for (int i = 0; i < 4 * bank.outputsPerGroup; i += 4) {
      __m128i sums = addPairs(addPairs(products(i), products(i + 1)), addPairs(products(i + 2), products(i + 3)));
      if (!up) sums = _mm_add_epi32(sums, _mm_srai_epi32(sums, 31));
      sums = _mm_srai_epi32(_mm_add_epi32(sums, _mm_set1_epi32(1 << (bits - 1))), bits);
      _mm_storel_epi64(reinterpret_cast<__m128i *>(out + i), _mm_packs_epi32(sums, sums));
    }
  }
};

// Copies every `step`th sample, n of them, to `scratchLine` and repeats the first and the last one, as far as filters
// reach. `scratchLine` grows only for a line that is longer than the configured one.
template <class Rule, class Sample>
const int16_t *prolong(const Sample *line, int n, int step, std::vector<int16_t> &scratchLine) {
  if (scratchLine.size() < size_t(before + n + after)) scratchLine.resize(size_t(before + n + after));
  int16_t *samples = scratchLine.data() + before;
  for (int i = 0; i < n; ++i) samples[i] = int16_t(Rule::enter(line[i * step]));
  std::fill_n(scratchLine.data(), before, samples[0]);
  std::fill_n(samples + n, after, samples[n - 1]);
  return samples;
}

template <class Sums, const FILTERBANK &bank, class Rule, class Sample>
void filterGroups(const int16_t *samples, int groups, Sample *out) {
  constexpr int most = 64;
  int16_t filtered[most * bank.outputsPerGroup];
  for (; groups > 0; groups -= most, samples += most * bank.inputsPerGroup) {
    const int count = std::min(groups, most);
    for (int i = 0; i < count; i += 4)
      Sums::template filter<bank, bank.shift + Rule::extraBits, Rule::roundsUp>(samples + i * bank.inputsPerGroup,
                                                                                filtered + i * bank.outputsPerGroup);
    for (int i = 0; i < count * bank.outputsPerGroup; ++i) *out++ = Sample(Rule::leave(filtered[i]));
  }
}

// Changes the width of a line of n samples. A rule, below, says how they enter and leave the filter.
template <class Sums, const FILTERBANK &bank, class Rule, class Sample>
void polyphase(const Sample *line, int n, std::vector<int16_t> &scratchLine, Sample *out) {
  filterGroups<Sums, bank, Rule>(prolong<Rule>(line, n, 1, scratchLine),
                                 (n + bank.inputsPerGroup - 1) / bank.inputsPerGroup, out);
}

// Samples at the 10-bit scale pass the filters with a precision of 8 bits, as multiples of 4 around 0.
struct EightBits {
  static constexpr int extraBits = 2;
  static constexpr bool roundsUp = false;
  static int cut(int x) { return 4 * rounded<false>(x, 2); }
};
struct Narrowed : EightBits {
  static int enter(int x) { return cut(std::clamp(x, -508, 507)); }
  static int leave(int x) { return std::min(4 * std::clamp(x, -127, 127), 507); }
};
struct Widened : EightBits {
  static int enter(int x) { return cut(std::clamp(x, 4, 1019) - 512); }
  static int leave(int x) { return 512 + 4 * std::clamp(x, -127, 126); }
};
// The same for bytes.
struct NarrowedBytes : EightBits {
  static int enter(int x) { return std::clamp(4 * x - 512, -508, 507); }
  static int leave(int x) { return 128 + std::clamp(x, -128, 127); }
};
struct WidenedBytes : EightBits {
  static int enter(int x) { return 4 * x - 512; }
  static int leave(int x) { return 128 + std::clamp(x, -127, 126); }
};

struct PlainBytes {
  static constexpr int extraBits = 0;
  static constexpr bool roundsUp = true;
  static int enter(int x) { return x; }
  static int leave(int x) { return std::clamp(x, 0, 255); }
};

}  // namespace resampler
