#pragma once

#include <cstring>

#include "Common/transforms/PlanarOutput.h"
#include "Common/transforms/ReducedKernels.h"

namespace transforms {

// Which of a block's rows at half width become its rows at half or quarter resolution, and how they are stored. Where
// this is a constant, nothing is left of the loops and questions, and the other rows are never computed.
struct ReducedRows {
  struct RowPair {
    uint8_t first, second;
  };

  // `simd`: quarter-resolution luma of frame pictures is the mean of samples cut to 8 bits.
  constexpr ReducedRows(const DCTInfo_t &info, const IDCTStruct &idct, int depth, bool simd)
      : half(info.resolution == DF_RES_HALF), planar(info.planarOutput), fullSize(info.altScaling && !planar) {
    const bool bothFields = idct.planarLayout2 && !planar && !fullSize;
    const bool oneField = (info.frameCoded || fullSize) && !bothFields;
    const auto order = info.bufferFieldOrder;
    const bool second = oneField && (order == DF_FIELDS_I_FIELD2_ONLY || order == DF_FIELDS_P_FIELD2_ONLY);
    const uint8_t f = second && (info.frameCoded || depth != 8);

    count = (oneField ? 4 : 8) / (half ? 1 : 2);
    evenFirst = !oneField;
    if (half)
      pairs = {{{0, 0}, {2, 0}, {4, 0}, {6, 0}, {1, 0}, {3, 0}, {5, 0}, {7, 0}}};
    else if (oneField)
      pairs = {{{0, 2}, {4, 6}}};
    else if (!bothFields)
      pairs = {{{0, 1}, {4, 5}, {2, 3}, {6, 7}}};
    else if (depth == 8)
      pairs = {{{0, 2}, {1, 3}, {4, 6}, {5, 7}}};
    else
      pairs = {{{0, 1}, {2, 3}, {4, 5}, {6, 7}}};
    for (RowPair &pair : pairs) pair = {uint8_t(pair.first + f), uint8_t(pair.second + f)};

    roundUp = bothFields || fullSize;
    cutBits = depth == 8 ? 6 * roundUp : 6 * (simd && !fullSize && (oneField || bothFields));
  }

  // At quarter resolution every second lane holds a sample: for luma the mean of two columns of both rows.
  [[gnu::always_inline]] Short8 row(const HalfWidthRows &samples, int k, bool luma) const {
    const Short8 first = Short8::load(samples.rows[pairs[k].first]),
                 second = Short8::load(samples.rows[pairs[k].second]);
    if (half || !luma) return first;
    const Short8 column = ((first >> cutBits) + (second >> cutBits) + Short8(roundUp)) >> 1;
    return (column + nextLane(column) + Short8(1)) >> 1 << cutBits;
  }

  // The left (0) or right (1) block of `samples` as macroblock data.
  [[gnu::always_inline]] void store(const HalfWidthRows &samples, bool luma, int side, short *block) const {
#pragma GCC unroll 4
    for (int k = 0; k < count; k += 2) {
      const Short8 upper = row(samples, k, luma), lower = row(samples, k + 1, luma);
      const Short8 both = side ? highHalves(upper, lower) : lowHalves(upper, lower);
      // At quarter resolution two rows are followed by four zeros.
      (half ? both : lowHalves(evenLanes(both), Short8(0))).storeAnywhere(block + 4 * k);
    }
  }

  // The same as bytes in their plane.
  [[gnu::always_inline]] void store(const HalfWidthRows &samples, bool luma, int side, uint8_t *planes,
                                    const PlanarPlace place) const {
#pragma GCC unroll 8
    for (int k = 0; k < count; ++k) {
      const Short8 words = row(samples, k, luma) >> 6;
      const uint64_t bytes = lowBytes(half ? words : evenLanes(words)) >> side * (half ? 32 : 16);
      const int y = evenFirst ? k % (count / 2) * 2 + k / (count / 2) : k;
      std::memcpy(planes + place.row(y, count), &bytes, half ? 4 : 2);
    }
  }

  bool half, planar;
  bool fullSize;  // alternative scaling. Planes of bytes have room neither for its places nor for its signs.
  bool evenFirst = false;
  int count = 0;                   // of reduced rows
  std::array<RowPair, 8> pairs{};  // the rows behind each; chroma and half resolution take the first ones
  int cutBits = 0;                 // means are formed without these bits of the samples
  bool roundUp = false;            // in both steps of a mean, not only in the last
};

}  // namespace transforms
