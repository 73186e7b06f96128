#pragma once

#include <algorithm>
#include <cstddef>

#include "Common/types/descriptors.h"

// How the samples of a raster's line are stored.
struct RasterLayout {
  DF_ComponentType_t type = DF_COMPONENT_UCHAR;
  int samplesPerPixel = 2;  // 2 in 4:2:2, else 3 or 4

  // 0 for an unknown type. V210 and split 10-bit count as 8-bit samples.
  constexpr int sampleBytes() const {
    constexpr uint32_t bytes = DF_COMPONENT_UCHAR | DF_COMPONENT_10BIT_2_8 | DF_COMPONENT_V210;
    constexpr uint32_t words = DF_COMPONENT_UCHAR_10BITIN | DF_COMPONENT_USHORT_10_6 | DF_COMPONENT_USHORT_2_14 |
                               DF_COMPONENT_SHORT | DF_COMPONENT_USHORT_12_4;
    return type & bytes ? 1 : type & words ? 2 : type == DF_COMPONENT_FLOAT ? 4 : 0;
  }

  // The two lowest bits of the samples lie in a plane of their own, whose lines are a quarter as long.
  constexpr bool hasLowBits() const { return type == DF_COMPONENT_10BIT_2_8; }

  // Of a packed line. 4:2:2 has no room for half a pair; V210 takes whole groups of six pixels.
  constexpr size_t lineBytes(size_t pixels) const {
    if (samplesPerPixel == 2) pixels -= pixels % 2;
    return type == DF_COMPONENT_V210 ? (pixels + 5) / 6 * 16 : pixels * size_t(samplesPerPixel * sampleBytes());
  }

  // From a line to the next. Row bytes of 0 mean packed lines.
  constexpr size_t pitch(size_t rowBytes, size_t pixels) const { return std::max(rowBytes, lineBytes(pixels)); }
};

// No samples a pixel for an unknown colour space.
constexpr RasterLayout layoutOf(DF_ComponentType_t type, DF_ColorSpace_t space, DF_ColorComponentOrder_t order) {
  const bool pairs = space == DF_CS_YCBCR_601 || space == DF_CS_YCBCR_709;
  const int samples = pairs ? 2 : space == DF_CS_SINGLE ? 1 : space == DF_CS_RGB ? 4 : 0;
  return {type, samples && (order == DF_ORDER_RGB || order == DF_ORDER_BGR) ? 3 : samples};
}
