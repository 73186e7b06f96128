/*
 * Multiplies coefficients by reciprocal weights and stores the levels as signed bytes in scan
 * order. Levels too large for a byte also go to a side table, and DC coefficients to an array of
 * their own. While the levels pass through, they are counted against three thresholds, from which
 * the model estimates the macroblock's bits.
 */
#include "encoder/Quantiser.h"

#include <algorithm>

#include "Common/transforms/ForwardKernels.h"
#include "levels/CodeTables.h"

namespace encoder {

using transforms::Short8;

Quantiser::Quantiser(const StageResources &resources)
    : frame_(*resources.arrays),
      dcDiffCodes_(resources.dcDiffCodes),
      model_(bitModelOf(resources.vcid->compressionID)),
      codedRGB_(resources.compressionType == KRO_COMPRESSION_444),
      largestDC_((4 << resources.vcid->bitDepth) - 1),
      largestLevel_(resources.codes->maxLevel),
      endOfBlockBits_(resources.codes->endOfBlockBits) {
  for (int s = 0; s < 3; ++s) thresholds_[s] = _mm_set1_epi8(char(model_.thresholds[s]));
  for (int i = 0; i < 64; ++i) {
    const auto scanIndex = size_t(ZigZagShort[size_t(i / 8 * 8 + transforms::forwardLanes[size_t(i % 8)])]);
    // Coefficients are multiplied by 4 first, which leaves the weight its precision in 16 bits.
    const auto weight = [&](const int32_t *reciprocals) {
      // The zero for DC keeps it out of the levels and counts, as `storeDC` handles it. A
      // reciprocal of 131072 would become 32768 and is held at 32767 to fit.
      return int16_t(i ? std::min(reciprocals[scanIndex] >> 2, 32767) : 0);
    };
    weights_[0][i] = weight(resources.lumaReciprocalWeights);
    weights_[1][i] = weight(codedRGB_ ? resources.lumaReciprocalWeights : resources.chromaReciprocalWeights);
  }
}

void Quantiser::quantise(const TransformedBlock *blocks, uint32_t macroblock) {
  const int blockCount = frame_.blocksPerMacroblock;
  const size_t first = size_t(macroblock) * size_t(blockCount);
  BlockLevels *const stored = &frame_.levels[first];
  __m128i counts[3] = {};  // of the levels above each threshold: at most 48 in a byte
  for (int b = 0; b < blockCount; ++b) {
    const TransformedBlock &rows = blocks[b];
    __m128i largest = _mm_setzero_si128();
    Short8 levels[4];
    for (int i = 0; i < 4; ++i) {
      // Saturates at 127, so that byte can stand for any larger magnitude as well.
      const __m128i bytes = _mm_packs_epi16(magnitudesOf(rows, b, 2 * i).v, magnitudesOf(rows, b, 2 * i + 1).v);
      // A comparison that holds yields -1 in its byte, so subtracting it adds one.
      for (int s = 0; s < 3; ++s) counts[s] = _mm_sub_epi8(counts[s], _mm_cmpgt_epi8(bytes, thresholds_[s]));
      largest = _mm_max_epu8(largest, bytes);
      levels[i] = _mm_sign_epi8(bytes, _mm_packs_epi16(rows[2 * i].v, rows[2 * i + 1].v));
    }
    transforms::storeOrdered<ZigZagShort>(levels, stored[b].value);
    // Only blocks with a byte of 127 need the slower path.
    if (_mm_movemask_epi8(_mm_cmpeq_epi8(largest, _mm_set1_epi8(127)))) storeMagnitudes(rows, b, first + size_t(b));
  }

  uint16_t totals[3];
  for (int s = 0; s < 3; ++s) {
    const __m128i sums = _mm_sad_epu8(counts[s], _mm_setzero_si128());
    totals[s] = uint16_t(_mm_cvtsi128_si32(sums) + _mm_extract_epi16(sums, 4));
  }
  const uint32_t overhead = storeDC(blocks, first) + uint32_t(endOfBlockBits_ * blockCount);
  frame_.mbOverheadBits[macroblock] = uint16_t(overhead);
  frame_.levelBitCosts[macroblock] = model_.LinearModelBitCostEstimation(totals, overhead);
}

Short8 Quantiser::magnitudesOf(const TransformedBlock &rows, int block, int v) const {
  // A coefficient of -100 with weight 8192 gives 400 * 8192 / 65536 = 50; the caller restores the
  // sign. For RGB both weight tables are equal, so the choice by block doesn't matter.
  return highHalf(magnitude(rows[v]) << 2, Short8::load(weights_[block >= 4] + 8 * v));
}

[[gnu::noinline]] void Quantiser::storeMagnitudes(const TransformedBlock &rows, int block, size_t index) {
  Short8 magnitudes[8];
  for (int v = 0; v < 8; ++v) magnitudes[v] = min(magnitudesOf(rows, block, v), Short8(largestLevel_));
  transforms::storeOrdered<ZigZagShort>(magnitudes, frame_.magnitudes[nextMagnitudes_].value);
  // Slots are numbered from the row's first block and a block takes at most one, so rows never
  // share any.
  frame_.magnitudesAt[index] = nextMagnitudes_++;
}

uint32_t Quantiser::storeDC(const TransformedBlock *blocks, size_t first) {
  uint32_t bits = 0;
  for (int b = 0; b < frame_.blocksPerMacroblock; ++b) {
    const int dc = std::clamp(int(int16_t(_mm_cvtsi128_si32(blocks[b][0].v))), -largestDC_ - 1, largestDC_);
    int &predictor = predictors_[getDCPredIndex(b)];
    // Differences can be negative, so the table pointer must have entries on both sides. The low
    // byte of an entry is added as its length in bits.
    bits += dcDiffCodes_[dc - predictor] & 255;
    // The predictor takes the clamped value, the same one that is stored.
    frame_.dc[first + size_t(b)] = int16_t(predictor = dc);
  }
  return bits;
}

}  // namespace encoder
