/*
 * Reads RGB rasters in 2.14 fixed point, where 16384 stands for 1, for YCbCr or RGB macroblocks,
 * through two rule sets and one shared template.
 */
#include "Common/InputOutPutFormater/InputFormatters.h"
#include "Common/InputOutPutFormater/plain/PlainInputFormatter.h"

using namespace formatters;

namespace {

constexpr InputRules forYCbCr{
    .type = DF_COMPONENT_USHORT_2_14, .reading = Reading::roundThenMatrix, .sixBlockLayout = 3, .scalar = true};
// The YCbCr raster of this component type takes video2_14Sample instead, so the two sets cannot be
// merged. otherChroma is FMT_UNSUPPORTED, not the FMT_NOT_PROVIDED of the other RGB sets.
constexpr InputRules forRGB{.type = DF_COMPONENT_USHORT_2_14,
                            .reading = Reading::rgb,
                            .sample = fullRange2_14Sample,
                            .otherChroma = FMT_UNSUPPORTED,
                            .scalar = true};

}  // namespace

class CBaseDCTInputFormatter_RGB_USHORT_2_14 final : public ScalarInputFormatter<forYCbCr> {};
class CBaseDCTRGBInputFormatter_RGB_USHORT_2_14 final : public ScalarInputFormatter<forRGB> {};

std::unique_ptr<CDCTInputFormatter> createBaseDCTInputFormatter_RGB_USHORT_2_14() {
  return std::make_unique<CBaseDCTInputFormatter_RGB_USHORT_2_14>();
}
std::unique_ptr<CDCTInputFormatter> createBaseDCTRGBInputFormatter_RGB_USHORT_2_14() {
  return std::make_unique<CBaseDCTRGBInputFormatter_RGB_USHORT_2_14>();
}
