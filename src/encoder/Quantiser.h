#pragma once
#include "Common/transforms/Lanes.h"
#include "encoder/BitEstimate.h"
#include "levels/StageRecords.h"

namespace encoder {

using TransformedBlock = transforms::Short8[8];  // rows, as the forward transform leaves them

// Turns transformed blocks into the levels that the later stages share, and estimates the bits of their macroblocks.
// Macroblocks must come from left to right, since DC coefficients are coded as differences.
class Quantiser {
 public:
  explicit Quantiser(const StageResources &resources);

  void beginRow(uint32_t firstMacroblock) {
    predictors_ = {};
    nextMagnitudes_ = firstMacroblock * uint32_t(frame_.blocksPerMacroblock);
  }
  // The blocks of a macroblock, in the order of macroblock data.
  void quantise(const TransformedBlock *blocks, uint32_t macroblock);

 private:
  // Of the levels of row v.
  transforms::Short8 magnitudesOf(const TransformedBlock &rows, int block, int v) const;
  void storeMagnitudes(const TransformedBlock &rows, int block, size_t index);
  // Returns the bits of their codes.
  uint32_t storeDC(const TransformedBlock *blocks, size_t first);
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
};

}  // namespace encoder
