#pragma once
#include "Common/transforms/Lanes.h"
#include "encoder/BitEstimate.h"
#include "levels/StageRecords.h"

namespace encoder {

// Turns transformed blocks into the levels that the later stages share, and estimates the bits of their macroblocks.
// Macroblocks must come from left to right, since DC coefficients are coded as differences.
class Quantiser {
 public:
  explicit Quantiser(const StageResources &resources);

  void beginRow(uint32_t firstMacroblock) {
    predictors_ = {};
    nextMagnitudes_ = firstMacroblock * uint32_t(frame_.blocksPerMacroblock);
  }
  // Blocks in the order of macroblock data, as the forward transform leaves them.
  void quantise(const transforms::Short8 (&rows)[8], uint32_t macroblock, int block);
  void finishMacroblock(uint32_t macroblock);

 private:
  // The component of a block: each has its own predictor.
  size_t getDCPredIndex(int block) const { return size_t(codedRGB_ ? block % 6 / 2 : block < 4 ? 0 : block / 2 - 1); }

  FrameArrays &frame_;
  const uint32_t *const dcDiffCodes_;
  const BitModel &model_;
  const bool codedRGB_;
  const int largestDC_, largestLevel_, endOfBlockBits_;
  alignas(16) int16_t weights_[2][64];  // luma and chroma, in the order of transformed blocks; 0 for DC

  std::array<int, 3> predictors_{};
  uint32_t nextMagnitudes_ = 0;
  __m128i thresholds_[3];  // of the model, in all bytes

  // Of the macroblock at hand.
  uint32_t dcBits_ = 0;
  __m128i counts_[3] = {};
};

}  // namespace encoder
