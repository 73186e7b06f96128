// Exact bits of macroblocks at given quantiser levels, from their stored levels: what the row coder will write.
#pragma once
#include <cstdint>
#include <vector>

#include "encoder/FrameArrays.h"

namespace encoder {
struct CodeTables;
}

namespace ratecontrol {

class BitCounter {
 public:
  static constexpr int most = 3;  // levels counted in one visit

  // `limit` is the largest level that the escape field holds.
  BitCounter(const encoder::CodeTables &codes, int limit);

  // Bits of macroblock m at the levels low, low + 1, ..., without its header.
  void count(const encoder::FrameArrays &frame, uint32_t m, int low, int levels, uint16_t *bits) const;
  uint16_t count(const encoder::FrameArrays &frame, uint32_t m, int level) const {
    uint16_t bits;
    count(frame, m, level, 1, &bits);
    return bits;
  }

 private:
  template <int levels>
  void countLevels(const encoder::FrameArrays &frame, uint32_t m, int low, uint16_t *bits) const;

  // Of levels below 16, shifted right by 0 to 2: bits without a run, and what a run before them adds to the code.
  alignas(16) uint8_t plainBits_[most][16];
  alignas(16) uint8_t runExtra_[most][16];
  // What larger levels take beyond what the tables above say for their low four bits; by the number of shifts for which
  // the position before is not zero, then by level.
  struct Correction {
    int16_t bits[4];
  };
  std::vector<Correction> corrections_[most + 1];
  // Bits of the run codes of eight positions, and the zeros open behind them: by the zeros open before, then by a mask
  // of the positions that are not zero.
  uint16_t runSteps_[64 * 256];
};

}  // namespace ratecontrol
