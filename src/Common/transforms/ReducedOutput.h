#pragma once

#include "Common/transforms/PlanarOutput.h"
#include "Common/transforms/ReducedKernels.h"

namespace transforms {

// How one call at half or quarter resolution brings such rows into its output.
class ReducedOutput {
 public:
  // `simd`: quarter-resolution luma of frame pictures is the mean of samples cut to 8 bits, and the planes of 8-bit
  // chroma follow the block types.
  ReducedOutput(const DCTInfo_t &info, const IDCTStruct &idct, const unsigned char *blockTypes, int depth, bool simd);

  // Block i of the call, or blocks i and i + `apart`.
  void store(const HalfWidthRows &samples, bool luma, short *dst, unsigned i, unsigned blocks,
             unsigned apart = 1) const;

  // Alternative scaling: the samples repeated, so that they fill their places in blocks of full size.
  void storeFullSize(const HalfWidthRows &samples, bool luma, short *dst, unsigned blocks) const;

 private:
  struct RowPair {
    uint8_t first, second;
  };

  Short8 reducedRow(const HalfWidthRows &samples, int k, bool luma) const;

  bool half, planar, evenFirst;
  int count;                     // of reduced rows
  std::array<RowPair, 8> pairs;  // the rows behind each; chroma and half resolution take the first ones
  int cutBits;                   // means are formed without these bits of the samples
  bool roundUp;                  // in both steps of a mean, not only in the last
  std::array<PlanarPlace, 8> places;
};

}  // namespace transforms
