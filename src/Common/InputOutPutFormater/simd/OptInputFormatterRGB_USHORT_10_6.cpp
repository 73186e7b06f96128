/*
 * Reads RGB words with 10 bits at the top and keeps them whole on loading, for coding as YCbCr or
 * as RGB. Both classes use the same load and differ in their rules.
 */
#include "Common/InputOutPutFormater/InputFormatters.h"
#include "Common/InputOutPutFormater/simd/InputRows.h"

using namespace formatters;

namespace {

constexpr InputRules forYCbCr{
    .type = DF_COMPONENT_USHORT_10_6, .reading = Reading::matrixThenRound, .sample = wordSample, .sixBlockLayout = 3};
// The partial run that ends a line is truncated while whole runs round: at a depth of 8, 0x12C0
// gives 0x13 in a whole run and 0x12 in the partial one.
constexpr InputRules forRGB{.type = DF_COMPONENT_USHORT_10_6,
                            .reading = Reading::rgb,
                            .sample = wordSample,
                            .rounding = InputRounding::exceptInPartialMacroblock,
                            .otherChroma = FMT_OK};

}  // namespace

class COptDCTInputFormatter_RGB_USHORT_10_6 final : public InputFormatter<LoadWords<Pixels444, wholeWords>, forYCbCr> {
};
class COptDCTRGBInputFormatter_RGB_USHORT_10_6 final : public InputFormatter<LoadWords<Pixels444, wholeWords>, forRGB> {
};

std::unique_ptr<CDCTInputFormatter> createOptDCTInputFormatter_RGB_USHORT_10_6() {
  return std::make_unique<COptDCTInputFormatter_RGB_USHORT_10_6>();
}
std::unique_ptr<CDCTInputFormatter> createOptDCTRGBInputFormatter_RGB_USHORT_10_6() {
  return std::make_unique<COptDCTRGBInputFormatter_RGB_USHORT_10_6>();
}
