/*
 * Describes the bits of each macroblock as a straight line in logarithms, drawn through two known
 * points: the count at scale 1 and the bits left once the AC levels are gone. The controller turns
 * these lines into allowances; validation then counts real bits near the allowed scales and tilts
 * lines that are off, after which the controller has to run again.
 */
#include "ratecontrol/RateModel.h"

#include <algorithm>
#include <cmath>

#include "levels/CodeTables.h"
#include "levels/StoredLevels.h"

namespace ratecontrol {
namespace {

using namespace encoder;

constexpr double toleratedBits = 25;  // between a line and the counted bits

int largestLevel(const FrameArrays &frame, uint32_t macroblock) {
  const auto blocks = size_t(frame.blocksPerMacroblock);
  int largest = 0;
  for (size_t block = macroblock * blocks; block < (macroblock + 1) * blocks; ++block)
    for (int k = 1; k < 64; ++k) largest = std::max(largest, magnitudeOf(frame, block, k));
  return largest;
}

// From one index of Quant_Levels_RD towards that of the nearest scale: any number of steps up, but only one down.
size_t stepTowards(size_t index, double scale) {
  while (Quant_Levels_RD[index] < scale && index + 1 < Quant_Levels_RD.size()) ++index;
  const bool finerIsNearer = index > 0 && Quant_Levels_RD[index] - scale >= scale - Quant_Levels_RD[index - 1];
  return index - finerIsNearer;
}

}  // namespace

// The budget takes 31 bits for each row and the macroblock headers off the space. Later
// initialisers read `resources`, so it must stay declared before them.
RateModel::RateModel(const StageResources &stageResources, uint32_t firstOfPicture)
    : resources(stageResources),
      firstMacroblock(firstOfPicture),
      pictureBudgetBits(8 * resources.spaceForRows() - 31 * resources.mbRows -
                        macroblockHeaderBits * resources.macroblocksPerPicture()),
      counter(resources),
      macroblocks(resources.macroblocksPerPicture()) {}

void RateModel::ComputeModelParams() {
  const FrameArrays &frame = *resources.arrays;
  uint64_t total = overheadBits = 0;
  for (uint32_t m = 0; m < macroblocks.size(); ++m) {
    // Division by the scale truncates: a largest level of 7 vanishes at scale 8. Without AC levels
    // this is 1, whose logarithm of 0 can't serve as the divisor below, hence `skipped`.
    const int zeroScale = largestLevel(frame, firstMacroblock + m) + 1;
    const uint16_t floorBits = frame.mbOverheadBits[firstMacroblock + m];
    MacroblockModel &mb = macroblocks[m] = {};
    total += mb.scale1Bits = bitsAt(m, 1);
    mb.dcBits = uint16_t(floorBits - frame.blocksPerMacroblock * resources.codes->endOfBlockBits);
    mb.scaleCeiling = float(1 + 2 * zeroScale);
    mb.modelA = std::log(mb.scale1Bits);
    mb.skipped = zeroScale == 1;
    if (mb.skipped) {
      mb.qOut = 1, mb.bitsOut = floorBits;
      overheadBits += floorBits;
    } else {
      // With 800 bits at scale 1 and 100 left at scale 8, the slope is ln(100 / 800) / ln 8 = -1.
      mb.modelB = (std::log(floorBits) - mb.modelA) / std::log(zeroScale);
    }
  }
  simpleFrame = total < pictureBudgetBits;
}

void RateModel::ValidateLLLMModel() {
  size_t index = 0;
  for (uint32_t m = 0; m < macroblocks.size(); ++m) {
    MacroblockModel &mb = macroblocks[m];
    double expected = mb.bitsOut;
    index = stepTowards(index, mb.qOut);
    if (index == 0) {  // at scale 1 every line is right
      index = 1;
      expected = std::trunc(std::exp(mb.modelA + mb.modelB * std::log(2)) + 0.5);
    }
    const int scale = Quant_Levels_RD[index];
    const double bits = bitsAt(m, scale);
    // The new slope leads from the point at scale 1 through the counted bits. Counts that aren't
    // below scale1Bits are passed over, as the slope must stay negative for the controller's
    // logarithm of -modelB. A miss of 20 bits is tolerated, one of 30 isn't.
    if (std::abs(bits - expected) > toleratedBits && bits < mb.scale1Bits)
      mb.modelB = float(1 / std::log(scale)) * (std::log(bits) - mb.modelA);
  }
}

void RateModel::QsCeil() {
  for (MacroblockModel &mb : macroblocks) mb.qOut = std::ceil(mb.qOut);
}

void RateModel::SetSimpleFrame() {
  for (MacroblockModel &mb : macroblocks) mb.qOut = 1, mb.bitsOut = mb.scale1Bits;
}

}  // namespace ratecontrol
