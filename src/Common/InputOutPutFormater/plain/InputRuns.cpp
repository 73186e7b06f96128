/*
 * Turns stretches of up to 16 raster pixels into coded samples of three components. The
 * constructor settles the limits, the level shift and the bits that count; `read` then picks one
 * path by the rules' reading. Most paths take samples to the common scale, then to the coded
 * depth, within the limits and down by the level shift, while V210 and RGB that is rounded first
 * use converters of their own. The latter path alone keeps state from run to run, so the runs of a
 * line must be read from left to right.
 */
#include "Common/InputOutPutFormater/plain/InputRuns.h"

#include <cstring>

#include "Common/InputOutPutFormater/plain/PixelSteps.h"

namespace formatters {
namespace {

// Planes of bytes are unsigned and have 8 bits, whatever the coded depth.
SampleCoding codingOf(const FormatterInfo_t &info, bool shifts, bool bytes) {
  const int depth = bytes ? 8 : info.bitDepth;
  // The limits come at the coded depth and are brought down for planes of bytes: at 10 bits a
  // highest luma of 940 becomes 940 >> 2 = 235. The cap keeps a limit within what the depth can
  // hold.
  const auto limit = [&](int code) { return std::min(code >> (info.bitDepth - depth), (1 << depth) - 1); };
  return {depth,
          {limit(info.lumaMin), limit(info.chromaMin)},
          {limit(info.lumaMax), limit(info.chromaMax)},
          shifts && !bytes ? 1 << (depth - 1) : 0};
}

}  // namespace

// The rules, the description and the order are kept by reference, so they must outlive the reader.
RunReader::RunReader(const InputRules &rules, const FormatterInfo_t &info, const ComponentOrder &order,
                     bool noLevelShift, bool planes, int firstField)
    : rules(rules),
      info(info),
      order(order),
      planes(planes),
      firstField(firstField),
      bits(planes ? rules.planeBits : rules.blockBits) {
  const bool shifts = !noLevelShift || rules.codes444() || (rules.alwaysShiftsBlocks && !planes);
  coding = codingOf(info, shifts, planes && info.planarSampleSize == 1);
}

InputRun RunReader::read(SourceLine line, int x, int pixels, bool continues) {
  switch (rules.reading) {
    case Reading::pairs:
      return readPairs(line, x, pixels);
    case Reading::v210:
      return readV210(line, x, pixels);
    case Reading::matrixThenRound:
      return matrixThenRound(line, x, pixels);
    case Reading::roundThenMatrix:
      return roundThenMatrix(line, x, pixels, continues);
    default:
      return read444(line, x, pixels);
  }
}

// A run of fewer than 16 pixels counts as a partial macroblock, in planes too. With some rules the
// short run that ends a line is therefore rounded differently from those before it.
int16_t RunReader::coded(int value, bool chroma, int pixels) const {
  return coding.stored(coding.atDepth(value, rules.rounds(pixels < 16, planes)), chroma);
}

// The chroma of the pair at x: its left pixel's, or filtered by 1, 2, 1 around that.
int RunReader::keptChroma(const int *chroma, int x, int beforeRun) const {
  // x is even and at most 14, so x + 1 stays in the array. With 100 before, 120 at x and 130
  // after, the filter gives (100 + 240 + 130) >> 2 = 117.
  if (!info.chromaFilter) return chroma[x];
  return ((x ? chroma[x - 1] : beforeRun) + 2 * chroma[x] + chroma[x + 1]) >> 2;
}

InputRun RunReader::readPairs(SourceLine line, int x, int pixels) const {
  InputRun run;
  auto &[y, cb, cr] = run.component;
  for (int i = 0; i < pixels; i += 2) {
    // Two samples a pixel: with x = 4 and i = 2 the pair begins at sample 12. x must be even, or
    // Cb and Cr would be taken from two different pairs.
    const auto at = [&](int place, bool chroma) {
      return coded(sample(line, 2 * (x + i) + order.unshuffle[place], chroma), chroma, pixels);
    };
    cb[i / 2] = at(0, true), y[i] = at(1, false), cr[i / 2] = at(2, true), y[i + 1] = at(3, false);
  }
  return run;
}

InputRun RunReader::readV210(SourceLine line, int x, int pixels) const {
  InputRun run;
  auto &[y, cb, cr] = run.component;
  // A pixel takes two fields. The run may begin inside a word, hence the state beside the offset;
  // neither the bit mask nor the rounding rule applies on this path.
  const V210Field first = v210Field(firstField + 2 * x);
  Extract_From_V210(line.samples + first.wordOffset, first.state, y, cb, cr, pixels, coding);
  return run;
}

InputRun RunReader::read444(SourceLine line, int x, int pixels) const {
  InputRun run;
  for (int c = 0; c < 3; ++c) {
    // The flag selects the scale in the reader as well as the limits, so both have to agree on
    // what a component is.
    const bool chroma = c && rules.reading == Reading::ycbcr444;
    for (int i = 0; i < pixels; ++i)
      run.component[c][i] =
          coded(sample(line, (x + i) * order.samplesPerPixel + order.unshuffle[c], chroma), chroma, pixels);
  }
  return run;
}

// Nothing is limited before the filter, which keeps to the run.
InputRun RunReader::matrixThenRound(SourceLine line, int x, int pixels) const {
  WidePixels wide{};
  for (int i = 0; i < pixels; ++i) {
    Pixel rgb;
    for (int c = 0; c < 3; ++c) rgb[c] = sample(line, (x + i) * order.samplesPerPixel + order.unshuffle[c], false);
    // At 16 bits the matrix stays on the common scale, and the coded depth is reached in one step
    // afterwards.
    const auto [y, cb, cr] = ycbcrOf(rgb, info.useBT601, 16);
    wide.y[i] = y, wide.chroma[0][i] = cb, wide.chroma[1][i] = cr;
  }
  InputRun run;
  for (int i = 0; i < pixels; ++i) run.component[0][i] = coded(wide.y[i], false, pixels);
  // The first pixel stands in for its missing left neighbour: chroma of 100 and then 104 gives
  // (100 + 200 + 104) >> 2 = 101.
  for (int c = 0; c < 2; ++c)
    for (int i = 0; i < pixels; i += 2)
      run.component[1 + c][i / 2] = coded(keptChroma(wide.chroma[c], i, wide.chroma[c][0]), true, pixels);
  return run;
}

template <class Sample>
RunReader::WidePixels RunReader::convertPairs(PairConverter<Sample> *convert, SourceLine line, int x,
                                              int pixels) const {
  // The converter wants alpha first, while the order lists it last.
  const int8_t positions[4] = {int8_t(order.unshuffle[3]), int8_t(order.unshuffle[0]), int8_t(order.unshuffle[1]),
                               int8_t(order.unshuffle[2])};
  const size_t pixelBytes = size_t(order.samplesPerPixel) * sizeof(Sample);
  WidePixels wide{};
  for (int i = 0; i < pixels; i += 2) {
    Sample pair[8] = {};  // aligned, and four samples a pixel whatever the raster has
    for (int k = 0; k < 2; ++k) std::memcpy(pair + 4 * k, line.samples + size_t(x + i + k) * pixelBytes, pixelBytes);
    for (Sample &stored : pair) stored = Sample(stored & bits);
    // Without the filter the converter leaves the second pixel's chroma alone. The zeros keep the
    // limiting below from reading unset values, and `keptChroma` then never looks at those
    // entries.
    int16_t y[2], cb[2] = {}, cr[2] = {};
    convert(pair, positions, y, cb, cr, info.useBT601, info.bitDepth, info.chromaFilter);
    for (int k = 0; k < 2; ++k) {
      wide.y[i + k] = y[k];
      wide.chroma[0][i + k] = coding.limited(cb[k], true);
      wide.chroma[1][i + k] = coding.limited(cr[k], true);
    }
  }
  return wide;
}

// Chroma is limited before the filter.
InputRun RunReader::roundThenMatrix(SourceLine line, int x, int pixels, bool continues) {
  const WidePixels wide = rules.type == DF_COMPONENT_UCHAR ? convertPairs<uint8_t>(RGBTOYUV, line, x, pixels)
                          : rules.type == DF_COMPONENT_USHORT_2_14
                              ? convertPairs<int16_t>(RGBS214TOYUV, line, x, pixels)
                              : convertPairs<uint16_t>(RGBTOYUV, line, x, pixels);
  InputRun run;
  for (int i = 0; i < pixels; ++i) run.component[0][i] = coding.stored(wide.y[i], false);
  for (int c = 0; c < 2; ++c) {
    const int beforeRun = continues ? lastChroma[c] : wide.chroma[c][0];
    for (int i = 0; i < pixels; i += 2)
      run.component[1 + c][i / 2] = coding.stored(keptChroma(wide.chroma[c], i, beforeRun), true);
    // Entry 15 is set only by a full run; after a shorter one this is 0, so only a run of 16
    // pixels can be continued.
    lastChroma[c] = wide.chroma[c][15];
  }
  return run;
}

}  // namespace formatters
