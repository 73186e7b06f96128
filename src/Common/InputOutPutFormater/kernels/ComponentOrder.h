#pragma once

#include <cstdint>

#include "kro.h"

namespace formatters {

// How samples stand in a raster. They are packed as Cb Y Cr Y or R G B A and then shuffled, so that an order is data
// and not a branch.
struct ComponentOrder {
  alignas(16) uint8_t shuffle[16] = {};      // of four such groups of bytes
  alignas(16) uint8_t unshuffle[16] = {};    // back; what isn't stored becomes 0
  alignas(16) uint8_t wordShuffle[16] = {};  // of two groups of words
  alignas(16) uint8_t wordUnshuffle[16] = {};
  DF_ColorComponentOrder_t order;
  int samplesPerPixel;

  // `places` are those of the stored samples among the four.
  template <class... Place>
  constexpr ComponentOrder(DF_ColorComponentOrder_t order, int samplesPerPixel, Place... places)
      : order(order), samplesPerPixel(samplesPerPixel) {
    const int place[] = {places...}, stored = sizeof...(places);
    for (uint8_t &byte : unshuffle) byte = 0x80;
    for (int i = 0; i < 16; ++i) {
      const int at = i / stored * 4 + place[i % stored];
      shuffle[i] = uint8_t(i < 4 * stored ? at : 0x80);
      if (i < 4 * stored) unshuffle[at] = uint8_t(i);
    }
    for (int i = 0; i < 16; ++i) {
      const auto widened = [i](int sample) { return uint8_t(sample < 8 ? 2 * sample + i % 2 : 0x80); };
      wordShuffle[i] = widened(shuffle[i / 2]);
      wordUnshuffle[i] = widened(unshuffle[i / 2]);
    }
  }
};

constexpr ComponentOrder componentOrders[] = {
    {DF_ORDER_CBYCRY, 2, 0, 1, 2, 3}, {DF_ORDER_YCBYCR, 2, 1, 0, 3, 2}, {DF_ORDER_ARGB, 4, 3, 0, 1, 2},
    {DF_ORDER_BGRA, 4, 2, 1, 0, 3},   {DF_ORDER_RGBA, 4, 0, 1, 2, 3},   {DF_ORDER_ABGR, 4, 3, 2, 1, 0},
    {DF_ORDER_RGB, 3, 0, 1, 2},       {DF_ORDER_BGR, 3, 2, 1, 0},
};

// 4:2:2 rasters are Y Cb Y Cr unless they say otherwise. Null when others have none of the six orders of R, G and B.
inline const ComponentOrder *componentOrder(DF_ColorComponentOrder_t order, bool pairs) {
  if (pairs) return &componentOrders[order != DF_ORDER_CBYCRY];
  for (const ComponentOrder &known : componentOrders)
    if (known.order == order && known.samplesPerPixel > 2) return &known;
  return nullptr;
}

}  // namespace formatters
