/*
 * Writes a row of decoded macroblocks into a raster. The formatter turns the configured resolution
 * into a template argument, works out which lines the raster holds, and builds a line source for
 * each. The line is then fetched 16 pixels at a time, converted if source and format differ in
 * pixel type, and stored by the format.
 */
#pragma once

#include <type_traits>

#include "Common/InputOutPutFormater/CDCTOutputFormatter.h"
#include "Common/InputOutPutFormater/ColorMatrix.h"
#include "Common/InputOutPutFormater/LineSources.h"
#include "Common/InputOutPutFormater/RowLines.h"

// The output formatters. A format is a small struct that says how 16 pixels are stored:
//
//   struct Format {
//     using Pixels = Pixels422;                                 // or Pixels444
//     static int bytesPerPixel(DF_ColorComponentOrder_t order);
//     static void put(const Pixels &pixels, DF_ColorComponentOrder_t order, uint8_t *dst);
//   };
//
// A formatter is a format and a source of lines.
namespace formatters {

// `run` matters only on the way to RGB, where chroma is interpolated. At quarter resolution it is
// 16 / 4 = 4, so pixel 3 repeats the chroma of pixel 2 and does not average it with that of pixel
// 4, which belongs to the next macroblock.
template <class Pixels, int run, class Given>
Pixels convert(const Given &pixels) {
  if constexpr (std::is_same_v<Pixels, Given>)
    return pixels;
  else if constexpr (std::is_same_v<Pixels, Pixels444>)
    return toRGB<run>(pixels);
  else
    return toYCbCr(pixels);
}

template <class Format, class Source>
void writeLine(const Source &source, int pixels, DF_ColorComponentOrder_t order, uint8_t *dst) {
  const auto put = [&](int x, uint8_t *to) {
    Format::put(convert<typename Format::Pixels, Source::run>(source(x)), order, to);
  };
  const int bytes = Format::bytesPerPixel(order);
  int x = 0;
  for (; x + 16 <= pixels; x += 16) put(x, dst + x * bytes);
  if (x == pixels) return;
  // A put stores 16 pixels whatever is left, so the last ones take a detour to keep the bytes
  // behind the line intact. Of 360 pixels, 352 are stored directly; at 2 bytes a pixel, 16 of the
  // 32 bytes put here are then copied. The buffer has room for 8 bytes a pixel.
  uint8_t rest[16 * 8];
  put(x, rest);
  std::memcpy(dst + x * bytes, rest, size_t((pixels - x) * bytes));
}

// Writes macroblock data.
template <template <int reduction> class Line, class Format, class Base = CDCTOutputFormatter>
class MacroblockFormatter : public Base {
 public:
  int ExtractInterleavedDataFromMBData2(const int16_t *macroblocks, uint8_t *raster, uint32_t width,
                                        const OutPutFormattingStruct *record) final {
    // Members of Base need `this->`, because Base is a template parameter.
    if (!this->parametersSet) return FMT_NOT_CONFIGURED;
    if (!macroblocks || !raster) return FMT_NULL_BUFFER;
    // Each case compiles its own loop, with the reduction as a constant.
    switch (this->info.resolution) {
      case DF_RES_FULL:
        write<1>(macroblocks, raster, int(width), record->lastMBRow);
        break;
      case DF_RES_HALF:
        write<2>(macroblocks, raster, int(width), record->lastMBRow);
        break;
      case DF_RES_QUARTER:
        write<4>(macroblocks, raster, int(width), record->lastMBRow);
        break;
    }
    return FMT_OK;
  }

 private:
  template <int reduction>
  void write(const int16_t *macroblocks, uint8_t *raster, int width, bool lastRow) const {
    const FormatterInfo_t &info = this->info;
    using Source = Line<reduction>;
    // The pitch follows from the configured width, while the pixels written follow from the width
    // of this call. A configured row length takes precedence over the packed one.
    const size_t packed = size_t(Source::pixelsOf(info.width) * Format::bytesPerPixel(info.componentOrder));
    const RowLines lines(info, lastRow, info.outputRowBytes ? info.outputRowBytes : packed);
    const int pixels = Source::pixelsOf(width);
    // When the raster takes a single field, `first` picks its parity and `step` is 2.
    for (int line = lines.first; line < lines.end; line += lines.step)
      writeLine<Format>(Source(macroblocks, pixels, line, info.frameCoded), pixels, info.componentOrder,
                        raster + lines.offset(line));
  }
};

}  // namespace formatters
