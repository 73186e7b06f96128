/*
 * Reads signed 2.14 RGB for the encoder, for coding as YCbCr through the matrix or directly as
 * RGB. Both classes load with lumaFrom2_14 and name no chroma conversion, since red, green and
 * blue share one range.
 */
#include "Common/InputOutPutFormater/InputFormatters.h"
#include "Common/InputOutPutFormater/simd/InputRows.h"

using namespace formatters;

namespace {

constexpr InputRules forYCbCr{.type = DF_COMPONENT_USHORT_2_14,
                              .reading = Reading::matrixThenRound,
                              .sample = video2_14Sample,
                              .sixBlockLayout = 3};
// Whole runs of 16 pixels are truncated to the coded depth and just the partial run at the end of
// a line is rounded, the reverse of the RGB rules for 10.6 words.
constexpr InputRules forRGB{.type = DF_COMPONENT_USHORT_2_14,
                            .reading = Reading::rgb,
                            .sample = video2_14Sample,
                            .rounding = InputRounding::onlyInPartialMacroblock,
                            .otherChroma = FMT_OK};

}  // namespace

class COptDCTInputFormatter_RGB_USHORT_2_14 final
    : public InputFormatter<LoadWords<Pixels444, lumaFrom2_14>, forYCbCr> {};
class COptDCTRGBInputFormatter_RGB_USHORT_2_14 final
    : public InputFormatter<LoadWords<Pixels444, lumaFrom2_14>, forRGB> {};

std::unique_ptr<CDCTInputFormatter> createOptDCTInputFormatter_RGB_USHORT_2_14() {
  return std::make_unique<COptDCTInputFormatter_RGB_USHORT_2_14>();
}
std::unique_ptr<CDCTInputFormatter> createOptDCTRGBInputFormatter_RGB_USHORT_2_14() {
  return std::make_unique<COptDCTRGBInputFormatter_RGB_USHORT_2_14>();
}
