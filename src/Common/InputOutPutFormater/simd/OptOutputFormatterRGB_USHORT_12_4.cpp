#include "Common/InputOutPutFormater/OutputFormatters.h"
#include "Common/InputOutPutFormater/simd/OutputRows.h"

using namespace formatters;

template <bool clampReserved>
class COptDCTRGBOutputFormatter_RGB_USHORT_12_4
    : public MacroblockFormatter<MacroblockLine444, StoreWords<Pixels444, DF_COMPONENT_USHORT_12_4, clampReserved>> {};

std::unique_ptr<CDCTOutputFormatter> createOptDCTRGBOutputFormatter_RGB_USHORT_12_4(bool clampReserved) {
  return make<COptDCTRGBOutputFormatter_RGB_USHORT_12_4>(clampReserved);
}
