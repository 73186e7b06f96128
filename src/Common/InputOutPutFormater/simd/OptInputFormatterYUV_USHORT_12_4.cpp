#include "Common/InputOutPutFormater/InputFormatters.h"
#include "Common/InputOutPutFormater/simd/InputRows.h"

using namespace formatters;

class COptDCTInputFormatter_YUV_USHORT_12_4 final
    : public InputFormatter<LoadWords<Pixels422, DF_COMPONENT_USHORT_12_4, wholeWords>, Pixels422,
                            InputRounding::never> {};

std::unique_ptr<CDCTInputFormatter> createOptDCTInputFormatter_YUV_USHORT_12_4() {
  return std::make_unique<COptDCTInputFormatter_YUV_USHORT_12_4>();
}
