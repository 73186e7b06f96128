/*
 * Builds the formatters that write 8-bit RGB, fed by YCbCr macroblocks, lines of 16-bit words or
 * RGB-coded macroblocks. The Store formats shape the output of the fast bodies, while the
 * constexpr rules shape that of the plain body they fall back to. Rounding and clamping are thus
 * given twice, and both must change together.
 */
#include "Common/InputOutPutFormater/OutputFormatters.h"
#include "Common/InputOutPutFormater/simd/OutputRows.h"
#include "Common/InputOutPutFormater/simd/SimdOutputRules.h"

using namespace formatters;
using namespace formatters::simd;

namespace {

// RGB-coded samples are rounded to 10 bits before they are rounded to 8: half a 10-bit step comes on top.
constexpr int halfOf10BitStep = 32;

Pixel roundedTo10Bits(const Pixel &p, const Pixel &, const FormatterInfo_t &) {
  const auto rounded = [](int value) { return limitedValueOf(codeOf(value + halfOf10BitStep, 10), 10); };
  return {rounded(p[0]), rounded(p[1]), rounded(p[2])};
}

constexpr OutputRules rules = [] {
  OutputRules r = rgbRules<Bytes>(DF_COMPONENT_UCHAR);
  r.bytes.highestUnreserved = highestUnreserved;
  r.words.chromaMean = mean<16>;
  r.rgbMacroblocks.step = roundedTo10Bits;
  r.rgbMacroblocks.reduced = Reduced::ignored;
  return r;
}();

}  // namespace

template <bool clampReserved>
class COptDCTOutputFormatter_RGB_UCHAR
    : public MacroblockFormatter<MacroblockLine422, StoreBytes<Pixels444, clampReserved>,
                                 YCbCrCodedOutput<rules, clampReserved>> {};
template <bool clampReserved>
class COptDCTOutputFormatter_RGB_UCHAR_10BitIn
    : public WordLineFormatter<StoreBytes<Pixels444, clampReserved>, COptDCTOutputFormatter_RGB_UCHAR<clampReserved>> {
};
// The bias of 160 does in one addition what the plain path does in two steps: 32 for the 10-bit
// rounding and 128 for the 8-bit one. A value of 96 reaches 256, a full 8-bit step, where 128
// alone would leave it at 224.
template <bool clampReserved>
class COptDCTRGBOutputFormatter_RGB_UCHAR
    : public MacroblockFormatter<MacroblockLine444, StoreBytes<Pixels444, clampReserved, 128 + halfOf10BitStep>,
                                 RGBCodedOutput<rules, clampReserved>> {};

std::unique_ptr<CDCTOutputFormatter> createOptDCTOutputFormatter_RGB_UCHAR(bool clampReserved) {
  return make<COptDCTOutputFormatter_RGB_UCHAR>(clampReserved);
}
std::unique_ptr<CDCTOutputFormatter> createOptDCTOutputFormatter_RGB_UCHAR_10BitIn(bool clampReserved) {
  return make<COptDCTOutputFormatter_RGB_UCHAR_10BitIn>(clampReserved);
}
std::unique_ptr<CDCTOutputFormatter> createOptDCTRGBOutputFormatter_RGB_UCHAR(bool clampReserved) {
  return make<COptDCTRGBOutputFormatter_RGB_UCHAR>(clampReserved);
}
