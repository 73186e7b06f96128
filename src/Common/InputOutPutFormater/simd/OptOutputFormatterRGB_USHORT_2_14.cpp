#include "Common/InputOutPutFormater/OutputFormatters.h"
#include "Common/InputOutPutFormater/simd/OutputRows.h"

using namespace formatters;

template <bool clampReserved>
class OptOutputFormatter_RGB_USHORT_2_14
    : public MacroblockFormatter<MacroblockLine422, Store2_14<Pixels444, clampReserved, top2_14AfterMatrix>> {};
template <bool clampReserved>
class OptOutputFormatter_RGB_USHORT_2_14_10BitIn
    : public LineFormatter<uint16_t, Store2_14<Pixels444, clampReserved>,
                           OptOutputFormatter_RGB_USHORT_2_14<clampReserved>> {};
template <bool clampReserved>
class COptDCTRGBOutputFormatter_RGB_USHORT_2_14
    : public MacroblockFormatter<MacroblockLine444, Store2_14<Pixels444, clampReserved>> {};

std::unique_ptr<CDCTOutputFormatter> createOptOutputFormatter_RGB_USHORT_2_14(bool clampReserved) {
  return make<OptOutputFormatter_RGB_USHORT_2_14>(clampReserved);
}
std::unique_ptr<CDCTOutputFormatter> createOptOutputFormatter_RGB_USHORT_2_14_10BitIn(bool clampReserved) {
  return make<OptOutputFormatter_RGB_USHORT_2_14_10BitIn>(clampReserved);
}
std::unique_ptr<CDCTOutputFormatter> createOptDCTRGBOutputFormatter_RGB_USHORT_2_14(bool clampReserved) {
  return make<COptDCTRGBOutputFormatter_RGB_USHORT_2_14>(clampReserved);
}
