/*
 * Builds the scalar reader of V210 rasters. Three samples share a 32-bit word and have no address
 * of their own, so the rules name a reading for the format and no sample function.
 */
#include "Common/InputOutPutFormater/InputFormatters.h"
#include "Common/InputOutPutFormater/plain/PlainInputFormatter.h"

using namespace formatters;

namespace {

constexpr InputRules rules{.type = DF_COMPONENT_V210, .reading = Reading::v210, .sixBlockLayout = 3, .scalar = true};

}  // namespace

class CBaseInputFormatterYUV_V210 final : public ScalarInputFormatter<rules> {};

std::unique_ptr<CDCTInputFormatter> createBaseInputFormatterYUV_V210() {
  return std::make_unique<CBaseInputFormatterYUV_V210>();
}
