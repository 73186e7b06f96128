/*
 * Reads 4:2:2 words with 12 bits at the top. The load keeps the whole word and the coded depth
 * truncates it without rounding, so at 10 bits 0x1230 gives 72 and not 73.
 */
#include "Common/InputOutPutFormater/InputFormatters.h"
#include "Common/InputOutPutFormater/simd/InputRows.h"

using namespace formatters;

namespace {

constexpr InputRules rules{.type = DF_COMPONENT_USHORT_12_4,
                           .reading = Reading::pairs,
                           .sample = wordSample,
                           .rounding = InputRounding::never,
                           .alwaysShiftsBlocks = true};

}  // namespace

class COptDCTInputFormatter_YUV_USHORT_12_4 final : public InputFormatter<LoadWords<Pixels422, wholeWords>, rules> {};

std::unique_ptr<CDCTInputFormatter> createOptDCTInputFormatter_YUV_USHORT_12_4() {
  return std::make_unique<COptDCTInputFormatter_YUV_USHORT_12_4>();
}
