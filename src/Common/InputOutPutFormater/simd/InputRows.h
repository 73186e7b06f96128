#pragma once

#include <cstring>
#include <type_traits>

#include "Common/InputOutPutFormater/CDCTInputFormatter.h"
#include "Common/InputOutPutFormater/kernels/ColorMatrix.h"
#include "Common/InputOutPutFormater/kernels/ComponentOrder.h"
#include "Common/types/RasterGeometry.h"

// The input formatters. A format is a small struct that says how 16 pixels are read:
//
//   struct Format {
//     using Pixels = Pixels422;  // or Pixels444
//     static constexpr DF_ComponentType_t type = DF_COMPONENT_UCHAR;
//     // Whether samples are rounded to the coded depth, or cut: in the last, partial run of a line, for a resampler.
//     static bool rounds(bool partial, bool planar);
//     static Pixels get(const uint8_t *src, const ComponentOrder &order);
//   };
//
// A formatter is a format and what the stream codes: Pixels422 or Pixels444.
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

// Calls put(pixels, x) for every run of 16 pixels of a line. Those past its end have no meaning. Formats can overload
// it like writeLine.
template <class Format, class Put>
void readLine(Format, LineStart<const uint8_t> line, int pixels, const ComponentOrder &order, Put put) {
  const int bytes = RasterLayout{Format::type}.sampleBytes() * order.samplesPerPixel;
  int x = 0;
  for (; x + 16 <= pixels; x += 16) put(Format::get(line.samples + x * bytes, order), x);
  if (x == pixels) return;
  uint8_t rest[16 * 8] = {};
  std::memcpy(rest, line.samples + x * bytes, size_t((pixels - x) * bytes));
  put(Format::get(rest, order), x);
}

template <class Format, class Coded>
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
    if (!raster || !destination) return FMT_NULL_BUFFER;
    const ComponentOrder *const known = componentOrder(info.componentOrder, Format::Pixels::pairs);
    if (!known) return FMT_UNSUPPORTED;
    const ComponentOrder &order = *known;
    const RasterGeometry lines(info, {Format::type, order.samplesPerPixel}, info.inputRowBytes, info.width);
    const uint32_t end = lines.end(record->lastMBRow);
    constexpr bool converted = !std::is_same_v<Coded, typename Format::Pixels>;
    const CodedSamples coded(info.bitDepth, converted || Format::rounds(false, planar));
    const CodedSamples codedRest(info.bitDepth, converted || Format::rounds(true, planar));
    for (uint32_t line = 0; line < end; ++line)
      readLine(Format{}, lines.at(line, LineStart{raster, record->lsbPlane}), width, order,
               [&](const typename Format::Pixels &given, int x) {
                 const Coded pixels = convert<Coded>(given);
                 const int rest = width - x;
                 put(rest < 16 ? firstPixels(eachSample(pixels, codedRest), rest) : eachSample(pixels, coded), x,
                     int(line));
               });
    for (uint32_t line = end; line < 16; ++line)
      for (int x = 0; x < width; x += 16) put(Coded{}, x, int(line));
    return FMT_OK;
  }
};

}  // namespace formatters
