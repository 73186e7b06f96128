/*
 * Binds the LoadV210 loader and a fixed set of reading rules into one final input formatter, which
 * the factory returns as its base type.
 */
#include "Common/InputOutPutFormater/InputFormatters.h"
#include "Common/InputOutPutFormater/simd/InputRows.h"

using namespace formatters;

namespace {

constexpr InputRules rules{.type = DF_COMPONENT_V210, .reading = Reading::v210, .sixBlockLayout = 3};

}  // namespace

class COptDCTInputFormatter_YUV_V210 final : public InputFormatter<LoadV210, rules> {};

std::unique_ptr<CDCTInputFormatter> createOptDCTInputFormatter_YUV_V210() {
  return std::make_unique<COptDCTInputFormatter_YUV_V210>();
}
