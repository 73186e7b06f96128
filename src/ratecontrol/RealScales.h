// The sixteen scales of the model-based rate control. Each is an odd factor times a power of 2, and the level of a
// coefficient at a scale is its level at scale 1 divided by that scale. So once a macroblock's stored levels are
// divided by the odd factor, the bit counter and the row coder treat it like any other.
#pragma once
#include <array>
#include <cstdint>

#include "ratecontrol/BitCounter.h"

namespace ratecontrol {

inline constexpr std::array<int, 16> Quant_Levels_RD = {1, 2, 3, 4, 5, 6, 7, 8, 10, 12, 16, 20, 24, 32, 64, 128};
inline constexpr int coarsestScale = Quant_Levels_RD.back();

// Where each of them stands in that table; 0 for other numbers.
inline constexpr auto QScaleToIndexMap = [] {
  std::array<uint8_t, coarsestScale + 1> map{};
  for (size_t i = 0; i < Quant_Levels_RD.size(); ++i) map[size_t(Quant_Levels_RD[i])] = uint8_t(i);
  return map;
}();

// The nearest of them, the finer one of two.
int FindClosestQuantLevel(double scale);

// Makes a scale the macroblock's for good: its levels at scale 1 are gone afterwards.
void applyScale(encoder::FrameArrays &frame, uint32_t macroblock, int scale);

// Exact bits at these scales. Serves one thread at a time.
class ScaleCounter {
 public:
  explicit ScaleCounter(const encoder::StageResources &stageResources);

  // What the row coder will write for a macroblock of the frame, without its header.
  uint16_t HDquantIntraBlkStats_opti(uint32_t macroblock, int scale);

 private:
  const encoder::StageResources &resources;
  encoder::FrameArrays divided;  // one macroblock
};

}  // namespace ratecontrol
