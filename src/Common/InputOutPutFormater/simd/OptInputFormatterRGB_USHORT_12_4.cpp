#include "Common/InputOutPutFormater/InputFormatters.h"
#include "Common/InputOutPutFormater/simd/InputRows.h"

using namespace formatters;

class COptDCTRGBInputFormatter_RGB_USHORT_12_4 final
    : public InputFormatter<LoadWords<Pixels444, DF_COMPONENT_USHORT_12_4, wholeWords>, Pixels444,
                            InputRounding::exceptInPartialMacroblock> {};

std::unique_ptr<CDCTInputFormatter> createOptDCTRGBInputFormatter_RGB_USHORT_12_4() {
  return std::make_unique<COptDCTRGBInputFormatter_RGB_USHORT_12_4>();
}
