// YCbCr 4:2:2 in single precision.
#include "Common/InputOutPutFormater/OutputFormatters.h"
#include "Common/InputOutPutFormater/plain/PlainOutputFormatter.h"
#include "Common/InputOutPutFormater/plain/PlainStores.h"

using namespace formatters;

// Floats turns luma 4096 into 0 and 60160 into 1, and equal chroma of 61440 into 1/2. It clamps
// nothing, so luma 65535 gives about 1.096. No chromaMean is named for mixed, unlike in the
// two-plane format, so the default of OutputRules holds.
constexpr OutputRules rules{
    .type = DF_COMPONENT_FLOAT,
    .pairs = true,
    .store = storePairs<Floats>,
    .macroblocks = {.step = unchanged},
    .words = {.step = unchanged, .corrects = true, .bandStep = unchanged, .chromaMean = mean<10>},
    .mixed = {.step = unchanged, .bandStep = unchanged},
    .rgbMacroblocks = {.step = matrixToYCbCr<16>},
};

class CBaseDCTOutputFormatterYUV_FLOAT : public YCbCrCodedOutput<rules> {};
class CBaseDCTOutputFormatterYUV_FLOAT_10BitIn : public WordLinesOutput<CBaseDCTOutputFormatterYUV_FLOAT> {};
// The two pixels of a pair may differ in chroma here; 32768 and 61440 are stored as 1/4, halfway
// between 0 and 1/2.
class CBaseDCTRGBOutputFormatter_YUV_FLOAT : public RGBCodedOutput<rules> {};

std::unique_ptr<CDCTOutputFormatter> createBaseDCTOutputFormatterYUV_FLOAT() {
  return std::make_unique<CBaseDCTOutputFormatterYUV_FLOAT>();
}
std::unique_ptr<CDCTOutputFormatter> createBaseDCTOutputFormatterYUV_FLOAT_10BitIn() {
  return std::make_unique<CBaseDCTOutputFormatterYUV_FLOAT_10BitIn>();
}
std::unique_ptr<CDCTOutputFormatter> createBaseDCTRGBOutputFormatter_YUV_FLOAT() {
  return std::make_unique<CBaseDCTRGBOutputFormatter_YUV_FLOAT>();
}
