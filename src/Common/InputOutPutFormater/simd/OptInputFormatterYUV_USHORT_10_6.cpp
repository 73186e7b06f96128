/*
 * Reads 4:2:2 words with 10 bits at the top. tenBitsOf clears the lower six bits on loading, so
 * 0x1234 counts as 0x1200, and the two 0xFFC0 masks in the rules must stay in step with it.
 */
#include "Common/InputOutPutFormater/InputFormatters.h"
#include "Common/InputOutPutFormater/simd/InputRows.h"

using namespace formatters;

namespace {

constexpr InputRules rules{.type = DF_COMPONENT_USHORT_10_6,
                           .reading = Reading::pairs,
                           .sample = wordSample,
                           .blockBits = 0xFFC0,
                           .planeBits = 0xFFC0,
                           .alwaysShiftsBlocks = true};

}  // namespace

class COptDCTInputFormatter_YUV_USHORT_10_6 final : public InputFormatter<LoadWords<Pixels422, tenBitsOf>, rules> {};

std::unique_ptr<CDCTInputFormatter> createOptDCTInputFormatter_YUV_USHORT_10_6() {
  return std::make_unique<COptDCTInputFormatter_YUV_USHORT_10_6>();
}
