// What the operations on macroblocks and on lines have in common.
#include "Common/InputOutPutFormater/plain/PlainOutputFormatter.h"

#include "Common/InputOutPutFormater/ColorConversion.h"

namespace formatters {

PlainOutputFormatter::Call PlainOutputFormatter::callOf(const SourceRules &source, uint8_t *raster,
                                                        const OutPutFormattingStruct *given) const {
  const OutPutFormattingStruct record = given ? *given : OutPutFormattingStruct{};
  // V210 has only one order.
  const ComponentOrder *const order =
      componentOrder(rules.type == DF_COMPONENT_V210 ? DF_ORDER_CBYCRY : info.componentOrder, rules.pairs);
  const RasterLayout layout{rules.type, order ? order->samplesPerPixel : 0};
  return {source, record, layout, {{raster, layout.hasLowBits() ? record.lsbPlane : nullptr}, order, source.opaque}};
}

int PlainOutputFormatter::check(const Call &call, bool sourcesGiven) const {
  if (!call.source.step) return FMT_NOT_PROVIDED;
  if (!parametersSet) return FMT_NOT_CONFIGURED;
  const LineStart<uint8_t> &raster = call.target.start;
  if (!sourcesGiven || !raster.samples || (call.layout.hasLowBits() && !raster.lowBits)) return FMT_NULL_BUFFER;
  const bool knownResolution =
      info.resolution == DF_RES_FULL || info.resolution == DF_RES_HALF || info.resolution == DF_RES_QUARTER;
  return call.target.order && knownResolution ? FMT_OK : FMT_UNSUPPORTED;
}

bool PlainOutputFormatter::corrects(const SourceRules &source) const {
  return source.corrects && info.matrixConversion && correctionTo(info.colorSpace).sign;
}

// Cuts the samples to 10 bits.
Pixel PlainOutputFormatter::corrected(const Pixel &p) const {
  const auto code = [&](size_t component) { return codeOf(p[component], 10); };
  const PixelPair pair = correctPair({code(0), code(0), code(1), code(2)}, info.colorSpace, 10);
  return {pair.y0 << 6, pair.cb << 6, pair.cr << 6};
}

void PlainOutputFormatter::convertAndStore(const SourceRules &source, Step *step, PixelAt line, int pixels, int run,
                                           int end, const LineTarget &to) const {
  const auto converted = [&](int x) {
    const bool betweenChroma = x % 2 && (x + 1) % run && x + 1 < end;
    const Pixel given = line(x);
    Pixel p = step(given, betweenChroma ? line(x + 1) : given, info);
    for (int &sample : p) sample = std::max(sample, source.lowest);
    return p;
  };
  rules.store(converted, pixels, to);
}

}  // namespace formatters
