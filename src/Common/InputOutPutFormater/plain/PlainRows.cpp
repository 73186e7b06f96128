// The plain body's operation on macroblock rows.
#include <algorithm>
#include <array>

#include "Common/InputOutPutFormater/kernels/BlockOrder.h"
#include "Common/InputOutPutFormater/plain/ChromaPass.h"
#include "Common/InputOutPutFormater/plain/PlainOutputFormatter.h"

namespace formatters {
namespace {

// A line of a macroblock: in its upper (0) or lower (1) blocks, so many samples into each.
struct BlockRow {
  int half, offset;
};

// A reduced block stands packed at the start of its place. That of a field picture has twice the lines: the even ones,
// then the odd ones. So has a block of a macroblock whose halves are fields, of which a reduced raster takes one.
BlockRow blockRowOf(int line, const FormatterInfo_t &info, bool halvesAreFields) {
  const int size = 8 / int(info.resolution);
  if (info.resolution == DF_RES_FULL && halvesAreFields) return {line % 2, line / 2 * size};
  if (info.resolution == DF_RES_FULL || (info.frameCoded && !halvesAreFields)) return {line / size, line % size * size};
  const int half = halvesAreFields ? fieldsOf(info.bufferFieldOrder) == Fields::secondOnly : line / (2 * size);
  const int row = line % (2 * size);
  return {half, (row / 2 + row % 2 * 4) * size};
}

// Pixel x of a line of a macroblock whose blocks are `size` samples wide.
Pixel pixelOf(const int16_t *macroblock, bool rgbCoded, int size, BlockRow row, int x) {
  const auto sample = [&](int block, int column) -> int {
    return uint16_t(macroblock[block + row.offset + column]) << 2;
  };
  const auto ofTwoBlocks = [&](int left) { return sample(left + 64 * (x / size), x % size); };
  if (rgbCoded) {
    const auto component = [&](int c) { return ofTwoBlocks(blockOffset444(c, row.half)); };
    return {component(0), component(1), component(2)};
  }
  const BlockOffsets::Half &blocks = usualBlocks.half[row.half];
  return {ofTwoBlocks(blocks.y), sample(blocks.cb, x / 2), sample(blocks.cr, x / 2)};
}

bool hasQuarterChroma(const FormatterInfo_t &info) {
  return info.chromaFormat == CHROMA_FORMAT_420_FIELDS || info.chromaFormat == CHROMA_FORMAT_411;
}

// A YCbCr macroblock as 4:2:2, its blocks in the usual order.
std::array<int16_t, 512> prepare(const int16_t *macroblock, const FormatterInfo_t &info, ChromaBlock chromaBlock,
                                 bool splitChromaRuns) {
  std::array<int16_t, 512> usual;
  const BlockOffsets given = blockOffsets(info.mbLayout);
  for (int half = 0; half < given.halves; ++half) {
    const BlockOffsets::Half &from = given.half[half], &to = usualBlocks.half[half];
    std::copy_n(macroblock + from.y, 128, usual.data() + to.y);
    std::copy_n(macroblock + from.cb, 64, usual.data() + to.cb);
    std::copy_n(macroblock + from.cr, 64, usual.data() + to.cr);
  }
  if (hasQuarterChroma(info)) widenChromaTo422(usual.data(), info.chromaFormat, chromaBlock, splitChromaRuns);
  return usual;
}

// The place so many pixels to the right; they are whole pairs.
LineTarget beside(LineTarget place, int pixels, RasterLayout layout) {
  size_t bytes = layout.lineBytes(size_t(pixels));
  if (layout.type == DF_COMPONENT_V210) {
    const V210Field field = v210Field(usedFields(place.v210State) + 2 * pixels);
    bytes = field.wordOffset;
    place.v210State = field.state;
  }
  place.start.samples += bytes;
  if (place.start.lowBits) place.start.lowBits += bytes / 4;
  return place;
}

}  // namespace

// Macroblocks whose halves are fields hold the lines of a frame, whatever the picture is. Reduced lines are those of
// one field, whatever the order says.
RasterGeometry PlainOutputFormatter::SetOutBufParams(const OutPutFormattingStruct &record, RasterLayout layout) const {
  FormatterInfo_t picture = info;
  picture.frameCoded |= record.altRowMapping;
  if (info.resolution != DF_RES_FULL) picture.bufferFieldOrder = DF_FIELDS_P_FIELD1_ONLY;
  return {picture, layout, info.outputRowBytes, size_t(info.width / info.resolution)};
}

int PlainOutputFormatter::checkMacroblocks(const Call &call, int width) const {
  if (takes == Takes::rgbCoded) {
    const bool full = info.chromaFormat == CHROMA_FORMAT_444 || info.chromaFormat == CHROMA_FORMAT_4444;
    const bool fits = rules.pairs ? info.chromaFormat == CHROMA_FORMAT_422 : full;
    if (rules.checksRasterChroma && !fits) return FMT_UNSUPPORTED;
  } else if (hasQuarterChroma(info)) {
    if (info.mbLayout != 3 || info.resolution != DF_RES_FULL) return FMT_UNSUPPORTED;
  } else if (info.chromaFormat != CHROMA_FORMAT_422) {
    return FMT_UNSUPPORTED_CHROMA;
  }
  if (call.source.reduced == Reduced::refused && info.resolution != DF_RES_FULL) return FMT_UNSUPPORTED;
  // The lower half goes where a second macroblock would.
  if (call.record.altLowerAddress && (width > 16 || 16 + width > info.width)) return FMT_UNSUPPORTED;
  return FMT_OK;
}

int PlainOutputFormatter::ExtractInterleavedDataFromMBData2(const int16_t *macroblocks, uint8_t *raster,
                                                            uint32_t runWidth, const OutPutFormattingStruct *record) {
  const bool rgbCoded = takes == Takes::rgbCoded;
  Call call = callOf(rgbCoded ? rules.rgbMacroblocks : rules.macroblocks, raster, record);
  const int width = writtenWidth(runWidth);
  if (const int status = check(call, macroblocks)) return status;
  if (const int status = checkMacroblocks(call, width)) return status;

  // A single macroblock may begin inside a word.
  if (rules.type == DF_COMPONENT_V210 && !rgbCoded && runWidth <= 16) call.target.v210State = call.record.v210State;

  const int run = 16 / int(info.resolution);
  int pixels = width / int(info.resolution);
  if (!rgbCoded || rules.pairs) pixels -= pixels % 2;
  for (int x = 0; x < pixels; x += run, macroblocks += rgbCoded ? 768 : 512) {
    const int count = std::min(run, pixels - x);
    if (rgbCoded)
      writeMacroblock(call, macroblocks, x, count);
    else
      writeMacroblock(call, prepare(macroblocks, info, rules.chromaBlock, call.record.splitChromaRuns).data(), x,
                      count);
  }
  return FMT_OK;
}

void PlainOutputFormatter::writeMacroblock(const Call &call, const int16_t *macroblock, int firstPixel,
                                           int pixels) const {
  const RasterGeometry lines = SetOutBufParams(call.record, call.layout);
  const uint32_t upperLines = lines.end(false) / 2;
  const int run = 16 / int(info.resolution);
  for (uint32_t line = lines.first; line < lines.end(call.record.lastMBRow); line += lines.step) {
    const BlockRow row = blockRowOf(int(line), info, call.record.altRowMapping);
    if (row.half >= blockOffsets(info.mbLayout).halves) continue;
    const auto source = [&](int x) {
      const Pixel p =
          call.source.withinScale(pixelOf(macroblock, takes == Takes::rgbCoded, run / 2, row, x), clampReserved);
      return corrects(call.source) ? corrected(p, 10) : p;
    };

    const bool aside = call.record.altLowerAddress && line >= upperLines;
    LineTarget to = call.target;
    to.start = lines.at(aside ? line - upperLines : line, to.start);
    to = beside(to, aside ? firstPixel + run : firstPixel, call.layout);
    convertAndStore(call.source, call.source.step, source, pixels, {.length = run, .end = run}, to);
  }
}

}  // namespace formatters
