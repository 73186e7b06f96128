#pragma once

#include <algorithm>

#include "Common/ZelBool.h"
#include "Common/transforms/CInverseDCT.h"
#include "Common/transforms/ColorConversionDCT.h"
#include "Common/transforms/InverseKernels.h"

// What becomes of the blocks that readRow delivers.
namespace decoder {

// The 12 bits with which a macroblock begins: its quantiser scale and a flag.
struct MacroblockHeaders {
  _zelBool *flags;  // of each macroblock: its lines are coded by field, or its coefficients as Y, Cb, Cr
  bool fieldModes;  // the flag comes first and the scale has a bit less

  uint32_t scaleOf(uint32_t header) {
    *flags++ = fieldModes ? header >> 11 : header & 1;
    return header >> 1 & (fieldModes ? 1023 : 2047);
  }
};

// The place of each coded block in a macroblock of 4:2:2 coding.
inline constexpr uint8_t places422[8] = {0, 1, 4, 6, 2, 3, 5, 7};

// Transforms every block of 4:2:2 coding as it comes, at full resolution. 8-bit coefficients arrive scaled.
template <int depth>
class TransformedBlocks : public MacroblockHeaders {
 public:
  TransformedBlocks(const MacroblockHeaders &headers, int16_t *macroblocks)
      : MacroblockHeaders(headers), macroblocks(macroblocks) {}

  [[gnu::always_inline]] void finish(int16_t *block, bool flat) {
    using namespace transforms;
    int16_t *samples = macroblocks + count / 8 * 512 + 64 * places422[count % 8];
    ++count;
    if (flat) {
      for (int i = 0; i < 8; ++i) macroblockData<depth>(Short8(flatSum<depth>(block[0], i))).store(samples + 8 * i);
      return;
    }
    Short8 rows[8];
    for (int i = 0; i < 8; ++i) rows[i] = Short8::load(block + 8 * i);
    if constexpr (depth == 8) rows[0].v = _mm_insert_epi16(rows[0].v, scaledCoefficient(block[0], 0), 0);
    for (int i = 0; i < 8; ++i) Short8(0).store(block + 8 * i);
    inverseBlock<depth>(rows);
    for (int i = 0; i < 8; ++i) macroblockData<depth>(rows[i]).store(samples + 8 * i);
  }

 private:
  int16_t *macroblocks;
  uint32_t count = 0;  // of blocks
};

// Gathers the blocks of a macroblock and transforms them together: for 4:4:4 coding, whose colours are converted
// before, for reduced resolutions and for planar lines.
template <class Coding>
class TransformedMacroblocks : public MacroblockHeaders {
 public:
  // `step` samples lie between the macroblocks, and `planarStep` is what the transform adds to its planar offset.
  TransformedMacroblocks(const MacroblockHeaders &headers, CInverseDCT &idct, ColorConversionDCT *colours,
                         const uint8_t *blockTypes, int16_t *samples, uint32_t step, uint32_t planarStep)
      : MacroblockHeaders(headers),
        flag(headers.flags),
        idct(idct),
        colours(colours),
        blockTypes(blockTypes),
        samples(samples),
        step(step),
        planarStep(planarStep) {}

  void finish(int16_t *block, bool) {
    std::copy_n(block, 64, coefficients + 64 * (Coding::blocks == 8 ? places422[count] : count));
    std::fill_n(block, 64, int16_t{0});
    if (++count < Coding::blocks) return;
    count = 0;
    if (colours) colours->YCbCr2RGB_dec(coefficients, coefficients, 1, flag);
    idct.InverseDCT(coefficients, samples, Coding::blocks, blockTypes, &place);
    ++flag, samples += step, place.planarOffset += planarStep;
  }

 private:
  const _zelBool *flag;
  CInverseDCT &idct;
  ColorConversionDCT *colours;
  const uint8_t *blockTypes;
  int16_t *samples;
  uint32_t step, planarStep;
  IDCTStruct place;
  uint32_t count = 0;  // of the macroblock's blocks
  alignas(16) int16_t coefficients[64 * Coding::blocks];
};

}  // namespace decoder
