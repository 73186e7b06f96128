/*
 * Reads 8-bit RGB rasters: one format struct unpacks the pixels, and the two formatter classes
 * differ only in pairing it with 4:2:2 or 4:4:4 pixels.
 */
#include "Common/InputOutPutFormater/InputFormatters.h"
#include "Common/InputOutPutFormater/InputRows.h"

using namespace formatters;

namespace {

// 8-bit R, G and B with or without a fourth component.
struct Bytes444 {
  using Pixels = Pixels444;
  static constexpr int sampleBytes = 1;
  // A fourth component is dropped while unpacking. The others land in the upper halves of their
  // words, so 0x12 becomes 0x1200.
  static Pixels get(const uint8_t *src, const ComponentOrder &order) { return loadBytes444(src, order); }
};

}  // namespace

class COptDCTInputFormatter_RGB_UCHAR final : public InputFormatter<Bytes444, Pixels422> {};
class COptDCTRGBInputFormatter_RGB_UCHAR final : public InputFormatter<Bytes444, Pixels444> {};

std::unique_ptr<CDCTInputFormatter> createOptDCTInputFormatter_RGB_UCHAR() {
  return std::make_unique<COptDCTInputFormatter_RGB_UCHAR>();
}
std::unique_ptr<CDCTInputFormatter> createOptDCTRGBInputFormatter_RGB_UCHAR() {
  return std::make_unique<COptDCTRGBInputFormatter_RGB_UCHAR>();
}
