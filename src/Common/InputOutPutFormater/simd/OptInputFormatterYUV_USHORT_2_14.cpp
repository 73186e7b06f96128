/*
 * Reads signed 2.14 pairs of 4:2:2, with separate conversions for luma and for chroma, which is
 * centred on zero. Macroblocks are rounded to the coded depth, but planes are truncated, so the
 * two can differ by one code.
 */
#include "Common/InputOutPutFormater/InputFormatters.h"
#include "Common/InputOutPutFormater/simd/InputRows.h"

using namespace formatters;

namespace {

constexpr InputRules rules{.type = DF_COMPONENT_USHORT_2_14,
                           .reading = Reading::pairs,
                           .sample = video2_14Sample,
                           .rounding = InputRounding::exceptInPlanes,
                           .otherChroma = FMT_UNSUPPORTED};

}  // namespace

class COptInputFormatter_YUV_USHORT_2_14 final
    : public InputFormatter<LoadWords<Pixels422, lumaFrom2_14, chromaFrom2_14>, rules> {};

std::unique_ptr<CDCTInputFormatter> createOptInputFormatter_YUV_USHORT_2_14() {
  return std::make_unique<COptInputFormatter_YUV_USHORT_2_14>();
}
