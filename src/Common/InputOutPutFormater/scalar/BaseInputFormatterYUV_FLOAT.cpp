/*
 * Builds the scalar reader of YCbCr rasters in single precision, with truncatedFloatSample as its
 * sample function.
 */
#include "Common/InputOutPutFormater/InputFormatters.h"
#include "Common/InputOutPutFormater/plain/PlainInputFormatter.h"

using namespace formatters;

namespace {

// The other YCbCr raster formats all give a sixBlockLayout. This one does not, and so keeps the
// default of InputRules.
constexpr InputRules rules{.type = DF_COMPONENT_FLOAT,
                           .reading = Reading::pairs,
                           .sample = truncatedFloatSample,
                           .alwaysShiftsBlocks = true,
                           .scalar = true};

}  // namespace

class CBaseDCTInputFormatter_YUV_FLOAT final : public ScalarInputFormatter<rules> {};

std::unique_ptr<CDCTInputFormatter> createBaseDCTInputFormatter_YUV_FLOAT() {
  return std::make_unique<CBaseDCTInputFormatter_YUV_FLOAT>();
}
