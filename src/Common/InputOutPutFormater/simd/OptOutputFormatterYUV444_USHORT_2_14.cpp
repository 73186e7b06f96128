#include "Common/InputOutPutFormater/OutputFormatters.h"
#include "Common/InputOutPutFormater/simd/OutputRows.h"

using namespace formatters;

template <bool clampReserved>
class COptDCTOutputFormatter_YUV444_USHORT_2_14
    : public MacroblockFormatter<MacroblockLine444, Store2_14<Pixels444, clampReserved, 0xFE00, true>> {};

std::unique_ptr<CDCTOutputFormatter> createOptDCTOutputFormatter_YUV444_USHORT_2_14(bool clampReserved) {
  return make<COptDCTOutputFormatter_YUV444_USHORT_2_14>(clampReserved);
}
