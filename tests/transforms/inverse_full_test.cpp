/*
 * Tests the full-resolution inverse transforms. Coefficients are put into the layout that the
 * classes read, transformed as one macroblock of eight blocks, and compared with the reference
 * model, with exact floating-point samples, or with a second run on input prepared by hand. By
 * default a sample is a word of 14 bits with the level added, so a shift by 14 - depth brings it
 * back to its own depth. transformed sets the parameters before each run, so options do not carry
 * over.
 */
#include <gtest/gtest.h>

#include <numeric>

#include "Common/transforms/IDCT_FullRes_IEEE.h"
#include "Common/transforms/InverseKernels.h"
#include "transforms/inverse_helpers.h"

using namespace transforms;

namespace {

std::unique_ptr<CInverseDCT> simd(int depth) {
  if (depth == 8) return std::make_unique<COptIDCT_8Bit_FullRes_IEEE>();
  if (depth == 10) return std::make_unique<COptIDCT_10Bit_FullRes_IEEE>();
  return std::make_unique<COptIDCT_12Bit_FullRes_IEEE>();
}

std::unique_ptr<CInverseDCT> scalar(int depth) {
  if (depth == 8) return std::make_unique<CBaseIDCT_8Bit_FullRes_IEEE>();
  return std::make_unique<CBaseIDCT_10Bit_FullRes_IEEE>();
}

}  // namespace

TEST(InverseFull, EqualsTheModel) {
  static RandomBlocks random;  // goes on when the test is repeated
  for (const int depth : {8, 10, 12})
    for (int i = 0; i < 40'000; ++i) {
      Macroblock data, expected;
      for (int block = 0; block < 8; ++block) {
        const model::Block coefficients = random.coefficients(depth);
        put(coefficients, &data[64 * block]);
        model::Block samples;
        model::inverseFull(depth, coefficients, samples);
        std::copy(samples.begin(), samples.end(), &expected[64 * block]);
      }
      ASSERT_EQ(transformed(*simd(depth), data), expected) << depth << " bits, macroblock " << i;
    }
}

TEST(InverseFull, StaysCloseToTheExactTransform) {
  const struct {
    int depth;
    double bound;
  } cases[] = {{8, 0.7}, {10, 0.82}, {12, 1.7}};
  RandomBlocks random;
  for (const auto &[depth, bound] : cases)
    for (int i = 0; i < 1000; ++i) {
      const auto [data, exact] = pictureBlocks(depth, random);
      const Macroblock samples = transformed(*simd(depth), data);
      for (size_t k = 0; k < exact.size(); ++k) {
        // The exact samples are signed; the level moves them to 0 and up, and the clamp repeats
        // the limit of the output. At 8 bits -130 becomes -2 and then 0, while -3.4 becomes 124.6,
        // which a word of 8000 meets with 8000 >> 6 = 125.
        const double level = 1 << (depth - 1), limited = std::clamp(exact[k] + level, 0.0, 2 * level - 1);
        ASSERT_LE(std::abs((samples[k] >> (14 - depth)) - limited), bound) << depth << " bits";
      }
      if (depth == 12) continue;
      const Macroblock plain = transformed(*scalar(depth), data);
      // A difference of 64 is one step of an 8-bit sample in a 14-bit word; at 10 bits the two
      // classes have to agree exactly.
      for (size_t k = 0; k < exact.size(); ++k)
        ASSERT_LE(std::abs(samples[k] - plain[k]), depth == 8 ? 64 : 0) << "scalar class, " << depth << " bits";
    }
}

TEST(InverseFull, KnowsFlatBlocksInAdvance) {
  const auto compare = []<int depth>() {
    for (int dc = -32768; dc < 32768; ++dc) {
      alignas(16) int16_t data[64] = {int16_t(dc)};
      Short8 block[8];
      for (int i = 0; i < 8; ++i) block[i] = Short8::load(data + 8 * i);
      if (depth == 8) scaleBlock(block);
      inverseBlock<depth>(block);
      for (int y = 0; y < 8; ++y) {
        // Row y is checked at column y, so the eight comparisons touch each row and each column
        // once. The store may overwrite data, which was loaded into block before.
        block[y].store(data);
        ASSERT_EQ(data[y], flatSum<depth>(dc, y)) << depth << " bits, " << dc << ", row " << y;
      }
    }
  };
  compare.operator()<8>();
  compare.operator()<10>();
  compare.operator()<12>();
}

