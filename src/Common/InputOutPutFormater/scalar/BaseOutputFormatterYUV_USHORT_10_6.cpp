// YCbCr 4:2:2 of 10 bits at the top of 16.
#include "Common/InputOutPutFormater/OutputFormatters.h"
#include "Common/InputOutPutFormater/plain/PlainOutputFormatter.h"
#include "Common/InputOutPutFormater/plain/PlainStores.h"

using namespace formatters;

// Builds the formatters for 4:2:2 words with 10 bits at the top from one constexpr table.
// YCbCr-coded input goes to storePairs<Words16> with its values unchanged, and RGB-coded input
// goes through matrixToYCbCr<16> first. The table names no rules for bytes, so that member keeps
// the default that OutputRules gives it. The factories pass ownership of a new formatter to the
// caller.
constexpr OutputRules rules{
    .type = DF_COMPONENT_USHORT_10_6,
    .pairs = true,
    .store = storePairs<Words16>,
    .macroblocks = {.step = unchanged},
    .words = {.step = unchanged, .corrects = true, .bandStep = unchanged, .chromaMean = mean<10>},
    .mixed = {.step = unchanged, .bandStep = unchanged},
    .rgbMacroblocks = {.step = matrixToYCbCr<16>},
};

class CBaseDCTOutputFormatterYUV_USHORT_10_6 : public YCbCrCodedOutput<rules> {};
// Has no table of its own and follows the YCbCr class that it is given.
class CBaseDCTOutputFormatterYUV_USHORT_10_6_10BitIn : public WordLinesOutput<CBaseDCTOutputFormatterYUV_USHORT_10_6> {
};
class CBaseDCTRGBOutputFormatter_YUV_USHORT_10_6 : public RGBCodedOutput<rules> {};

std::unique_ptr<CDCTOutputFormatter> createBaseDCTOutputFormatterYUV_USHORT_10_6() {
  return std::make_unique<CBaseDCTOutputFormatterYUV_USHORT_10_6>();
}
std::unique_ptr<CDCTOutputFormatter> createBaseDCTOutputFormatterYUV_USHORT_10_6_10BitIn() {
  return std::make_unique<CBaseDCTOutputFormatterYUV_USHORT_10_6_10BitIn>();
}
std::unique_ptr<CDCTOutputFormatter> createBaseDCTRGBOutputFormatter_YUV_USHORT_10_6() {
  return std::make_unique<CBaseDCTRGBOutputFormatter_YUV_USHORT_10_6>();
}
