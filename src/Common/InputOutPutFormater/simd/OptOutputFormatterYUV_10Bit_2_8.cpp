/*
 * Writes YCbCr in the Split10 form. YCbCr macroblocks, word lines and RGB-coded macroblocks all
 * end in StoreSplit on the fast path, so they share one sample layout. Calls that the fast bodies
 * decline go to the plain body, which follows the rules.
 */
#include "Common/InputOutPutFormater/OutputFormatters.h"
#include "Common/InputOutPutFormater/simd/OutputRows.h"
#include "Common/InputOutPutFormater/simd/SimdOutputRules.h"

using namespace formatters;
using namespace formatters::simd;

constexpr OutputRules rules = [] {
  OutputRules r = ycbcrRules<Split10>(DF_COMPONENT_10BIT_2_8);
  // LineFormatter takes saturatesWords from its base, so the fast body for word lines gets its
  // treatment of excess from there and not from StoreSplit.
  r.words.excess = Excess::saturatesIfClamped;
  return r;
}();

template <bool clampReserved>
class COptOutputFormatter_YUV_10Bit_2_8
    : public MacroblockFormatter<MacroblockLine422, StoreSplit<clampReserved>, YCbCrCodedOutput<rules, clampReserved>> {
};
template <bool clampReserved>
class COptOutputFormatter_YUV_10Bit_2_8_10BitIn
    : public WordLineFormatter<StoreSplit<clampReserved>, COptOutputFormatter_YUV_10Bit_2_8<clampReserved>> {};
template <bool clampReserved>
class COptDCTRGBOutputFormatter_YUV_10Bit_2_8
    : public MacroblockFormatter<MacroblockLine444, StoreSplit<clampReserved>, RGBCodedOutput<rules, clampReserved>> {};

std::unique_ptr<CDCTOutputFormatter> createOptOutputFormatter_YUV_10Bit_2_8(bool clampReserved) {
  return make<COptOutputFormatter_YUV_10Bit_2_8>(clampReserved);
}
std::unique_ptr<CDCTOutputFormatter> createOptOutputFormatter_YUV_10Bit_2_8_10BitIn(bool clampReserved) {
  return make<COptOutputFormatter_YUV_10Bit_2_8_10BitIn>(clampReserved);
}
std::unique_ptr<CDCTOutputFormatter> createOptDCTRGBOutputFormatter_YUV_10Bit_2_8(bool clampReserved) {
  return make<COptDCTRGBOutputFormatter_YUV_10Bit_2_8>(clampReserved);
}
