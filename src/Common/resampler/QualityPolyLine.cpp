/*
 * Changes line widths at full resolution, in both directions, with polyphase filters computed by
 * Sums. Resample splits the planes into lines for the 16-bit samplers; it does not use the byte
 * samplers. A sampler prolongs its line in scratchLine, filters it there and converts the result
 * by a rule. As all samplers share that buffer, calls on one object must not overlap.
 */
#include "Common/resampler/QualityPolyLine.h"

#include "Common/resampler/PlanarLines.h"
#include "Common/resampler/Polyphase.h"

namespace resampler {

template <class Sums>
int QualityPolyLine<Sums>::Resample(const void *planes, int16_t *narrowed, LineWriter *formatter,
                                    const FilterStruct *lines) {
  if (!planes || !lines) return 1;
  if (!parametersSet) return 3;
  // Only the destination that the direction uses has to be given.
  if (info.direction == 1 ? !formatter : !narrowed) return 1;
  const auto *samples = static_cast<const int16_t *>(planes);
  if (info.direction == 1)
    return widenLines(samples, formatter, lines,
                      [this](const int16_t *line, int n, int16_t *out) { PolyPhaseUpSampler(line, n, out); });
  const PlanarLines<const int16_t> in{samples, info.inputWidth, info.inputRows};
  const PlanarLines<int16_t> out{narrowed, info.outputWidth, info.inputRows};
  // Rows keep their numbers, so narrowed stays untouched outside the range.
  for (int row = int(lines->startRow), end = row + int(lines->rowCount); row < end; ++row)
    for (int c = 0; c < 3; ++c) PolyPhaseDownSampler(in.line(c, row), in.samples(c), out.line(c, row));
  return 0;
}

template <class Sums>
void QualityPolyLine<Sums>::PolyPhaseUpSampler(const int16_t *line, int n, int16_t *out) {
  // Lines that are centred on 0 enter as those for narrowing do.
  const int16_t *samples =
      info.offsetInput ? prolong<Widened>(line, n, 1, scratchLine) : prolong<Narrowed>(line, n, 1, scratchLine);
  // Both kinds leave through Widened, centred on 512. With groups of 3, a line of 10 samples gives
  // 3 groups, or 12 samples.
  withFilterSet(info.filterSet,
                [&](auto set) { filterGroups<Sums, set.up, Widened>(samples, n / set.up.inputsPerGroup, out); });
}
template <class Sums>
void QualityPolyLine<Sums>::PolyPhaseDownSampler(const int16_t *line, int n, int16_t *out) {
  // A sample of 10 enters as 12, the nearest multiple of 4 with halves away from zero; in a flat
  // line the filter scales it to 3, which leaves as 12.
  const int16_t *samples = prolong<Narrowed>(line, n, 1, scratchLine);
  withFilterSet(info.filterSet,
                [&](auto set) { filterGroups<Sums, set.down, Narrowed>(samples, n / set.down.inputsPerGroup, out); });
}
template <class Sums>
void QualityPolyLine<Sums>::PolyPhaseUcharUpSampler(const uint8_t *line, int n, uint8_t *out) {
  // Groups are rounded up here: 10 bytes in groups of 3 make 4 groups, so out needs room for 16
  // bytes.
  withFilterSet(info.filterSet, [&](auto set) { polyphase<Sums, set.up, WidenedBytes>(line, n, scratchLine, out); });
}
template <class Sums>
void QualityPolyLine<Sums>::PolyPhaseUcharDownSampler(const uint8_t *line, int n, uint8_t *out) {
  withFilterSet(info.filterSet, [&](auto set) { polyphase<Sums, set.down, NarrowedBytes>(line, n, scratchLine, out); });
}

template <class Sums>
void QualityPolyLine<Sums>::PolyPhaseUcharUpSampler4_1(const uint8_t *line, int n, uint8_t *out) {
  // The bank is fixed, so this needs no SetResamplerParameters; prolong enlarges the scratch line
  // when necessary.
  polyphase<Sums, FilterBanks::m_PostFilter320_1280P, PlainBytes>(line, n, scratchLine, out);
}
template <class Sums>
void QualityPolyLine<Sums>::PolyPhaseUcharDownSampler4_1(const uint8_t *line, int n, uint8_t *out) {
  polyphase<Sums, FilterBanks::m_PreFilter1280_320P, PlainBytes>(line, n, scratchLine, out);
}
template <class Sums>
void QualityPolyLine<Sums>::PolyPhaseUcharUpSampler2_1(const uint8_t *line, int n, uint8_t *out) {
  polyphase<Sums, FilterBanks::fourTaps1To2, PlainBytes>(line, n, scratchLine, out);
}
template <class Sums>
void QualityPolyLine<Sums>::PolyPhaseUcharDownSampler2_1(const uint8_t *line, int n, uint8_t *out) {
  polyphase<Sums, FilterBanks::sevenTaps2To1, PlainBytes>(line, n, scratchLine, out);
}

// The template bodies are in this source, so both variants have to be instantiated here for others
// to link.
template class QualityPolyLine<PlainSums>;
template class QualityPolyLine<SimdSums>;

}  // namespace resampler
