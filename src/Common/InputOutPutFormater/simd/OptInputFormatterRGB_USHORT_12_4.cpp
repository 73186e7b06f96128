/*
 * Reads RGB words with 12 bits at the top, for coding as RGB. At a depth of 10, whole runs of 16
 * pixels round 0x1230 to 73, while the partial run at the end of a line truncates it to 72.
 */
#include "Common/InputOutPutFormater/InputFormatters.h"
#include "Common/InputOutPutFormater/simd/InputRows.h"

using namespace formatters;

namespace {

constexpr InputRules rules{.type = DF_COMPONENT_USHORT_12_4,
                           .reading = Reading::rgb,
                           .sample = wordSample,
                           .rounding = InputRounding::exceptInPartialMacroblock,
                           .otherChroma = FMT_OK};

}  // namespace

class COptDCTRGBInputFormatter_RGB_USHORT_12_4 final : public InputFormatter<LoadWords<Pixels444, wholeWords>, rules> {
};

std::unique_ptr<CDCTInputFormatter> createOptDCTRGBInputFormatter_RGB_USHORT_12_4() {
  return std::make_unique<COptDCTRGBInputFormatter_RGB_USHORT_12_4>();
}
