#pragma once

#include <gtest/gtest.h>

#include <cmath>
#include <memory>
#include <numbers>
#include <random>

#include "Common/transforms/BlockTypes.h"
#include "Common/transforms/CInverseDCT.h"
#include "Common/transforms/CoefficientOrder.h"
#include "reference/transform.h"

// Blocks of every kind that decoders meet: sparse and dense, small and large, and sometimes nothing but extremes.
class RandomBlocks {
 public:
  model::Block coefficients(int depth) {
    const int kind = int(engine() % 8), largest = kind == 0 ? 32767 : depth == 8 ? 2047 : 4095;
    // Around 1060 a lane of 10 or 12 bits outgrows the 16-bit arithmetic.
    const int range = kind == 1 ? 1020 + int(engine() % 80) : largest >> engine() % 10;
    const int count = kind == 1 ? 1 + int(engine() % 4) : 1 + int(engine() % 64);
    model::Block block{};
    for (int i = 0; i < count; ++i) {
      const int place = int(engine() % 64), value = int(engine() % (2 * range + 1)) - range;
      block[place] = int16_t(kind > 2 ? value : value < 0 ? -range - 1 : range);
    }
    return block;
  }

  // Signed samples: noise of any strength, two-level patterns, edges; with less contrast than the depth allows.
  model::Block samples(int depth, int lessBits) {
    const int half = 1 << (depth - 1 - lessBits), strength = std::max(1, half >> engine() % 8),
              kind = int(engine() % 3);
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

struct alignas(16) Macroblock : std::array<int16_t, 8 * 64> {};

inline void put(const model::Block &coefficients, int16_t *block) {
  for (int n = 0; n < 64; ++n) block[BitReversal[n]] = coefficients[n];
}

// One macroblock, in place unless it goes to planes.
inline Macroblock transformed(CInverseDCT &transform, const Macroblock &given, const DCTInfo_t &info = {},
                              const IDCTStruct &idct = {}) {
  transform.SetInverseDCTParameters(&info);
  Macroblock data = given;
  const int16_t *const source = info.planarOutput ? given.data() : data.data();
  EXPECT_EQ(transform.InverseDCT(source, data.data(), 8, BlockTypes_422.data(), &idct), 0);
  return data;
}

// Random pictures as an encoder would deliver them, rounded, and the exact samples of the rounded coefficients.
struct PictureBlocks {
  Macroblock coefficients;
  std::array<double, 8 * 64> exact;
};

inline PictureBlocks pictureBlocks(int depth, RandomBlocks &random, int lessBits = 0) {
  static const auto cosines = [] {
    std::array<std::array<double, 8>, 8> c{};
    for (int u = 0; u < 8; ++u)
      for (int x = 0; x < 8; ++x)
        c[u][x] = std::cos((2 * x + 1) * u * std::numbers::pi / 16) * (u ? 0.5 : std::sqrt(0.125));
    return c;
  }();
  const auto sum = [](auto value) {
    double total = 0;
    for (int i = 0; i < 64; ++i) total += value(i / 8, i % 8);
    return total;
  };
  const double scale = depth == 12 ? 0.25 : 1;
  PictureBlocks picture;
  for (int start = 0; start < 512; start += 64) {
    const model::Block samples = random.samples(depth, lessBits);
    model::Block coefficients;
    for (int n = 0; n < 64; ++n)
      coefficients[n] = int16_t(std::lround(
          scale * sum([&](int y, int x) { return samples[8 * y + x] * cosines[n / 8][y] * cosines[n % 8][x]; })));
    for (int n = 0; n < 64; ++n)
      picture.exact[start + n] =
          sum([&](int v, int u) { return coefficients[8 * v + u] * cosines[v][n / 8] * cosines[u][n % 8]; }) / scale;
    put(coefficients, &picture.coefficients[start]);
  }
  return picture;
}
