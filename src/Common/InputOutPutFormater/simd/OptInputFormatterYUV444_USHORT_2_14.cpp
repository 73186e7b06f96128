#include "Common/InputOutPutFormater/InputFormatters.h"
#include "Common/InputOutPutFormater/simd/InputRows.h"

using namespace formatters;

class COptDCTInputFormatter_YUV444_USHORT_2_14 final
    : public InputFormatter<LoadWords<Pixels444, DF_COMPONENT_USHORT_2_14, lumaFrom2_14, chromaFrom2_14>, Pixels444,
                            InputRounding::onlyInPartialMacroblock> {};

std::unique_ptr<CDCTInputFormatter> createOptDCTInputFormatter_YUV444_USHORT_2_14() {
  return std::make_unique<COptDCTInputFormatter_YUV444_USHORT_2_14>();
}
