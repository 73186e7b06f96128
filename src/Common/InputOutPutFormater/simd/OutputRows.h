#pragma once

#include <cstring>

#include "Common/InputOutPutFormater/CDCTOutputFormatter.h"
#include "Common/InputOutPutFormater/kernels/LineSources.h"
#include "Common/InputOutPutFormater/kernels/WriteLine.h"

// An output formatter is a source of lines and a format. A further raster takes a format in PixelStores.h, its classes
// in a file like OptOutputFormatterYUV_UCHAR.cpp, and a row in FormatterTables.h.
namespace formatters {

template <class Format>
bool lacksPlane(LineStart<uint8_t> place) {
  return !place.samples || (RasterLayout{Format::type}.hasLowBits() && !place.lowBits);
}

// Writes macroblock data. A class that takes lines of a resampler, too, has that as its base.
template <template <int reduction> class Line, class Format, class Base = CDCTOutputFormatter>
class MacroblockFormatter : public Base {
 public:
  int ExtractInterleavedDataFromMBData2(const int16_t *macroblocks, uint8_t *raster, uint32_t width,
                                        const OutPutFormattingStruct *record) final {
    if (!this->parametersSet) return FMT_NOT_CONFIGURED;
    const LineStart row{raster, record->lsbPlane};
    if (!macroblocks || lacksPlane<Format>(row)) return FMT_NULL_BUFFER;
    const ComponentOrder *const order = componentOrder(this->info.componentOrder, Format::Pixels::pairs);
    if (!order) return FMT_UNSUPPORTED;
    const DF_Resolution_t resolution = this->info.resolution;
    if (resolution == DF_RES_FULL) return write<1>(macroblocks, row, int(width), record->lastMBRow, *order);
    if constexpr (Format::type == DF_COMPONENT_UCHAR) {  // no configuration reduces a deeper raster
      if (resolution == DF_RES_HALF) return write<2>(macroblocks, row, int(width), record->lastMBRow, *order);
      if (resolution == DF_RES_QUARTER) return write<4>(macroblocks, row, int(width), record->lastMBRow, *order);
    }
    return FMT_UNSUPPORTED;
  }

 private:
  template <int reduction>
  [[gnu::flatten]] int write(const int16_t *macroblocks, LineStart<uint8_t> row, int width, bool lastRow,
                             const ComponentOrder order) const {
    using Source = Line<reduction>;
    const FormatterInfo_t &info = this->info;
    const RasterGeometry lines(info, {Format::type, order.samplesPerPixel}, info.outputRowBytes,
                               info.width / reduction);
    const int pixels = Source::pixelsOf(width) & (Format::Pixels::pairs ? ~1 : ~0);
    for (uint32_t line = lines.first, end = lines.end(lastRow); line < end; line += lines.step)
      writeLine(Format{}, Source(macroblocks, pixels, line, info.frameCoded), pixels, order, lines.at(line, row));
    return FMT_OK;
  }
};

// Writes the lines of a resampler.
template <class Sample, class Format, class Base = CDCTOutputFormatter>
class LineFormatter : public Base {
 public:
  [[gnu::flatten]] int ExtractInterleavedDataFromPlanarData(const void *y, const void *cb, const void *cr,
                                                            uint8_t *raster, uint32_t firstLine, uint32_t lineCount,
                                                            const OutPutFormattingStruct *record) override {
    if (!this->parametersSet) return FMT_NOT_CONFIGURED;
    const LineStart place{raster, record ? record->lsbPlane : nullptr};
    if (!y || !cb || !cr || lacksPlane<Format>(place)) return FMT_NULL_BUFFER;
    const FormatterInfo_t &info = this->info;
    const ComponentOrder *const known = componentOrder(info.componentOrder, Format::Pixels::pairs);
    if (!known || firstLine || lineCount != 1) return FMT_UNSUPPORTED;
    const PlanarLine<Sample> line{static_cast<const Sample *>(y), static_cast<const Sample *>(cb),
                                  static_cast<const Sample *>(cr)};
    const ComponentOrder order = *known;
    writeLine(Format{}, line, info.width, order, place);
    if constexpr (Format::type == DF_COMPONENT_V210) {  // the rest of the row is cleared
      const size_t packed = RasterLayout{Format::type}.lineBytes(info.width);
      if (info.outputRowBytes > packed) std::memset(raster + packed, 0, info.outputRowBytes - packed);
    }
    return FMT_OK;
  }
};

}  // namespace formatters
