/*
 * Turns blocks of 64 coefficients into 8 by 8 samples. FullInverse::InverseDCT walks the blocks,
 * picks a weight table for each and hands it to its Kernel, then stores the eight rows block after
 * block or into planes. The SIMD kernel has a short path for plain input and a longer one that
 * first arranges the coefficients in a copy; the scalar kernel sends both through the same code.
 * The parameters must be set before the first call.
 */
#include "Common/transforms/IDCT_FullRes_IEEE.h"

#include "Common/transforms/InverseInput.h"
#include "Common/transforms/InverseKernels.h"
#include "Common/transforms/PlanarOutput.h"

namespace transforms {

struct BlockCall {
  const DCTInfo_t &info;
  const int16_t *coefficients, *weights;  // weights: null for none
};

// One setting off its plain value sends the whole call through transformWithOptions. clampInput is
// plain only at 1, because scaleBlock on the short path limits 8-bit coefficients unconditionally.
static bool hasOptions(const DCTInfo_t &info) {
  return info.weightingMode || info.mismatchControl || info.reorderInput || info.clampInput != 1 || info.altScaling ||
         info.transposedInput;
}

static void load(const int16_t *from, Short8 (&block)[8]) {
  for (int i = 0; i < 8; ++i) block[i] = Short8::load(from + 8 * i);
}

template <int codedDepth>
struct FullKernel {
  static constexpr int depth = codedDepth;
  static constexpr bool scalar = false;

  // Coefficients in, samples at the 14-bit scale out.
  [[gnu::always_inline]] static void transform(const BlockCall &call, Short8 (&block)[8]) {
    load(call.coefficients, block);
    if constexpr (depth == 8) scaleBlock(block);
    inverseBlock<depth>(block);
    for (Short8 &row : block) row = macroblockData<depth>(row);
  }

  [[gnu::noinline]] static void transformWithOptions(const BlockCall &call, Short8 (&block)[8]) {
    alignas(16) int16_t arranged[64];
    arrange(call, arranged);
    load(arranged, block);
    // normalised() wants 32 times the coefficient. A coefficient of 100 leaves arrange() as 1600
    // and is doubled to 3200, the same as 100 << 5 in scaleBlock.
    if constexpr (depth == 8)
      for (int i = 0; i < 8; ++i) block[i] = normalised(block[i] << 1, i);
    if (call.info.altScaling) return inverseSigned(block);
    inverseBlock<depth>(block);
    for (Short8 &row : block) row = macroblockData<depth>(row);
  }

 private:
  // 8-bit coefficients leave at the scale that normalised() expects, the others as they are.
  static void arrange(const BlockCall &call, int16_t *block) {
    const DCTInfo_t &info = call.info;
    const bool scanOrder = depth == 8 ? info.reorderInput : call.weights != nullptr;
    int sum = 0;
    for (int i = 0; i < 64; ++i) {
      int value = call.coefficients[i];
      if (call.weights) value = saturated(value * call.weights[i] >> (depth == 8 ? 0 : 3));
      if (depth == 8 && info.clampInput == 1) value = std::clamp(value, -1024, 1023) * (info.altScaling ? 8 : 16);
      block[placeInBlock(i, scanOrder, info.transposedInput)] = int16_t(value);
      sum += value;
    }
    // With values at 16 times the coefficients, bit 16 of the sum tells whether the coefficients
    // add up to an odd number. If not, flipping that bit in the last entry makes them: a total of
    // 6 gives 96, whose bit 16 is clear.
    if (depth == 8 && info.mismatchControl && !(sum & 16)) block[63] ^= 16;
  }

  // Samples without level, not limited. At 8 bits the coefficients came at half their scale.
  static void inverseSigned(Short8 (&block)[8]) {
    using Round = Rounding<depth>;
    // inverseBlock has already added the level and 32 in even rows or 31 in odd ones. Taking off
    // the level and 16 leaves 16 or 15, the rounding that fits a shift of 5 instead of 6.
    if constexpr (depth == 8) {
      inverseBlock<depth>(block);
      for (Short8 &sums : block) sums = (sums - Short8(Round::level + 16)) >> (Round::shift - 1);
    } else {
      inverseWide(block, [](Int4 v, int row) { return (v + Int4(Round::half(row))) >> Round::shift; });
    }
  }
};

// The same in 32-bit integers, one value at a time.
template <int codedDepth>
struct ScalarFullKernel {
  static constexpr int depth = codedDepth;
  static constexpr bool scalar = true;

  static void transform(const BlockCall &call, Short8 (&block)[8]) { transformWithOptions(call, block); }

