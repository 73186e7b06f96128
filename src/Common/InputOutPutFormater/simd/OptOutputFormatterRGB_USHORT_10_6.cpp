#include "Common/InputOutPutFormater/OutputFormatters.h"
#include "Common/InputOutPutFormater/simd/OutputRows.h"

using namespace formatters;

template <bool clampReserved>
using Format = StoreWords<Pixels444, DF_COMPONENT_USHORT_10_6, clampReserved, 0xFFC0>;

template <bool clampReserved>
class COptDCTOutputFormatter_RGB_USHORT_10_6 : public MacroblockFormatter<MacroblockLine422, Format<clampReserved>> {};
template <bool clampReserved>
class COptDCTOutputFormatter_RGB_USHORT_10_6_10BitIn
    : public LineFormatter<uint16_t, Format<clampReserved>, COptDCTOutputFormatter_RGB_USHORT_10_6<clampReserved>> {};
template <bool clampReserved>
class COptDCTRGBOutputFormatter_RGB_USHORT_10_6 : public MacroblockFormatter<MacroblockLine444, Format<clampReserved>> {
};

std::unique_ptr<CDCTOutputFormatter> createOptDCTOutputFormatter_RGB_USHORT_10_6(bool clampReserved) {
  return make<COptDCTOutputFormatter_RGB_USHORT_10_6>(clampReserved);
}
std::unique_ptr<CDCTOutputFormatter> createOptDCTOutputFormatter_RGB_USHORT_10_6_10BitIn(bool clampReserved) {
  return make<COptDCTOutputFormatter_RGB_USHORT_10_6_10BitIn>(clampReserved);
}
std::unique_ptr<CDCTOutputFormatter> createOptDCTRGBOutputFormatter_RGB_USHORT_10_6(bool clampReserved) {
  return make<COptDCTRGBOutputFormatter_RGB_USHORT_10_6>(clampReserved);
}
