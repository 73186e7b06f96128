/*
 * Fits a job's macroblocks into its bit budget through repeated controller runs over shared frame
 * arrays. A run on estimated costs picks levels, exact bits are counted around them, and another
 * run chooses inside those windows; if that fails, coarser levels are tried. This order matters,
 * because each step reads the levels, limits and costs that the last one left. The model path
 * instead fits lines of bits over scale, has a second controller allow scales by them and lets a
 * tracker settle the picture.
 */
#include "ratecontrol/HDEncMainBody.h"

#include <algorithm>
#include <fstream>
#include <string>

#include "Common/types/status.h"
#include "ratecontrol/BitCounter.h"
#include "ratecontrol/BitTracker.h"
#include "ratecontrol/JobInterleaving.h"

namespace {

using namespace encoder;

constexpr uint8_t coarsest = levelCount - 1;  // further ones are left to pictures that fit no other way

// Exact bits of the levels inside the window, and 65535 outside it.
void countWindow(const StageResources &resources, uint32_t m, LevelWindow window) {
  FrameArrays &frame = *resources.arrays;
  uint16_t *const bits = frame.levelBitCosts[m].bits;
  // The controller looks for the cheapest level across the whole table, so a smaller value outside
  // the window could be picked by mistake.
  std::fill_n(bits, levelCount, uint16_t(65535));
  for (int low = window.low; low <= window.high; low += ratecontrol::BitCounter::mostLevels)
    resources.bitCounter->count(frame, m, low, std::min(window.high - low + 1, ratecontrol::BitCounter::mostLevels),
                                bits + low);
  frame.levelLimits[m] = window;
}

}  // namespace

HDEncMainBody::HDEncMainBody(const StageResources &stageResources) : resources(stageResources) {
  const uint32_t most = ratecontrol::largestShare(resources.interleave, resources.mbRows, resources.mbColumns);
  macroblocks.reserve(most);
  rateController.reserve(most);
  rateController.SetQuantLevels(QuantLevels);
  rateController.SetDistortionType(RDOPT_DISTORTION_QSCALE_SQUARED);
}

void HDEncMainBody::listMacroblocks(const __HDEncMainBodyJobStruct_t_ &job) {
  ratecontrol::listMacroblocks(job.identifier, resources.interleave, resources.mbRows, resources.mbColumns,
                               job.firstMacroblock, macroblocks);
}

void HDEncMainBody::chooseByEstimates(const __HDEncMainBodyJobStruct_t_ &job) {
  listMacroblocks(job);
  for (const uint32_t m : macroblocks) resources.arrays->levelLimits[m] = {0, coarsest};
  DoRDOpt();
}

void HDEncMainBody::ComputeBitCosts(uint32_t row) {
  for (uint32_t m = row * resources.mbColumns; m < (row + 1) * resources.mbColumns; ++m) {
    const int level = resources.arrays->mbLevel[m];
    // Level 3 gets the window 2 to 4; at the ends only two levels remain, 0 to 1 or 6 to 7.
    countWindow(resources, m, {uint8_t(std::max(level - 1, 0)), uint8_t(std::min(level + 1, int(coarsest)))});
  }
}

int HDEncMainBody::chooseByBits(const __HDEncMainBodyJobStruct_t_ &job) {
  listMacroblocks(job);
  return DoRDOpt() == 0 || EmergencyComputeBitCosts() ? 0 : KRO_ERROR_BIT_COST;
}

bool HDEncMainBody::EmergencyComputeBitCosts() {
  const auto reachesEnd = [&](uint32_t m) { return resources.arrays->levelLimits[m].high == coarsest; };
  // A window that already ends at the coarsest level can't be widened, so one such macroblock
  // sends the whole job to raiseAll. Each stronger means runs only after the one before has
  // failed.
  const bool raise = std::any_of(macroblocks.begin(), macroblocks.end(), reachesEnd);
  return (raise ? raiseAll() : widenWindows()) == 0 || countAllLevels() == 0 || raiseCoarsest() == 0;
}

int HDEncMainBody::DoRDOpt() {
  rateController.SetTargetBitRate(resources.targetBits);
  if (const int status = rateController.AssignBitCosts(resources.arrays, macroblocks)) return status;
  return rateController.DoRateControl(false);
}

