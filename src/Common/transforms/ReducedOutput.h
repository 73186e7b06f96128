#pragma once

#include "Common/transforms/ReducedRows.h"

namespace transforms {

// How one call at half or quarter resolution brings such rows into its output.
struct ReducedOutput {
  // With `simd` the planes of 8-bit chroma follow the block types.
  ReducedOutput(const DCTInfo_t &info, const IDCTStruct &idct, const unsigned char *blockTypes, int depth, bool simd);

  // The left (0) or right (1) block of `samples` as block i of the call.
  [[gnu::always_inline]] void store(const HalfWidthRows &samples, bool luma, int side, short *dst, unsigned i) const {
    if (kept.planar) return kept.store(samples, luma, side, reinterpret_cast<uint8_t *>(dst), places[i % 8]);
    kept.store(samples, luma, side, dst + 64 * i);
  }

  // Alternative scaling: the samples repeated, so that they fill their places in blocks of full size.
  void storeFullSize(const HalfWidthRows &samples, bool luma, short *dst, unsigned blocks) const;

  const ReducedRows kept;
  std::array<PlanarPlace, 8> places;
};

}  // namespace transforms
