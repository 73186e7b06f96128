/*
 * Reads full-range 16-bit RGB for the encoder, either through the matrix to YCbCr or as RGB. Each
 * class joins a vector load with a rules table; calls that the fast body does not take go to
 * PlainInputFormatter with the same rules, so the load and the `sample` entry must agree.
 */
#include "Common/InputOutPutFormater/InputFormatters.h"
#include "Common/InputOutPutFormater/simd/InputRows.h"

using namespace formatters;

namespace {

// Both bring 65535 to the code 255. They differ in how they round.
Words narrowedWords(Words w) { return tenBitsOf(w - (w >> 8) + 32); }
// Multiplies by 65280/65536, so 65535 becomes 65279. Cut to 8 bits that would be 254; rounding
// brings it to 255.
Words scaledWords(Words w) { return Words(_mm_mulhi_epu16(__m128i(w), __m128i(allWords(0xFF00)))); }

// The mask 0xFFC0 goes with narrowedWords, which turns 65535 into 0xFF20 and then keeps the upper
// ten bits, 0xFF00.
constexpr InputRules forYCbCr{.type = DF_COMPONENT_SHORT,
                              .reading = Reading::matrixThenRound,
                              .sample = narrowedWordSample,
                              .blockBits = 0xFFC0,
                              .planeBits = 0xFFC0,
                              .sixBlockLayout = 3};
constexpr InputRules forRGB{
    .type = DF_COMPONENT_SHORT, .reading = Reading::rgb, .sample = scaledWordSample, .otherChroma = FMT_OK};

}  // namespace

class COptDCTInputFormatter_RGB_SHORT final : public InputFormatter<LoadWords<Pixels444, narrowedWords>, forYCbCr> {};
class COPtDCTRGBInputFormatter_RGB_SHORT final : public InputFormatter<LoadWords<Pixels444, scaledWords>, forRGB> {};

std::unique_ptr<CDCTInputFormatter> createOptDCTInputFormatter_RGB_SHORT() {
  return std::make_unique<COptDCTInputFormatter_RGB_SHORT>();
}
std::unique_ptr<CDCTInputFormatter> createOptDCTRGBInputFormatter_RGB_SHORT() {
  return std::make_unique<COPtDCTRGBInputFormatter_RGB_SHORT>();
}
