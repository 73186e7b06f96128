/*
 * Provides the formatters that read RGB rasters of bytes, one for YCbCr macroblocks and one for
 * RGB. They differ from those for 16-bit samples in constants only, so a change of behaviour
 * belongs in the rules or in ScalarInputFormatter, not in the empty classes.
 */
#include "Common/InputOutPutFormater/InputFormatters.h"
#include "Common/InputOutPutFormater/plain/PlainInputFormatter.h"

using namespace formatters;

namespace {

// This must stay constexpr, as a template argument has to be a constant expression.
constexpr InputRules forYCbCr{
    .type = DF_COMPONENT_UCHAR, .reading = Reading::roundThenMatrix, .sixBlockLayout = 3, .scalar = true};
constexpr InputRules forRGB{.type = DF_COMPONENT_UCHAR,
                            .reading = Reading::rgb,
                            .sample = byteSample,
                            .otherChroma = FMT_NOT_PROVIDED,
                            .scalar = true};

}  // namespace

class CBaseDCTInputFormatter_RGB_UCHAR final : public ScalarInputFormatter<forYCbCr> {};
class CBaseDCTRGBInputFormatter_RGB_UCHAR final : public ScalarInputFormatter<forRGB> {};

std::unique_ptr<CDCTInputFormatter> createBaseDCTInputFormatter_RGB_UCHAR() {
  return std::make_unique<CBaseDCTInputFormatter_RGB_UCHAR>();
}
std::unique_ptr<CDCTInputFormatter> createBaseDCTRGBInputFormatter_RGB_UCHAR() {
  return std::make_unique<CBaseDCTRGBInputFormatter_RGB_UCHAR>();
}
