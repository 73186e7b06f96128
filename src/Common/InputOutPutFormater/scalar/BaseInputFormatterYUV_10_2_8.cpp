/*
 * Reads YCbCr rasters of 10 bits held in two planes, the upper 8 in one and the lower 2 in the
 * other, by giving splitSample to the shared scalar formatter.
 */
#include "Common/InputOutPutFormater/InputFormatters.h"
#include "Common/InputOutPutFormater/plain/PlainInputFormatter.h"

using namespace formatters;

namespace {

constexpr InputRules rules{.type = DF_COMPONENT_10BIT_2_8,
                           .reading = Reading::pairs,
                           .sample = splitSample,
                           .sixBlockLayout = 3,
                           .scalar = true};

}  // namespace

class CBaseInputFormatterYUV_10_2_8 final : public ScalarInputFormatter<rules> {};

// The caller owns the result. A failed allocation throws, so the pointer is never null.
std::unique_ptr<CDCTInputFormatter> createBaseInputFormatterYUV_10_2_8() {
  return std::make_unique<CBaseInputFormatterYUV_10_2_8>();
}
