#pragma once

#include <cstring>
#include <type_traits>

#include "Common/InputOutPutFormater/kernels/ColorMatrix.h"
#include "Common/InputOutPutFormater/kernels/PixelLoads.h"
#include "Common/InputOutPutFormater/plain/PlainInputFormatter.h"

// The fast body of the input formatters: the calls that an encoder makes. A class is a load and its rules.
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
typename Load::Pixels loadRest(DF_ComponentType_t type, SourceLine line, int width, const ComponentOrder &order) {
  const RasterLayout layout{type, order.samplesPerPixel};
  const int x = width / 16 * 16, start = x / 48 * 48;  // in every layout a byte begins here
  const size_t from = layout.lineBytes(size_t(start)), bytes = layout.lineBytes(size_t(width)) - from;
  uint8_t samples[48 * 8] = {}, lowBits[48 / 2] = {};
  std::memcpy(samples, line.samples + from, bytes);
  if (layout.hasLowBits()) std::memcpy(lowBits, line.lowBits + from / 4, bytes / 4);
  return Load::get({samples, lowBits}, x - start, order);
}

template <class Load, const InputRules &classRules>
class InputFormatter : public PlainInputFormatter {
  using Coded = std::conditional_t<classRules.codes444(), Pixels444, Pixels422>;
  static_assert(Load::Pixels::pairs == classRules.readsPairs());

 public:
  InputFormatter() : PlainInputFormatter(classRules) {}

  int readMacroblocks(const InputCall &call, int16_t *macroblocks, uint32_t width) const final {
    if (!usualMacroblocks(call, macroblocks, width))
      return PlainInputFormatter::readMacroblocks(call, macroblocks, width);
    read<false>(call, int(width), 0, 16, [=](uint32_t line) {
      return [=](const Coded &pixels, int x) { storeRow(pixels, macroblocks, x / 16, int(line)); };
    });
    return FMT_OK;
  }

  int readPlanes(const InputCall &call, void *planes, uint32_t firstLine, uint32_t endLine) const final {
    if (!usualPlanes(call, planes)) return PlainInputFormatter::readPlanes(call, planes, firstLine, endLine);
    if constexpr (Coded::pairs)
      read<true>(call, info.width, firstLine, endLine, [places = InputPlanes(info, planes)](uint32_t line) {
        int16_t *const y = places.line<int16_t>(0, line);
        int16_t *const cb = places.line<int16_t>(1, line), *const cr = places.line<int16_t>(2, line);
        return [=](const Coded &pixels, int x) {
          store(y + x, pixels.y[0]), store(y + x + 8, pixels.y[1]);
          store(cb + x / 2, pixels.cb), store(cr + x / 2, pixels.cr);
        };
      });
    return FMT_OK;
  }

 private:
  // putterOf(line) gives the put(pixels, x) that takes every run of 16 pixels of a line; 0 outside the picture.
  template <bool planes, class PutterOf>
  void read(const InputCall &call, int width, uint32_t firstLine, uint32_t endLine, PutterOf putterOf) const {
    const ComponentOrder order = storedOrder();  // a copy, which no store can change
    const RasterGeometry lines = geometry(call);
    const uint32_t pictureEnd = call.record.lastMBRow ? lines.end(true) : endLine;
    const CodedSamples coded(info.bitDepth, classRules.rounds(false, planes));
    const CodedSamples codedRest(info.bitDepth, classRules.rounds(true, planes));
    for (uint32_t line = firstLine; line < endLine; ++line) {
      const auto put = putterOf(line);
      if (line >= pictureEnd) {
        for (int x = 0; x < width; x += 16) put(Coded{}, x);
        continue;
      }
      const SourceLine source = lines.at(line, call.start);
      int x = 0;
      for (; x + 16 <= width; x += 16) put(eachSample(convert<Coded>(Load::get(source, x, order)), coded), x);
      if (planes || x == width) continue;  // planes have whole runs
      const Coded rest = convert<Coded>(loadRest<Load>(classRules.type, source, width, order));
      put(firstPixels(eachSample(rest, codedRest), width - x), x);
    }
  }
};

}  // namespace formatters
