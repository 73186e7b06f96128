/*
 * Pins down how widenChromaTo422 turns the one block of each chroma component into two. widened()
 * sets up a ramp, runs the pass and checks that luma is left alone; column() and row() then read
 * the result back through codes() as 8-bit values, to be compared with the sequences written out
 * in the tests.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <vector>

#include "Common/InputOutPutFormater/plain/ChromaPass.h"

using namespace formatters;

namespace {

constexpr int cb = 256, cr = 384;
using Macroblock = std::array<int16_t, 512>;
using Codes = std::vector<int>;

// Sample i of a first chroma block has the 8-bit code 2 i, so that every mean is a code too.
Macroblock widened(ChromaFormat format, ChromaBlock arrangement, bool splitRuns = false) {
  Macroblock samples;
  // The filler also lies in the second chroma blocks. As 12345 % 64 is 57, codes() fails on any of
  // it that the pass has left there.
  samples.fill(12345);
  // The low six bits are all set and must be cut before a mean is taken: 191 and 319 become 128
  // and 256, whose mean 192 is code 3.
  for (int i = 0; i < 64; ++i) samples[cb + i] = samples[cr + i] = int16_t(128 * i + 63);
  widenChromaTo422(samples.data(), format, arrangement, splitRuns);
  EXPECT_EQ(std::count(samples.begin(), samples.begin() + cb, 12345), cb);
  return samples;
}

Codes codes(const Macroblock &samples, int first, int step, int count) {
  Codes found;
  for (int i = 0; i < count; ++i) {
    EXPECT_EQ(samples[first + i * step] % 64, 0);
    found.push_back(samples[first + i * step] / 64);
  }
  return found;
}
Codes column(const Macroblock &samples, int component, int x) { return codes(samples, component + x, 8, 16); }
Codes row(const Macroblock &samples, int component, int y) { return codes(samples, component + 8 * y, 1, 8); }

TEST(ChromaPass, InterpolatesLinesWithinEachField) {
  const Macroblock straight = widened(CHROMA_FORMAT_420_FIELDS, ChromaBlock::straight);
  EXPECT_EQ(column(straight, cr, 0), Codes({0, 16, 16, 32, 32, 48, 48, 64, 64, 80, 80, 96, 96, 112, 96, 112}));
  EXPECT_EQ(column(straight, cb, 0), Codes({0, 16, 0, 16, 16, 32, 32, 48, 48, 64, 64, 80, 80, 96, 96, 112}));
  EXPECT_EQ(row(straight, cr, 1), Codes({16, 18, 20, 22, 24, 26, 28, 30}));

  const Macroblock folded = widened(CHROMA_FORMAT_420_FIELDS, ChromaBlock::folded);
  EXPECT_EQ(column(folded, cr, 0), Codes({0, 16, 16, 32, 32, 48, 44, 44, 56, 40, 40, 24, 24, 8, 24, 8}));
  EXPECT_EQ(row(folded, cr, 1), Codes({16, 18, 20, 22, 80, 82, 84, 86}));
  EXPECT_EQ(row(folded, cb, 15), Codes({8, 10, 12, 14, 72, 74, 76, 78}));
}

TEST(ChromaPass, InterpolatesSamplesWithinARun) {
  const Macroblock straight = widened(CHROMA_FORMAT_411, ChromaBlock::straight);
  EXPECT_EQ(row(straight, cb, 1), Codes({16, 17, 18, 19, 20, 21, 22, 23}));
  EXPECT_EQ(row(straight, cr, 9), Codes({24, 25, 26, 27, 28, 29, 30, 30}));
  EXPECT_EQ(row(widened(CHROMA_FORMAT_411, ChromaBlock::straight, true), cb, 1),
            Codes({16, 17, 18, 19, 20, 21, 22, 22}));

  const Macroblock folded = widened(CHROMA_FORMAT_411, ChromaBlock::folded);
  EXPECT_EQ(column(folded, cr, 0), Codes({0, 16, 32, 48, 56, 40, 24, 8, 64, 80, 96, 112, 120, 104, 88, 72}));
  // The last value, 91, is the mean of 62 and of 120, the first sample of the same line in the
  // second block.
  EXPECT_EQ(row(folded, cb, 4), Codes({56, 57, 58, 59, 60, 61, 62, 91}));
}

TEST(ChromaPass, OnlyFoldedBlocksRoundTheirMeansUp) {
  for (const ChromaBlock arrangement : {ChromaBlock::straight, ChromaBlock::folded}) {
    Macroblock samples{};
    samples[cb] = 63, samples[cb + 1] = 64;
    widenChromaTo422(samples.data(), CHROMA_FORMAT_411, arrangement, false);
    EXPECT_EQ(samples[cb + 1], arrangement == ChromaBlock::folded ? 64 : 0);
  }
}

}  // namespace
