/*
 * Measures a macroblock whose levels are stored and appends the results to three text files, one
 * line to each. GetMBStats first goes through the shifts that stand for the scales, getting the AC
 * bits and the squared error at each, and then counts the levels above each threshold. The levels
 * come from the shared frame arrays and are only read.
 */
#include "ratecontrol/Statistics.h"

#include <string>

#include "Common/transforms/CoefficientOrder.h"
#include "Common/types/Quantisation.h"
#include "levels/StoredLevels.h"
#include "ratecontrol/BitCounter.h"

namespace ratecontrol {
namespace {

constexpr int thresholds[] = {0, 1, 2, 4, 8, 16, 32, 64};

// Plain digits, whatever the locale.
void writeLine(std::ofstream &file, std::span<const uint64_t> numbers, const char *end) {
  for (size_t i = 0; i < numbers.size(); ++i)
    file << std::to_string(numbers[i]) << (i + 1 < numbers.size() ? " " : end);
  // Flushed line by line, so the files keep what was measured should the encoder crash later.
  file.flush();
}

}  // namespace

Statistics::Statistics(const encoder::StageResources &stageResources)
    : resources(stageResources),
      blocks(size_t(resources.getNumDCTBlocksInMB())),
      bitCost("bitCostRGB.txt", std::ios::app),
      dctStats("dctStatsRGB.txt", std::ios::app),
      quantErr("quantErrRGB.txt", std::ios::app) {}

void Statistics::GetMBStats(uint32_t macroblock, std::span<const int16_t> coefficients) {
  Line bits, errors;
  for (size_t level = 0; level < bits.size(); ++level) {
    const Cost cost = HDquantIntraBlkStats(macroblock, coefficients, int(level));
    bits[level] = cost.acBits, errors[level] = cost.error;
  }
  writeLine(bitCost, bits, " \n");
  writeLine(quantErr, errors, " \n");
  writeLine(dctStats, ComputeDCTStats(macroblock), "\n");
}

// The error is that of the coefficients as a decoder restores them.
Statistics::Cost Statistics::HDquantIntraBlkStats(uint32_t macroblock, std::span<const int16_t> coefficients,
                                                  int level) const {
  const encoder::FrameArrays &frame = *resources.arrays;
  const uint32_t shift = catalogue::quantiserShift(*resources.vcid);
  // exactBits includes the overhead, so mbOverheadBits must be filled for this macroblock first.
  Cost cost{exactBits(resources, macroblock, level) - frame.mbOverheadBits[macroblock], 0};
  for (size_t b = 0; b < blocks; ++b)
    for (size_t position = 1; position < 64; ++position) {
      // Weights are indexed by position, levels and coefficients by k.
      const int k = ZigZagShort[position];
      const auto coded = uint32_t(encoder::magnitudeOf(frame, macroblock * blocks + b, k) >> level);
      // At shift 2, a level of 13 is coded as 3 and a weight of 20 becomes 80, which makes up for
      // the division.
      const uint32_t product = uint32_t(getQuantWeightingTable(b)[position]) << level;
      const int64_t restored = coded ? catalogue::dequantised(coded, product, shift) : 0;
      const int64_t difference = std::abs(coefficients[64 * b + size_t(k)]) - restored;
      cost.error += uint64_t(difference * difference);
    }
  return cost;
}

Statistics::Line Statistics::ComputeDCTStats(uint32_t macroblock) const {
  Line counts{};
  for (size_t b = 0; b < blocks; ++b)
    for (int k = 1; k < 64; ++k) {
      const int level = encoder::magnitudeOf(*resources.arrays, macroblock * blocks + b, k);
      // A level of 5 adds to the counts for 0, 1, 2 and 4, so the numbers never rise along a line.
      for (size_t i = 0; i < counts.size(); ++i) counts[i] += level > thresholds[i];
    }
  return counts;
}

const catalogue::Weights &Statistics::getQuantWeightingTable(size_t block) const {
  const bool luma = block < 4 || resources.compressionType == KRO_COMPRESSION_444;
  return luma ? *resources.vcid->lumaWeights : *resources.vcid->chromaWeights;
}

}  // namespace ratecontrol
