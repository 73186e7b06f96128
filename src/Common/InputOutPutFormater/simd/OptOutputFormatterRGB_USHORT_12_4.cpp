/*
 * Writes RGB-coded macroblocks to 16-bit RGB words, the one kind of input that has a class here.
 * The common RGB rules drive the plain body unchanged, and StoreWords drives the fast one over it.
 */
#include "Common/InputOutPutFormater/OutputFormatters.h"
#include "Common/InputOutPutFormater/simd/OutputRows.h"
#include "Common/InputOutPutFormater/simd/SimdOutputRules.h"

using namespace formatters;
using namespace formatters::simd;

constexpr OutputRules rules = rgbRules<Words16>(DF_COMPONENT_USHORT_12_4);

template <bool clampReserved>
class COptDCTRGBOutputFormatter_RGB_USHORT_12_4
    : public MacroblockFormatter<MacroblockLine444, StoreWords<Pixels444, DF_COMPONENT_USHORT_12_4, clampReserved>,
                                 RGBCodedOutput<rules, clampReserved>> {};

std::unique_ptr<CDCTOutputFormatter> createOptDCTRGBOutputFormatter_RGB_USHORT_12_4(bool clampReserved) {
  return make<COptDCTRGBOutputFormatter_RGB_USHORT_12_4>(clampReserved);
}
