#include "Common/InputOutPutFormater/OutputFormatters.h"
#include "Common/InputOutPutFormater/simd/OutputRows.h"

using namespace formatters;

template <bool clampReserved>
class COptDCTOutputFormatterYUV_USHORT_12_4
    : public MacroblockFormatter<MacroblockLine422, StoreWords<Pixels422, DF_COMPONENT_USHORT_12_4, clampReserved>> {};

std::unique_ptr<CDCTOutputFormatter> createOptDCTOutputFormatterYUV_USHORT_12_4(bool clampReserved) {
  return make<COptDCTOutputFormatterYUV_USHORT_12_4>(clampReserved);
}
