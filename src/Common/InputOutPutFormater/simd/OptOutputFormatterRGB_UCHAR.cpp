#include "Common/InputOutPutFormater/OutputFormatters.h"
#include "Common/InputOutPutFormater/simd/OutputRows.h"

using namespace formatters;

template <bool clampReserved>
class COptDCTOutputFormatter_RGB_UCHAR
    : public MacroblockFormatter<MacroblockLine422, StoreBytes<Pixels444, clampReserved>> {};
template <bool clampReserved>
class COptDCTOutputFormatter_RGB_UCHAR_10BitIn : public LineFormatter<uint16_t, StoreBytes<Pixels444, clampReserved>,
                                                                      COptDCTOutputFormatter_RGB_UCHAR<clampReserved>> {
};
template <bool clampReserved>
class COptDCTRGBOutputFormatter_RGB_UCHAR
    : public MacroblockFormatter<MacroblockLine444, StoreBytes<Pixels444, clampReserved>> {};

std::unique_ptr<CDCTOutputFormatter> createOptDCTOutputFormatter_RGB_UCHAR(bool clampReserved) {
  return make<COptDCTOutputFormatter_RGB_UCHAR>(clampReserved);
}
std::unique_ptr<CDCTOutputFormatter> createOptDCTOutputFormatter_RGB_UCHAR_10BitIn(bool clampReserved) {
  return make<COptDCTOutputFormatter_RGB_UCHAR_10BitIn>(clampReserved);
}
std::unique_ptr<CDCTOutputFormatter> createOptDCTRGBOutputFormatter_RGB_UCHAR(bool clampReserved) {
  return make<COptDCTRGBOutputFormatter_RGB_UCHAR>(clampReserved);
}
