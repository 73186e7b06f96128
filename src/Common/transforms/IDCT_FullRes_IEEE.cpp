#include "Common/transforms/IDCT_FullRes_IEEE.h"

#include "Common/transforms/InverseInput.h"
#include "Common/transforms/InverseKernels.h"
#include "Common/transforms/PlanarOutput.h"

namespace transforms {

// A block on its way through a kernel: coefficients in, samples at the 14-bit scale out.
struct BlockCall {
  const DCTInfo_t &info;
  const int16_t *coefficients;
  const int16_t *weights;  // null: none
};

static bool hasOptions(const DCTInfo_t &info) {
  return info.weightingMode || info.mismatchControl || info.reorderInput || info.clampInput != 1 || info.altScaling ||
         info.transposedInput;
}

template <int codedDepth>
struct FullKernel {
  static constexpr int depth = codedDepth;
  static constexpr bool plain = false;

  [[gnu::always_inline]] static void transform(const BlockCall &call, Short8 (&block)[8]) {
    for (int i = 0; i < 8; ++i) block[i] = Short8::load(call.coefficients + 8 * i);
    if constexpr (depth == 8) scaleBlock(block);
    inverseBlock<depth>(block);
    for (Short8 &row : block) row = macroblockData<depth>(row);
  }

  [[gnu::noinline]] static void transformWithOptions(const BlockCall &call, Short8 (&block)[8]) {
    const DCTInfo_t &info = call.info;
    alignas(16) int16_t arranged[64];
    int sum = 0;
    for (int i = 0; i < 64; ++i) {
      int value = call.coefficients[i];
      if (call.weights) value = saturated(value * call.weights[i] >> (depth == 8 ? 0 : 3));
      if (depth == 8 && info.clampInput == 1) value = std::clamp(value, -1024, 1023) * (info.altScaling ? 8 : 16);
      const bool scanOrder = depth == 8 ? info.reorderInput : call.weights != nullptr;
      arranged[placeInBlock(i, scanOrder, info.transposedInput && (depth == 8 || !call.weights))] = int16_t(value);
      sum += value;
    }
    if (depth == 8 && info.mismatchControl && !(sum & 16)) arranged[63] ^= 16;
    for (int i = 0; i < 8; ++i) block[i] = Short8::load(arranged + 8 * i);

    using Round = Rounding<depth>;
    if constexpr (depth == 8) {
      for (int i = 0; i < 8; ++i) block[i] = normalised(block[i] << 1, i);
      inverseBlock<depth>(block);
      if (info.altScaling) {  // the coefficients have half their scale, and so has the last shift
        for (Short8 &sums : block) sums = (sums - Short8(Round::level + 16)) >> (Round::shift - 1);
        return;
      }
    } else if (info.altScaling) {
      inverseWide(block, [](Int4 v, int row) { return (v + Int4(Round::half(row))) >> Round::shift; });
      return;
    } else {
      inverseBlock<depth>(block);
    }
    for (Short8 &row : block) row = macroblockData<depth>(row);
  }
};

template <int codedDepth>
struct PlainFullKernel {
  static constexpr int depth = codedDepth;
  static constexpr bool plain = true;

  static void transform(const BlockCall &call, Short8 (&block)[8]) { transformWithOptions(call, block); }

  static void transformWithOptions(const BlockCall &call, Short8 (&block)[8]) {
    const DCTInfo_t &info = call.info;
    const bool scanOrder = call.weights && depth != 8, naturalOrder = call.weights ? depth == 8 : info.transposedInput;
    Int1 rows[8][8], columns[8][8];  // by lane, then by frequency or position
    for (int i = 0; i < 64; ++i) {
      const int place = placeInBlock(i, scanOrder, naturalOrder), c = call.coefficients[i];
      const int scaled = !call.weights ? 16 * c : int16_t(c * call.weights[BitReversal[place]]) * (depth == 8 ? 16 : 2);
      rows[place % 8][place / 8] = (Int1(scaled) * Int1(factors15.at(place / 8, place % 8)) + Int1(16384)) >> 15;
    }
    for (int lane = 0; lane < 8; ++lane) {
      inverse8(rows[lane], wideTimes<false, Int1>);
      for (int x = 0; x < 8; ++x) columns[x][lane] = depth == 8 ? rows[lane][x] : (rows[lane][x] + Int1(1)) >> 1;
    }
    alignas(16) int16_t samples[64];
    for (int x = 0; x < 8; ++x) {
      inverse8(columns[x], wideTimes<depth != 8, Int1>);
      for (int y = 0; y < 8; ++y) {
        using Round = Rounding<depth>;
        const int sum = columns[x][y].v + Round::half(y);
        samples[8 * y + x] = int16_t(
            info.altScaling ? sum >> Round::shift
                            : std::clamp((sum + Round::level) >> Round::shift, 0, (1 << depth) - 1) << (14 - depth));
      }
    }
    for (int i = 0; i < 8; ++i) block[i] = Short8::load(samples + 8 * i);
  }
};

template <class Kernel>
int FullInverse<Kernel>::InverseDCT(const short *src, short *dst, unsigned short blockCount,
                                    const unsigned char *blockTypes, const IDCTStruct *idct) {
  if (!parametersSet) return -1;
  if (!src || !dst) return -2;
  std::array<PlanarPlace, 8> places;
  if (info.planarOutput) {
    const bool eight = Kernel::depth == 8;
    places = planarPlaces({info.planarWidth, info.planarRows, 8, !eight, eight && !Kernel::plain}, *idct, blockTypes);
  }
  const bool options = hasOptions(info);
  for (uint32_t i = 0, position = 0; i < blockCount; ++i, ++position) {
    if (position == info.blocksPerMB) position = 0;
    if (!Kernel::plain && !blockTypes[position]) continue;
    const bool luma = blockTypes[i % 8] == 1 || (Kernel::depth != 8 && !Kernel::plain && blockTypes[0] == 4);
    const int16_t *weights = luma ? info.lumaWeightTable : info.chromaWeightTable;
    const BlockCall call{info, src + 64 * i, info.weightingMode ? weights : nullptr};
    Short8 block[8];
    options ? Kernel::transformWithOptions(call, block) : Kernel::transform(call, block);
    if (info.planarOutput)
      for (int y = 0; y < 8; ++y) (block[y] >> 4).storeAnywhere(dst + places[i % 8].row(y, 8));
    else
      for (int y = 0; y < 8; ++y) block[y].store(dst + 64 * i + 8 * y);
  }
  return 0;
}

template class FullInverse<FullKernel<8>>;
template class FullInverse<FullKernel<10>>;
template class FullInverse<FullKernel<12>>;
template class FullInverse<PlainFullKernel<8>>;
template class FullInverse<PlainFullKernel<10>>;

}  // namespace transforms
