#pragma once

#include <cstring>

#include "Common/InputOutPutFormater/CDCTOutputFormatter.h"
#include "Common/InputOutPutFormater/kernels/ColorMatrix.h"
#include "Common/InputOutPutFormater/kernels/ComponentOrder.h"
#include "Common/InputOutPutFormater/kernels/LineSources.h"
#include "Common/types/RasterGeometry.h"

// An output formatter is a source of lines and a format: a small struct that says how 16 pixels are stored.
//
//   struct Format {
//     using Pixels = Pixels422;  // or Pixels444
//     static constexpr DF_ComponentType_t type = DF_COMPONENT_UCHAR;
//     static void put(const Pixels &pixels, const ComponentOrder &order, uint8_t *dst);
//   };
//
// A further raster takes a format in PixelStores.h, its classes in a file like OptOutputFormatterYUV_UCHAR.cpp, and a
// row in FormatterTables.h.
namespace formatters {

// The format is an argument, so that one whose 16 pixels don't fill whole bytes of one plane can overload this.
template <class Format, class Source>
void writeLine(Format, const Source &source, int pixels, const ComponentOrder &order, LineStart<uint8_t> line) {
  uint8_t *const dst = line.samples;
  const auto put = [&](ptrdiff_t x, uint8_t *to) {
    Format::put(convert<typename Format::Pixels, Source::run>(source(x)), order, to);
  };
  const int bytes = RasterLayout{Format::type}.sampleBytes() * order.samplesPerPixel;
  ptrdiff_t x = 0;
  for (; x + 16 <= pixels; x += 16) put(x, dst + x * bytes);
  if (x == pixels) return;
  uint8_t rest[16 * 8];
  put(x, rest);
  std::memcpy(dst + x * bytes, rest, size_t((pixels - x) * bytes));
}

// Writes macroblock data. A class that takes lines of a resampler, too, has that as its base.
template <template <int reduction> class Line, class Format, class Base = CDCTOutputFormatter>
class MacroblockFormatter : public Base {
 public:
  int ExtractInterleavedDataFromMBData2(const int16_t *macroblocks, uint8_t *raster, uint32_t width,
                                        const OutPutFormattingStruct *record) final {
    if (!this->parametersSet) return FMT_NOT_CONFIGURED;
    if (!macroblocks || !raster) return FMT_NULL_BUFFER;
    const ComponentOrder *const order = componentOrder(this->info.componentOrder, Format::Pixels::pairs);
    if (!order) return FMT_UNSUPPORTED;
    switch (this->info.resolution) {
      case DF_RES_FULL:
        write<1>(macroblocks, {raster, record->lsbPlane}, int(width), record->lastMBRow, *order);
        break;
      case DF_RES_HALF:
        write<2>(macroblocks, {raster, record->lsbPlane}, int(width), record->lastMBRow, *order);
        break;
      case DF_RES_QUARTER:
        write<4>(macroblocks, {raster, record->lsbPlane}, int(width), record->lastMBRow, *order);
        break;
    }
    return FMT_OK;
  }

 private:
  template <int reduction>
  [[gnu::flatten]] void write(const int16_t *macroblocks, LineStart<uint8_t> row, int width, bool lastRow,
                              const ComponentOrder order) const {
    using Source = Line<reduction>;
    const FormatterInfo_t &info = this->info;
    const RasterGeometry lines(info, {Format::type, order.samplesPerPixel}, info.outputRowBytes,
                               info.width / reduction);
    const int pixels = Source::pixelsOf(width);
    for (uint32_t line = lines.first, end = lines.end(lastRow); line < end; line += lines.step)
      writeLine(Format{}, Source(macroblocks, pixels, line, info.frameCoded), pixels, order, lines.at(line, row));
  }
};

// Writes the lines of a resampler.
template <class Sample, class Format>
class LineFormatter : public CDCTOutputFormatter {
 public:
  [[gnu::flatten]] int ExtractInterleavedDataFromPlanarData(const void *y, const void *cb, const void *cr,
                                                            uint8_t *raster, uint32_t firstLine, uint32_t lineCount,
                                                            const OutPutFormattingStruct *record) override {
    if (!parametersSet) return FMT_NOT_CONFIGURED;
    if (!y || !cb || !cr || !raster) return FMT_NULL_BUFFER;
    const ComponentOrder *const known = componentOrder(info.componentOrder, Format::Pixels::pairs);
    if (!known || firstLine || lineCount != 1) return FMT_UNSUPPORTED;
    const PlanarLine<Sample> line{static_cast<const Sample *>(y), static_cast<const Sample *>(cb),
                                  static_cast<const Sample *>(cr)};
    const ComponentOrder order = *known;
    writeLine(Format{}, line, info.width, order, {raster, record->lsbPlane});
    return FMT_OK;
  }
};

}  // namespace formatters
