/*
 * Writes YCbCr macroblocks as 16-bit words, through StoreWords in the fast body and the rules in
 * the plain one. The rules for planes of bytes and for mixed planes are emptied, so the walks that
 * ycbcrRules put there are gone.
 */
#include "Common/InputOutPutFormater/OutputFormatters.h"
#include "Common/InputOutPutFormater/simd/OutputRows.h"
#include "Common/InputOutPutFormater/simd/SimdOutputRules.h"

using namespace formatters;
using namespace formatters::simd;

constexpr OutputRules rules = [] {
  OutputRules r = ycbcrRules<Words16>(DF_COMPONENT_USHORT_12_4);
  r.bytes = r.mixed = {};  // macroblocks only
  return r;
}();

template <bool clampReserved>
class COptDCTOutputFormatterYUV_USHORT_12_4
    : public MacroblockFormatter<MacroblockLine422, StoreWords<Pixels422, DF_COMPONENT_USHORT_12_4, clampReserved>,
                                 YCbCrCodedOutput<rules, clampReserved>> {};

std::unique_ptr<CDCTOutputFormatter> createOptDCTOutputFormatterYUV_USHORT_12_4(bool clampReserved) {
  return make<COptDCTOutputFormatterYUV_USHORT_12_4>(clampReserved);
}
