#include "Common/InputOutPutFormater/InputFormatters.h"
#include "Common/InputOutPutFormater/simd/InputRows.h"

using namespace formatters;

// Both bring 65535 to the code 255. They differ in how they round.
inline Words tenBitsOfFullRange(Words w) { return tenBitsOf(w - (w >> 8) + 32); }
inline Words fromFullRange(Words w) { return Words(_mm_mulhi_epu16(__m128i(w), __m128i(allWords(0xFF00)))); }

class COptDCTInputFormatter_RGB_SHORT final
    : public InputFormatter<LoadWords<Pixels444, DF_COMPONENT_SHORT, tenBitsOfFullRange>, Pixels422,
                            InputRounding::always> {};
class COPtDCTRGBInputFormatter_RGB_SHORT final
    : public InputFormatter<LoadWords<Pixels444, DF_COMPONENT_SHORT, fromFullRange>, Pixels444, InputRounding::always> {
};

std::unique_ptr<CDCTInputFormatter> createOptDCTInputFormatter_RGB_SHORT() {
  return std::make_unique<COptDCTInputFormatter_RGB_SHORT>();
}
std::unique_ptr<CDCTInputFormatter> createOptDCTRGBInputFormatter_RGB_SHORT() {
  return std::make_unique<COPtDCTRGBInputFormatter_RGB_SHORT>();
}
