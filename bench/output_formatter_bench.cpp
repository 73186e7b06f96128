// A frame of 1920 x 1080 from macroblock data that stays in the cache.
#include <benchmark/benchmark.h>

#include <vector>

#include "Common/InputOutPutFormater/Factory.h"
#include "Common/types/RasterLayout.h"

namespace {

// Writes a whole frame per iteration, but reads the same 12 macroblocks for each call, so the
// input stays in the cache while the output moves through the raster.
void writeFrame(benchmark::State &state, bool codedRGB, DF_ColorSpace_t space, DF_ColorComponentOrder_t order,
                DF_Resolution_t resolution, DF_ComponentType_t type = DF_COMPONENT_UCHAR) {
  // Ten runs of 12 macroblocks fill a row. A run is 192 pixels wide, which is 32 whole V210 groups
  // of 6, so each run starts on a group.
  constexpr uint32_t columns = 120, rows = 68, run = 12;
  // 12 blocks of 64 samples for 4:4:4, 8 for 4:2:2.
  const uint32_t samples = codedRGB ? 768 : 512;
  const RasterLayout layout = layoutOf(type, space, order);
  const size_t rowBytes = layout.lineBytes(1920 / resolution);
  Factory factory;
  factory.SetCompressedRGB(codedRGB);
  const auto formatter = factory.NewCDCTOutputFormatter(type, resolution, false, space, CV_YCBCR_0);
  FormatterInfo_t info;
  info.componentOrder = order;
  info.resolution = resolution;
  info.outputRowBytes = uint32_t(rowBytes);
  // The size is that of the full picture at any resolution. 68 rows of 16 lines make 1088, 8 more
  // than the picture has.
  info.width = 1920, info.height = 1080, info.padRows = 8;
  formatter->OutputDataFormatSetParameters(&info);

  std::vector<int16_t> macroblocks(run * samples);
  // 1237 is odd, so the values from 0 to 16383 repeat only after 16384 samples, more than the 9216
  // that a run can have.
  for (size_t i = 0; i < macroblocks.size(); ++i) macroblocks[i] = int16_t(i * 1237 % 16384);
  // Room for all 1088 lines. The second buffer has a quarter of the bytes, the ratio between the
  // planes of 10BIT_2_8.
  std::vector<uint8_t> raster(1088 * rowBytes), lowBits(raster.size() / 4);
  for (auto _ : state)
    for (uint32_t row = 0; row < rows; ++row)
      for (uint32_t m = 0; m < columns; m += run) {
        // For 8-bit CbYCrY at full size, row 1 and macroblock 12 give 16 * 3840 + 384 = 61824.
        const size_t at = 16 / resolution * row * rowBytes + layout.lineBytes(16 / resolution * m);
        // The first member marks the last row, the one that holds the 8 lines beyond the picture.
        const OutPutFormattingStruct record{row == rows - 1, &lowBits[at / 4]};
        formatter->ExtractInterleavedDataFromMBData(macroblocks.data(), &raster[at], run, &record);
      }
}

// The second argument only names the case; the rest go to writeFrame. Reduced sizes appear with
// 8-bit samples alone, the one type in which decoders offer them.
BENCHMARK_CAPTURE(writeFrame, CbYCrY, false, DF_CS_YCBCR_709, DF_ORDER_CBYCRY, DF_RES_FULL);
BENCHMARK_CAPTURE(writeFrame, CbYCrY_half, false, DF_CS_YCBCR_709, DF_ORDER_CBYCRY, DF_RES_HALF);
BENCHMARK_CAPTURE(writeFrame, CbYCrY_quarter, false, DF_CS_YCBCR_709, DF_ORDER_CBYCRY, DF_RES_QUARTER);
BENCHMARK_CAPTURE(writeFrame, CbYCrY_of_RGB, true, DF_CS_YCBCR_709, DF_ORDER_CBYCRY, DF_RES_FULL);
BENCHMARK_CAPTURE(writeFrame, BGRA, false, DF_CS_RGB, DF_ORDER_BGRA, DF_RES_FULL);
BENCHMARK_CAPTURE(writeFrame, BGR, false, DF_CS_RGB, DF_ORDER_BGR, DF_RES_FULL);
BENCHMARK_CAPTURE(writeFrame, BGRA_of_RGB, true, DF_CS_RGB, DF_ORDER_BGRA, DF_RES_FULL);
BENCHMARK_CAPTURE(writeFrame, CbYCrY_10in16, false, DF_CS_YCBCR_709, DF_ORDER_CBYCRY, DF_RES_FULL,
                  DF_COMPONENT_USHORT_10_6);
BENCHMARK_CAPTURE(writeFrame, CbYCrY_2_14, false, DF_CS_YCBCR_709, DF_ORDER_CBYCRY, DF_RES_FULL,
                  DF_COMPONENT_USHORT_2_14);
BENCHMARK_CAPTURE(writeFrame, CbYCrY_split, false, DF_CS_YCBCR_709, DF_ORDER_CBYCRY, DF_RES_FULL,
                  DF_COMPONENT_10BIT_2_8);
BENCHMARK_CAPTURE(writeFrame, V210, false, DF_CS_YCBCR_709, DF_ORDER_CBYCRY, DF_RES_FULL, DF_COMPONENT_V210);
BENCHMARK_CAPTURE(writeFrame, BGRA_10in16, false, DF_CS_RGB, DF_ORDER_BGRA, DF_RES_FULL, DF_COMPONENT_USHORT_10_6);
BENCHMARK_CAPTURE(writeFrame, RGB_16_of_RGB, true, DF_CS_RGB, DF_ORDER_RGB, DF_RES_FULL, DF_COMPONENT_SHORT);

}  // namespace
