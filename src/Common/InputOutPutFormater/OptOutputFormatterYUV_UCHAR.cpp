/*
 * Stores decoded pictures as 8-bit 4:2:2. The format struct rounds and packs, and the classes
 * combine it with macroblocks of either coding or with lines of 16-bit samples. The class for
 * YCbCr macroblocks also has a line formatter for bytes as its base, so one object serves both
 * kinds of input.
 */
#include "Common/InputOutPutFormater/OutputFormatters.h"
#include "Common/InputOutPutFormater/OutputRows.h"
#include "Common/InputOutPutFormater/PixelStores.h"

using namespace formatters;

namespace {

// 8-bit Cb Y Cr Y or Y Cb Y Cr. A code keeps the upper byte after `rounding` has been added.
template <bool clampReserved, int rounding>
struct Bytes422 {
  using Pixels = Pixels422;
  static constexpr int sampleBytes = 1;
  static void put(const Pixels &pixels, const ComponentOrder &order, uint8_t *dst) {
    // With 128 the upper byte is rounded to the nearest, so 0x12C0 gives 0x13; with 0 it is cut
    // off, giving 0x12.
    const auto rounded = [](Words v) { return addSaturated(v, rounding); };
    storeBytes<clampReserved>(eachSample(pixels, rounded), order, dst);
  }
};

}  // namespace

// Bytes of a resampler stay as they are.
template <bool clampReserved>
class COptDCTOutputFormatter_YUV_UCHAR : public MacroblockFormatter<MacroblockLine422, Bytes422<clampReserved, 128>,
                                                                    LineFormatter<uint8_t, Bytes422<false, 128>>> {};
template <bool clampReserved>
class COptDCTOutputFormatter_YUV_UCHAR_10BitIn : public LineFormatter<uint16_t, Bytes422<clampReserved, 128>> {};
// The 4:4:4 pixels go through toYCbCr first, where each pair takes the chroma of its left pixel.
template <bool clampReserved>
class COptDCTRGBOutputFormatter_YUV_UCHAR : public MacroblockFormatter<MacroblockLine444, Bytes422<clampReserved, 0>> {
};

std::unique_ptr<CDCTOutputFormatter> createOptDCTOutputFormatter_YUV_UCHAR(bool clampReserved) {
  return make<COptDCTOutputFormatter_YUV_UCHAR>(clampReserved);
}
std::unique_ptr<CDCTOutputFormatter> createOptDCTOutputFormatter_YUV_UCHAR_10BitIn(bool clampReserved) {
  return make<COptDCTOutputFormatter_YUV_UCHAR_10BitIn>(clampReserved);
}
std::unique_ptr<CDCTOutputFormatter> createOptDCTRGBOutputFormatter_YUV_UCHAR(bool clampReserved) {
  return make<COptDCTRGBOutputFormatter_YUV_UCHAR>(clampReserved);
}
