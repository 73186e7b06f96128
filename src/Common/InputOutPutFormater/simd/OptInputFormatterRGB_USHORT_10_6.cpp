#include "Common/InputOutPutFormater/InputFormatters.h"
#include "Common/InputOutPutFormater/simd/InputRows.h"

using namespace formatters;

class COptDCTInputFormatter_RGB_USHORT_10_6 final
    : public InputFormatter<LoadWords<Pixels444, DF_COMPONENT_USHORT_10_6, wholeWords>, Pixels422,
                            InputRounding::always> {};
class COptDCTRGBInputFormatter_RGB_USHORT_10_6 final
    : public InputFormatter<LoadWords<Pixels444, DF_COMPONENT_USHORT_10_6, wholeWords>, Pixels444,
                            InputRounding::exceptInPartialMacroblock> {};

std::unique_ptr<CDCTInputFormatter> createOptDCTInputFormatter_RGB_USHORT_10_6() {
  return std::make_unique<COptDCTInputFormatter_RGB_USHORT_10_6>();
}
std::unique_ptr<CDCTInputFormatter> createOptDCTRGBInputFormatter_RGB_USHORT_10_6() {
  return std::make_unique<COptDCTRGBInputFormatter_RGB_USHORT_10_6>();
}
