// RGB of 10 bits at the top of 16.
#include "Common/InputOutPutFormater/OutputFormatters.h"
#include "Common/InputOutPutFormater/plain/PlainOutputFormatter.h"
#include "Common/InputOutPutFormater/plain/PlainStores.h"
#include "Common/InputOutPutFormater/scalar/ScalarSteps.h"

using namespace formatters;
using namespace formatters::scalar;

// Words16 masks nothing, so the low six bits are clear only if the step clears them; a 16-bit step
// would leave bits there. The highest 10-bit code is 1023 << 6 = 65472, yet opaque alpha is stored
// as 65535. Lines of words name Rounding::down and macroblocks do not, so do not expect equal
// results from the two.
constexpr OutputRules rules{
    .type = DF_COMPONENT_USHORT_10_6,
    .pairs = false,
    .store = storeColors<Words16>,
    .macroblocks = {.step = matrixToRGB<10>, .excess = Excess::passes},
    .words = {.step = matrixToRGB<10, Rounding::down>, .bandStep = termsToRGB10, .chromaMean = mean<10>},
    .rgbMacroblocks = {.step = roundedTo10Bits, .opaque = true},
};

class CBaseDCTOutputFormatter_RGB_USHORT_10_6 : public YCbCrCodedOutput<rules> {};
class CBaseDCTOutputFormatter_RGB_USHORT_10_6_10BitIn
    : public WordLinesOutput<CBaseDCTOutputFormatter_RGB_USHORT_10_6> {};
// A macroblock here is 768 samples, three components of 256, where the YCbCr class steps by 512.
class CBaseDCTRGBOutputFormatter_RGB_USHORT_10_6 : public RGBCodedOutput<rules> {};

std::unique_ptr<CDCTOutputFormatter> createBaseDCTOutputFormatter_RGB_USHORT_10_6() {
  return std::make_unique<CBaseDCTOutputFormatter_RGB_USHORT_10_6>();
}
std::unique_ptr<CDCTOutputFormatter> createBaseDCTOutputFormatter_RGB_USHORT_10_6_10BitIn() {
  return std::make_unique<CBaseDCTOutputFormatter_RGB_USHORT_10_6_10BitIn>();
}
std::unique_ptr<CDCTOutputFormatter> createBaseDCTRGBOutputFormatter_RGB_USHORT_10_6() {
  return std::make_unique<CBaseDCTRGBOutputFormatter_RGB_USHORT_10_6>();
}
