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

 private:
  std::minstd_rand engine;
};
