// YCbCr 4:2:2 of 10 bits, six pixels in 16 bytes. Only words and mixed data write the unused end of a last group.
#include "Common/InputOutPutFormater/OutputFormatters.h"
#include "Common/InputOutPutFormater/plain/PlainOutputFormatter.h"
#include "Common/InputOutPutFormater/plain/PlainStores.h"

using namespace formatters;

// Builds the formatters for packed 10-bit 4:2:2 from one constexpr table, with storePairs<V210>
// doing the packing for all three classes. YCbCr input keeps its values and RGB input passes
// through matrixToYCbCr<16>. Six pixels share 16 bytes, so a line whose width is no multiple of
// six ends inside a group: a width of 1280 leaves two pixels for the last one. The two `clears`
// entries decide how that end is treated, by row for words and by packed line for mixed data.
constexpr OutputRules rules{
    .type = DF_COMPONENT_V210,
    .pairs = true,
    .store = storePairs<V210>,
    .macroblocks = {.step = unchanged, .corrects = true},
    .bytes = {.step = unchanged},
    .words =
        {.step = unchanged, .corrects = true, .bandStep = unchanged, .chromaMean = mean<10>, .clears = Clears::row},
    .mixed = {.step = unchanged,
              .bandStep = unchanged,
              .chromaMean = mean<8>,
              .reduced = Reduced::refused,
              .clears = Clears::packedLine},
    .rgbMacroblocks = {.step = matrixToYCbCr<16>},
};

class CBaseDCTOutputFormatterYUV_V210 : public YCbCrCodedOutput<rules> {};
class CBaseDCTOutputFormatterYUV_V210_10BitIn : public WordLinesOutput<CBaseDCTOutputFormatterYUV_V210> {};
class CBaseDCTRGBOutputFormatter_YUV_V210 : public RGBCodedOutput<rules> {};

std::unique_ptr<CDCTOutputFormatter> createBaseDCTOutputFormatterYUV_V210() {
  return std::make_unique<CBaseDCTOutputFormatterYUV_V210>();
}
std::unique_ptr<CDCTOutputFormatter> createBaseDCTOutputFormatterYUV_V210_10BitIn() {
  return std::make_unique<CBaseDCTOutputFormatterYUV_V210_10BitIn>();
}
std::unique_ptr<CDCTOutputFormatter> createBaseDCTRGBOutputFormatter_YUV_V210() {
  return std::make_unique<CBaseDCTRGBOutputFormatter_YUV_V210>();
}
