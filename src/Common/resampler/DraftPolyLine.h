#pragma once

#include "Common/resampler/CResampler.h"

// The resamplers of reduced resolutions, which only widen. Both give the same lines.

// Feeds the samples one at a time through a delay line.
class CBaseDraftPolyLine final : public CResampler {
 public:
  int Resample(const void *planes, int16_t *narrowed, LineWriter *formatter, const FilterStruct *lines) override;

 private:
  struct Phases;
  struct DelayLine;

  static void FillDelayLine(DelayLine &line, int upFactor);
  static void PolyphaseFilter(DelayLine &line, const Phases &phases);
};

class COptiDraftPolyLine final : public CResampler {
 public:
  int Resample(const void *planes, int16_t *narrowed, LineWriter *formatter, const FilterStruct *lines) override;

  // Turns 3 samples into 2. The line has one sample more than the n that are filtered; those of a chroma line are every
  // second byte.
  void PolyPhaseDownSampler_3To2_FourTap(const uint8_t *line, int n, bool chroma, uint8_t *out);
};
