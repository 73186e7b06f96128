/*
 * Builds the scalar reader of YCbCr rasters in 2.14 fixed point; its constants are all that sets
 * it apart from the byte reader.
 */
#include "Common/InputOutPutFormater/InputFormatters.h"
#include "Common/InputOutPutFormater/plain/PlainInputFormatter.h"

using namespace formatters;

namespace {

constexpr InputRules rules{.type = DF_COMPONENT_USHORT_2_14,
                           .reading = Reading::pairs,
                           .sample = video2_14Sample,
                           .sixBlockLayout = 3,
                           .scalar = true};

}  // namespace

// The class has external linkage, so its name must be unique in the program, while the name rules
// may recur in other files.
class CBaseInputFormatterYUV_Short_2_14 final : public ScalarInputFormatter<rules> {};

std::unique_ptr<CDCTInputFormatter> createBaseInputFormatterYUV_Short_2_14() {
  return std::make_unique<CBaseInputFormatterYUV_Short_2_14>();
}
