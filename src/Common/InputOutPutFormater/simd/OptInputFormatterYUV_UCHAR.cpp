/*
 * Reads 8-bit 4:2:2 pairs for the encoder. Bytes are never rounded in any run or plane, and chroma
 * of another format than the table's reading is answered with FMT_UNSUPPORTED.
 */
#include "Common/InputOutPutFormater/InputFormatters.h"
#include "Common/InputOutPutFormater/simd/InputRows.h"

using namespace formatters;

namespace {

constexpr InputRules rules{.type = DF_COMPONENT_UCHAR,
                           .reading = Reading::pairs,
                           .sample = byteSample,
                           .rounding = InputRounding::never,
                           .otherChroma = FMT_UNSUPPORTED};

}  // namespace

class COptDCTInputFormatter_YUV_UCHAR final : public InputFormatter<LoadBytes<Pixels422>, rules> {};

std::unique_ptr<CDCTInputFormatter> createOptDCTInputFormatter_YUV_UCHAR() {
  return std::make_unique<COptDCTInputFormatter_YUV_UCHAR>();
}
