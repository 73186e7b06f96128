#pragma once

#include "Common/resampler/CResampler.h"

// The resamplers of full resolution. COpt classes use SIMD; CBase classes do the same one value at a time.
namespace resampler {

struct PlainSums;
struct SimdSums;

// The samplers change the width of one line of n samples. The bank is that of the filter set, or fixed.
template <class Sums>
class QualityPolyLine : public CResampler {
 public:
  int Resample(const void *planes, int16_t *narrowed, LineWriter *formatter, const FilterStruct *lines) override;

  // Samples that fill no last group make no output.
  void PolyPhaseUpSampler(const int16_t *line, int n, int16_t *out);
  void PolyPhaseDownSampler(const int16_t *line, int n, int16_t *out);

  // 8-bit samples. The last one fills up the last group.
  void PolyPhaseUcharUpSampler(const uint8_t *line, int n, uint8_t *out);
  void PolyPhaseUcharDownSampler(const uint8_t *line, int n, uint8_t *out);
  void PolyPhaseUcharUpSampler4_1(const uint8_t *line, int n, uint8_t *out);
  void PolyPhaseUcharDownSampler4_1(const uint8_t *line, int n, uint8_t *out);
  void PolyPhaseUcharUpSampler2_1(const uint8_t *line, int n, uint8_t *out);
  void PolyPhaseUcharDownSampler2_1(const uint8_t *line, int n, uint8_t *out);
};

}  // namespace resampler

class CBaseQualityPolyLine final : public resampler::QualityPolyLine<resampler::PlainSums> {};
class COptQualityPolyLine final : public resampler::QualityPolyLine<resampler::SimdSums> {};