// Each option gives what the plain transform gives for coefficients that were treated the same way before.
TEST(InverseFull, TreatsItsInputAsAsked) {
  RandomBlocks random;
  std::array<int16_t, 64> weights[2];  // of luma and of chroma
  // Weights are 8, 16 and 24 in turn, and the chroma table runs one step ahead, so that a mix-up
  // of the tables shows. Multiples of 8 make the division by 8 in weighted exact.
  for (int i = 0; i < 128; ++i) weights[i / 64][i % 64] = int16_t(8 * (1 + (i / 64 + i % 64) % 3));
  for (const int depth : {8, 10, 12}) {
    const Macroblock data = pictureBlocks(depth, random).coefficients;
    const auto expect = [&](const char *what, auto family, DCTInfo_t info, auto arrival, auto treated) {
      Macroblock given, plain;
      for (int i = 0; i < 512; ++i) {
        const int block = i / 64 * 64;
        // The value that arrives at i belongs at arrival(i) of the layout. given keeps the order
        // of arrival and leaves the work to the option; plain has it done already.
        given[i] = data[block + arrival(i % 64)];
        plain[block + arrival(i % 64)] = int16_t(treated(given[i], weights[i >= 256], i % 64));
      }
      info.lumaWeightTable = weights[0].data(), info.chromaWeightTable = weights[1].data();
      EXPECT_EQ(transformed(*family(depth), given, info), transformed(*family(depth), plain)) << what << ", " << depth;
    };
    const auto inPlace = [](int i) { return i; };
    const auto natural = [](int i) { return BitReversal[i]; };
    const auto scan = [](int i) { return IZigZag88[i]; };
    const auto same = [](int value, auto &, int) { return value; };
    const auto weighted = [&](int value, auto &table, int i) { return value * table[i] / (depth == 8 ? 1 : 8); };
    expect("natural order", simd, {.transposedInput = 1}, natural, same);
    if (depth != 12) expect("scalar, natural order", scalar, {.transposedInput = 1}, natural, same);
    if (depth == 8) {
      expect("scan order", simd, {.reorderInput = 1}, scan, same);
      expect("weights", simd, {.weightingMode = 1}, inPlace, weighted);
      expect("scalar, weights", scalar, {.weightingMode = 1}, natural, weighted);
      Macroblock scaled = data;
      // Without clampInput the 8-bit class expects coefficients multiplied by 16. The largest here
      // is 8 * 128 = 1024 in size, so 16384 still fits into 16 bits.
      for (int16_t &value : scaled) value = int16_t(16 * value);
      EXPECT_EQ(transformed(*simd(8), scaled, {.clampInput = 0}), transformed(*simd(8), data)) << "scaled already";
    } else {
      const auto both = [](int i) { return BitReversal[IZigZag88[i]]; };
      expect("weights", simd, {.weightingMode = 1}, scan, weighted);
      expect("weights, then natural order", simd, {.weightingMode = 1, .transposedInput = 1}, both, weighted);
      // The scalar class has its weights in natural order, and products of 16 bits.
      const auto byPlace = [&](int value, auto &table, int i) { return int16_t(value * table[both(i)]) / 8; };
      // At 10 bits the product wraps before the division: 2000 * 24 = 48000 becomes -17536, and
      // then -2192 instead of 6000.
      if (depth == 10) expect("scalar, weights", scalar, {.weightingMode = 1}, scan, byPlace);
    }
  }
}

// Every block counts as one with an odd sum, which the lowest bit of its last coefficient brings about.
TEST(InverseFull, ControlsMismatchWhenAsked) {
  RandomBlocks random;
  for (int i = 0; i < 20; ++i) {
    const Macroblock data = pictureBlocks(8, random, 1).coefficients;
    Macroblock odd = data;
    // A block with a sum of 40 and a last value of 0 gets 1 there, for a sum of 41; a last value
    // of 3 becomes 2, for 39. Odd sums stay.
    for (auto block = odd.begin(); block != odd.end(); block += 64)
      if (std::accumulate(block, block + 64, 0) % 2 == 0) block[63] ^= 1;
    ASSERT_EQ(transformed(*simd(8), data, {.mismatchControl = 1}), transformed(*simd(8), odd));
  }
}

TEST(InverseFull, DeliversSignedSamplesWhenAsked) {
  RandomBlocks random;
  const auto check = [&](CInverseDCT &transform, int depth, int tolerance) {
    const Macroblock data = pictureBlocks(depth, random, 1).coefficients;
    // With altScaling a word holds the signed sample itself: 8000 at 8 bits is 125, or -3 with the
    // level of 128 taken off.
    const Macroblock samples = transformed(transform, data), without = transformed(transform, data, {.altScaling = 1});
    for (int i = 0; i < 512; ++i)
      EXPECT_NEAR(without[i], (samples[i] >> (14 - depth)) - (1 << (depth - 1)), tolerance) << depth << " bits";

    const DCTInfo_t planar{.planarOutput = 1, .planarWidth = 16, .altScaling = 1};
    const Macroblock planes = transformed(transform, data, planar);
    EXPECT_TRUE(std::equal(&without[0], &without[8], &planes[0])) << depth << " bits, planar";
  };
  for (const int depth : {8, 10, 12}) check(*simd(depth), depth, depth == 8);
  for (const int depth : {8, 10}) check(*scalar(depth), depth, 0);
}
