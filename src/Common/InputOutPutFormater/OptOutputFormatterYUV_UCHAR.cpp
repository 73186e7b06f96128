#include "Common/InputOutPutFormater/OutputFormatters.h"
#include "Common/InputOutPutFormater/OutputRows.h"
#include "Common/InputOutPutFormater/PixelStores.h"

using namespace formatters;

namespace {

// 8-bit Cb Y Cr Y or Y Cb Y Cr. A code keeps the upper byte after `rounding` has been added.
template <bool clampReserved, int rounding>
struct Bytes422 {
  using Pixels = Pixels422;
  static constexpr int bytesPerPixel(DF_ColorComponentOrder_t) { return 2; }
  static void put(const Pixels &pixels, DF_ColorComponentOrder_t order, uint8_t *dst) {
    const auto rounded = [](Words v) { return addSaturated(limit<clampReserved>(v), rounding); };
    storeBytes(eachSample(pixels, rounded), order, dst);
  }
};

}  // namespace

template <bool clampReserved>
class COptDCTOutputFormatter_YUV_UCHAR : public MacroblockFormatter<MacroblockLine422, Bytes422<clampReserved, 128>> {};
template <bool clampReserved>
class COptDCTRGBOutputFormatter_YUV_UCHAR : public MacroblockFormatter<MacroblockLine444, Bytes422<clampReserved, 0>> {
};

std::unique_ptr<CDCTOutputFormatter> createOptDCTOutputFormatter_YUV_UCHAR(bool clampReserved) {
  return make<COptDCTOutputFormatter_YUV_UCHAR>(clampReserved);
}
std::unique_ptr<CDCTOutputFormatter> createOptDCTRGBOutputFormatter_YUV_UCHAR(bool clampReserved) {
  return make<COptDCTRGBOutputFormatter_YUV_UCHAR>(clampReserved);
}
