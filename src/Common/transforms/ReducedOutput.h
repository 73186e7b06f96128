#pragma once

#include "Common/transforms/PlanarOutput.h"

namespace transforms {

// Samples at half width and full height at the 14-bit scale, four columns of each of two blocks.
struct HalfWidthRows {
  alignas(16) int16_t rows[8][8];
};

// How one call at half or quarter resolution brings such rows into its output.
class ReducedOutput {
 public:
  // `cutMeans`: quarter-resolution luma of frame pictures is the mean of samples cut to 8 bits.
  ReducedOutput(const DCTInfo_t &info, const IDCTStruct &idct, const unsigned char *blockTypes, int depth,
                bool cutMeans);

  // Block i of the call. Its samples begin at column 0 or 4.
  void store(const HalfWidthRows &samples, int column, bool luma, short *dst, unsigned i) const;

  // Alternative scaling: the samples repeated, so that they fill their places in a block of full size.
  void storeFullSize(const HalfWidthRows &samples, int column, bool luma, short *block) const;

 private:
  struct RowPair {
    uint8_t first, second;
  };

  int valueAt(const int16_t *first, const int16_t *second, bool luma) const;

  bool half, planar, evenFirst;
  int count;                     // of reduced rows
  std::array<RowPair, 8> pairs;  // the rows behind each; chroma and half resolution take the first ones
  int cutBits;                   // means are formed without these bits of the samples
  bool roundUp;                  // in both steps of a mean, not only in the last
  std::array<PlanarPlace, 8> places;
};

}  // namespace transforms
