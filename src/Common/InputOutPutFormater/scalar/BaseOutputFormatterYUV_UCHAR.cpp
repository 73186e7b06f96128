// YCbCr 4:2:2 of 8 bits.
#include "Common/InputOutPutFormater/OutputFormatters.h"
#include "Common/InputOutPutFormater/plain/PlainOutputFormatter.h"
#include "Common/InputOutPutFormater/plain/PlainStores.h"

using namespace formatters;

// Sets out in one constexpr table how decoded data becomes 8-bit 4:2:2 pairs, and builds three
// formatter classes from it. YCbCr-coded input keeps its values on the way to storePairs<Bytes>,
// while RGB-coded input first passes through matrixToYCbCr<8>. The classes add no members, so
// their behaviour comes from the templates and this table. Each factory returns a new object that
// the caller owns.
constexpr OutputRules rules{
    .type = DF_COMPONENT_UCHAR,
    .pairs = true,
    .store = storePairs<Bytes>,
    .macroblocks = {.step = unchanged, .excess = Excess::saturates},
    .bytes = {.step = unchanged},
    .words = {.step = unchanged,
              .corrects = true,
              .bandStep = unchanged,
              .chromaMean = mean<10>,
              .reduced = Reduced::sampled,
              .excess = Excess::saturates},
    .mixed = {.step = unchanged, .bandStep = unchanged, .chromaMean = mean<8>, .reduced = Reduced::sampled},
    .rgbMacroblocks = {.step = matrixToYCbCr<8>},
};

class CBaseDCTOutputFormatter_YUV_UCHAR : public YCbCrCodedOutput<rules> {};
// Takes the YCbCr class as its parameter, so a change to the table reaches this class too.
class CBaseDCTOutputFormatter_YUV_UCHAR_10BitIn : public WordLinesOutput<CBaseDCTOutputFormatter_YUV_UCHAR> {};
class CBaseDCTRGBOutputFormatter_YUV_UCHAR : public RGBCodedOutput<rules> {};

std::unique_ptr<CDCTOutputFormatter> createBaseDCTOutputFormatter_YUV_UCHAR() {
  return std::make_unique<CBaseDCTOutputFormatter_YUV_UCHAR>();
}
std::unique_ptr<CDCTOutputFormatter> createBaseDCTOutputFormatter_YUV_UCHAR_10BitIn() {
  return std::make_unique<CBaseDCTOutputFormatter_YUV_UCHAR_10BitIn>();
}
std::unique_ptr<CDCTOutputFormatter> createBaseDCTRGBOutputFormatter_YUV_UCHAR() {
  return std::make_unique<CBaseDCTRGBOutputFormatter_YUV_UCHAR>();
}
