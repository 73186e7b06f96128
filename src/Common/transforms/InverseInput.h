#pragma once

#include <algorithm>

#include "Common/transforms/CoefficientOrder.h"

// Coefficients that arrive in another order, or to be weighted first. No configuration of the codec asks for either.
namespace transforms {

constexpr int placeInBlock(int entry, bool scanOrder, bool naturalOrder) {
  const int place = scanOrder ? IZigZag88[entry] : entry;
  return naturalOrder ? BitReversal[place] : place;
}

constexpr int16_t saturated(int value) { return int16_t(std::clamp(value, -32768, 32767)); }

}  // namespace transforms
