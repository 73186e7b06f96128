// RGB of 16 bits. From YCbCr macroblocks only the upper 10 are used.
#include "Common/InputOutPutFormater/OutputFormatters.h"
#include "Common/InputOutPutFormater/plain/PlainOutputFormatter.h"
#include "Common/InputOutPutFormater/plain/PlainStores.h"
#include "Common/InputOutPutFormater/scalar/ScalarSteps.h"

using namespace formatters;
using namespace formatters::scalar;

// Words16 stores what a step returns bit for bit, so the step alone fixes the precision.
// Macroblock samples are shifted left by two before it: 16383 arrives as 65532, and 16384 as
// 65536, which is above the scale, the case that excess is about. With opaque set, the fourth
// sample of a pixel is 65535 instead of 0.
constexpr OutputRules rules{
    .type = DF_COMPONENT_SHORT,
    .pairs = false,
    .store = storeColors<Words16>,
    .macroblocks = {.step = matrixToRGB<10>, .excess = Excess::passes},
    .words = {.step = matrixToRGB<16>, .bandStep = termsToRGB16},
    .rgbMacroblocks = {.step = stretched, .opaque = true, .excess = Excess::passes},
};

class CBaseDCTOutputFormatter_RGB_SHORT : public YCbCrCodedOutput<rules> {};
class CBaseDCTOutputFormatter_RGB_SHORT_10BitIn : public WordLinesOutput<CBaseDCTOutputFormatter_RGB_SHORT> {};
// It shares the rules with the YCbCr class; for macroblocks, takes decides between the entries
// rgbMacroblocks and macroblocks.
class CBaseDCTRGBOutputFormatter_RGB_SHORT : public RGBCodedOutput<rules> {};

std::unique_ptr<CDCTOutputFormatter> createBaseDCTOutputFormatter_RGB_SHORT() {
  return std::make_unique<CBaseDCTOutputFormatter_RGB_SHORT>();
}
std::unique_ptr<CDCTOutputFormatter> createBaseDCTOutputFormatter_RGB_SHORT_10BitIn() {
  return std::make_unique<CBaseDCTOutputFormatter_RGB_SHORT_10BitIn>();
}
std::unique_ptr<CDCTOutputFormatter> createBaseDCTRGBOutputFormatter_RGB_SHORT() {
  return std::make_unique<CBaseDCTRGBOutputFormatter_RGB_SHORT>();
}
