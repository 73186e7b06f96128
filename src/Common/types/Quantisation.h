// What a level is worth, for the encoder and the decoder alike.
#pragma once
#include <cstdint>

#include "Common/types/VcId.h"

namespace catalogue {

// One step of the quantiser is weight * scale / 2^shift.
constexpr uint32_t quantiserShift(const struct_vc_id &vcid) {
  return vcid.bitDepth == 10 && vcid.family != KRO_COMPRESSION_444 && vcid.compressionID != 1271 ? 3 : 5;
}

// The magnitude of a coefficient whose level isn't 0: the middle of its step, or the level itself where a step is 1.
// `product` is weight * scale. The sums stay below 2^31.
constexpr uint32_t dequantised(uint32_t level, uint32_t product, uint32_t shift) {
  const uint32_t divisor = 1u << shift;
  return (level * product + product / 2 + (product == divisor ? 0 : divisor / 2)) >> shift;
}

}  // namespace catalogue
