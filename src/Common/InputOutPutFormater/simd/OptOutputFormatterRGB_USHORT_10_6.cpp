/*
 * Writes 16-bit RGB words of which the mask 0xFFC0 covers the upper ten bits. The three classes
 * put a fast body for macroblocks or word lines over a plain body, and the factories pick the
 * template variant from the runtime flag clampReserved.
 */
#include "Common/InputOutPutFormater/OutputFormatters.h"
#include "Common/InputOutPutFormater/simd/OutputRows.h"
#include "Common/InputOutPutFormater/simd/SimdOutputRules.h"

using namespace formatters;
using namespace formatters::simd;

namespace {

// Overwrites what fieldOfBytes chose for the last line: it has its own chroma only if the band has
// both perLine and bottom set.
LineWalk bytesWalk(const LineRequest &request) {
  LineWalk walk = fieldOfBytes(request);
  walk.lastHasOwnChroma = walk.band.perLine && walk.band.bottom;
  return walk;
}

constexpr OutputRules rules = [] {
  OutputRules r = rgbRules<Words16>(DF_COMPONENT_USHORT_10_6, 0xFFC0);
  r.bytes.walk = bytesWalk;
  return r;
}();

}  // namespace

// Repeats the mask given to the rules; with two different masks the fast and plain bodies would
// treat the low bits differently.
template <bool clampReserved>
using Format = StoreWords<Pixels444, DF_COMPONENT_USHORT_10_6, clampReserved, 0xFFC0>;

template <bool clampReserved>
class COptDCTOutputFormatter_RGB_USHORT_10_6
    : public MacroblockFormatter<MacroblockLine422, Format<clampReserved>, YCbCrCodedOutput<rules, clampReserved>> {};
template <bool clampReserved>
class COptDCTOutputFormatter_RGB_USHORT_10_6_10BitIn
    : public WordLineFormatter<Format<clampReserved>, COptDCTOutputFormatter_RGB_USHORT_10_6<clampReserved>> {};
template <bool clampReserved>
class COptDCTRGBOutputFormatter_RGB_USHORT_10_6
    : public MacroblockFormatter<MacroblockLine444, Format<clampReserved>, RGBCodedOutput<rules, clampReserved>> {};

std::unique_ptr<CDCTOutputFormatter> createOptDCTOutputFormatter_RGB_USHORT_10_6(bool clampReserved) {
  return make<COptDCTOutputFormatter_RGB_USHORT_10_6>(clampReserved);
}
std::unique_ptr<CDCTOutputFormatter> createOptDCTOutputFormatter_RGB_USHORT_10_6_10BitIn(bool clampReserved) {
  return make<COptDCTOutputFormatter_RGB_USHORT_10_6_10BitIn>(clampReserved);
}
std::unique_ptr<CDCTOutputFormatter> createOptDCTRGBOutputFormatter_RGB_USHORT_10_6(bool clampReserved) {
  return make<COptDCTRGBOutputFormatter_RGB_USHORT_10_6>(clampReserved);
}
