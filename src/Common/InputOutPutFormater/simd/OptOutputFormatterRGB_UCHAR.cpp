#include "Common/InputOutPutFormater/OutputFormatters.h"
#include "Common/InputOutPutFormater/simd/OutputRows.h"
#include "Common/InputOutPutFormater/simd/SimdOutputRules.h"

using namespace formatters;
using namespace formatters::simd;

constexpr OutputRules rules = [] {
  OutputRules r = rgbRules<Bytes>(DF_COMPONENT_UCHAR);
  r.bytes.highestUnreserved = highestUnreserved;
  r.words.chromaMean = mean<16>;
  r.rgbMacroblocks.reduced = Reduced::ignored;
  return r;
}();

template <bool clampReserved>
class COptDCTOutputFormatter_RGB_UCHAR
    : public MacroblockFormatter<MacroblockLine422, StoreBytes<Pixels444, clampReserved>,
                                 YCbCrCodedOutput<rules, clampReserved>> {};
template <bool clampReserved>
class COptDCTOutputFormatter_RGB_UCHAR_10BitIn
    : public WordLineFormatter<StoreBytes<Pixels444, clampReserved>, COptDCTOutputFormatter_RGB_UCHAR<clampReserved>> {
};
template <bool clampReserved>
class COptDCTRGBOutputFormatter_RGB_UCHAR
    : public MacroblockFormatter<MacroblockLine444, StoreBytes<Pixels444, clampReserved>,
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
