#include "Common/resampler/DraftPolyLine.h"

#include <numeric>

#include "Common/resampler/PlanarLines.h"
#include "Common/resampler/Polyphase.h"

using namespace resampler;

namespace {

constexpr int draftTaps = 8;
constexpr int warmUp = draftTaps / 2 - 1;  // samples that enter before the first one leaves

}  // namespace

// A bank as a delay line sees it. Time counts `upFactor` for a sample that enters and `downFactor` for one that leaves;
// the phase is the time since the last one entered.
struct CBaseDraftPolyLine::Phases {
  explicit Phases(const FILTERBANK &bank)
      : upFactor(bank.outputsPerGroup), downFactor(bank.inputsPerGroup), sum(1 << bank.shift) {
    int time = upFactor / 2;
    while (time < warmUp * upFactor) time += downFactor;
    for (size_t i = 0; i < size_t(upFactor); ++i, time += downFactor) {
      const FILTERBANK::Phase &phase = bank.phases[i];
      const int newest = time / upFactor - phase.first;  // below draftTaps in every draft bank
      std::reverse_copy(phase.taps.begin(), phase.taps.begin() + newest + 1, taps[time % upFactor]);
    }
  }

  int upFactor, downFactor, sum;
  int16_t taps[4][draftTaps] = {};  // by phase, then by the age of the sample
};

struct CBaseDraftPolyLine::DelayLine {
  const uint8_t *in;
  uint8_t *out;
  int length, phase;
  int entered = 0;                           // beyond `length` the last sample enters again
  std::array<int16_t, draftTaps> entries{};  // the newest first
};

void CBaseDraftPolyLine::FillDelayLine(DelayLine &line, int upFactor) {
  for (; line.phase >= upFactor; line.phase -= upFactor) {
    std::shift_right(line.entries.begin(), line.entries.end(), 1);
    line.entries[0] = line.in[std::min(line.entered++, line.length - 1)];
  }
}

// Takes the next sample in, and writes those that are due before another.
void CBaseDraftPolyLine::PolyphaseFilter(DelayLine &line, const Phases &phases) {
  FillDelayLine(line, phases.upFactor);
  for (; line.phase < phases.upFactor; line.phase += phases.downFactor) {
    if (line.entered <= warmUp) continue;
    const int sum = std::inner_product(line.entries.begin(), line.entries.end(), phases.taps[line.phase], 0);
    *line.out++ = uint8_t(std::clamp((sum + phases.sum / 2) / phases.sum, 0, 255));
  }
}

int CBaseDraftPolyLine::Resample(const void *planes, int16_t *, LineWriter *formatter, const FilterStruct *lines) {
  if (!planes || !formatter || !lines) return 1;
  if (!parametersSet) return 3;
  const FILTERBANK *bank = nullptr;
  withFilterSet(info.filterSet, [&](auto set) { bank = &set.draft; });
  const Phases phases(*bank);
  const auto widen = [&phases](const uint8_t *in, int n, uint8_t *out) {
    DelayLine line{in, out, n, phases.upFactor + phases.upFactor / 2};
    line.entries.fill(in[0]);
    while (line.entered < n + warmUp) PolyphaseFilter(line, phases);
  };
  return widenLines(static_cast<const uint8_t *>(planes), formatter, lines, widen);
}

int COptiDraftPolyLine::Resample(const void *planes, int16_t *, LineWriter *formatter, const FilterStruct *lines) {
  if (!planes || !formatter || !lines) return 1;
  if (!parametersSet) return 3;
  const auto widen = [this](const uint8_t *in, int n, uint8_t *out) {
    withFilterSet(info.filterSet,
                  [&](auto set) { polyphase<SimdSums, set.draft, PlainBytes>(in, n, scratchLine, out); });
  };
  return widenLines(static_cast<const uint8_t *>(planes), formatter, lines, widen);
}

void COptiDraftPolyLine::PolyPhaseDownSampler_3To2_FourTap(const uint8_t *line, int n, bool chroma, uint8_t *out) {
  const int16_t *samples = prolong<PlainBytes>(line, n + 1, chroma ? 2 : 1, scratchLine);
  filterGroups<SimdSums, FilterBanks::fourTaps3To2, PlainBytes>(samples, n / 3, out);
}
