// One call of an output formatter, with sources and raster in heap blocks that are no larger than the call needs.
#pragma once

#include <gtest/gtest.h>

#include <cstring>
#include <functional>
#include <vector>

#include "Common/InputOutPutFormater/Factory.h"

namespace output_job {

struct Raster {
  DF_ComponentType_t type;
  bool rgb;
};
constexpr Raster yuv8{DF_COMPONENT_UCHAR, false}, split{DF_COMPONENT_10BIT_2_8, false}, v210{DF_COMPONENT_V210, false},
    yuv10{DF_COMPONENT_USHORT_10_6, false}, yuv2_14{DF_COMPONENT_USHORT_2_14, false},
    yuvFloat{DF_COMPONENT_FLOAT, false}, rgb8{DF_COMPONENT_UCHAR, true}, rgb16{DF_COMPONENT_SHORT, true},
    rgb10{DF_COMPONENT_USHORT_10_6, true}, rgb2_14{DF_COMPONENT_USHORT_2_14, true};
constexpr Raster rasters[] = {yuv8, split, v210, yuv10, yuv2_14, yuvFloat, rgb8, rgb16, rgb10, rgb2_14};

enum Source { blocks, rgbBlocks, bytes, words, mixed };

// Sample `x` of a row of a component, as the source holds it. Rows of mixed chroma are as long as those of luma.
using Fill = std::function<int(int component, int x, int row)>;

struct Job {
  static constexpr uint8_t untouched = 0xA5;

  Raster raster;
  Source source;
  FormatterInfo_t info;  // its height is the raster's
  OutPutFormattingStruct record;
  uint32_t firstLine = 0, lineCount = 1;
  uint32_t runWidth = 0;  // of macroblocks; 0: enough whole ones for the width
  int spareRows = 0;      // of the planes, above and below those of a full-size call without chroma beyond its edges
  bool baseline = true;
  std::vector<uint8_t> written;

  Job(Raster raster, Source source, int width, int height) : raster(raster), source(source) {
    info.componentOrder = raster.rgb ? DF_ORDER_RGBA : DF_ORDER_CBYCRY;
    info.colorSpace = raster.rgb ? DF_CS_RGB : DF_CS_YCBCR_709;
    info.chromaFormat = raster.rgb && source == rgbBlocks ? CHROMA_FORMAT_4444 : CHROMA_FORMAT_422;
    info.width = uint16_t(width);
    info.height = uint16_t(height);
  }

  RasterLayout layout() const { return layoutOf(raster.type, info.colorSpace, info.componentOrder); }
  size_t pitch() const { return layout().pitch(info.outputRowBytes, info.width / info.resolution); }

  std::unique_ptr<CDCTOutputFormatter> formatter() const {
    Factory factory;
    factory.SetBaseline(baseline);
    factory.SetCompressedRGB(source == rgbBlocks);
    return factory.NewCDCTOutputFormatter(raster.type, DF_RES_FULL, source == words, info.colorSpace, CV_YCBCR_5);
  }

  // Low bits stand before all samples.
  int run(const Fill &fill) {
    written.assign(lowBitBytes() + info.height * pitch() + info.interFieldGap, untouched);
    if (layout().hasLowBits()) record.lsbPlane = written.data();
    const auto writer = formatter();
    writer->OutputDataFormatSetParameters(&info);
    uint8_t *const to = written.data() + lowBitBytes();
    if (source == blocks || source == rgbBlocks) return runBlocks(*writer, fill, to);
    return source == words ? runLines<uint16_t>(*writer, fill, to) : runLines<uint8_t>(*writer, fill, to);
  }

  // Stored sample i of a row of the raster.
  double sample(size_t i, size_t row = 0) const {
    const uint8_t *const line = written.data() + lowBitBytes() + row * pitch();
    switch (raster.type) {
      case DF_COMPONENT_UCHAR:
        return line[i];
      case DF_COMPONENT_10BIT_2_8:
        return line[i] << 2 | (written[(row * pitch() + i) / 4] >> i % 4 * 2 & 3);
      case DF_COMPONENT_V210:
        return element<uint32_t>(line, i / 3) >> i % 3 * 10 & 1023;
      case DF_COMPONENT_USHORT_2_14:
        return element<int16_t>(line, i);
      case DF_COMPONENT_FLOAT:
        return element<float>(line, i);
      default:
        return element<uint16_t>(line, i);
    }
  }

  std::string name() const {
    return testing::PrintToString(std::tuple("type", raster.type, raster.rgb ? "RGB" : "YCbCr", "source", int(source),
                                             "width", info.width, "resolution", info.resolution));
  }

 private:
  size_t lowBitBytes() const { return layout().hasLowBits() ? info.height * pitch() / 4 : 0; }

  template <class Element>
  static Element element(const uint8_t *line, size_t i) {
    Element value;
    std::memcpy(&value, line + i * sizeof value, sizeof value);
    return value;
  }

  // Blocks are filled in the usual order and at full size, whatever the description says.
  int runBlocks(CDCTOutputFormatter &writer, const Fill &fill, uint8_t *to) const {
    const int count = (int(runWidth ? runWidth : info.width) + 15) / 16, size = source == blocks ? 512 : 768;
    std::vector<int16_t> data(size_t(count * size));
    for (int i = 0; i < count * size; ++i) {
      const int mb = i / size, block = i % size / 64, row = i % 64 / 8, column = i % 8;
      const int x = 16 * mb + block % 2 * 8 + column;
      data[size_t(i)] = int16_t(source == rgbBlocks ? fill(block % 6 / 2, x, block / 6 * 8 + row)
                                : block < 4         ? fill(0, x, block / 2 * 8 + row)
                                                    : fill(block / 2 - 1, 8 * mb + column, block % 2 * 8 + row));
    }
    const std::vector<int16_t> given = data;
    const int status = runWidth ? writer.ExtractInterleavedDataFromMBData2(data.data(), to, runWidth, &record)
                                : writer.ExtractInterleavedDataFromMBData(data.data(), to, uint32_t(count), &record);
    EXPECT_TRUE(data == given) << name();
    return status;
  }

  template <class Sample>
  int runLines(CDCTOutputFormatter &writer, const Fill &fill, uint8_t *to) const {
    const bool is420 = info.chromaFormat == CHROMA_FORMAT_420;
    const int lines = int(lineCount), rows = std::max(is420 || source == mixed ? 2 * lines - 1 : lines, 1);
    std::vector<Sample> planes[3];
    const Sample *start[3];
    for (int c = 0; c < 3; ++c) {
      const int length = c && source != mixed ? info.width / 2 : info.width;
      for (int row = -spareRows; row < (c && is420 ? std::max(lines - 1, 1) : rows) + spareRows; ++row)
        for (int x = 0; x < length; ++x)
          planes[c].push_back(Sample(c && source == mixed ? fill(1 + x % 2, x / 2, row) : fill(c, x, row)));
      planes[c].shrink_to_fit();
      start[c] = planes[c].data() + spareRows * length;
    }
    const std::vector<Sample> given[] = {planes[0], planes[1], planes[2]};
    int status = FMT_OK;
    if (source != mixed)
      status =
          writer.ExtractInterleavedDataFromPlanarData(start[0], start[1], start[2], to, firstLine, lineCount, &record);
    else if constexpr (sizeof(Sample) == 1)
      status = writer.ExtractInterleavedDataFromMixedPlanarData(start[0], start[1], to, lineCount, &record);
    EXPECT_TRUE(std::ranges::equal(planes, given)) << name();
    return status;
  }
};

using Change = void(Job &);

}  // namespace output_job
