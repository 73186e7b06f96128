#include "Common/InputOutPutFormater/InputFormatters.h"
#include "Common/InputOutPutFormater/simd/InputRows.h"

using namespace formatters;

class COptDCTInputFormatter_RGB_UCHAR final
    : public InputFormatter<LoadBytes<Pixels444>, Pixels422, InputRounding::always> {};
class COptDCTRGBInputFormatter_RGB_UCHAR final
    : public InputFormatter<LoadBytes<Pixels444>, Pixels444, InputRounding::never> {};

std::unique_ptr<CDCTInputFormatter> createOptDCTInputFormatter_RGB_UCHAR() {
  return std::make_unique<COptDCTInputFormatter_RGB_UCHAR>();
}
std::unique_ptr<CDCTInputFormatter> createOptDCTRGBInputFormatter_RGB_UCHAR() {
  return std::make_unique<COptDCTRGBInputFormatter_RGB_UCHAR>();
}
