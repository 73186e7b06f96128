#include "Common/InputOutPutFormater/OutputFormatters.h"
#include "Common/InputOutPutFormater/simd/OutputRows.h"

using namespace formatters;

template <bool clampReserved>
class COptDCTOutputFormatterYUV_USHORT_2_14
    : public MacroblockFormatter<MacroblockLine422, Store2_14<Pixels422, clampReserved>> {};
template <bool clampReserved>
class COptDCTOutputFormatterYUV_USHORT_2_14_10BitIn
    : public LineFormatter<uint16_t, Store2_14<Pixels422, clampReserved>,
                           COptDCTOutputFormatterYUV_USHORT_2_14<clampReserved>> {};
template <bool clampReserved>
class COptDCTRGBOutputFormatter_YUV_USHORT_2_14
    : public MacroblockFormatter<MacroblockLine444, Store2_14<Pixels422, clampReserved, top2_14AfterMatrix>> {};

std::unique_ptr<CDCTOutputFormatter> createOptDCTOutputFormatterYUV_USHORT_2_14(bool clampReserved) {
  return make<COptDCTOutputFormatterYUV_USHORT_2_14>(clampReserved);
}
std::unique_ptr<CDCTOutputFormatter> createOptDCTOutputFormatterYUV_USHORT_2_14_10BitIn(bool clampReserved) {
  return make<COptDCTOutputFormatterYUV_USHORT_2_14_10BitIn>(clampReserved);
}
std::unique_ptr<CDCTOutputFormatter> createOptDCTRGBOutputFormatter_YUV_USHORT_2_14(bool clampReserved) {
  return make<COptDCTRGBOutputFormatter_YUV_USHORT_2_14>(clampReserved);
}
