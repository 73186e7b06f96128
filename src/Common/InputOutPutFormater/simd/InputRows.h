#pragma once

#include <cstring>
#include <type_traits>

#include "Common/InputOutPutFormater/CDCTInputFormatter.h"
#include "Common/InputOutPutFormater/kernels/ColorMatrix.h"
#include "Common/InputOutPutFormater/kernels/InputRounding.h"
#include "Common/InputOutPutFormater/kernels/PixelLoads.h"

// The fast body of the input formatters: a load, and what the stream codes, Pixels422 or Pixels444.
namespace formatters {

// From the common scale to the coded depth, less half the range.
struct CodedSamples {
  int shift, rounding;

  CodedSamples(int depth, bool rounds) : shift(16 - depth), rounding(rounds ? 1 << shift >> 1 : 0) {}
  Words operator()(Words v) const { return (addSaturated(v, rounding) >> shift) - allWords(0x8000 >> shift); }
};

// Line `line` of macroblock `index`.
inline void storeRow(const Pixels422 &p, int16_t *macroblocks, int index, int line) {
  int16_t *const row = macroblocks + 512 * index + 8 * (line % 8);
  const int lower = line / 8;
  for (int i = 0; i < 2; ++i) store(row + 128 * lower + 64 * i, p.y[i]);
  store(row + 256 + 64 * lower, p.cb), store(row + 384 + 64 * lower, p.cr);
}
inline void storeRow(const Pixels444 &p, int16_t *macroblocks, int index, int line) {
  int16_t *const row = macroblocks + 768 * index + 384 * (line / 8) + 8 * (line % 8);
  for (int c = 0; c < 3; ++c)
    for (int i = 0; i < 2; ++i) store(row + 128 * c + 64 * i, p.component[c][i]);
}

// The last, partial run of a line, from a padded copy. Its pixels past the end have no meaning.
template <class Load>
typename Load::Pixels loadRest(SourceLine line, int width, const ComponentOrder &order) {
  const RasterLayout layout{Load::type, order.samplesPerPixel};
  const int x = width / 16 * 16, start = x / 48 * 48;  // in every layout a byte begins here
  const size_t from = layout.lineBytes(size_t(start)), bytes = layout.lineBytes(size_t(width)) - from;
  uint8_t samples[48 * 8] = {}, lowBits[48 / 2] = {};
  std::memcpy(samples, line.samples + from, bytes);
  if (layout.hasLowBits()) std::memcpy(lowBits, line.lowBits + from / 4, bytes / 4);
  return Load::get({samples, lowBits}, x - start, order);
}

template <class Load, class Coded, InputRounding rounding>
class InputFormatter : public CDCTInputFormatter {
 public:
  int ExtractMBDataFromInterleavedData2(const uint8_t *raster, int16_t *macroblocks, uint32_t width,
                                        const InPutFormattingStruct *record) final {
    return read(raster, macroblocks, int(width), record, false,
                [=](const Coded &pixels, int x, int line) { storeRow(pixels, macroblocks, x / 16, line); });
  }

  int ExtractPlanarDataFromInterleavedData(const uint8_t *raster, int16_t *planes,
                                           const InPutFormattingStruct *record) final {
    if constexpr (std::is_same_v<Coded, Pixels422>) {
      const int width = info.width;
      return read(raster, planes, width, record, true, [=](const Coded &pixels, int x, int line) {
        int16_t *const luma = planes + line * width + x, *const chroma = planes + 16 * width + (line * width + x) / 2;
        store(luma, pixels.y[0]), store(luma + 8, pixels.y[1]);
        store(chroma, pixels.cb), store(chroma + 8 * width, pixels.cr);
      });
    }
    return FMT_NOT_PROVIDED;
  }

 private:
  // Calls put(pixels, x, line) for every run of 16 pixels. Pixels outside the picture are 0.
  template <class Put>
  int read(const uint8_t *raster, const int16_t *destination, int width, const InPutFormattingStruct *record,
           bool planar, Put put) const {
    if (!parametersSet) return FMT_NOT_CONFIGURED;
    if (!raster || !destination || (RasterLayout{Load::type}.hasLowBits() && !record->lsbPlane)) return FMT_NULL_BUFFER;
    const ComponentOrder *const known = componentOrder(info.componentOrder, Load::Pixels::pairs);
    if (!known) return FMT_UNSUPPORTED;
    const ComponentOrder order = *known;  // a copy, which no store can change
    const RasterGeometry lines(info, {Load::type, order.samplesPerPixel}, info.inputRowBytes, info.width);
    const uint32_t end = lines.end(record->lastMBRow);
    const CodedSamples coded(info.bitDepth, rounds(rounding, false, planar));
    const CodedSamples codedRest(info.bitDepth, rounds(rounding, true, planar));
    for (uint32_t line = 0; line < end; ++line) {
      const SourceLine source = lines.at(line, SourceLine{raster, record->lsbPlane});
      int x = 0;
      for (; x + 16 <= width; x += 16)
        put(eachSample(convert<Coded>(Load::get(source, x, order)), coded), x, int(line));
      if (x == width) continue;
      const Coded rest = eachSample(convert<Coded>(loadRest<Load>(source, width, order)), codedRest);
      put(firstPixels(rest, width - x), x, int(line));
    }
    for (uint32_t line = end; line < 16; ++line)
      for (int x = 0; x < width; x += 16) put(Coded{}, x, int(line));
    return FMT_OK;
  }
};

}  // namespace formatters
