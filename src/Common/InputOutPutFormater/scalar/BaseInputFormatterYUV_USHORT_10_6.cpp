/*
 * Builds the scalar reader of YCbCr rasters with 10 bits at the top of 16, cutting samples to
 * those bits by a mask.
 */
#include "Common/InputOutPutFormater/InputFormatters.h"
#include "Common/InputOutPutFormater/plain/PlainInputFormatter.h"

using namespace formatters;

namespace {

// sixBlockLayout is 5 where the other sets that give one have 3, and only this set names an
// alternatingChroma, so neither value can be copied from another format.
constexpr InputRules rules{.type = DF_COMPONENT_USHORT_10_6,
                           .reading = Reading::pairs,
                           .sample = wordSample,
                           .blockBits = 0xFFC0,
                           .alwaysShiftsBlocks = true,
                           .sixBlockLayout = 5,
                           .alternatingChroma = CHROMA_FORMAT_420,
                           .scalar = true};

}  // namespace

class CBaseDCTInputFormatter_YUV_USHORT_10_6 final : public ScalarInputFormatter<rules> {};

std::unique_ptr<CDCTInputFormatter> createBaseDCTInputFormatter_YUV_USHORT_10_6() {
  return std::make_unique<CBaseDCTInputFormatter_YUV_USHORT_10_6>();
}
