#pragma once

#include <random>

#include "reference/model.h"

// Blocks of every kind that decoders meet: sparse and dense, small and large, and sometimes nothing but extremes.
class RandomBlocks {
 public:
  model::Block coefficients(int depth) {
    const int kind = int(engine() % 8);
    const int largest = kind == 0 ? 32767 : depth == 8 ? 2047 : 4095;
    const int range = kind < 2 ? largest : largest >> engine() % 10, count = 1 + int(engine() % 64);
    model::Block block{};
    for (int i = 0; i < count; ++i) {
      const int place = int(engine() % 64), value = int(engine() % (2 * range + 1)) - range;
      block[place] = int16_t(kind == 2 ? (value < 0 ? -range - 1 : range) : value);
    }
    return block;
  }

  // Signed samples: noise of any strength, two-level patterns, edges.
  model::Block samples(int depth) {
    const int half = 1 << (depth - 1), strength = half >> engine() % 8, kind = int(engine() % 3);
    const int level = int(engine() % (2 * (half - strength) + 1)) - (half - strength);
    const uint32_t edge = engine();
    model::Block block;
    for (int i = 0; i < 64; ++i) {
      const bool high = kind == 1 ? engine() % 2 : edge >> (i % 8 + (edge >> 20) % 8 * (i / 8)) % 16 & 1;
      const int value = kind == 0 ? int(engine() % (2 * strength)) - strength : high ? strength - 1 : -strength;
      block[i] = int16_t(level + value);
    }
    return block;
  }

 private:
  std::minstd_rand engine;
};
