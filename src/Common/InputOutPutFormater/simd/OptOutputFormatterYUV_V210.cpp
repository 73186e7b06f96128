#include "Common/InputOutPutFormater/OutputFormatters.h"
#include "Common/InputOutPutFormater/simd/OutputRows.h"
#include "Common/InputOutPutFormater/simd/SimdOutputRules.h"

using namespace formatters;
using namespace formatters::simd;

namespace {

// A run ends with zeros up to the end of its group, which the next run to the right overwrites.
void storeWholeGroups(PixelAt at, int pixels, const LineTarget &to) {
  storePairs<Cosited<V210>>(at, pixels, to);
  // Runs begin between pairs, so an open word is the second or the third of its group.
  const int open = usedFields(to.v210State);
  for (int i = 2 * pixels; (4 * open + i) % 12; ++i) V210::put(to.start, open + i, 0);
}

// In 4:2:2, too, only whole runs of 16 pixels are written.
LineWalk bytesWalk(const LineRequest &request) {
  FormatterInfo_t wholeRuns = request.info;
  wholeRuns.width -= wholeRuns.width % 16;
  LineWalk walk = fieldOfBytes({wholeRuns, request.record, request.layout, 1, request.firstLine, request.lineCount});
  walk.frame = frameOf(request);
  return walk;
}

constexpr OutputRules rules = [] {
  OutputRules r = ycbcrRules<V210>(DF_COMPONENT_V210);
  r.store = storeWholeGroups;
  r.macroblocks.corrects = false;
  r.bytes.walk = bytesWalk;
  r.words.excess = Excess::saturatesIfClamped;
  r.bytes.clears = r.words.clears = r.mixed.clears = Clears::row;
  return r;
}();

}  // namespace

template <bool clampReserved>
class COptDCTOutputFormatterYUV_V210
    : public MacroblockFormatter<MacroblockLine422, StoreV210<clampReserved>, YCbCrCodedOutput<rules, clampReserved>> {
};
template <bool clampReserved>
class COptDCTOutputFormatterYUV_V210_10BitIn
    : public WordLineFormatter<StoreV210<clampReserved>, COptDCTOutputFormatterYUV_V210<clampReserved>> {};
template <bool clampReserved>
class COptDCTRGBOutputFormatter_YUV_V210
    : public MacroblockFormatter<MacroblockLine444, StoreV210<clampReserved>, RGBCodedOutput<rules, clampReserved>> {};

std::unique_ptr<CDCTOutputFormatter> createOptDCTOutputFormatterYUV_V210(bool clampReserved) {
  return make<COptDCTOutputFormatterYUV_V210>(clampReserved);
}
std::unique_ptr<CDCTOutputFormatter> createOptDCTOutputFormatterYUV_V210_10BitIn(bool clampReserved) {
  return make<COptDCTOutputFormatterYUV_V210_10BitIn>(clampReserved);
}
std::unique_ptr<CDCTOutputFormatter> createOptDCTRGBOutputFormatter_YUV_V210(bool clampReserved) {
  return make<COptDCTRGBOutputFormatter_YUV_V210>(clampReserved);
}
