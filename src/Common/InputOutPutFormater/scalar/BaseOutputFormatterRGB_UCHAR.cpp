// RGB of 8 bits. Only sources of 8 bits can give the code 0.
#include "Common/InputOutPutFormater/OutputFormatters.h"
#include "Common/InputOutPutFormater/plain/PlainOutputFormatter.h"
#include "Common/InputOutPutFormater/plain/PlainStores.h"
#include "Common/InputOutPutFormater/scalar/ScalarSteps.h"

using namespace formatters;
using namespace formatters::scalar;

// The value of lowest, 256, is stored as (256 + 128) >> 8 = 1, which keeps code 0 out; bytes and
// mixed leave lowest unset. At the other end, 65535 would round to 256, and Bytes::code caps it at
// 255. For words, step and bandStep are different functions, so a change to the colour conversion
// has to be made in both.
constexpr OutputRules rules{
    .type = DF_COMPONENT_UCHAR,
    .pairs = false,
    .store = storeColors<Bytes>,
    .macroblocks = {.step = matrixToRGB<10>, .lowest = Bytes::one, .excess = Excess::passes},
    .bytes = {.step = matrixToRGB<8>},
    .words = {.step = matrixToRGB<10>, .lowest = Bytes::one, .bandStep = termsToRGB8, .chromaMean = mean<10>},
    .mixed = {.step = tableToRGB, .bandStep = tableToRGB, .chromaMean = mean<8, Rounding::down>},
    .rgbMacroblocks = {.step = roundedTo10Bits, .lowest = Bytes::one, .opaque = true, .excess = Excess::passes},
};

class CBaseDCTOutputFormatter_RGB_UCHAR : public YCbCrCodedOutput<rules> {};
// Built on the class above, so a change to the rules changes the results of both.
class CBaseDCTOutputFormatter_RGB_UCHAR_10BitIn : public WordLinesOutput<CBaseDCTOutputFormatter_RGB_UCHAR> {};
class CBaseDCTRGBOutputFormatter_RGB_UCHAR : public RGBCodedOutput<rules> {};

std::unique_ptr<CDCTOutputFormatter> createBaseDCTOutputFormatter_RGB_UCHAR() {
  return std::make_unique<CBaseDCTOutputFormatter_RGB_UCHAR>();
}
std::unique_ptr<CDCTOutputFormatter> createBaseDCTOutputFormatter_RGB_UCHAR_10BitIn() {
  return std::make_unique<CBaseDCTOutputFormatter_RGB_UCHAR_10BitIn>();
}
std::unique_ptr<CDCTOutputFormatter> createBaseDCTRGBOutputFormatter_RGB_UCHAR() {
  return std::make_unique<CBaseDCTRGBOutputFormatter_RGB_UCHAR>();
}
