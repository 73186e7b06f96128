// A frame of 1920 x 1080 from macroblock data that stays in the cache.
#include <benchmark/benchmark.h>

#include <vector>

#include "Common/InputOutPutFormater/Factory.h"

namespace {

void writeFrame(benchmark::State &state, bool codedRGB, DF_ColorSpace_t space, DF_ColorComponentOrder_t order,
                DF_Resolution_t resolution) {
  constexpr uint32_t columns = 120, rows = 68, run = 8;
  const uint32_t bytesPerPixel = space == DF_CS_RGB ? 4 : 2, samples = codedRGB ? 768 : 512;
  const size_t rowBytes = 1920 / resolution * bytesPerPixel;
  Factory factory;
  factory.SetCompressedRGB(codedRGB);
  const auto formatter = factory.NewCDCTOutputFormatter(DF_COMPONENT_UCHAR, resolution, false, space, CV_YCBCR_0);
  FormatterInfo_t info;
  info.componentOrder = order;
  info.resolution = resolution;
  info.outputRowBytes = uint32_t(rowBytes);
  info.width = 1920, info.height = 1080, info.padRows = 8;
  formatter->OutputDataFormatSetParameters(&info);

  std::vector<int16_t> macroblocks(run * samples);
  for (size_t i = 0; i < macroblocks.size(); ++i) macroblocks[i] = int16_t(i * 1237 % 16384);
  std::vector<uint8_t> raster(1920 * 1088 * bytesPerPixel);
  for (auto _ : state)
    for (uint32_t row = 0; row < rows; ++row) {
      const OutPutFormattingStruct record{row == rows - 1};
      for (uint32_t m = 0; m < columns; m += run)
        formatter->ExtractInterleavedDataFromMBData(
            macroblocks.data(), &raster[16 / resolution * (row * rowBytes + m * bytesPerPixel)], run, &record);
    }
}

BENCHMARK_CAPTURE(writeFrame, CbYCrY, false, DF_CS_YCBCR_709, DF_ORDER_CBYCRY, DF_RES_FULL);
BENCHMARK_CAPTURE(writeFrame, CbYCrY_half, false, DF_CS_YCBCR_709, DF_ORDER_CBYCRY, DF_RES_HALF);
BENCHMARK_CAPTURE(writeFrame, CbYCrY_quarter, false, DF_CS_YCBCR_709, DF_ORDER_CBYCRY, DF_RES_QUARTER);
BENCHMARK_CAPTURE(writeFrame, CbYCrY_of_RGB, true, DF_CS_YCBCR_709, DF_ORDER_CBYCRY, DF_RES_FULL);
BENCHMARK_CAPTURE(writeFrame, BGRA, false, DF_CS_RGB, DF_ORDER_BGRA, DF_RES_FULL);
BENCHMARK_CAPTURE(writeFrame, BGR, false, DF_CS_RGB, DF_ORDER_BGR, DF_RES_FULL);
BENCHMARK_CAPTURE(writeFrame, BGRA_of_RGB, true, DF_CS_RGB, DF_ORDER_BGRA, DF_RES_FULL);

}  // namespace
