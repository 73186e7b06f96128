#pragma once

#include <algorithm>
#include <array>

#include "Common/InputOutPutFormater/kernels/ColorWeights.h"
#include "Common/types/FormatterInfo.h"

// What can happen to a pixel between its source and its store, one pixel at a time.
namespace formatters {

// Y, Cb, Cr or R, G, B, from 0 to 65535: an 8-bit code counts 256. Both pixels of a 4:2:2 pair carry its chroma.
using Pixel = std::array<int, 3>;

// `next` is the right neighbour of a pixel that lies between two chroma samples, and otherwise the pixel itself.
using Step = Pixel(const Pixel &p, const Pixel &next, const FormatterInfo_t &info);

constexpr int codeOf(int value, int bits) { return value >> (16 - bits); }
constexpr int centredCodeOf(int chroma, int bits) { return codeOf(chroma - 32768, bits); }
constexpr int limitedValueOf(int code, int bits) { return std::clamp(code, 0, (1 << bits) - 1) << (16 - bits); }

enum class Rounding { down, up };

using Mean = int(int a, int b);

// Of the upper `bits` of two values. With 16 it is exact, as sources have 14 at most.
template <int bits, Rounding rounding = Rounding::up>
constexpr int mean(int a, int b) {
  return (codeOf(a, bits) + codeOf(b, bits) + (rounding == Rounding::up)) >> 1 << (16 - bits);
}

inline Pixel unchanged(const Pixel &p, const Pixel &, const FormatterInfo_t &) { return p; }

// Works on the upper `bits` of the samples. Chroma is interpolated before the matrix.
template <int bits, Rounding rounding = Rounding::up>
Pixel matrixToRGB(const Pixel &p, const Pixel &next, const FormatterInfo_t &info) {
  const ChromaWeights &w = info.useBT601 ? toRGB601 : toRGB709;
  const int cb = centredCodeOf(mean<bits, rounding>(p[1], next[1]), bits);
  const int cr = centredCodeOf(mean<bits, rounding>(p[2], next[2]), bits);
  const auto lumaPlus = [&](int term) { return limitedValueOf(codeOf(p[0], bits) + ((term + 8192) >> 14), bits); };
  return {lumaPlus(w.redCr * cr), lumaPlus(-w.greenCb * cb - w.greenCr * cr), lumaPlus(w.blueCb * cb)};
}

// From codes of `bits` to such codes, rounded to the nearest and not limited. Input and output share it.
inline Pixel ycbcrOf(const Pixel &rgb, bool bt601, int bits) {
  const YCbCrWeights &matrix = bt601 ? toYCbCr601 : toYCbCr709;
  const auto weighted = [&](const RGBWeights &w) {
    return (w.red * rgb[0] + w.green * rgb[1] + w.blue * rgb[2] + 8192) >> 14;
  };
  const int neutral = 1 << (bits - 1);
  return {weighted(matrix.y), neutral + weighted(matrix.cb), neutral + weighted(matrix.cr)};
}

// Works on the upper `bits` of the samples. Every pixel gets chroma of its own; the store makes one of a pair's two.
template <int bits>
Pixel matrixToYCbCr(const Pixel &p, const Pixel &, const FormatterInfo_t &info) {
  const auto [y, cb, cr] = ycbcrOf({codeOf(p[0], bits), codeOf(p[1], bits), codeOf(p[2], bits)}, info.useBT601, bits);
  return {limitedValueOf(y, bits), limitedValueOf(cb, bits), limitedValueOf(cr, bits)};
}

// Takes the 8-bit code 255 to the top of the 16-bit range.
constexpr int stretch(int value) { return std::min(value + (value >> 8), 65535); }
constexpr Pixel stretch(const Pixel &p) { return {stretch(p[0]), stretch(p[1]), stretch(p[2])}; }
inline Pixel stretched(const Pixel &p, const Pixel &, const FormatterInfo_t &) { return stretch(p); }

}  // namespace formatters
