/*
 * Prepares the block places for planar output at reduced resolution, and spreads reduced samples
 * over full-size blocks for alternative scaling.
 */
#include "Common/transforms/ReducedOutput.h"

namespace transforms {

ReducedOutput::ReducedOutput(const DCTInfo_t &info, const IDCTStruct &idct, const unsigned char *blockTypes, int depth,
                             bool simd)
    : kept(info, idct, depth, simd) {
  // Without planar output places stays unset; store reads it under the same condition only.
  if (kept.planar) {
    const int n = kept.half ? 2 : 4;
    const uint32_t rows = info.planarRows / n * (info.frameCoded ? 1 : 2);
    const bool crFirst = depth != 8 || (idct.planarLayout && !idct.planarLayout2);
    const bool inTurn = depth == 8 && simd && (isCbThenCr(blockTypes + 4) || isCbThenCr(blockTypes + 6));
    places = planarPlaces({info.planarWidth / n, rows, 8 / n, crFirst, inTurn}, idct);
  }
}

void ReducedOutput::storeFullSize(const HalfWidthRows &samples, bool luma, short *dst, unsigned blocks) const {
  for (int k = 0; k < (luma ? kept.count : 8); ++k) {
    const int y = luma ? kept.pairs[k].first : k, repeated = luma && !kept.half ? 4 : 2;
    alignas(16) int16_t row[8];
    (luma ? kept.row(samples, k, luma) : Short8::load(samples.rows[y])).store(row);
    // At half resolution x from 0 to 7 reads lanes 0, 0, 1, 1, 2, 2, 3, 3; quarter-resolution luma
    // reads lanes 0 and 2, four times each. Block 1 begins at lane 4.
    for (unsigned b = 0; b < blocks; ++b)
      for (int x = 0; x < 8; ++x) dst[64 * b + 8 * y + x] = row[4 * b + x / repeated * repeated / 2];
  }
}

}  // namespace transforms
