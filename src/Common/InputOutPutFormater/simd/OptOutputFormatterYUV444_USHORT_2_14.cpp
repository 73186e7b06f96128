/*
 * Writes YCbCr with chroma for every pixel through the RGB-coded path, as the stream carries three
 * full components. The rules replace the usual store and admit only DF_ORDER_RGB, because
 * storeYCbCr444 places its samples by fixed position and reads no order from its target.
 */
#include "Common/InputOutPutFormater/OutputFormatters.h"
#include "Common/InputOutPutFormater/simd/OutputRows.h"
#include "Common/InputOutPutFormater/simd/SimdOutputRules.h"

using namespace formatters;
using namespace formatters::simd;

namespace {

void storeYCbCr444(PixelAt at, int pixels, const LineTarget &to) {
  for (int x = 0; x < pixels; ++x) {
    // Pixel 5 fills samples 15, 16 and 17. Chroma is passed twice so that no neighbour's value
    // enters.
    const auto [y, cb, cr] = at(x);
    Fixed2_14::put(to.start, 3 * x, Fixed2_14::code(y));
    Fixed2_14::put(to.start, 3 * x + 1, Fixed2_14::chroma(cb, cb));
    Fixed2_14::put(to.start, 3 * x + 2, Fixed2_14::chroma(cr, cr));
  }
}

// The raster is described as R G B, and so is the stream.
constexpr OutputRules rules = [] {
  OutputRules r = rgbRules<Fixed2_14>(DF_COMPONENT_USHORT_2_14);
  r.store = storeYCbCr444;
  r.onlyOrder = DF_ORDER_RGB;
  return r;
}();

}  // namespace

template <bool clampReserved>
class COptDCTOutputFormatter_YUV444_USHORT_2_14
    : public MacroblockFormatter<MacroblockLine444, Store2_14<Pixels444, clampReserved, 0xFE00, true>,
                                 RGBCodedOutput<rules, clampReserved>> {};

std::unique_ptr<CDCTOutputFormatter> createOptDCTOutputFormatter_YUV444_USHORT_2_14(bool clampReserved) {
  return make<COptDCTOutputFormatter_YUV444_USHORT_2_14>(clampReserved);
}
