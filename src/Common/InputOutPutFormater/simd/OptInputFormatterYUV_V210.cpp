#include "Common/InputOutPutFormater/InputFormatters.h"
#include "Common/InputOutPutFormater/simd/InputRows.h"

using namespace formatters;

class COptDCTInputFormatter_YUV_V210 final : public InputFormatter<LoadV210, Pixels422, InputRounding::always> {};

std::unique_ptr<CDCTInputFormatter> createOptDCTInputFormatter_YUV_V210() {
  return std::make_unique<COptDCTInputFormatter_YUV_V210>();
}
