// The lines of a 1080-line frame between 1440 and 1920 columns. The planes of one macroblock row stay in the cache.
#include <benchmark/benchmark.h>

#include <vector>

#include "Common/InputOutPutFormater/Factory.h"

namespace {

// Takes lines and drops them.
struct NoRaster final : LineWriter {
  // Since nothing is stored, the time is that of the resampler without the cost of formatting.
  int writeWidenedLine(const void *, const void *, const void *, LineStart<uint8_t>) override { return 0; }
};

void resampleFrame(benchmark::State &state, bool widens, DF_Resolution_t resolution) {
  // Widening goes from 1440 to 1920 columns, at half resolution from 720 to 960 and at a quarter
  // from 360 to 480.
  const int from = (widens ? 1440 : 1920) / resolution, to = (widens ? 1920 : 1440) / resolution;
  ICodecResampleData_t data{widens, from, 16, to, DF_FILTER_1440_1920, {}};
  data.raster.resolution = resolution;
  const auto resampler = Factory().NewResampler(resolution);
  resampler->SetResamplerParameters(&data);

  // Two samples a pixel for 16 lines: luma, and two chroma planes of half its width.
  std::vector<int16_t> planes(size_t(2 * from * 16)), narrowed(size_t(2 * to * 16));
  // Values run from 0 to 1023 for widening and from -512 to 511 for narrowing.
  for (size_t i = 0; i < planes.size(); ++i) planes[i] = int16_t(int(i * 7919 % 1024) - (widens ? 0 : 512));
  uint8_t raster;
  NoRaster formatter;
  for (auto _ : state)
    for (uint32_t line = 0, lines = 1080 / resolution; line < lines; line += 16) {
      // The last band is shorter: 8 lines of 1080, 12 of 540 and 14 of 270. One byte will do as
      // raster, since NoRaster ignores the address.
      const FilterStruct band{0, std::min(16u, lines - line), &raster, &raster};
      resampler->Resample(planes.data(), narrowed.data(), &formatter, &band);
    }
}

BENCHMARK_CAPTURE(resampleFrame, widen, true, DF_RES_FULL)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(resampleFrame, widen_half, true, DF_RES_HALF)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(resampleFrame, widen_quarter, true, DF_RES_QUARTER)->Unit(benchmark::kMillisecond);
// Narrowing belongs to encoders, which work at full resolution only.
BENCHMARK_CAPTURE(resampleFrame, narrow, false, DF_RES_FULL)->Unit(benchmark::kMillisecond);

}  // namespace
