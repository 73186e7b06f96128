// What the operations on macroblocks and on lines have in common.
#include "Common/InputOutPutFormater/plain/PlainOutputFormatter.h"

#include "Common/InputOutPutFormater/ColorConversion.h"

namespace formatters {
namespace {

bool knownResolution(const FormatterInfo_t &info) {
  return info.resolution == DF_RES_FULL || info.resolution == DF_RES_HALF || info.resolution == DF_RES_QUARTER;
}

}  // namespace

// Works out once per description what the calls then only look up. The base comes first, since the
// lines below read `info` and `parametersSet`.
void PlainOutputFormatter::SetParameters(const FormatterInfo_t *description) {
  Formatter::SetParameters(description);
  // V210 has only one order, whatever is asked for.
  order = componentOrder(rules.type == DF_COMPONENT_V210 ? DF_ORDER_CBYCRY : info.componentOrder, rules.pairs);
  // A null order is no failure yet; `check` turns it into FMT_UNSUPPORTED when an operation is
  // called.
  if (rules.onlyOrder && rules.onlyOrder != info.componentOrder) order = nullptr;

  const bool usual = parametersSet && order && knownResolution(info) && !info.useBT601 && !info.matrixConversion &&
                     (takes == Takes::rgbCoded || info.chromaFormat == CHROMA_FORMAT_422);
  const Fields fields = fieldsOf(info.bufferFieldOrder);
  const bool oneField = fields == Fields::firstOnly || fields == Fields::secondOnly;
  // At a reduced resolution only a description with a single field counts as usual.
  usualMacroblocks = usual && info.mbLayout == 7 && (info.resolution == DF_RES_FULL || oneField);
  // Vectors are read from whole runs, and reduced words are sampled.
  usualLines = usual && info.width % 16 == 0 && (takes != Takes::wordLines || info.resolution == DF_RES_FULL);
}

// Runs before the checks, so it has to cope with a null order and a null record.
PlainOutputFormatter::Call PlainOutputFormatter::callOf(const SourceRules &source, uint8_t *raster,
                                                        const OutPutFormattingStruct *given) const {
  const OutPutFormattingStruct record = given ? *given : OutPutFormattingStruct{};
  const RasterLayout layout{rules.type, order ? order->samplesPerPixel : 0};
  return {source, record, layout, {{raster, layout.hasLowBits() ? record.lsbPlane : nullptr}, order, source.opaque}};
}

int PlainOutputFormatter::check(const Call &call, bool sourcesGiven) const {
  if (!call.source.step) return FMT_NOT_PROVIDED;
  if (!parametersSet) return FMT_NOT_CONFIGURED;
  const LineStart<uint8_t> &raster = call.target.start;
  if (!sourcesGiven || !raster.samples || (call.layout.hasLowBits() && !raster.lowBits)) return FMT_NULL_BUFFER;
  return order && knownResolution(info) ? FMT_OK : FMT_UNSUPPORTED;
}

// The correction needs the source's rules, the description and a colour space with a non-zero sign
// to agree.
bool PlainOutputFormatter::corrects(const SourceRules &source) const {
  return source.corrects && info.matrixConversion && correctionTo(info.colorSpace).sign;
}

// Cuts the samples to `bits`. Of a code that is too large for them, 12 bits count.
Pixel PlainOutputFormatter::corrected(const Pixel &p, int bits) const {
  // With 10 bits, a word of 5000 leaves 5000 - 4096 = 904.
  const auto code = [&](size_t component) { return codeOf(p[component], bits) & 0xFFF; };
  // The function takes two luma codes; the same one is passed twice and only the first result is
  // used.
  const PixelPair pair = correctPair({code(0), code(0), code(1), code(2)}, info.colorSpace, bits);
  return {limitedValueOf(pair.y0, bits), limitedValueOf(pair.cb, bits), limitedValueOf(pair.cr, bits)};
}

void PlainOutputFormatter::convertAndStore(const SourceRules &source, Step *step, PixelAt line, int pixels,
                                           const Runs &runs, const LineTarget &to) const {
  const bool clamps = clampReserved && source.highestUnreserved;
  // With clamping the lowest value is 256, the 8-bit code 1.
  const int lowest = clamps ? 256 : source.lowest, highest = clamps ? source.highestUnreserved : 65535;
  const auto converted = [&](int x) {
    // Only odd pixels have a neighbour to interpolate with, and not across the end of a run unless
    // it is joined to the next. With runs of 16, pixel 13 uses 14, but 15 uses 16 only if it lies
    // before `joinedUntil`.
    const bool betweenChroma = x % 2 && x + 1 < runs.end && ((x + 1) % runs.length || x < runs.joinedUntil);
    const Pixel given = line(x), next = betweenChroma ? line(x + 1) : given;
    // Tail pixels skip the masking and clamping below.
    if (x >= runs.tailFrom) return source.tailStep(given, next, info);
    Pixel p = step(given, next, info);
    // The mask comes first, as masking after the clamp could take a sample below `lowest`.
    for (int &sample : p) sample = std::clamp(sample & source.keptBits, lowest, highest);
    return p;
  };
  rules.store(converted, pixels, to);
}

}  // namespace formatters
