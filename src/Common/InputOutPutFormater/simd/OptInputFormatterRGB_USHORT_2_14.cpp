#include "Common/InputOutPutFormater/InputFormatters.h"
#include "Common/InputOutPutFormater/simd/InputRows.h"

using namespace formatters;

class COptDCTInputFormatter_RGB_USHORT_2_14 final
    : public InputFormatter<LoadWords<Pixels444, DF_COMPONENT_USHORT_2_14, lumaFrom2_14>, Pixels422,
                            InputRounding::always> {};
class COptDCTRGBInputFormatter_RGB_USHORT_2_14 final
    : public InputFormatter<LoadWords<Pixels444, DF_COMPONENT_USHORT_2_14, lumaFrom2_14>, Pixels444,
                            InputRounding::onlyInPartialMacroblock> {};

std::unique_ptr<CDCTInputFormatter> createOptDCTInputFormatter_RGB_USHORT_2_14() {
  return std::make_unique<COptDCTInputFormatter_RGB_USHORT_2_14>();
}
std::unique_ptr<CDCTInputFormatter> createOptDCTRGBInputFormatter_RGB_USHORT_2_14() {
  return std::make_unique<COptDCTRGBInputFormatter_RGB_USHORT_2_14>();
}
