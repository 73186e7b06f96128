// RGB in signed 2.14 fixed point, of 10 bits at most.
#include "Common/InputOutPutFormater/OutputFormatters.h"
#include "Common/InputOutPutFormater/plain/PlainOutputFormatter.h"
#include "Common/InputOutPutFormater/plain/PlainStores.h"
#include "Common/InputOutPutFormater/scalar/ScalarSteps.h"

using namespace formatters;
using namespace formatters::scalar;

// The steps work on the scale from 0 to 65535, and Fixed2_14 maps their results afterwards: black
// becomes 0 and white 16384, which is also the opaque alpha. The layout has no clamp, so values
// below black come out negative. Unlike the other RGB formats with 16-bit samples, this one gives
// steps for bytes and mixed too.
constexpr OutputRules rules{
    .type = DF_COMPONENT_USHORT_2_14,
    .pairs = false,
    .store = storeColors<Fixed2_14>,
    .macroblocks = {.step = matrixToRGB<10>, .excess = Excess::passes},
    .bytes = {.step = matrixToRGB<8>},
    .words = {.step = matrixToRGB<10, Rounding::down>, .bandStep = termsToRGB10, .chromaMean = mean<10>},
    .mixed = {.step = tableToRGB, .bandStep = tableToRGB, .chromaMean = mean<8, Rounding::down>},
    .rgbMacroblocks = {.step = roundedTo10Bits, .opaque = true},
};

class BaseOutputFormatter_RGB_USHORT_2_14 : public YCbCrCodedOutput<rules> {};
class BaseOutputFormatter_RGB_USHORT_2_14_10BitIn : public WordLinesOutput<BaseOutputFormatter_RGB_USHORT_2_14> {};
class CBaseDCTRGBOutputFormatter_RGB_USHORT_2_14 : public RGBCodedOutput<rules> {};

// The pointer is converted to one to the base class, which later deletes the object, so the base
// needs a virtual destructor.
std::unique_ptr<CDCTOutputFormatter> createBaseOutputFormatter_RGB_USHORT_2_14() {
  return std::make_unique<BaseOutputFormatter_RGB_USHORT_2_14>();
}
std::unique_ptr<CDCTOutputFormatter> createBaseOutputFormatter_RGB_USHORT_2_14_10BitIn() {
  return std::make_unique<BaseOutputFormatter_RGB_USHORT_2_14_10BitIn>();
}
std::unique_ptr<CDCTOutputFormatter> createBaseDCTRGBOutputFormatter_RGB_USHORT_2_14() {
  return std::make_unique<CBaseDCTRGBOutputFormatter_RGB_USHORT_2_14>();
}
