#pragma once
#include <span>
#include <vector>

#include "ratecontrol/RealScales.h"

namespace ratecontrol {

// The bits of a macroblock, without its header, as a function of its scale: ln bits = modelA + modelB * ln scale. The
// line runs from the bits at scale 1 to those that are left at the scale where the last AC level becomes 0.
struct MacroblockModel {
  double modelA = 0;
  double modelB = 0;     // negative, unless `skipped`
  bool skipped = false;  // has no AC level, so that its scale doesn't matter
  uint16_t scale1Bits = 0;
  uint16_t dcBits = 0;     // of its DC codes
  float scaleCeiling = 0;  // about twice the scale where no AC level is left

  // What the rate control allows it.
  double qOut = 0;  // any positive scale
  double bitsOut = 0;

  int codedScale = 0;  // what it gets in the end: one of Quant_Levels_RD
};

}  // namespace ratecontrol

// The model of a picture as its controller sees it.
struct __LLMVariablesStruct_t_ {
  bool simpleFrame = false;   // the picture fits at scale 1
  uint64_t overheadBits = 0;  // of the skipped macroblocks
  std::span<ratecontrol::MacroblockModel> macroblocks;
};

namespace ratecontrol {

// The model of one picture of the frame. Macroblocks are counted from that picture's first one.
class RateModel {
 public:
  RateModel(const encoder::StageResources &stageResources, uint32_t firstOfPicture);

  // Fits the lines to the levels that the first stage has left.
  void ComputeModelParams();
  __LLMVariablesStruct_t_ GetModelParam() { return {simpleFrame, overheadBits, macroblocks}; }
  // Counts the bits near each allowed scale, and turns the lines that miss them.
  void ValidateLLLMModel();
  // Rounds the allowed scales up.
  void QsCeil();
  // Allows scale 1 everywhere.
  void SetSimpleFrame();

  uint16_t bitsAt(uint32_t m, int scale) { return counter.HDquantIntraBlkStats_opti(firstMacroblock + m, scale); }

  const encoder::StageResources &resources;
  const uint32_t firstMacroblock;
  const uint64_t pictureBudgetBits;  // what surely fits, however the rows are padded

 private:
  ScaleCounter counter;
  std::vector<MacroblockModel> macroblocks;
  bool simpleFrame = false;
  uint64_t overheadBits = 0;
};

}  // namespace ratecontrol
