#include "Common/resampler/DraftPolyLine.h"

#include "Common/resampler/PlanarLines.h"
#include "Common/resampler/Polyphase.h"

namespace resampler {

template <class Sums>
int DraftPolyLine<Sums>::Resample(const void *planes, int16_t *, LineWriter *formatter, const FilterStruct *lines) {
  if (!planes || !lines) return 1;
  if (!parametersSet) return 3;
  return widenLines(
      static_cast<const uint8_t *>(planes), formatter, lines, [this](const uint8_t *line, int n, uint8_t *out) {
        withFilterSet(info.filterSet, [&](auto set) { polyphase<Sums, set.draft, PlainBytes>(line, n, work, out); });
      });
}

template class DraftPolyLine<PlainSums>;
template class DraftPolyLine<SimdSums>;

}  // namespace resampler

void COptiDraftPolyLine::PolyPhaseDownSampler_3To2_FourTap(const uint8_t *line, int n, bool chroma, uint8_t *out) {
  using namespace resampler;
  const int16_t *samples = prolong<PlainBytes>(line, n + 1, chroma ? 2 : 1, work);
  filterGroups<SimdSums, FilterBanks::fourTaps3To2, PlainBytes>(samples, n / 3, out);
}