int HDEncMainBody::widenWindows() {
  FrameArrays &frame = *resources.arrays;
  for (int pass = 0; pass < 2; ++pass) {
    for (const uint32_t m : macroblocks) {
      uint8_t &high = frame.levelLimits[m].high;
      if (high == coarsest) continue;
      // The limit and its cost move together, because the search reads the cost of each level
      // inside the limits. A window 2 to 4 ends at 5 after one pass and at 6 after two.
      ++high;
      frame.levelBitCosts[m].bits[high] = resources.bitCounter->count(frame, m, high);
    }
    if (DoRDOpt() == 0) return 0;
  }
  return KRO_ERROR_BIT_COST;
}

// Raises every macroblock by one level, or by two.
int HDEncMainBody::raiseAll() {
  FrameArrays &frame = *resources.arrays;
  for (int more = 1; more <= 2; ++more) {
    uint64_t total = 0;
    for (const uint32_t m : macroblocks)
      total += frame.mbBits[m] = resources.bitCounter->count(frame, m, frame.mbLevel[m] + more);
    // Levels change only once the sum fits. After a failure mbBits holds counts for two levels
    // above mbLevel, until the run in countAllLevels writes both anew.
    if (total > rateController.GetTargetBitRate()) continue;
    for (const uint32_t m : macroblocks) frame.mbLevel[m] = uint16_t(frame.mbLevel[m] + more);
    return 0;
  }
  return KRO_ERROR_BIT_COST;
}

int HDEncMainBody::countAllLevels() {
  for (const uint32_t m : macroblocks) countWindow(resources, m, {resources.arrays->levelLimits[m].low, coarsest});
  return DoRDOpt();
}

// Goes beyond the usual levels where they are used up; flat areas keep theirs.
int HDEncMainBody::raiseCoarsest() {
  FrameArrays &frame = *resources.arrays;
  for (int level = coarsest + 1; level <= resources.coarsestLevel(); ++level) {
    uint64_t total = 0;
    for (const uint32_t m : macroblocks) {
      // At level 8 the macroblocks at 7 move up, and at 9 those same ones follow. The others add
      // the exact bits they already have, so the sum still covers the job.
      if (frame.mbLevel[m] == level - 1) {
        frame.mbLevel[m] = uint16_t(level);
        frame.mbBits[m] = resources.bitCounter->count(frame, m, level);
      }
      total += frame.mbBits[m];
    }
    if (total <= rateController.GetTargetBitRate()) return 0;
  }
  return KRO_ERROR_BIT_COST;
}

int HDEncMainBody::chooseByModel(ratecontrol::RateModel &model) {
  if (const int status = SetUpTrackBits(model)) return status;
  return ratecontrol::BitTracker(model).TrackBitsAndEncode();
}

int HDEncMainBody::SetUpTrackBits(ratecontrol::RateModel &model) {
  model.ComputeModelParams();
  // This holds a view of the model's macroblocks, so slopes that ValidateLLLMModel corrects reach
  // the second run without a new assignment. overheadBits is a copy, valid only after
  // ComputeModelParams.
  const __LLMVariablesStruct_t_ variables = model.GetModelParam();
  if (variables.simpleFrame) return model.SetSimpleFrame(), 0;

  modelController.SetTargetBitRate(resources.targetBits);
  if (const int status = modelController.AssignModelParams(variables)) return status;
  // The unscaled run yields the scales near which the lines are checked. Rounding has to follow
  // the second run, which overwrites qOut.
  if (const int status = modelController.DoRateControl(true)) return status;
  model.ValidateLLLMModel();
  if (const int status = modelController.DoRateControl(false)) return status;
  model.QsCeil();
  return 0;
}

void HDEncMainBody::DumpRDOptResults(bool estimated, const __HDEncMainBodyJobStruct_t_ &job) {
  const std::string ending = (estimated ? "_est" : "_true") + std::to_string(job.identifier) + ".txt";
  std::ofstream levels("qStar" + ending, std::ios::app), bits("bAtQStar" + ending, std::ios::app);
  if (!levels || !bits) return;
  listMacroblocks(job);
  // Jobs begin at different rows, so sorting restores picture order.
  std::ranges::sort(macroblocks);
  for (const uint32_t m : macroblocks) {
    levels << std::to_string(resources.arrays->mbLevel[m]) << '\n';
    bits << std::to_string(resources.arrays->mbBits[m]) << '\n';
  }
}
