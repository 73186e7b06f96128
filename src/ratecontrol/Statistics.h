#pragma once
#include <array>
#include <fstream>
#include <span>

#include "levels/StageRecords.h"

namespace ratecontrol {

// For debugging: appends a line for each macroblock to three files in the current folder. They tell its AC bits and its
// squared quantisation error at the scales 1, 2, 4 to 128, and how many of its levels at scale 1 exceed 0, 1, 2, 4
// to 64.
class Statistics {
 public:
  explicit Statistics(const encoder::StageResources &stageResources);
  bool isOpen() const { return bitCost.is_open() && dctStats.is_open() && quantErr.is_open(); }

  // A macroblock whose levels the first stage has stored, and the coefficients that it made them of, in scan order.
  void GetMBStats(uint32_t macroblock, std::span<const int16_t> coefficients);

 private:
  using Line = std::array<uint64_t, encoder::levelCount>;
  struct Cost {
    uint64_t acBits, error;
  };
  Cost HDquantIntraBlkStats(uint32_t macroblock, std::span<const int16_t> coefficients, int level) const;
  Line ComputeDCTStats(uint32_t macroblock) const;
  const catalogue::Weights &getQuantWeightingTable(size_t block) const;

  const encoder::StageResources &resources;
  const size_t blocks;  // of a macroblock
  std::ofstream bitCost, dctStats, quantErr;
};

}  // namespace ratecontrol
