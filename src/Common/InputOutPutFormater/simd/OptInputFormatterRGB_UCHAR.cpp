/*
 * Reads 8-bit RGB for the encoder with one load, LoadBytes<Pixels444>, and two rules tables: one
 * sends the pixels through the matrix to YCbCr, the other keeps them as RGB. The factories give
 * the caller a new formatter.
 */
#include "Common/InputOutPutFormater/InputFormatters.h"
#include "Common/InputOutPutFormater/simd/InputRows.h"

using namespace formatters;

namespace {

constexpr InputRules forYCbCr{
    .type = DF_COMPONENT_UCHAR, .reading = Reading::matrixThenRound, .sample = byteSample, .sixBlockLayout = 3};
// Does without rounding, because the components skip the matrix and so gain no fraction from it.
constexpr InputRules forRGB{.type = DF_COMPONENT_UCHAR,
                            .reading = Reading::rgb,
                            .sample = byteSample,
                            .rounding = InputRounding::never,
                            .otherChroma = FMT_OK};

}  // namespace

class COptDCTInputFormatter_RGB_UCHAR final : public InputFormatter<LoadBytes<Pixels444>, forYCbCr> {};
class COptDCTRGBInputFormatter_RGB_UCHAR final : public InputFormatter<LoadBytes<Pixels444>, forRGB> {};

std::unique_ptr<CDCTInputFormatter> createOptDCTInputFormatter_RGB_UCHAR() {
  return std::make_unique<COptDCTInputFormatter_RGB_UCHAR>();
}
std::unique_ptr<CDCTInputFormatter> createOptDCTRGBInputFormatter_RGB_UCHAR() {
  return std::make_unique<COptDCTRGBInputFormatter_RGB_UCHAR>();
}
