// Every accepted raster, read row by row in all arrangements of lines.
#include <gtest/gtest.h>

#include <random>

#include "Common/InputOutPutFormater/Factory.h"
#include "reference/config.h"
#include "reference/encode.h"

namespace {

// The description has to agree with what the model reads. Resampled rasters are described at full
// width and 10 bits, others at the coded width and depth. The height is that of the whole raster
// even for field pictures, while padRows comes from the lines of one picture: a raster of 38 lines
// in two fields has 19 lines each, so (16 - 19 % 16) % 16 = 13, and 32 lines give 0.
FormatterInfo_t infoOf(const model::Config &c, const model::Record &r) {
  FormatterInfo_t info;
  info.bufferFieldOrder = DF_BufferFieldOrder_t(c.fieldOrder);
  info.componentOrder = DF_ColorComponentOrder_t(model::plainOrder(c.componentOrder));
  info.bitDepth = uint8_t(model::resampled(c, r) ? 10 : model::codedDepth(c, r));
  info.inputRowBytes = c.rowBytes;
  info.interFieldGap = c.interFieldGap;
  info.width = uint16_t(model::resampled(c, r) ? r.fullWidth : r.width);
  info.height = uint16_t(r.height);
  const int lines = r.fieldPictures ? r.height / 2 : r.height;
  info.padRows = uint16_t((16 - lines % 16) % 16);
  info.planeLines = 16;
  info.frameCoded = !r.fieldPictures;
  return info;
}

// Component c at pixel x of a macroblock row's line, 0 outside the picture.
int sampleAt(const model::Lines &lines, size_t line, int c, size_t x) {
  if (line >= lines.size()) return 0;
  const auto &samples = lines[line][size_t(c)];
  return x < samples.size() ? samples[x] : 0;
}

// Reads one macroblock row and compares every sample, padding included. The row counts as the last
// one when it has fewer than 16 lines, so a final row of exactly 16 is not marked.
void checkRow(const model::Config &c, const model::Record &r, CDCTInputFormatter &formatter, const uint8_t *source,
              const uint8_t *lowBits, const model::Lines &expected) {
  const InPutFormattingStruct record{expected.size() < 16, lowBits};
  const size_t pixels = model::resampled(c, r) ? size_t(r.fullWidth) : size_t(r.width);
  if (model::resampled(c, r)) {
    // The fill is not 0, so a padding sample that the formatter forgets to write can't pass for
    // the 0 that is expected there.
    std::vector<int16_t> planes(32 * pixels, 0x5A5A);
    ASSERT_EQ(formatter.ExtractPlanarDataFromInterleavedData(source, planes.data(), 0, 16, &record), FMT_OK);
    for (size_t i = 0; i < planes.size(); ++i) {
      const int component = i < 16 * pixels ? 0 : i < 24 * pixels ? 1 : 2;
      const size_t width = component ? pixels / 2 : pixels,
                   at = i - (component ? 8 + 8 * size_t(component) : 0) * pixels;
      ASSERT_EQ(planes[i], sampleAt(expected, at / width, component, at % width)) << "component " << component;
    }
    return;
  }
  const size_t blocks = r.codedRGB ? 12 : 8, columns = (pixels + 15) / 16;
  std::vector<int16_t> macroblocks(columns * blocks * 64, 0x5A5A);
  // A width that is no multiple of 16 goes through the call that takes pixels, any other through
  // the one that takes whole macroblocks.
  ASSERT_EQ(pixels % 16
                ? formatter.ExtractMBDataFromInterleavedData2(source, macroblocks.data(), uint32_t(pixels), &record)
                : formatter.ExtractMBDataFromInterleavedData(source, macroblocks.data(), uint32_t(columns), &record),
            FMT_OK);
  for (size_t i = 0; i < macroblocks.size(); ++i) {
    const model::BlockPlace place = model::blockPlace(r.codedRGB, int(i / 64 % blocks));
    // A macroblock covers 8 samples of a chroma line, but 16 of luma or of any RGB component. With
    // 8 blocks to a macroblock, i = 600 is macroblock 1, block 1, row 3, column 0.
    const size_t width = place.component && !r.codedRGB ? 8 : 16;
    ASSERT_EQ(macroblocks[i], sampleAt(expected, size_t(place.top) + i % 64 / 8, place.component,
                                       i / 64 / blocks * width + size_t(place.left) + i % 8))
        << "sample " << i;
  }
}

TEST(InputFormatters, ReadRastersLikeTheModel) {
  // The fixed seed gives the same sizes and bytes on each run, so a failure can be repeated.
  std::mt19937 random(1);
  for (model::Config c : model::acceptedConfigs(true, 1)) {
    // A small picture in place of the whole one. Only progressive ones can have any size.
    model::Record r = *model::listedRecord(c.id);
    const bool resampled = model::resampled(c, r);
    r.width = model::anySize(c.id) ? 2 * int(4 + random() % 50) : 16 * int(1 + random() % 8);
    r.fullWidth = resampled ? 2 * r.width : r.width;
    // Interlaced heights are even, 16 to 54, so both fields have the same number of lines. Other
    // heights are 4 to 43.
    r.height = r.interlaced ? 2 * int(8 + random() % 20) : int(4 + random() % 40);
    c.rowBytes = 0;
    // The packed size is asked for with rowBytes at 0, then 0 to 39 alignment units are added. The
    // raster has to be laid out again below, as its size and places depend on the final value.
    c.rowBytes = uint32_t(model::rasterOf(c, r).packedRow + random() % 40 * model::rowAlignment(c.componentType));
    const model::Raster place = model::rasterOf(c, r);
    std::vector<uint8_t> raster(place.size);  // nothing behind it may be read
    // A quarter of the bytes are 0 or 255, so that extreme samples come up often.
    for (uint8_t &byte : raster) byte = uint8_t(random() % 4 ? random() : random() % 2 * 255);

    Factory factory;
    factory.SetCompressedRGB(r.codedRGB);
    const bool pairs = model::is422(c.componentOrder);
    const auto formatter = factory.NewCDCTInputFormatter(
        DF_ComponentType_t(c.componentType), pairs ? DF_CS_YCBCR_709 : DF_CS_RGB, ColorVolume(model::colorVolume(c)));
    ASSERT_TRUE(formatter);
    const FormatterInfo_t info = infoOf(c, r);
    formatter->InputDataFormatSetParameters(&info);

    for (int picture = 0; picture < (r.fieldPictures ? 2 : 1); ++picture) {
      const int lines = r.fieldPictures ? r.height / 2 : r.height;
      for (int row = 0; 16 * row < lines; ++row) {
        model::Lines expected;
        model::LinePlace start{};
        for (int k = 0; k < 16 && 16 * row + k < lines; ++k) {
          const int line = r.fieldPictures ? 2 * (16 * row + k) + picture : 16 * row + k;
          const model::LinePlace at = model::placeOf(c, place, line);
          // The formatter is given only the place of the first line and must find the other lines
          // from the description.
          if (k == 0) start = at;
          expected.push_back(model::readLine(model::lineFormat(c, r), info.bitDepth, info.width, &raster[at.line],
                                             &raster[at.lowBits]));
        }
        checkRow(c, r, *formatter, &raster[start.line], &raster[start.lowBits], expected);
        // A failed assertion in checkRow leaves only that function. This one ends the test and
        // names the case.
        ASSERT_FALSE(HasFatalFailure()) << "ID " << c.id << ", type " << c.componentType << ", order "
                                        << c.componentOrder << ", fields " << c.fieldOrder << ", " << info.width
                                        << " x " << r.height << ", row " << row;
      }
    }
  }
}

}  // namespace
