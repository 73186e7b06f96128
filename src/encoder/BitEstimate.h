#pragma once
#include <cstdint>

#include "levels/FrameArrays.h"

namespace encoder {

// Estimates the bits of a macroblock at every quantiser level from three counts: of its levels at scale 1 that are
// above each of three thresholds. It only has to come near: where it matters, bits are counted.
struct BitModel {
  uint8_t thresholds[3];
  float levelCoefs[3][levelCount];  // bits for each one of a count; never negative

  LevelBitCosts LinearModelBitCostEstimation(const uint16_t (&counts)[3], uint32_t overheadBits) const;
};

// An ID without a model of its own borrows one.
const BitModel &bitModelOf(uint32_t compressionID);

}  // namespace encoder
