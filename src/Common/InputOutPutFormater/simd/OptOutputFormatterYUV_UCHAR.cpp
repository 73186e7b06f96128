#include "Common/InputOutPutFormater/OutputFormatters.h"
#include "Common/InputOutPutFormater/simd/OutputRows.h"

using namespace formatters;

// Bytes of a resampler stay as they are.
template <bool clampReserved>
class COptDCTOutputFormatter_YUV_UCHAR
    : public MacroblockFormatter<MacroblockLine422, StoreBytes<Pixels422, clampReserved>,
                                 LineFormatter<uint8_t, StoreBytes<Pixels422, false>>> {};
template <bool clampReserved>
class COptDCTOutputFormatter_YUV_UCHAR_10BitIn : public LineFormatter<uint16_t, StoreBytes<Pixels422, clampReserved>,
                                                                      COptDCTOutputFormatter_YUV_UCHAR<clampReserved>> {
};
template <bool clampReserved>
class COptDCTRGBOutputFormatter_YUV_UCHAR
    : public MacroblockFormatter<MacroblockLine444, StoreBytes<Pixels422, clampReserved, 0>> {};

std::unique_ptr<CDCTOutputFormatter> createOptDCTOutputFormatter_YUV_UCHAR(bool clampReserved) {
  return make<COptDCTOutputFormatter_YUV_UCHAR>(clampReserved);
}
std::unique_ptr<CDCTOutputFormatter> createOptDCTOutputFormatter_YUV_UCHAR_10BitIn(bool clampReserved) {
  return make<COptDCTOutputFormatter_YUV_UCHAR_10BitIn>(clampReserved);
}
std::unique_ptr<CDCTOutputFormatter> createOptDCTRGBOutputFormatter_YUV_UCHAR(bool clampReserved) {
  return make<COptDCTRGBOutputFormatter_YUV_UCHAR>(clampReserved);
}
