// YCbCr 4:2:2 of 10 bits in two planes.
#include "Common/InputOutPutFormater/OutputFormatters.h"
#include "Common/InputOutPutFormater/plain/PlainOutputFormatter.h"
#include "Common/InputOutPutFormater/plain/PlainStores.h"

using namespace formatters;

// Split10 stores 0xABC0 as 0xAB in the first plane and 3 in the second. A pair has four samples
// and so fills one byte of low bits. In YCbCr macroblocks both pixels of a pair carry the same
// chroma, which averaging leaves as it is; matrixToYCbCr works on single pixels, and the mean of
// the two is stored.
constexpr OutputRules rules{
    .type = DF_COMPONENT_10BIT_2_8,
    .pairs = true,
    .store = storePairs<Split10>,
    .macroblocks = {.step = unchanged},
    .bytes = {.step = unchanged},
    .words = {.step = unchanged, .corrects = true, .bandStep = unchanged, .chromaMean = mean<10>},
    .mixed = {.step = unchanged, .bandStep = unchanged, .chromaMean = mean<8>},
    .rgbMacroblocks = {.step = matrixToYCbCr<16>},
};

class CBaseOutputFormatter_YUV_10Bit_2_8 : public YCbCrCodedOutput<rules> {};
class CBaseOutputFormatter_YUV_10Bit_2_8_10BitIn : public WordLinesOutput<CBaseOutputFormatter_YUV_10Bit_2_8> {};
// As pairs is set, an odd last pixel of a run is dropped: of 15 pixels, 14 are written.
class CBaseDCTRGBOutputFormatter_YUV_10Bit_2_8 : public RGBCodedOutput<rules> {};

std::unique_ptr<CDCTOutputFormatter> createBaseOutputFormatter_YUV_10Bit_2_8() {
  return std::make_unique<CBaseOutputFormatter_YUV_10Bit_2_8>();
}
std::unique_ptr<CDCTOutputFormatter> createBaseOutputFormatter_YUV_10Bit_2_8_10BitIn() {
  return std::make_unique<CBaseOutputFormatter_YUV_10Bit_2_8_10BitIn>();
}
std::unique_ptr<CDCTOutputFormatter> createBaseDCTRGBOutputFormatter_YUV_10Bit_2_8() {
  return std::make_unique<CBaseDCTRGBOutputFormatter_YUV_10Bit_2_8>();
}
