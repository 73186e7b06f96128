/*
 * Writes YCbCr as 16-bit words from YCbCr macroblocks, word lines or RGB-coded macroblocks. The
 * common YCbCr rules are used unchanged by the plain body, and each factory turns the runtime flag
 * clampReserved into a template argument.
 */
#include "Common/InputOutPutFormater/OutputFormatters.h"
#include "Common/InputOutPutFormater/simd/OutputRows.h"
#include "Common/InputOutPutFormater/simd/SimdOutputRules.h"

using namespace formatters;
using namespace formatters::simd;

constexpr OutputRules rules = ycbcrRules<Words16>(DF_COMPONENT_USHORT_10_6);

// One alias for the three classes, so that their fast bodies cannot drift apart in sample layout.
template <bool clampReserved>
using Format = StoreWords<Pixels422, DF_COMPONENT_USHORT_10_6, clampReserved>;

template <bool clampReserved>
class COptDCTOutputFormatterYUV_USHORT_10_6
    : public MacroblockFormatter<MacroblockLine422, Format<clampReserved>, YCbCrCodedOutput<rules, clampReserved>> {};
// The fast body takes a single line with firstLine 0 and three non-null planes of uint16_t; other
// calls go to the plain body.
template <bool clampReserved>
class COptDCTOutputFormatterYUV_USHORT_10_6_10BitIn
    : public WordLineFormatter<Format<clampReserved>, COptDCTOutputFormatterYUV_USHORT_10_6<clampReserved>> {};
template <bool clampReserved>
class COptDCTRGBOutputFormatter_YUV_USHORT_10_6
    : public MacroblockFormatter<MacroblockLine444, Format<clampReserved>, RGBCodedOutput<rules, clampReserved>> {};

std::unique_ptr<CDCTOutputFormatter> createOptDCTOutputFormatterYUV_USHORT_10_6(bool clampReserved) {
  return make<COptDCTOutputFormatterYUV_USHORT_10_6>(clampReserved);
}
std::unique_ptr<CDCTOutputFormatter> createOptDCTOutputFormatterYUV_USHORT_10_6_10BitIn(bool clampReserved) {
  return make<COptDCTOutputFormatterYUV_USHORT_10_6_10BitIn>(clampReserved);
}
std::unique_ptr<CDCTOutputFormatter> createOptDCTRGBOutputFormatter_YUV_USHORT_10_6(bool clampReserved) {
  return make<COptDCTRGBOutputFormatter_YUV_USHORT_10_6>(clampReserved);
}
