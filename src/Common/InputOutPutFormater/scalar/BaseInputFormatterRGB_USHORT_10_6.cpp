/*
 * Reads RGB rasters whose samples are the upper 10 of 16 bits, for YCbCr or RGB macroblocks. Two
 * rule sets drive the same template, and each carries the 10-bit mask in a field of its own.
 */
#include "Common/InputOutPutFormater/InputFormatters.h"
#include "Common/InputOutPutFormater/plain/PlainInputFormatter.h"

using namespace formatters;

namespace {

// The mask clears the lowest six bits: 0x1234 becomes 0x1200, and 0xFFFF becomes 0xFFC0.
constexpr InputRules forYCbCr{.type = DF_COMPONENT_USHORT_10_6,
                              .reading = Reading::roundThenMatrix,
                              .planeBits = 0xFFC0,
                              .sixBlockLayout = 3,
                              .scalar = true};
// The mask is in blockBits here and in planeBits above, so changing one set leaves the other as it
// was.
constexpr InputRules forRGB{.type = DF_COMPONENT_USHORT_10_6,
                            .reading = Reading::rgb,
                            .sample = wordSample,
                            .blockBits = 0xFFC0,
                            .otherChroma = FMT_NOT_PROVIDED,
                            .scalar = true};

}  // namespace

class CBaseDCTInputFormatter_RGB_USHORT_10_6 final : public ScalarInputFormatter<forYCbCr> {};
class CBaseDCTRGBInputFormatter_RGB_USHORT_10_6 final : public ScalarInputFormatter<forRGB> {};

std::unique_ptr<CDCTInputFormatter> createBaseDCTInputFormatter_RGB_USHORT_10_6() {
  return std::make_unique<CBaseDCTInputFormatter_RGB_USHORT_10_6>();
}
std::unique_ptr<CDCTInputFormatter> createBaseDCTRGBInputFormatter_RGB_USHORT_10_6() {
  return std::make_unique<CBaseDCTRGBInputFormatter_RGB_USHORT_10_6>();
}
