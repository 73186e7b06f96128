/*
 * Writes YCbCr as Fixed2_14 samples from macroblocks of either coding or from word lines. Planar
 * input on the plain path uses two walks adapted here from the shared ones, and the fast bodies
 * use Store2_14. Limits for reserved codes appear both in the rules and in the store formats and
 * must match.
 */
#include "Common/InputOutPutFormater/OutputFormatters.h"
#include "Common/InputOutPutFormater/simd/OutputRows.h"
#include "Common/InputOutPutFormater/simd/SimdOutputRules.h"

using namespace formatters;
using namespace formatters::simd;

namespace {

LineWalk bytesWalk(const LineRequest &request) {
  LineWalk walk = fieldOfBytes(request);
  // Drops whatever correction fieldOfBytes chose, but only for 4:2:0 with reserved36 set.
  if (request.is420() && request.record.reserved36) walk.corrected = Corrected::never;
  return walk;
}

// The shared fieldOf applies withLoneTopLine to RGB layouts alone, so a YCbCr raster that wants it
// has to ask for it.
LineWalk mixedWalk(const LineRequest &request) { return withLoneTopLine(fieldOfMixed(request)); }

constexpr OutputRules rules = [] {
  OutputRules r = ycbcrRules<Fixed2_14>(DF_COMPONENT_USHORT_2_14, bitsOf2_14);
  r.bytes.walk = bytesWalk, r.mixed.walk = mixedWalk;
  r.words.excess = Excess::saturatesIfClamped;
  // In this raster it is the RGB-coded macroblocks that pass a matrix, so they get the limit that
  // goes with it; their fast store below names the same constant.
  r.rgbMacroblocks.highestUnreserved = top2_14AfterMatrix;
  return r;
}();

}  // namespace

template <bool clampReserved>
class COptDCTOutputFormatterYUV_USHORT_2_14
    : public MacroblockFormatter<MacroblockLine422, Store2_14<Pixels422, clampReserved>,
                                 YCbCrCodedOutput<rules, clampReserved>> {};
template <bool clampReserved>
class COptDCTOutputFormatterYUV_USHORT_2_14_10BitIn
    : public WordLineFormatter<Store2_14<Pixels422, clampReserved>,
                               COptDCTOutputFormatterYUV_USHORT_2_14<clampReserved>> {};
template <bool clampReserved>
class COptDCTRGBOutputFormatter_YUV_USHORT_2_14
    : public MacroblockFormatter<MacroblockLine444, Store2_14<Pixels422, clampReserved, top2_14AfterMatrix>,
                                 RGBCodedOutput<rules, clampReserved>> {};

std::unique_ptr<CDCTOutputFormatter> createOptDCTOutputFormatterYUV_USHORT_2_14(bool clampReserved) {
  return make<COptDCTOutputFormatterYUV_USHORT_2_14>(clampReserved);
}
std::unique_ptr<CDCTOutputFormatter> createOptDCTOutputFormatterYUV_USHORT_2_14_10BitIn(bool clampReserved) {
  return make<COptDCTOutputFormatterYUV_USHORT_2_14_10BitIn>(clampReserved);
}
std::unique_ptr<CDCTOutputFormatter> createOptDCTRGBOutputFormatter_YUV_USHORT_2_14(bool clampReserved) {
  return make<COptDCTRGBOutputFormatter_YUV_USHORT_2_14>(clampReserved);
}
