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
      return int16_t(i ? std::min(reciprocals[scanIndex] >> 2, 32767) : 0);
    };
    weights_[0][i] = weight(resources.lumaReciprocalWeights);
    weights_[1][i] = weight(codedRGB_ ? resources.lumaReciprocalWeights : resources.chromaReciprocalWeights);
  }
}

void Quantiser::quantise(const Short8 (&rows)[8], uint32_t macroblock, int block) {
  const size_t index = size_t(macroblock) * size_t(frame_.blocksPerMacroblock) + size_t(block);
  const int16_t *const weights = weights_[block >= 4];
  Short8 magnitudes[8], levels[4];
  for (int v = 0; v < 8; ++v)
    magnitudes[v] = highHalf(Short8(_mm_abs_epi16(rows[v].v)) << 2, Short8::load(weights + 8 * v));
  __m128i largest = _mm_setzero_si128(), counts[3] = {counts_[0], counts_[1], counts_[2]};
  for (int i = 0; i < 4; ++i) {
    const __m128i bytes = _mm_packs_epi16(magnitudes[2 * i].v, magnitudes[2 * i + 1].v);
    for (int s = 0; s < 3; ++s) counts[s] = _mm_sub_epi8(counts[s], _mm_cmpgt_epi8(bytes, thresholds_[s]));
    largest = _mm_max_epu8(largest, bytes);
    levels[i] = _mm_sign_epi8(bytes, _mm_packs_epi16(rows[2 * i].v, rows[2 * i + 1].v));
  }
  for (int s = 0; s < 3; ++s) counts_[s] = counts[s];
  transforms::storeOrdered<ZigZagShort>(levels, frame_.levels[index].value);
  if (_mm_movemask_epi8(_mm_cmpeq_epi8(largest, _mm_set1_epi8(127)))) {
    for (Short8 &m : magnitudes) m = min(m, Short8(largestLevel_));
    transforms::storeOrdered<ZigZagShort>(magnitudes, frame_.magnitudes[nextMagnitudes_].value);
    frame_.magnitudesAt[index] = nextMagnitudes_++;
  }

  const int dc = std::clamp(int(int16_t(_mm_cvtsi128_si32(rows[0].v))), -largestDC_ - 1, largestDC_);
  int &predictor = predictors_[getDCPredIndex(block)];
  dcBits_ += dcDiffCodes_[dc - predictor] & 255;
  frame_.dc[index] = int16_t(predictor = dc);
}

void Quantiser::finishMacroblock(uint32_t macroblock) {
  uint16_t counts[3];
  for (int s = 0; s < 3; ++s) {
    const __m128i sums = _mm_sad_epu8(counts_[s], _mm_setzero_si128());
    counts[s] = uint16_t(_mm_cvtsi128_si32(sums) + _mm_extract_epi16(sums, 4));
    counts_[s] = _mm_setzero_si128();
  }
  const uint32_t overhead = dcBits_ + uint32_t(endOfBlockBits_ * frame_.blocksPerMacroblock);
  dcBits_ = 0;
  frame_.mbOverheadBits[macroblock] = uint16_t(overhead);
  frame_.levelBitCosts[macroblock] = model_.LinearModelBitCostEstimation(counts, overhead);
}

}  // namespace encoder