  static void transformWithOptions(const BlockCall &call, Short8 (&block)[8]) {
    Int1 rows[8][8], columns[8][8];  // by lane, then by frequency or position
    normalise(call, rows);
    for (int lane = 0; lane < 8; ++lane) {
      inverse8(rows[lane], wideTimes<false, Int1>);
      for (int x = 0; x < 8; ++x) columns[x][lane] = depth == 8 ? rows[lane][x] : (rows[lane][x] + Int1(1)) >> 1;
    }
    alignas(16) int16_t samples[64];
    for (int x = 0; x < 8; ++x) {
      inverse8(columns[x], wideTimes<depth != 8, Int1>);
      for (int y = 0; y < 8; ++y) samples[8 * y + x] = int16_t(sample(columns[x][y].v, y, call.info.altScaling));
    }
    load(samples, block);
  }

 private:
  static void normalise(const BlockCall &call, Int1 (&rows)[8][8]) {
    const bool scanOrder = call.weights && depth != 8;
    const bool naturalOrder = call.weights ? depth == 8 : call.info.transposedInput;
    for (int i = 0; i < 64; ++i) {
      const int place = placeInBlock(i, scanOrder, naturalOrder), c = call.coefficients[i];
      const int scaled = !call.weights ? 16 * c : int16_t(c * call.weights[BitReversal[place]]) * (depth == 8 ? 16 : 2);
      // Indexed by lane first, so that inverse8 finds the eight frequencies of a lane side by
      // side. An unweighted 10 at place 0 becomes 160, then (160 * 16384 + 16384) >> 15 = 80.
      rows[place % 8][place / 8] = (Int1(scaled) * Int1(factors15.at(place / 8, place % 8)) + Int1(16384)) >> 15;
    }
  }

  // At 8 bits a sum of 0 in row 0 gives (8192 + 32) >> 6 = 128, delivered as 128 << 6 = 8192.
  // Without level the result stays signed and unlimited.
  static int sample(int sum, int row, bool withoutLevel) {
    using Round = Rounding<depth>;
    if (withoutLevel) return (sum + Round::half(row)) >> Round::shift;
    return std::clamp((sum + Round::offset(row)) >> Round::shift, 0, (1 << depth) - 1) << (14 - depth);
  }
};

// The classes differ in the order of the chroma planes, and in what they make of both layout words at once.
static std::array<PlanarPlace, 8> placesOfClass(int depth, bool scalar, const DCTInfo_t &info, IDCTStruct idct,
                                                const unsigned char *blockTypes) {
  if (scalar && idct.planarLayout) idct.planarLayout2 = 0;
  const bool inTurn = depth == 8 && !scalar && isCbThenCr(blockTypes + 4);
  const bool crFirst = depth != 8 || (inTurn && idct.planarLayout && idct.planarLayout2);
  return planarPlaces({info.planarWidth, info.planarRows, 8, crFirst, inTurn}, idct);
}

// Returns -1 before the parameters are set, -2 for a null src or dst, and 0 otherwise. idct is
// read only for planar output.
template <class Kernel>
int FullInverse<Kernel>::InverseDCT(const short *src, short *dst, unsigned short blockCount,
                                    const unsigned char *blockTypes, const IDCTStruct *idct) {
  if (!parametersSet) return -1;
  if (!src || !dst) return -2;
  std::array<PlanarPlace, 8> places;
  if (info.planarOutput) places = placesOfClass(Kernel::depth, Kernel::scalar, info, *idct, blockTypes);
  const bool options = hasOptions(info);
  const int planarShift = info.altScaling ? 0 : 4;  // to the 10-bit scale; signed samples stay as they are
  for (uint32_t i = 0, position = 0; i < blockCount; ++i, ++position) {
    if (position == info.blocksPerMB) position = 0;
    // For a type of 0 the SIMD kernels leave the block's part of dst untouched; the scalar ones
    // transform it all the same.
    if (!Kernel::scalar && !blockTypes[position]) continue;
    const bool luma = blockTypes[i % 8] == 1 || (Kernel::depth != 8 && !Kernel::scalar && blockTypes[0] == 4);
    const int16_t *weights = luma ? info.lumaWeightTable : info.chromaWeightTable;
    const BlockCall call{info, src + 64 * i, info.weightingMode ? weights : nullptr};
    Short8 block[8];
    options ? Kernel::transformWithOptions(call, block) : Kernel::transform(call, block);
    // Rows in planes may start at any address. The block layout uses aligned stores, so there dst
    // must lie on a 16-byte boundary.
    if (info.planarOutput)
      for (int y = 0; y < 8; ++y) (block[y] >> planarShift).storeAnywhere(dst + places[i % 8].row(y, 8));
    else
      for (int y = 0; y < 8; ++y) block[y].store(dst + 64 * i + 8 * y);
  }
  return 0;
}

// InverseDCT is defined here and not in the header, so a class there can only use a kernel that is
// listed below.
template class FullInverse<FullKernel<8>>;
template class FullInverse<FullKernel<10>>;
template class FullInverse<FullKernel<12>>;
template class FullInverse<ScalarFullKernel<8>>;
template class FullInverse<ScalarFullKernel<10>>;

}  // namespace transforms
