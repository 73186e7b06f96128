/*
 * Turns pixels on the 16-bit scale into rounded YCbCr or into RGB, one pixel at a time and without
 * state. The `termsTo` steps share meanTerms, which weights the chroma of a pixel and of its
 * neighbour separately and then averages the products. tableToRGB instead adds the chroma first
 * and takes its weights from a table row. The order of rounding and shifting decides the last bit
 * of the results.
 */
#include "Common/InputOutPutFormater/scalar/ScalarSteps.h"

namespace formatters::scalar {
namespace {

// What the chroma of two neighbours adds to red and blue and takes from green. Each one's terms are those of its upper
// `bits`, less the lowest `dropped` bits of the products; they fit 30 bits.
struct Terms {
  int red, green, blue;
};
// `bits` and `dropped` together set the scale of the terms. The weights carry 14 fraction bits, so
// 14-bit chroma less 16 bits gives terms of 12 bits. Green is kept as a positive sum, which the
// callers negate.
Terms meanTerms(const Pixel &p, const Pixel &next, int bits, int dropped) {
  const auto termsOf = [&](const Pixel &of) {
    const int cb = centredCodeOf(of[1], bits), cr = centredCodeOf(of[2], bits);
    const ChromaWeights &w = toRGB709;
    return Terms{w.redCr * cr >> dropped, (w.greenCb * cb + w.greenCr * cr) >> dropped, w.blueCb * cb >> dropped};
  };
  const Terms a = termsOf(p), b = termsOf(next);
  return {(a.red + b.red + 1) >> 1, (a.green + b.green + 1) >> 1, (a.blue + b.blue + 1) >> 1};
}

}  // namespace

Pixel roundedTo10Bits(const Pixel &p, const Pixel &, const FormatterInfo_t &) {
  // 32 is half a 10-bit step of 64, so 4660 goes to code 73 and not 72.
  const auto round = [](int value) { return limitedValueOf(codeOf(value + 32, 10), 10); };
  return {round(p[0]), round(p[1]), round(p[2])};
}

Pixel termsToRGB16(const Pixel &p, const Pixel &next, const FormatterInfo_t &) {
  const Terms terms = meanTerms(p, next, 16, 0);
  // Removes the 14 fraction bits of the weights, with 8192 as the half.
  const auto lumaPlus = [&](int term) { return limitedValueOf(p[0] + ((term + 8192) >> 14), 16); };
  return {lumaPlus(terms.red), lumaPlus(-terms.green), lumaPlus(terms.blue)};
}

// The sums have 12 bits.
Pixel termsToRGB10(const Pixel &p, const Pixel &next, const FormatterInfo_t &) {
  const Terms terms = meanTerms(p, next, 14, 16);
  // Luma is cut to 12 bits to match the terms, and the shift by 2 then truncates the sum to 10.
  const auto lumaPlus = [&](int term) { return limitedValueOf((codeOf(p[0], 12) + term) >> 2, 10); };
  return {lumaPlus(terms.red), lumaPlus(-terms.green), lumaPlus(terms.blue)};
}

Pixel termsToRGB8(const Pixel &p, const Pixel &next, const FormatterInfo_t &info) {
  const auto rounded = [](Pixel pixel) {
    // The clamp keeps the codes within 1 to 255: 100 would round to 0 and becomes 1, and 65535
    // would round to 256 and becomes 255.
    for (int &value : pixel) value = std::clamp(codeOf(value + 128, 8), 1, 255) << 8;
    return pixel;
  };
  return termsToRGB10(rounded(p), rounded(next), info);
}

Pixel tableToRGB(const Pixel &p, const Pixel &next, const FormatterInfo_t &info) {
  const ChromaWeights &w = YUVToRGBCoefficientMatrix[info.matrixIndex];
  // The sum stays doubled until after the weighting, so neighbours of 3 and 4 count as 3.5. The
  // later division by 2 truncates towards zero, which a shift would not do for negative products.
  const int twiceCb = centredCodeOf(p[1], 8) + centredCodeOf(next[1], 8);
  const int twiceCr = centredCodeOf(p[2], 8) + centredCodeOf(next[2], 8);
  const auto lumaPlus = [&](int term) { return limitedValueOf(codeOf(p[0], 8) + ((term + 32768) >> 16), 8); };
  return {lumaPlus(w.redCr * twiceCr / 2), lumaPlus(-(w.greenCb * twiceCb / 2) - w.greenCr * twiceCr / 2),
          lumaPlus(w.blueCb * twiceCb / 2)};
}

}  // namespace formatters::scalar
