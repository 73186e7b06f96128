#include "Common/InputOutPutFormater/OutputFormatters.h"
#include "Common/InputOutPutFormater/simd/OutputRows.h"
#include "Common/InputOutPutFormater/simd/SimdOutputRules.h"

using namespace formatters;
using namespace formatters::simd;

namespace {

// In this raster the 8-bit code 255 is 65535. Macroblocks are stretched to that after the matrix, bytes before it;
// words are not, and neither is the tail of a line of bytes.
Pixel macroblocksToRGB(const Pixel &p, const Pixel &next, const FormatterInfo_t &info) {
  return stretch(Convert_YCbCr_to_RGB_for_full_res_SHORT(p, next, info));
}

Pixel bytesToRGB(const Pixel &p, const Pixel &next, const FormatterInfo_t &info) {
  const auto widened = [](const Pixel &bytes) {
    const auto [y, cb, cr] = stretch(bytes);
    return Pixel{y, std::max(cb - 128, 0), std::max(cr - 128, 0)};  // the code 128 stays neutral
  };
  return Convert_YCbCr_to_RGB_for_full_res_SHORT(widened(p), widened(next), info);
}

// Both pixels of a pair take its chroma as it is.
Pixel tailToRGB(const Pixel &p, const Pixel &, const FormatterInfo_t &info) { return matrixToRGB<8>(p, p, info); }

Pixel mixedToRGB(const Pixel &p, const Pixel &next, const FormatterInfo_t &info) {
  return tableProductsToRGB({stretch(p[0]), p[1], p[2]}, next, info);
}

constexpr OutputRules rules = [] {
  OutputRules r = rgbRules<Words16>(DF_COMPONENT_SHORT);
  r.macroblocks.step = macroblocksToRGB;
  r.bytes.step = r.bytes.bandStep = bytesToRGB;
  r.bytes.tailStep = tailToRGB;
  r.mixed.step = r.mixed.bandStep = mixedToRGB;
  r.rgbMacroblocks.step = stretched;
  return r;
}();

}  // namespace

// No configuration writes this raster from YCbCr, so these two have no fast body.
template <bool clampReserved>
class COptDCTOutputFormatter_RGB_SHORT : public YCbCrCodedOutput<rules, clampReserved> {};
template <bool clampReserved>
class COptDCTOutputFormatter_RGB_SHORT_10BitIn
    : public WordLinesOutput<COptDCTOutputFormatter_RGB_SHORT<clampReserved>> {};

template <bool clampReserved>
class COptDCTRGBOutputFormatter_RGB_SHORT : public MacroblockFormatter<MacroblockLine444, StoreStretched<clampReserved>,
                                                                       RGBCodedOutput<rules, clampReserved>> {};

std::unique_ptr<CDCTOutputFormatter> createOptDCTOutputFormatter_RGB_SHORT(bool clampReserved) {
  return make<COptDCTOutputFormatter_RGB_SHORT>(clampReserved);
}
std::unique_ptr<CDCTOutputFormatter> createOptDCTOutputFormatter_RGB_SHORT_10BitIn(bool clampReserved) {
  return make<COptDCTOutputFormatter_RGB_SHORT_10BitIn>(clampReserved);
}
std::unique_ptr<CDCTOutputFormatter> createOptDCTRGBOutputFormatter_RGB_SHORT(bool clampReserved) {
  return make<COptDCTRGBOutputFormatter_RGB_SHORT>(clampReserved);
}
