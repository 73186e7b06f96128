#include "Common/InputOutPutFormater/InputFormatters.h"
#include "Common/InputOutPutFormater/simd/InputRows.h"

using namespace formatters;

class COptDCTInputFormatter_YUV_UCHAR final
    : public InputFormatter<LoadBytes<Pixels422>, Pixels422, InputRounding::never> {};

std::unique_ptr<CDCTInputFormatter> createOptDCTInputFormatter_YUV_UCHAR() {
  return std::make_unique<COptDCTInputFormatter_YUV_UCHAR>();
}
