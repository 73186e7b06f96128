/*
 * Takes packed raster lines apart in runs of 16 pixels and sorts their samples into the 8 x 8
 * blocks of macroblocks or into planes. The Extract operations wrap raster and record in an
 * InputCall and hand it to readMacroblocks or readPlanes. These finish their checks before the
 * first write and then set up a SourceRow, from which the put functions fetch one run after
 * another. The put functions decide where samples go, while SourceRow deals with lines and pixels
 * outside the picture. The usual tests build on the same check and then rule out the options.
 */
#include "Common/InputOutPutFormater/plain/PlainInputFormatter.h"

#include "Common/InputOutPutFormater/kernels/BlockOrder.h"
#include "Common/InputOutPutFormater/plain/InputRuns.h"

namespace formatters {
namespace {

// The lines of one call, as runs of 16 pixels.
struct SourceRow {
  RunReader reader;
  RasterGeometry geometry;
  SourceLine start;
  int width;     // pixels beyond it are 0
  uint32_t end;  // lines from it on are not read, and hold `fill`
  int fill;
  bool pairs;  // 4:2:2 is coded

  // What lies right of `width` or from `end` on is made up here without touching the raster, so
  // the macroblock writers need no edge cases of their own.
  InputRun run(uint32_t line, int x, bool continues = false) {
    // A pair that an odd width cuts in two is dropped. With width 35 the run at x = 32 has 34 - 32
    // = 2 pixels, and the one at x = 48 has -14, which becomes 0.
    const int pixels = std::clamp((pairs ? width / 2 * 2 : width) - x, 0, 16);
    if (line < end && pixels) return reader.read(geometry.at(line, start), x, pixels, continues);
    InputRun filled;
    for (int c = 0; c < 3; ++c) std::fill_n(filled.component[c], c && pairs ? pixels / 2 : pixels, fill);
    return filled;
  }
};

// ---- macroblocks. Each of these writes the one at pixel x, and returns where the next begins.

// 16 samples into two blocks side by side.
void putWide(const int16_t *samples, int16_t *leftRow) {
  // A block has 64 samples, so samples 8 to 15 land in the same row of the block that follows
  // directly in memory.
  std::copy_n(samples, 8, leftRow);
  std::copy_n(samples + 8, 8, leftRow + 64);
}

int16_t *put444(SourceRow &source, int x, int16_t *macroblock) {
  for (uint32_t line = 0; line < 16; ++line) {
    const InputRun run = source.run(line, x);
    int16_t *const row = macroblock + 8 * (line % 8);
    for (int c = 0; c < 3; ++c) putWide(run.component[c], row + blockOffset444(c, int(line / 8)));
  }
  return macroblock + 12 * 64;
}

// Each half takes 8 lines and four blocks: two of luma, one of Cb and one of Cr. The 16 pixels of
// a run share 8 samples of each chroma component, which fill one row of a block.
int16_t *put422(SourceRow &source, int x, const BlockOffsets &blocks, int16_t *macroblock) {
  for (uint32_t line = 0; line < 8 * uint32_t(blocks.halves); ++line) {
    const InputRun run = source.run(line, x);
    const BlockOffsets::Half &half = blocks.half[line / 8];
    int16_t *const row = macroblock + 8 * (line % 8);
    putWide(run.component[0], row + half.y);
    std::copy_n(run.component[1], 8, row + half.cb);
    std::copy_n(run.component[2], 8, row + half.cr);
  }
  return macroblock + 4 * 64 * blocks.halves;
}

// With six blocks the two of chroma follow those of luma, in the order that the layout has.
int chromaBlock(const BlockOffsets &blocks, int component) {
  // Only the order of the two offsets in the first half counts here, not their values. If Cb comes
  // first it gets block 4 and Cr block 5, otherwise the other way round.
  const bool cbFirst = blocks.half[0].cb < blocks.half[0].cr;
  return cbFirst == (component == 1) ? 4 * 64 : 5 * 64;
}

// Two lines give Cr, the next two Cb: each field has them in turn.
int16_t *putAlternating(SourceRow &source, int x, const BlockOffsets &blocks, int16_t *macroblock) {
  for (uint32_t line = 0; line < 16; ++line) {
    const InputRun run = source.run(line, x);
    putWide(run.component[0], macroblock + blocks.half[line / 8].y + 8 * (line % 8));
    const int c = line & 2 ? 1 : 2;
    std::copy_n(run.component[c], 8, macroblock + chromaBlock(blocks, c) + 8 * (line / 4 * 2 + line % 2));
  }
  return macroblock + 6 * 64;
}

// Two halves of 16 x 8 pixels, side by side or `stacked`. A row of chroma runs through both.
int16_t *put411(SourceRow &source, int x, const BlockOffsets &blocks, bool stacked, int16_t *macroblock) {
  // The halves are the inner loop because the second run is requested as the continuation of the
  // first, so the two must be read directly after each other.
  for (uint32_t line = 0; line < 8; ++line)
    for (int half = 0; half < 2; ++half) {
      const InputRun run = stacked ? source.run(line + 8 * half, x, half) : source.run(line, x + 16 * half, half);
      int16_t *const row = macroblock + 8 * line;
      putWide(run.component[0], row + blocks.half[half].y);
      // Every second chroma sample is kept, one for four pixels. The first half fills columns 0 to
      // 3 and the second 4 to 7: its sample 6 (i = 3) goes to column 7.
      for (int c = 1; c < 3; ++c)
        for (int i = 0; i < 4; ++i) row[chromaBlock(blocks, c) + 4 * half + i] = run.component[c][2 * i];
    }
  return macroblock + 6 * 64;
}

// ---- planes

template <class Sample>
void putSamples(const InputRun &run, int component, int x, int width, const InputPlanes &planes, size_t line) {
  // The last run may be cut, so that nothing is written beyond the line: with width 38 and x = 32
  // it has 6 samples of luma and 3 of each chroma component. When Sample is a byte, the copy keeps
  // the low 8 bits, so the values must fit by then.
  const int shift = component ? 1 : 0, count = std::min(width - x, 16) >> shift;
  std::copy_n(run.component[component], count, planes.line<Sample>(component, line) + (x >> shift));
}

template <class Sample>
void putPlanes422(SourceRow &source, uint32_t firstLine, uint32_t endLine, const InputPlanes &planes) {
  // Lines are numbered from the top of the picture in the planes too, so `planes` points to the
  // whole picture and not to `firstLine`.
  for (uint32_t line = firstLine; line < endLine; ++line)
    for (int x = 0; x < source.width; x += 16) {
      const InputRun run = source.run(line, x, x > 0);
      for (int c = 0; c < 3; ++c) putSamples<Sample>(run, c, x, source.width, planes, line);
    }
}

// Two lines share the mean of their chroma: neighbours, or with `fields` neighbours in their field as long as four
// lines are left.
void putPlanes420(SourceRow &source, uint32_t firstLine, uint32_t endLine, bool fields, const InputPlanes &planes) {
  for (uint32_t pair = 0; firstLine + 2 * pair < endLine; ++pair) {
    const uint32_t group = firstLine + pair / 2 * 4;
    const bool apart = fields && group + 4 <= endLine;
    const uint32_t upperLine = apart ? group + pair % 2 : firstLine + 2 * pair, lowerLine = upperLine + (apart ? 2 : 1);
    for (int x = 0; x < source.width; x += 16) {
      InputRun upper = source.run(upperLine, x);
      const InputRun lower = source.run(lowerLine, x);
      putSamples<uint8_t>(upper, 0, x, source.width, planes, upperLine);
      putSamples<uint8_t>(lower, 0, x, source.width, planes, lowerLine);
      for (int c = 1; c < 3; ++c) {
        // The mean is rounded up: 100 and 103 give 102. A lower line from `end` on holds only
        // fill, which would pull 100 down to 50, so the upper line's chroma is then taken as it
        // is.
        for (int i = 0; i < 8 && lowerLine < source.end; ++i)
          upper.component[c][i] = int16_t((upper.component[c][i] + lower.component[c][i] + 1) / 2);
        putSamples<uint8_t>(upper, c, x, source.width, planes, firstLine / 2 + pair);
      }
    }
  }
}

// Tells readPlanes which chroma lines to average: with these orders neighbours in the frame, with
// others neighbours in a field.
bool isProgressive(DF_BufferFieldOrder_t order) {
  return order == DF_FIELDS_P_INTERLEAVED || order == DF_FIELDS_P_STACKED || order == DF_FIELDS_P_STACKED_F2_FIRST;
}

}  // namespace

// The order of the tests matters, as `info` means nothing before the parameters are set.
int PlainInputFormatter::check(const InputCall &call, const void *destination) const {
  if (!parametersSet) return FMT_NOT_CONFIGURED;
  const bool lowBitsMissing = RasterLayout{rules.type}.hasLowBits() && !call.start.lowBits;
  if (!call.start.samples || lowBitsMissing || !destination) return FMT_NULL_BUFFER;
  // storedOrder dereferences the result of this same lookup, so an order that is not found has to
  // be refused here.
  if (!componentOrder(info.componentOrder, rules.readsPairs())) return FMT_UNSUPPORTED;
  if (rules.reading == Reading::ycbcr444 && info.componentOrder != DF_ORDER_RGB) return FMT_UNSUPPORTED;
  const Fields fields = fieldsOf(info.bufferFieldOrder);
  const bool wholeFrame =
      fields == Fields::interleaved || fields == Fields::stacked || fields == Fields::stackedSecondFirst;
  // A call that ignores fields has its lines one after another, so the field order of the
  // description cannot rule it out.
  return wholeFrame || call.ignoresFields ? FMT_OK : FMT_BAD_FIELD_ORDER;
}

int PlainInputFormatter::checkMacroblockFormat() const {
  const ChromaFormat format = info.chromaFormat;
  if (rules.codes444()) return format == CHROMA_FORMAT_444 || format == CHROMA_FORMAT_4444 ? FMT_OK : rules.otherChroma;
  if (format == CHROMA_FORMAT_422) return FMT_OK;
  // A class without a six-block layout refuses everything but 4:2:2 here. The others also take
  // 4:1:1 and their alternating format, but only in that one layout.
  if (!rules.sixBlockLayout || (format != CHROMA_FORMAT_411 && format != rules.alternatingChroma))
    return rules.otherChroma;
  return info.mbLayout == rules.sixBlockLayout ? FMT_OK : FMT_UNSUPPORTED;
}

// Planes of 4:2:0 exist for bytes only; larger samples must be 4:2:2.
int PlainInputFormatter::checkPlanarFormat(uint32_t lineCount) const {
  if (rules.codes444()) return FMT_UNSUPPORTED;
  if (!rules.servesPlanarSampleSize(info.planarSampleSize)) return FMT_BAD_SAMPLE_SIZE;
  const bool bytes = info.planarSampleSize == 1;
  const bool halved = info.chromaFormat == CHROMA_FORMAT_420 || info.chromaFormat == CHROMA_FORMAT_420_ALT;
  if (info.chromaFormat != CHROMA_FORMAT_422 && !(bytes && halved)) return FMT_UNSUPPORTED_CHROMA;
  // The status for an odd width also reports an odd number of lines, which is refused for bytes
  // whatever their chroma format.
  return info.width % 2 || (bytes && lineCount % 2) ? FMT_ODD_WIDTH : FMT_OK;
}

// In 4:1:1 the two halves of 16 x 8 pixels lie side by side and span 32 pixels, unless
// altLowerHalf stacks them.
uint32_t PlainInputFormatter::macroblockWidth(const InPutFormattingStruct &record) const {
  return !rules.codes444() && info.chromaFormat == CHROMA_FORMAT_411 && !record.altLowerHalf ? 32 : 16;
}

// The field order is replaced in a copy, so the description stays as it is for later calls.
RasterGeometry PlainInputFormatter::geometry(const InputCall &call) const {
  FormatterInfo_t picture = info;
  if (call.ignoresFields) picture.bufferFieldOrder = DF_FIELDS_P_INTERLEAVED, picture.frameCoded = true;
  return {picture, {rules.type, storedOrder().samplesPerPixel}, info.inputRowBytes, info.width};
}

bool PlainInputFormatter::usual(const InputCall &call, const void *destination) const {
  if (check(call, destination) != FMT_OK) return false;
  // Limits count as an option as soon as they cut into the code range: with 10 bits, a maximum
  // below 1023 does.
  const bool limited =
      info.lumaMin || info.chromaMin || std::min(info.lumaMax, info.chromaMax) < (1 << info.bitDepth) - 1;
  return !limited && !info.useBT601 && !info.chromaFilter && !call.record.noLevelShift &&
         call.record.v210State == V210_BROKEN_0 && (rules.codes444() || info.chromaFormat == CHROMA_FORMAT_422);
}

// A width within the picture means that no pixels have to be made up at the right, and an even one
// that no pair is cut.
bool PlainInputFormatter::usualMacroblocks(const InputCall &call, const int16_t *macroblocks, uint32_t width) const {
  return usual(call, macroblocks) && info.mbLayout == 7 && width <= info.width && (rules.codes444() || width % 2 == 0);
}

bool PlainInputFormatter::usualPlanes(const InputCall &call, const void *planes) const {
  return usual(call, planes) && !rules.codes444() && info.planarSampleSize == 2 && info.width % 16 == 0;
}

// The count is turned into pixels: three macroblocks of 4:1:1 side by side ask for 96.
int PlainInputFormatter::ExtractMBDataFromInterleavedData(const uint8_t *raster, int16_t *macroblocks, uint32_t mbCount,
                                                          const InPutFormattingStruct *record) {
  const InputCall call(raster, record);
  return readMacroblocks(call, macroblocks, macroblockWidth(call.record) * mbCount);
}

int PlainInputFormatter::ExtractMBDataFromInterleavedData2(const uint8_t *raster, int16_t *macroblocks, uint32_t width,
                                                           const InPutFormattingStruct *record) {
  const bool ignoresFields = rules.reading != Reading::v210;
  return readMacroblocks({raster, record, ignoresFields}, macroblocks, width);
}

int PlainInputFormatter::ExtractPlanarDataFromInterleavedData(const uint8_t *raster, void *planes, uint32_t firstLine,
                                                              uint32_t endLine, const InPutFormattingStruct *record) {
  return readPlanes({raster, record}, planes, firstLine, endLine);
}

// Both checks come before the first write. Pixels beyond the picture's width are still written, as
// zeros.
int PlainInputFormatter::readMacroblocks(const InputCall &call, int16_t *macroblocks, uint32_t width) const {
  if (const int status = check(call, macroblocks)) return status;
  if (const int status = checkMacroblockFormat()) return status;

  const uint32_t step = macroblockWidth(call.record);
  // Only a call for a single macroblock takes its first field from the record's v210State; a wider
  // one starts at 0.
  const int firstField = width > step ? 0 : usedFields(call.record.v210State);
  const RasterGeometry lines = geometry(call);
  SourceRow source{.reader = {rules, info, storedOrder(), call.record.noLevelShift, false, firstField},
                   .geometry = lines,
                   .start = call.start,
                   .width = int(std::min<uint32_t>(width, info.width)),
                   .end = lines.end(call.record.lastMBRow),
                   .fill = rules.fill(info.bitDepth),
                   .pairs = !rules.codes444()};
  const BlockOffsets blocks = blockOffsets(info.mbLayout);
  // Macroblocks are written whole. A width of 40 with a step of 16 gives three of them, the last
  // with 8 pixels of source in a line, so the destination needs room for all three.
  for (int x = 0; uint32_t(x) < width; x += int(step))
    if (rules.codes444())
      macroblocks = put444(source, x, macroblocks);
    else if (info.chromaFormat == CHROMA_FORMAT_422)
      macroblocks = put422(source, x, blocks, macroblocks);
    else if (info.chromaFormat == CHROMA_FORMAT_411)
      macroblocks = put411(source, x, blocks, call.record.altLowerHalf, macroblocks);
    else
      macroblocks = putAlternating(source, x, blocks, macroblocks);
  return FMT_OK;
}

int PlainInputFormatter::readPlanes(const InputCall &call, void *planes, uint32_t firstLine, uint32_t endLine) const {
  if (const int status = check(call, planes)) return status;
  // An `endLine` before `firstLine` counts as no lines instead of wrapping round to a huge number.
  // The loops then do nothing and the call succeeds.
  if (const int status = checkPlanarFormat(std::max(endLine, firstLine) - firstLine)) return status;

  const RasterGeometry lines = geometry(call);
  // Without lastMBRow all requested lines are read. With it, lines below the picture are written
  // as 0.
  SourceRow source{.reader = {rules, info, storedOrder(), call.record.noLevelShift, true},
                   .geometry = lines,
                   .start = call.start,
                   .width = info.width,
                   .end = call.record.lastMBRow ? lines.end(true) : endLine,
                   .fill = 0,
                   .pairs = true};
  const InputPlanes places(info, planes);
  // The check has let only bytes through for the halved formats, which is why putPlanes420 needs
  // no sample type.
  if (info.chromaFormat != CHROMA_FORMAT_422)
    putPlanes420(source, firstLine, endLine, !isProgressive(info.bufferFieldOrder), places);
  else if (info.planarSampleSize == 1)
    putPlanes422<uint8_t>(source, firstLine, endLine, places);
  else
    putPlanes422<int16_t>(source, firstLine, endLine, places);
  return FMT_OK;
}

}  // namespace formatters
