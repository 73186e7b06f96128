#include "Common/InputOutPutFormater/OutputFormatters.h"
#include "Common/InputOutPutFormater/simd/OutputRows.h"

using namespace formatters;

template <bool clampReserved>
class COptDCTRGBOutputFormatter_RGB_SHORT
    : public MacroblockFormatter<MacroblockLine444, StoreStretched<clampReserved>> {};

std::unique_ptr<CDCTOutputFormatter> createOptDCTRGBOutputFormatter_RGB_SHORT(bool clampReserved) {
  return make<COptDCTRGBOutputFormatter_RGB_SHORT>(clampReserved);
}
