#include "Common/InputOutPutFormater/InputFormatters.h"
#include "Common/InputOutPutFormater/simd/InputRows.h"

using namespace formatters;

class COptDCTInputFormatter_YUV_USHORT_10_6 final
    : public InputFormatter<LoadWords<Pixels422, DF_COMPONENT_USHORT_10_6, tenBitsOf>, Pixels422,
                            InputRounding::always> {};

std::unique_ptr<CDCTInputFormatter> createOptDCTInputFormatter_YUV_USHORT_10_6() {
  return std::make_unique<COptDCTInputFormatter_YUV_USHORT_10_6>();
}
