/*
 * Stores decoded pictures as 8-bit RGB. One format struct rounds 16-bit samples to bytes and packs
 * them, and it is combined with three sources: 4:2:2 macroblocks, 4:4:4 macroblocks and 16-bit
 * lines. The functions at the end turn the run-time `clampReserved` into the template argument.
 */
#include "Common/InputOutPutFormater/OutputFormatters.h"
#include "Common/InputOutPutFormater/OutputRows.h"
#include "Common/InputOutPutFormater/PixelStores.h"

using namespace formatters;

namespace {

// 8-bit RGB of three or four components.
template <bool clampReserved>
struct BytesRGB {
  using Pixels = Pixels444;
  static constexpr int sampleBytes = 1;
  static void put(const Pixels &pixels, const ComponentOrder &order, uint8_t *dst) {
    // Half a code is added because packing keeps just the upper byte: 0x1280 becomes 0x1300 and is
    // stored as 0x13. The sum saturates, as white would otherwise wrap round to black.
    const auto rounded = [](Words v) { return addSaturated(v, 128); };
    storeBytes<clampReserved>(eachSample(pixels, rounded), order, dst);
  }
};

}  // namespace

template <bool clampReserved>
class COptDCTOutputFormatter_RGB_UCHAR : public MacroblockFormatter<MacroblockLine422, BytesRGB<clampReserved>> {};
template <bool clampReserved>
class COptDCTOutputFormatter_RGB_UCHAR_10BitIn : public LineFormatter<uint16_t, BytesRGB<clampReserved>> {};
// Source and format both use Pixels444 here, so no colour conversion takes place.
template <bool clampReserved>
class COptDCTRGBOutputFormatter_RGB_UCHAR : public MacroblockFormatter<MacroblockLine444, BytesRGB<clampReserved>> {};

std::unique_ptr<CDCTOutputFormatter> createOptDCTOutputFormatter_RGB_UCHAR(bool clampReserved) {
  return make<COptDCTOutputFormatter_RGB_UCHAR>(clampReserved);
}
std::unique_ptr<CDCTOutputFormatter> createOptDCTOutputFormatter_RGB_UCHAR_10BitIn(bool clampReserved) {
  return make<COptDCTOutputFormatter_RGB_UCHAR_10BitIn>(clampReserved);
}
std::unique_ptr<CDCTOutputFormatter> createOptDCTRGBOutputFormatter_RGB_UCHAR(bool clampReserved) {
  return make<COptDCTRGBOutputFormatter_RGB_UCHAR>(clampReserved);
}
