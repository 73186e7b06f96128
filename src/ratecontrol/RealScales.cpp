/*
 * Makes scales between the powers of two possible by splitting a scale into an odd factor, by
 * which the levels are divided, and a power of two, which is passed on as the level. Trial counts
 * work on a private copy, while applying a scale changes the frame itself.
 */
#include "ratecontrol/RealScales.h"

#include <algorithm>
#include <bit>
#include <numeric>

#include "levels/StoredLevels.h"

namespace ratecontrol {
namespace {

using namespace encoder;

// Scale 24 splits into level 3 and odd factor 3. The scale must be positive, since 0 has no lowest
// set bit to shift by.
int levelOf(int scale) { return std::countr_zero(unsigned(scale)); }
int oddFactorOf(int scale) { return scale >> levelOf(scale); }

// The target may be the source: a block that needs its magnitudes in full afterwards had a place for them before.
void divideLevels(const FrameArrays &from, uint32_t source, int divisor, FrameArrays &to, uint32_t target) {
  const auto blocks = size_t(from.blocksPerMacroblock);
  for (size_t b = 0; b < blocks; ++b) {
    const size_t in = source * blocks + b, out = target * blocks + b;
    BlockLevels levels;
    BlockMagnitudes magnitudes;
    for (int k = 0; k < 64; ++k) {
      magnitudes.value[k] = uint16_t(magnitudeOf(from, in, k) / divisor);
      const int stored = std::min<int>(magnitudes.value[k], storedMost);
      levels.value[k] = int8_t(from.levels[in].value[k] < 0 ? -stored : stored);
    }
    // Written only after the whole block has been read, which lets source and target be the same
    // block.
    to.levels[out] = levels;
    if (std::ranges::max(magnitudes.value) >= storedMost) to.magnitudes[to.magnitudesAt[out]] = magnitudes;
  }
}

}  // namespace

int FindClosestQuantLevel(double scale) {
  if (scale <= 1) return 1;
  const auto above = std::ranges::lower_bound(Quant_Levels_RD, scale);
  if (above == Quant_Levels_RD.end()) return coarsestScale;
  return scale - above[-1] <= *above - scale ? above[-1] : *above;
}

// An odd factor above 1 divides the stored levels in place, so applying scale 6 twice would divide
// them by 3 twice.
void applyScale(FrameArrays &frame, uint32_t macroblock, int scale) {
  frame.mbLevel[macroblock] = uint16_t(levelOf(scale));
  frame.oddFactor[macroblock] = uint8_t(oddFactorOf(scale));
  if (oddFactorOf(scale) > 1) divideLevels(frame, macroblock, oddFactorOf(scale), frame, macroblock);
}

ScaleCounter::ScaleCounter(const StageResources &stageResources) : resources(stageResources) {
  divided.resize(1, resources.getNumDCTBlocksInMB());
  std::iota(divided.magnitudesAt.get(), divided.magnitudesAt.get() + divided.blocksPerMacroblock, 0);
}

// Odd factors go through the one shared copy, so calls on the same counter must not overlap.
uint16_t ScaleCounter::HDquantIntraBlkStats_opti(uint32_t macroblock, int scale) {
  const FrameArrays &frame = *resources.arrays;
  if (oddFactorOf(scale) == 1) return resources.bitCounter->count(frame, macroblock, levelOf(scale));
  divideLevels(frame, macroblock, oddFactorOf(scale), divided, 0);
  divided.mbOverheadBits[0] = frame.mbOverheadBits[macroblock];
  return resources.bitCounter->count(divided, 0, levelOf(scale));
}

}  // namespace ratecontrol
