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

// Where each coded block of 4:2:2 coding stands in macroblock data, in samples.
inline constexpr uint16_t places422[8] = {0, 64, 256, 384, 128, 192, 320, 448};

// Transforms every block of 4:2:2 coding as it comes, at full resolution. 8-bit coefficients arrive scaled.
template <int depth>
class TransformedBlocks : public MacroblockHeaders {
 public:
  TransformedBlocks(const MacroblockHeaders &headers, int16_t *macroblocks)
      : MacroblockHeaders(headers), macroblocks(macroblocks) {}

  [[gnu::always_inline]] void finish(uint32_t i, int16_t *block, bool flat) {
    using namespace transforms;
    int16_t *samples = macroblocks + i / 8 * 512 + places422[i % 8];
    if (flat) {
      // There are two kinds of rows, which round halves up or down.
      const Short8 first = macroblockData<depth>(Short8(flatSum<depth>(block[0], 0)));
      const Short8 second = macroblockData<depth>(Short8(flatSum<depth>(block[0], 1)));
      for (int i = 0; i < 8; ++i) {
        const bool likeFirst = Rounding<depth>::offset(i) == Rounding<depth>::offset(0);
        (likeFirst ? first : second).store(samples + 8 * i);
      }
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

  void finish(uint32_t i, int16_t *block, bool) {
    i %= Coding::blocks;
    std::copy_n(block, 64, coefficients + (Coding::blocks == 8 ? places422[i] : 64 * i));
    std::fill_n(block, 64, int16_t{0});
    if (i + 1 < Coding::blocks) return;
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
  alignas(16) int16_t coefficients[64 * Coding::blocks];
};

}  // namespace decoder
