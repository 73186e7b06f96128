/*
 * Writes RGB as Fixed2_14 samples from YCbCr macroblocks, word lines or RGB-coded macroblocks.
 * Each class lays a fast body over the plain one, which works from the shared rules, so the limits
 * in the Store2_14 formats and in the rules have to agree.
 */
#include "Common/InputOutPutFormater/OutputFormatters.h"
#include "Common/InputOutPutFormater/simd/OutputRows.h"
#include "Common/InputOutPutFormater/simd/SimdOutputRules.h"

using namespace formatters;
using namespace formatters::simd;

namespace {

// Where two lines share a chroma line, only the last two runs of a line keep their chroma to themselves.
LineWalk bytesWalk(const LineRequest &request) {
  LineWalk walk = fieldOfBytes(request);
  // At reduction 1 a width of 1000 gives 992 pixels, so joinedUntil is 960 and two runs of 16
  // remain after it.
  if (request.is420() && !request.record.reserved36) walk.joinedUntil = walk.pixels - 32;
  return walk;
}

constexpr OutputRules rules = [] {
  OutputRules r = rgbRules<Fixed2_14>(DF_COMPONENT_USHORT_2_14, bitsOf2_14);
  // Only macroblocks that pass the matrix get this limit, here and in their fast store below; word
  // lines and RGB-coded macroblocks keep the default one.
  r.macroblocks.highestUnreserved = top2_14AfterMatrix;
  r.bytes.walk = bytesWalk;
  return r;
}();

}  // namespace

template <bool clampReserved>
class OptOutputFormatter_RGB_USHORT_2_14
    : public MacroblockFormatter<MacroblockLine422, Store2_14<Pixels444, clampReserved, top2_14AfterMatrix>,
                                 YCbCrCodedOutput<rules, clampReserved>> {};
template <bool clampReserved>
class OptOutputFormatter_RGB_USHORT_2_14_10BitIn
    : public WordLineFormatter<Store2_14<Pixels444, clampReserved>, OptOutputFormatter_RGB_USHORT_2_14<clampReserved>> {
};
template <bool clampReserved>
class COptDCTRGBOutputFormatter_RGB_USHORT_2_14
    : public MacroblockFormatter<MacroblockLine444, Store2_14<Pixels444, clampReserved>,
                                 RGBCodedOutput<rules, clampReserved>> {};

std::unique_ptr<CDCTOutputFormatter> createOptOutputFormatter_RGB_USHORT_2_14(bool clampReserved) {
  return make<OptOutputFormatter_RGB_USHORT_2_14>(clampReserved);
}
std::unique_ptr<CDCTOutputFormatter> createOptOutputFormatter_RGB_USHORT_2_14_10BitIn(bool clampReserved) {
  return make<OptOutputFormatter_RGB_USHORT_2_14_10BitIn>(clampReserved);
}
std::unique_ptr<CDCTOutputFormatter> createOptDCTRGBOutputFormatter_RGB_USHORT_2_14(bool clampReserved) {
  return make<COptDCTRGBOutputFormatter_RGB_USHORT_2_14>(clampReserved);
}
