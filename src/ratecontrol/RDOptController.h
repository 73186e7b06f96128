#pragma once
#include <cstdint>
#include <span>
#include <vector>

#include "levels/FrameArrays.h"

// Chooses a quantiser level for every macroblock of a job: the least distortion whose bits fit the budget, where the
// distortion of a level is its squared scale.
class RDOptController {
 public:
  // Takes the memory for jobs of up to so many macroblocks.
  void reserve(size_t macroblocks) { open.reserve(macroblocks); }

  // Chooses among the levels inside each macroblock's limits; outside them the bit costs must hold 65535. Writes
  // `mbLevel` and `mbBits`. Returns 0, or KRO_ERROR_BIT_COST with a choice of next to the fewest bits when that is
  // still too much.
  int DoRateControl(encoder::FrameArrays &frame, std::span<const uint32_t> macroblocks, uint64_t targetBits);

 private:
  double findLambda(const encoder::FrameArrays &frame, std::span<const uint32_t> macroblocks, uint64_t targetBits);

  // Macroblocks whose level still depends on the search.
  struct Open {
    uint32_t macroblock;
    encoder::LevelWindow range;
    uint8_t level;
  };
  std::vector<Open> open;
};
