// No configuration has a raster of floats, so these classes have no fast body. Floats have no reserved codes either.
#include "Common/InputOutPutFormater/OutputFormatters.h"
#include "Common/InputOutPutFormater/plain/PlainOutputFormatter.h"
#include "Common/InputOutPutFormater/simd/SimdOutputRules.h"

using namespace formatters;
using namespace formatters::simd;

constexpr OutputRules rules = [] {
  OutputRules r = ycbcrRules<Floats>(DF_COMPONENT_FLOAT);
  r.bytes = {};
  return r;
}();

class COptDCTOutputFormatter_YUV_FLOAT : public YCbCrCodedOutput<rules> {};
class COptDCTOutputFormatter_YUV_FLOAT_10BitIn : public WordLinesOutput<COptDCTOutputFormatter_YUV_FLOAT> {};
class COptDCTRGBOutputFormatter_YUV_FLOAT : public RGBCodedOutput<rules> {};

std::unique_ptr<CDCTOutputFormatter> createOptDCTOutputFormatter_YUV_FLOAT(bool /*clampReserved*/) {
  return std::make_unique<COptDCTOutputFormatter_YUV_FLOAT>();
}
std::unique_ptr<CDCTOutputFormatter> createOptDCTOutputFormatter_YUV_FLOAT_10BitIn(bool /*clampReserved*/) {
  return std::make_unique<COptDCTOutputFormatter_YUV_FLOAT_10BitIn>();
}
std::unique_ptr<CDCTOutputFormatter> createOptDCTRGBOutputFormatter_YUV_FLOAT(bool /*clampReserved*/) {
  return std::make_unique<COptDCTRGBOutputFormatter_YUV_FLOAT>();
}
