/*
 * Turns blocks of coefficients into rows of half width, two blocks side by side in one
 * HalfWidthRows. ReducedInverse::InverseDCT pairs neighbouring blocks of the same kind, reads them
 * directly or through arranged(), and has inverseRows compute the samples with SIMD or value by
 * value. ReducedOutput then brings them to their final size and place in dst. The parameters must
 * be set first, and idct is read on every call that gets past the checks.
 */
#include "Common/transforms/IDCT_Half_QuartRes_IEEE.h"

#include "Common/transforms/InverseInput.h"
#include "Common/transforms/ReducedKernels.h"
#include "Common/transforms/ReducedOutput.h"

namespace transforms {

// Weights replace the shift, except for 8-bit coefficients in the transform's own order, which are limited instead.
template <int depth>
static Coefficients arranged(const DCTInfo_t &info, bool luma, const int16_t *src, int16_t *block) {
  constexpr int bits = reducedPasses<depth, true>.coefficientBits;
  const int16_t *weights = !info.weightingMode ? nullptr : luma ? info.lumaWeightTable : info.chromaWeightTable;
  const bool scanOrder = weights && (depth != 8 || info.reorderInput),
             limited = weights && !scanOrder && info.clampInput;
  for (int i = 0; i < 64; ++i) {
    const int value = weights ? saturated(src[i] * weights[i]) : src[i];
    block[placeInBlock(i, scanOrder, !weights && info.transposedInput)] =
        int16_t(limited ? std::clamp(value, -1024, 1023) : value);
  }
  // The result points into `block` and owns nothing, so the caller's buffer must outlive it.
  return {block, weights && !limited ? 0 : bits};
}

// 32-bit values. At 8 bits chroma products are rounded and luma rounds halves down in odd rows.
template <int depth, bool luma>
static void inverseScalar(const Coefficients (&blocks)[2], Short8 (&sums)[8]) {
  constexpr const ReducedPasses &passes = reducedPasses<depth, luma>;
  constexpr bool rounded = depth == 8 && !luma;
  constexpr EarlyDoublings down = [] {
    EarlyDoublings early = passes.down;
    if (depth == 8 && luma) early[p35] = 0;
    return early;
  }();
  // Operands can exceed 16 bits, hence the 64-bit product. The added 16384 is a quarter of the
  // divisor: 3 * 20000 gives 0 without it, but 76384 >> 16 = 1 with it.
  const auto high = [](Int1 a, Int1 b) { return Int1(int32_t((int64_t{a.v} * b.v + (rounded ? 16384 : 0)) >> 16)); };
  HalfWidthRows rows;
  for (int column = 0; column < 8; column += 4) {
    const Coefficients &coefficients = blocks[column / 4];
    Int1 middle[4][8];
    for (int lane = 0; lane < 8; ++lane) {
      Int1 x[8], columns[4];
      for (int i = 0; i < 8; ++i) {
        const int factor = reducedFactor(luma, i, lane) + (rounded && i >= 2 && lane >= 2 ? 3 : 0);
        x[i] = high(Int1(coefficients.block[8 * i + lane]) << coefficients.bits, Int1(factor)) << passes.normalisedBits;
      }
      // This pass makes four values of the eight frequencies in a lane, which halves the width.
      // The pass below runs over the lanes and keeps all eight rows.
      inverseAcross<luma>(x, columns, [&](Product p, Int1 v) { return truncatedTimes(passes.across, p, v, high); });
      for (int i = 0; i < 4; ++i) middle[i][lane] = columns[i];
    }
    for (int i = 0; i < 4; ++i) {
      inverse8(middle[i], [&](Product p, Int1 v) { return truncatedTimes(down, p, v, high); });
      for (int y = 0; y < 8; ++y) rows.rows[y][column + i] = int16_t(middle[i][y].v - (depth == 8 && luma ? y % 2 : 0));
    }
  }
  for (int y = 0; y < 8; ++y) sums[y] = Short8::load(rows.rows[y]);
}

// Alternative scaling: samples without level, limited only where means are formed of them, from -256 on.
template <int depth, bool luma>
static HalfWidthRows signedSamples(const Short8 (&sums)[8], bool half) {
  constexpr int shift = reducedPasses<depth, luma>.shift;
  const bool means = luma && !half;
  HalfWidthRows samples;
  for (int y = 0; y < 8; ++y) {
    const Short8 sum = sums[y] + Short8(8);
    // Lifting by 256 lets the comparison with 0 set the lower limit: a sample of -300 becomes -44,
    // then 0, then -256, while 100 goes to 356 and back to 100.
    const Short8 row = means ? max((sum + Short8(256 << shift)) >> shift, Short8(0)) - Short8(256) : sum >> shift;
    row.store(samples.rows[y]);
  }
  return samples;
}

template <int depth, bool simd, bool luma>
static HalfWidthRows inverseRows(const Coefficients (&blocks)[2], const ReducedRows &kept) {
  Short8 sums[8];
  simd ? reducedSums<depth, luma>(blocks, sums) : inverseScalar<depth, luma>(blocks, sums);
  if (depth != 8 && kept.fullSize) return signedSamples<depth, luma>(sums, kept.half);
  return reducedSamples<depth, luma>(sums);
}

template <int depth, bool simd>
int ReducedInverse<depth, simd>::InverseDCT(const short *src, short *dst, unsigned short blockCount,
                                            const unsigned char *blockTypes, const IDCTStruct *idct) {
  if (!parametersSet) return -1;
  if (!src || !dst) return -2;
  const ReducedOutput output(info, *idct, blockTypes, depth, simd);
  const bool direct = !info.weightingMode && !info.transposedInput;
  // Types repeat after eight blocks. Past the end the type is 0, so the last block is never paired
  // with one that does not exist.
  const auto type = [&](unsigned i) { return i < blockCount ? blockTypes[i % 8] : 0; };
  for (unsigned i = 0, together; i < blockCount; i += together) {
    const bool luma = type(i) == 1;
    // Two blocks go together if neither type is 0 and both or neither are luma. Types 1, 1, 1, 2,
    // 3 are taken as blocks 0 and 1, block 2 alone, then blocks 3 and 4.
    together = type(i) && type(i + 1) && (type(i + 1) == 1) == luma ? 2 : 1;
    if (!type(i)) continue;

    alignas(16) int16_t buffers[2][64];
    Coefficients blocks[2];
    for (unsigned k = 0; k < 2; ++k) {
      // A block without a partner fills both halves, so the kernels can count on two valid inputs;
      // `together` tells the output how many to store.
      const short *block = src + 64 * (i + k % together);
      blocks[k] = direct ? Coefficients{block, reducedPasses<depth, true>.coefficientBits}
                         : arranged<depth>(info, luma, block, buffers[k]);
    }
    const HalfWidthRows samples = luma ? inverseRows<depth, simd, true>(blocks, output.kept)
                                       : inverseRows<depth, simd, false>(blocks, output.kept);
    if (output.kept.fullSize)
      output.storeFullSize(samples, luma, dst + 64 * i, together);
    else
      for (unsigned k = 0; k < together; ++k) output.store(samples, luma, int(k), dst, i + k);
  }
  return 0;
}

// The classes in the header depend on these instantiations, as the member is defined only here.
template class ReducedInverse<8, true>;
template class ReducedInverse<10, true>;
template class ReducedInverse<8, false>;
template class ReducedInverse<10, false>;

}  // namespace transforms
