/*
 * Reads 4:2:2 pairs whose upper eight bits and lower two lie in separate planes, with one byte of
 * low bits for four samples.
 */
#include "Common/InputOutPutFormater/InputFormatters.h"
#include "Common/InputOutPutFormater/simd/InputRows.h"

using namespace formatters;

namespace {

constexpr InputRules rules{.type = DF_COMPONENT_10BIT_2_8, .reading = Reading::pairs, .sample = splitSample};

}  // namespace

class COptInputFormatter_YUV_10Bit_2_8 final : public InputFormatter<LoadSplit, rules> {};

std::unique_ptr<CDCTInputFormatter> createOptInputFormatter_YUV_10Bit_2_8() {
  return std::make_unique<COptInputFormatter_YUV_10Bit_2_8>();
}
