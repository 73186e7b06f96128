// Exact bits of macroblocks at given quantiser levels: what the row coder will write, without the headers.
#pragma once
#include <smmintrin.h>

#include <cstdint>
#include <vector>

#include "levels/StageRecords.h"

namespace ratecontrol {

class BitCounter {
 public:
  static constexpr int mostLevels = 3;  // counted in one visit

  explicit BitCounter(const encoder::CodeTables &codes);

  // Bits of macroblock m at the quantiser levels low, low + 1, ...
  void count(const encoder::FrameArrays &frame, uint32_t m, int low, int levels, uint16_t *bits) const;
  uint16_t count(const encoder::FrameArrays &frame, uint32_t m, int level) const {
    uint16_t bits;
    count(frame, m, level, 1, &bits);
    return bits;
  }

 private:
  template <int levels>
  void countLevels(const encoder::FrameArrays &frame, uint32_t m, int low, uint16_t *bits) const;
  // Adds the bits of the first 16 * `vectors` values of a block: of their own codes to `sums`, of run codes to `runs`.
  template <int levels, int vectors>
  void countBlock(const __m128i (&values)[4], __m128i (&sums)[levels], uint32_t (&runs)[levels]) const;

  // Below, k stands for the k-th quantiser level of a visit: a value counts there as value >> k.

  // Values below 16: bits of the code without a run before it, and what a run adds to them.
  alignas(16) uint8_t plainBits_[mostLevels][16];
  alignas(16) uint8_t runExtra_[mostLevels][16];
  // Other values are counted as their low four bits first. This makes up for it: by the number of levels at which the
  // position before is coded, then by value.
  struct Correction {
    int16_t bits[4];
  };
  std::vector<Correction> corrections_[mostLevels + 1];
  // Run codes of eight positions: by the zeros that are open before them and a mask of those that are coded, the zeros
  // open behind them << 8 | bits.
  uint16_t runSteps_[64][256];
};

inline uint32_t exactBits(const encoder::StageResources &resources, uint32_t macroblock, int level) {
  return resources.bitCounter->count(*resources.arrays, macroblock, level);
}

}  // namespace ratecontrol
