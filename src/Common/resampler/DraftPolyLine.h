#pragma once

#include "Common/resampler/CResampler.h"

// The resamplers of reduced resolutions, which only widen. COpt classes use SIMD; CBase classes do the same one value
// at a time.
namespace resampler {

struct PlainSums;
struct SimdSums;

template <class Sums>
class DraftPolyLine : public CResampler {
 public:
  int Resample(const void *planes, int16_t *narrowed, LineWriter *formatter, const FilterStruct *lines) override;
};

}  // namespace resampler

class CBaseDraftPolyLine final : public resampler::DraftPolyLine<resampler::PlainSums> {};
class COptiDraftPolyLine final : public resampler::DraftPolyLine<resampler::SimdSums> {
 public:
  // Turns 3 samples into 2. The line has one sample more than the n that are filtered; those of a chroma line are every
  // second byte.
  void PolyPhaseDownSampler_3To2_FourTap(const uint8_t *line, int n, bool chroma, uint8_t *out);
};
