/*
 * Reads 8-bit 4:2:2 rasters for YCbCr-coded streams, with the same pixel type on both sides.
 */
#include "Common/InputOutPutFormater/InputFormatters.h"
#include "Common/InputOutPutFormater/InputRows.h"

using namespace formatters;

namespace {

// 8-bit Cb Y Cr Y or Y Cb Y Cr.
struct Bytes422 {
  using Pixels = Pixels422;
  static constexpr int sampleBytes = 1;
  // Two pixels share their chroma, so 16 pixels are 32 bytes and give 16 luma samples but only
  // eight each of Cb and Cr.
  static Pixels get(const uint8_t *src, const ComponentOrder &order) { return loadBytes422(src, order); }
};

}  // namespace

class COptDCTInputFormatter_YUV_UCHAR final : public InputFormatter<Bytes422, Pixels422> {};

std::unique_ptr<CDCTInputFormatter> createOptDCTInputFormatter_YUV_UCHAR() {
  return std::make_unique<COptDCTInputFormatter_YUV_UCHAR>();
}
