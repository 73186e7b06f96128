#include "Common/InputOutPutFormater/InputFormatters.h"
#include "Common/InputOutPutFormater/simd/InputRows.h"

using namespace formatters;

class COptInputFormatter_YUV_10Bit_2_8 final : public InputFormatter<LoadSplit, Pixels422, InputRounding::always> {};

std::unique_ptr<CDCTInputFormatter> createOptInputFormatter_YUV_10Bit_2_8() {
  return std::make_unique<COptInputFormatter_YUV_10Bit_2_8>();
}
