/*
 * Reads signed 2.14 YCbCr with chroma for each pixel. The load needs two conversions because
 * chroma is centred on zero and luma is not, and rounding applies just to the partial run that
 * ends a line.
 */
#include "Common/InputOutPutFormater/InputFormatters.h"
#include "Common/InputOutPutFormater/simd/InputRows.h"

using namespace formatters;

namespace {

constexpr InputRules rules{.type = DF_COMPONENT_USHORT_2_14,
                           .reading = Reading::ycbcr444,
                           .sample = video2_14Sample,
                           .rounding = InputRounding::onlyInPartialMacroblock,
                           .otherChroma = FMT_OK};

}  // namespace

class COptDCTInputFormatter_YUV444_USHORT_2_14 final
    : public InputFormatter<LoadWords<Pixels444, lumaFrom2_14, chromaFrom2_14>, rules> {};

std::unique_ptr<CDCTInputFormatter> createOptDCTInputFormatter_YUV444_USHORT_2_14() {
  return std::make_unique<COptDCTInputFormatter_YUV444_USHORT_2_14>();
}
