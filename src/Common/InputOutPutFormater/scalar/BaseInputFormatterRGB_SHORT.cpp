/*
 * Sets up two scalar readers of DF_COMPONENT_SHORT rasters, one for YCbCr macroblocks and one for
 * RGB macroblocks. The classes are empty: ScalarInputFormatter gets a rules object as its template
 * argument and does the work. A factory for each hands it out as a CDCTInputFormatter.
 */
#include "Common/InputOutPutFormater/InputFormatters.h"
#include "Common/InputOutPutFormater/plain/PlainInputFormatter.h"

using namespace formatters;

namespace {

constexpr InputRules forYCbCr{
    .type = DF_COMPONENT_SHORT, .reading = Reading::roundThenMatrix, .sixBlockLayout = 3, .scalar = true};
// Designated initializers must keep the member order of InputRules, so a new setting cannot go
// just anywhere in this list.
constexpr InputRules forRGB{.type = DF_COMPONENT_SHORT,
                            .reading = Reading::rgb,
                            .sample = scaledWordSample,
                            .otherChroma = FMT_NOT_PROVIDED,
                            .scalar = true};

}  // namespace

class CBaseDCTInputFormatter_RGB_SHORT final : public ScalarInputFormatter<forYCbCr> {};
class CBaseDCTRGBInputFormatter_RGB_SHORT final : public ScalarInputFormatter<forRGB> {};

std::unique_ptr<CDCTInputFormatter> createBaseDCTInputFormatter_RGB_SHORT() {
  return std::make_unique<CBaseDCTInputFormatter_RGB_SHORT>();
}
std::unique_ptr<CDCTInputFormatter> createBaseDCTRGBInputFormatter_RGB_SHORT() {
  return std::make_unique<CBaseDCTRGBInputFormatter_RGB_SHORT>();
}
