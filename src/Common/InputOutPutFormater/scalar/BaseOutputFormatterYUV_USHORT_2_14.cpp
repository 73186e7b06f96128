// YCbCr 4:2:2 in signed 2.14 fixed point.
#include "Common/InputOutPutFormater/OutputFormatters.h"
#include "Common/InputOutPutFormater/plain/PlainOutputFormatter.h"
#include "Common/InputOutPutFormater/plain/PlainStores.h"

using namespace formatters;

// Builds the formatters for signed 2.14 pairs of 4:2:2 from one constexpr table. The steps work on
// values that are not yet 2.14, and the conversion belongs to the store, storePairs<Fixed2_14>.
// YCbCr input therefore needs no step of its own, and RGB input needs just the matrix. Bytes,
// words, macroblocks and mixed data each have their entry, and the factories return objects that
// the caller owns.
constexpr OutputRules rules{
    .type = DF_COMPONENT_USHORT_2_14,
    .pairs = true,
    .store = storePairs<Fixed2_14>,
    .macroblocks = {.step = unchanged},
    .bytes = {.step = unchanged},
    .words = {.step = unchanged, .corrects = true, .bandStep = unchanged, .chromaMean = mean<10>},
    .mixed = {.step = unchanged, .bandStep = unchanged},
    .rgbMacroblocks = {.step = matrixToYCbCr<16>},
};

class CBaseDCTOutputFormatterYUV_USHORT_2_14 : public YCbCrCodedOutput<rules> {};
class CBaseDCTOutputFormatterYUV_USHORT_2_14_10BitIn : public WordLinesOutput<CBaseDCTOutputFormatterYUV_USHORT_2_14> {
};
class CBaseDCTRGBOutputFormatter_YUV_SHORT_2_14 : public RGBCodedOutput<rules> {};

std::unique_ptr<CDCTOutputFormatter> createBaseDCTOutputFormatterYUV_USHORT_2_14() {
  return std::make_unique<CBaseDCTOutputFormatterYUV_USHORT_2_14>();
}
std::unique_ptr<CDCTOutputFormatter> createBaseDCTOutputFormatterYUV_USHORT_2_14_10BitIn() {
  return std::make_unique<CBaseDCTOutputFormatterYUV_USHORT_2_14_10BitIn>();
}
std::unique_ptr<CDCTOutputFormatter> createBaseDCTRGBOutputFormatter_YUV_SHORT_2_14() {
  return std::make_unique<CBaseDCTRGBOutputFormatter_YUV_SHORT_2_14>();
}
