#include "Common/InputOutPutFormater/InputFormatters.h"
#include "Common/InputOutPutFormater/simd/InputRows.h"

using namespace formatters;

class COptInputFormatter_YUV_USHORT_2_14 final
    : public InputFormatter<LoadWords<Pixels422, DF_COMPONENT_USHORT_2_14, lumaFrom2_14, chromaFrom2_14>, Pixels422,
                            InputRounding::exceptInPlanes> {};

std::unique_ptr<CDCTInputFormatter> createOptInputFormatter_YUV_USHORT_2_14() {
  return std::make_unique<COptInputFormatter_YUV_USHORT_2_14>();
}
