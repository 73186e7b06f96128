#pragma once

#include <cstring>

#include "Common/InputOutPutFormater/kernels/ColorMatrix.h"
#include "Common/InputOutPutFormater/kernels/PixelStores.h"
#include "Common/InputOutPutFormater/kernels/V210Stores.h"
#include "Common/types/RasterGeometry.h"

// From a source of pixels into a line of the raster. No source is asked for a run that begins past the line's end.
namespace formatters {

// For formats whose 16 pixels fill whole bytes of one plane.
template <class Format, class Source>
void packLine(Format, Source source, int pixels, const ComponentOrder &order, LineStart<uint8_t> line) {
  const int bytes = RasterLayout{Format::type}.sampleBytes() * order.samplesPerPixel;
  ptrdiff_t x = 0;
  for (; x + 16 <= pixels; x += 16) Format::put(source(x), order, line.samples + x * bytes);
  if (x == pixels) return;
  uint8_t rest[16 * 8];
  Format::put(source(x), order, rest);
  std::memcpy(line.samples + x * bytes, rest, size_t((pixels - x) * bytes));
}

template <bool clampReserved, class Source>
void packLine(StoreSplit<clampReserved> format, Source source, int pixels, const ComponentOrder &order,
              LineStart<uint8_t> line) {
  ptrdiff_t x = 0;
  for (; x + 16 <= pixels; x += 16) format.put(source(x), order, line.samples + 2 * x, line.lowBits + x / 2);
  if (x == pixels) return;
  uint8_t rest[32], lowRest[8];
  format.put(source(x), order, rest, lowRest);
  std::memcpy(line.samples + 2 * x, rest, size_t(2 * (pixels - x)));
  std::memcpy(line.lowBits + x / 2, lowRest, size_t((pixels - x) / 2));
}

template <bool clampReserved, class Source>
void packLine(StoreV210<clampReserved> format, Source source, int pixels, const ComponentOrder &,
              LineStart<uint8_t> line) {
  uint8_t *dst = line.samples;
  ptrdiff_t x = 0;
  for (; x + 48 <= pixels; x += 48, dst += 128)
    Opt_Pack_to_V210_Aligned({format.codes(source(x)), format.codes(source(x + 16)), format.codes(source(x + 32))},
                             dst);
  if (x == pixels) return;
  Pixels422 rest[3] = {};
  for (int i = 0; x + 16 * i < pixels; ++i) rest[i] = format.codes(source(x + 16 * i));
  Pack_to_V210(rest, int(pixels - x), dst);
}

// Converts the colours if the format holds others than the source. In 4:2:2 `pixels` is even.
template <class Format, class Source>
void writeLine(Format format, const Source &source, int pixels, const ComponentOrder &order, LineStart<uint8_t> line) {
  const auto converted = [&](ptrdiff_t x) { return convert<typename Format::Pixels, Source::run>(source(x)); };
  packLine(format, converted, pixels, order, line);
}

}  // namespace formatters
