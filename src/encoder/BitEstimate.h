#pragma once
#include <cstdint>

#include "levels/FrameArrays.h"

namespace encoder {

// Estimates the bits of a macroblock at every quantiser level from three counts: of its levels at scale 1 that are
// above each of three thresholds. It only has to come near: where it matters, bits are counted.
struct BitModel {
  uint8_t thresholds[3];
  float bitsPerLevel[3][levelCount];

  LevelBitCosts LinearModelBitCostEstimation(const uint16_t (&counts)[3], uint32_t overheadBits) const;
};

const BitModel &bitModelOf(uint32_t compressionID);

}  // namespace encoder
