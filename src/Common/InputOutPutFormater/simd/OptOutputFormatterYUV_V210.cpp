#include "Common/InputOutPutFormater/OutputFormatters.h"
#include "Common/InputOutPutFormater/simd/OutputRows.h"

using namespace formatters;

template <bool clampReserved>
class COptDCTOutputFormatterYUV_V210 : public MacroblockFormatter<MacroblockLine422, StoreV210<clampReserved>> {};
template <bool clampReserved>
class COptDCTOutputFormatterYUV_V210_10BitIn
    : public LineFormatter<uint16_t, StoreV210<clampReserved>, COptDCTOutputFormatterYUV_V210<clampReserved>> {};
template <bool clampReserved>
class COptDCTRGBOutputFormatter_YUV_V210 : public MacroblockFormatter<MacroblockLine444, StoreV210<clampReserved>> {};

std::unique_ptr<CDCTOutputFormatter> createOptDCTOutputFormatterYUV_V210(bool clampReserved) {
  return make<COptDCTOutputFormatterYUV_V210>(clampReserved);
}
std::unique_ptr<CDCTOutputFormatter> createOptDCTOutputFormatterYUV_V210_10BitIn(bool clampReserved) {
  return make<COptDCTOutputFormatterYUV_V210_10BitIn>(clampReserved);
}
std::unique_ptr<CDCTOutputFormatter> createOptDCTRGBOutputFormatter_YUV_V210(bool clampReserved) {
  return make<COptDCTRGBOutputFormatter_YUV_V210>(clampReserved);
}
