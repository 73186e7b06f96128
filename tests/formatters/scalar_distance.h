// How far the samples of a scalar output class may be from the model's, which are those of the SIMD class.
#pragma once

#include <gtest/gtest.h>

#include "Common/types/RasterLayout.h"
#include "reference/lines.h"

namespace scalar_distance {

// In stored units.
struct Limits {
  uint32_t types;
  bool rgb;
  int of8Bits, ofDeeper, ofLines, ofRGB;  // once each sample is limited to the range of the other
  int asItIs;
};
constexpr Limits limits[] = {
    {model::type8, false, 0, 0, 0, 1, 1},
    {model::typeSplit10 | model::typeV210, false, 0, 0, 0, 0, 7},
    {model::type10In16, false, 0, 0, 0, 0, 511},
    {model::type2_14, false, 0, 0, 0, 1, 145},
    {model::type8, true, 1, 1, 1, 0, 1},
    {model::type16, true, 0, 0, 0, 0, 511},  // only ever RGB-coded
    {model::type10In16, true, 64, 128, 64, 0, 448},
    {model::type2_14, true, 10, 27, 27, 0, 131},
};

// 4:4:4 YCbCr of the other types is written by the RGB classes in both families.
inline bool hasScalarClass(const model::LineFormat &f) {
  const bool ycbcr444 = !model::is422(f.componentOrder) && model::holdsYCbCr(f);
  return f.componentType != model::type12In16 && !(ycbcr444 && f.componentType == model::type2_14);
}

struct Distance {
  int limited, asItIs;
};

inline Distance allowed(const model::LineFormat &f, int depth, bool chroma) {
  const bool rgb = !model::is422(f.componentOrder), bytes = f.componentType == model::type8;
  const Limits &row = *std::ranges::find_if(limits, [&](auto &l) { return l.types & f.componentType && l.rgb == rgb; });
  if (!f.codedRGB) return {f.resampled ? row.ofLines : depth == 8 ? row.of8Bits : row.ofDeeper, row.asItIs};
  // The scalar classes cut RGB to 8 bits before the matrix of 8-bit YCbCr, and round it to 10 bits for an RGB raster.
  if (bytes && chroma) return {2, 2};
  if (bytes && f.resolution > 1) return {1, row.asItIs};
  return {depth == 12 ? 10 : row.ofRGB, row.asItIs};
}

// Scalar RGB begins at 1 in bytes and ends at the 10-bit code 1023, even where the colour volume sets no limits.
inline int inScalarRange(const model::LineFormat &f, int stored) {
  if (model::is422(f.componentOrder)) return stored;
  if (f.componentType == model::type8) return std::max(stored, 1);
  return f.componentType == model::type2_14 ? std::min(stored, model::to2_14(1023 << 6, false)) : stored;
}

// Compares the samples of a line, alpha apart, and then gives it the model's bytes. What still differs afterwards has
// been written outside the lines.
inline testing::AssertionResult settleLine(const model::LineFormat &f, int depth, int pixels, model::LinePlace at,
                                           uint8_t *written, const uint8_t *expected) {
  const std::string_view order = model::memoryOrder(f.componentOrder);
  const bool pairs = model::is422(f.componentOrder), converted = pairs == f.codedRGB;
  const size_t samples = size_t(pixels) * (pairs ? 2 : order.size());
  for (size_t i = 0; i < samples; ++i) {
    const char component = order[i % order.size()];
    if (component == '3') continue;
    const bool chroma = pairs && component != '0';
    const int scalar = model::getSample(f.componentType, written + at.line, written + at.lowBits, i);
    const int simd = model::getSample(f.componentType, expected + at.line, expected + at.lowBits, i);
    const int limited = std::clamp(scalar, model::storedValue(f, 0, chroma, converted),
                                   model::storedValue(f, 65535, chroma, converted));
    const Distance most = allowed(f, depth, chroma);
    if (std::abs(limited - inScalarRange(f, simd)) > most.limited || std::abs(scalar - simd) > most.asItIs)
      return testing::AssertionFailure() << "sample " << i << " is " << scalar << ", the model's " << simd;
  }
  const RasterLayout layout{DF_ComponentType_t(f.componentType), int(samples) / pixels};
  std::copy_n(expected + at.line, layout.lineBytes(size_t(pixels)), written + at.line);
  if (layout.hasLowBits()) std::copy_n(expected + at.lowBits, samples / 4, written + at.lowBits);
  return testing::AssertionSuccess();
}

}  // namespace scalar_distance
