#pragma once

#include <cstring>

#include "Common/InputOutPutFormater/kernels/LineSources.h"
#include "Common/InputOutPutFormater/kernels/WriteLine.h"
#include "Common/InputOutPutFormater/plain/PlainOutputFormatter.h"

// The fast bodies: a source of lines and a format, over a base that hands the raster's rules to the plain body. They
// take the calls that a decoder makes; all others, and all that fail, go to that base.
//
// A further raster takes a format in PixelStores.h, its rules and classes in a file like
// OptOutputFormatterYUV_V210.cpp, and a row in FormatterTables.h.
namespace formatters {

// Whether there is a raster, and the record has none of the options.
template <class Format>
bool usualTarget(const uint8_t *raster, const OutPutFormattingStruct *record) {
  return raster && record && (record->lsbPlane || !RasterLayout{Format::type}.hasLowBits()) && !record->altRowMapping &&
         !record->altLowerAddress && !record->v210State;
}

// Writes macroblock data.
template <template <int reduction> class Line, class Format, class Base>
class MacroblockFormatter : public Base {
 public:
  int ExtractInterleavedDataFromMBData2(const int16_t *macroblocks, uint8_t *raster, uint32_t runWidth,
                                        const OutPutFormattingStruct *record) final {
    if (this->usualMacroblocks && macroblocks && usualTarget<Format>(raster, record)) {
      const LineStart row{raster, record->lsbPlane};
      const int width = this->writtenWidth(runWidth);
      const DF_Resolution_t resolution = this->info.resolution;
      if (resolution == DF_RES_FULL) return write<1>(macroblocks, row, width, record->lastMBRow);
      if constexpr (Format::type == DF_COMPONENT_UCHAR) {  // no configuration reduces a deeper raster
        if (resolution == DF_RES_HALF) return write<2>(macroblocks, row, width, record->lastMBRow);
        return write<4>(macroblocks, row, width, record->lastMBRow);
      }
    }
    return Base::ExtractInterleavedDataFromMBData2(macroblocks, raster, runWidth, record);
  }

 private:
  template <int reduction>
  [[gnu::flatten]] int write(const int16_t *macroblocks, LineStart<uint8_t> row, int width, bool lastRow) const {
    const ComponentOrder order = *this->order;  // a copy, which no store can change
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
template <class Sample, class Format, class Base>
class LineFormatter : public Base {
 public:
  [[gnu::flatten]] int ExtractInterleavedDataFromPlanarData(const void *y, const void *cb, const void *cr,
                                                            uint8_t *raster, uint32_t firstLine, uint32_t lineCount,
                                                            const OutPutFormattingStruct *record) override {
    if (!(this->usualLines && lineCount == 1 && !firstLine && y && cb && cr && usualTarget<Format>(raster, record)))
      return PlainOutputFormatter::ExtractInterleavedDataFromPlanarData(y, cb, cr, raster, firstLine, lineCount,
                                                                        record);
    const FormatterInfo_t &info = this->info;
    const PlanarLine<Sample, Base::saturatesWords> line{static_cast<const Sample *>(y), static_cast<const Sample *>(cb),
                                                        static_cast<const Sample *>(cr)};
    const ComponentOrder order = *this->order;
    writeLine(Format{}, line, info.width, order, {raster, record->lsbPlane});
    if constexpr (Format::type == DF_COMPONENT_V210) {  // the rest of the row is cleared
      const size_t packed = RasterLayout{Format::type}.lineBytes(info.width);
      if (info.outputRowBytes > packed) std::memset(raster + packed, 0, info.outputRowBytes - packed);
    }
    return FMT_OK;
  }
};

// The `_10BitIn` class of a raster.
template <class Format, class YCbCrCoded>
using WordLineFormatter = LineFormatter<uint16_t, Format, WordLinesOutput<YCbCrCoded>>;

}  // namespace formatters
