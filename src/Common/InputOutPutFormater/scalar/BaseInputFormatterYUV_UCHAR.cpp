/*
 * Builds the scalar reader of YCbCr rasters of bytes, taking pixels in pairs; the rules carry all
 * that is special to it, and the class adds nothing.
 */
#include "Common/InputOutPutFormater/InputFormatters.h"
#include "Common/InputOutPutFormater/plain/PlainInputFormatter.h"

using namespace formatters;

namespace {

constexpr InputRules rules{
    .type = DF_COMPONENT_UCHAR, .reading = Reading::pairs, .sample = byteSample, .sixBlockLayout = 3, .scalar = true};

}  // namespace

class CBaseDCTInputFormatter_YUV_UCHAR final : public ScalarInputFormatter<rules> {};

std::unique_ptr<CDCTInputFormatter> createBaseDCTInputFormatter_YUV_UCHAR() {
  return std::make_unique<CBaseDCTInputFormatter_YUV_UCHAR>();
}
