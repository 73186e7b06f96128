// The choice of quantiser levels against plain transcriptions of its rules.
#include <gtest/gtest.h>

#include <cmath>
#include <numeric>
#include <random>

#include "Common/types/status.h"
#include "kro/catalogue.h"
#include "levels/CodeTables.h"
#include "ratecontrol/BitCounter.h"
#include "ratecontrol/HDEncMainBody.h"
#include "ratecontrol/JobInterleaving.h"

namespace {

using namespace encoder;
using Random = std::mt19937;

// Blocks from empty to full of the largest levels, as stage 1 leaves them.
void fillLevels(FrameArrays &frame, uint32_t macroblocks, int maxLevel, Random &random) {
  for (uint32_t m = 0; m < macroblocks; ++m) {
    frame.mbOverheadBits[m] = uint16_t(random() % 200);
    // Density is the chance in 64 that a coefficient is drawn at all, from 0 for empty blocks to
    // 64. The range is a power of two from 1 to 8192, and a range of 1 yields zeros too.
    const uint32_t density = random() % 65, range = 1u << random() % 14;
    for (size_t b = m * size_t(frame.blocksPerMacroblock); b < (m + 1) * size_t(frame.blocksPerMacroblock); ++b) {
      frame.levels[b].value[0] = 0;
      // Gives each block its own entry in magnitudes, at the same index as its levels.
      frame.magnitudesAt[b] = uint32_t(b);
      frame.magnitudes[b].value[0] = 0;
      for (int k = 1; k < 64; ++k) {
        const int magnitude = random() % 64 < density ? std::min<int>(int(random() % range), maxLevel) : 0;
        // The signed bytes hold at most 127, while magnitudes keeps the full value: 300 is stored
        // as 127 or -127 there and as 300 here.
        const int stored = std::min(magnitude, 127);
        frame.levels[b].value[k] = int8_t(random() % 2 ? stored : -stored);
        frame.magnitudes[b].value[k] = uint16_t(magnitude);
      }
    }
  }
}

// The reference count. Each level step halves the magnitudes, rounding down, and zeros are charged
// with the next nonzero value. Magnitudes 5, 0, 3 at level 1 become 2, 0, 1 and cost a 2 without a
// run plus a 1 after a run of 1. At level 2 they become 1, 0, 0, and the trailing zeros add
// nothing.
int plainBits(const FrameArrays &frame, const CodeTables &codes, uint32_t m, int level) {
  int bits = frame.mbOverheadBits[m];
  for (size_t b = m * size_t(frame.blocksPerMacroblock); b < (m + 1) * size_t(frame.blocksPerMacroblock); ++b)
    for (int k = 1, run = 0; k < 64; ++k) {
      const int magnitude = frame.magnitudes[b].value[k] >> level;
      bits += magnitude ? codes.levelBits(run > 0, magnitude) + codes.runBits(run) : 0;
      run = magnitude ? 0 : run + 1;
    }
  return bits;
}

TEST(BitCounter, EqualsTheCodes) {
  Random random(1);
  for (const int id : {1238, 1235, 1256, 1252}) {
    const struct_vc_id &vcid = *find_vcid_struct(uint16_t(id));
    const CodeTables codes(vcid);
    const ratecontrol::BitCounter counter(codes);
    FrameArrays frame;
    frame.resize(3000, vcid.family == KRO_COMPRESSION_444 ? 12 : 8);
    fillLevels(frame, 3000, codes.maxLevel, random);
    for (uint32_t m = 0; m < 3000; ++m) {
      // Asks for one to three neighbouring levels at once, starting anywhere from 0 to 10, so
      // levels up to 12 are covered.
      const int low = int(random() % 11), levels = 1 + int(random() % 3);
      uint16_t bits[3];
      counter.count(frame, m, low, levels, bits);
      for (int i = 0; i < levels; ++i)
        ASSERT_EQ(bits[i], plainBits(frame, codes, m, low + i)) << id << ", level " << low + i;
    }
  }
}

TEST(JobInterleaving, GivesEveryMacroblockToOneJob) {
  for (const uint32_t jobs : {1u, 2u, 5u, 6u, 48u}) {
    std::vector<int> owners(35 * 22);
    std::vector<uint32_t> list;
    for (uint32_t job = 0; job < jobs; ++job) {
      // The list is reused without being cleared, so each call must replace its contents.
      // Otherwise macroblocks of earlier jobs would be counted again and the owners would exceed
      // 1.
      ratecontrol::listMacroblocks(job, jobs, 35, 22, 0, list);
      for (const uint32_t m : list) ++owners[m];
    }
    EXPECT_EQ(owners, std::vector<int>(owners.size(), 1)) << jobs;
  }
  // Neighbouring rows begin far apart.
  std::vector<uint32_t> columns;
  for (uint32_t row = 0; row < 6; ++row) columns.push_back(ratecontrol::firstColumn(1, row, 6));
  // The six rows start in six different columns, so the job is spread over the whole width.
  EXPECT_EQ(columns, (std::vector<uint32_t>{1, 3, 5, 4, 2, 0}));
}

// The search as a plain loop over all levels of all macroblocks.
struct PlainSearch {
  const FrameArrays &frame;
  uint32_t count, target;
  std::vector<int> levels;

  // Picks for each macroblock the level with the least distortion + lambda * bits, where level q
  // has distortion 4^q. A lambda of 0 gives the finest level allowed, a huge one the cheapest. The
  // strict comparison leaves ties to the finer level.
  uint32_t evaluate(double lambda, uint32_t &distortion) {
    uint32_t bits = distortion = 0;
    levels.clear();
    for (uint32_t m = 0; m < count; ++m) {
      double least = 1e27;
      int best = 0;
      for (int q = frame.levelLimits[m].low; q <= frame.levelLimits[m].high; ++q) {
        const double j = double(1 << 2 * q) + double(frame.levelBitCosts[m].bits[q]) * lambda;
        if (j < least) least = j, best = q;
      }
      bits += frame.levelBitCosts[m].bits[best], distortion += 1u << 2 * best;
      levels.push_back(best);
    }
    return bits;
  }

  // Keeps two solutions around the target, one with too many bits (low lambda) and one that is
  // cheaper (high lambda), and replaces one of them in each round.
  double search() {
    double lambdaHigh = 1e8, lambdaLow = 0, lambda = 0, previous = 0;
    uint32_t bits = 0, distortion = 0, distortionHigh, distortionLow;
    uint32_t bitsHigh = evaluate(lambdaHigh, distortionHigh), bitsLow = evaluate(0, distortionLow);
    for (int i = 0; i < 30; ++i) {
      // When even the finest levels stay below the target, there is nothing to trade.
      if (i == 0 && bitsLow < target) return lambdaLow;
      // Equal bits on both sides would make the slope a division by zero.
      if (bitsLow == bitsHigh) return lambdaHigh;
      // The next lambda is the slope of the line between the two solutions. With 200 bits at
      // distortion 2 and 70 bits at distortion 32 it is 30 / 130, about 0.23.
      const double slope = std::abs((double(distortionLow) - distortionHigh) / (double(bitsLow) - bitsHigh));
      previous = lambda;
      // The same slope again would give the same solution, so the search has converged.
      if (slope == previous) return bitsLow < target ? lambdaLow : lambdaHigh;
      lambda = slope;
      bits = evaluate(lambda, distortion);
      if (bits == bitsHigh) return lambdaHigh;
      const double spare = double(target) - bits;
      // Less than 0.01 % below the target is close enough. Hitting it exactly does not count here
      // and continues on the high side.
      if (spare > 0 && spare < target * 0.0001) return lambda;
      if (bits > target)
        lambdaLow = lambda, bitsLow = bits, distortionLow = distortion;
      else
        lambdaHigh = lambda, bitsHigh = bits, distortionHigh = distortion;
    }
    return bits > target ? previous : lambda;
  }
};

// The scales have to come before the distortion type, which is refused with KRO_ERROR_SETUP as
// long as no valid scales are set.
int choose(FrameArrays &frame, std::span<const uint32_t> macroblocks, uint64_t target) {
  RDOptController controller;
  controller.SetQuantLevels(QuantLevels);
  controller.SetDistortionType(RDOPT_DISTORTION_QSCALE_SQUARED);
  controller.AssignBitCosts(&frame, macroblocks);
  controller.SetTargetBitRate(target);
  return controller.DoRateControl(false);
}

TEST(RDOptController, RefusesAnIncompleteSetUpAndGoesByItsScales) {
  FrameArrays frame;
  frame.resize(2, 8);
  const uint32_t macroblocks[] = {0, 1};
  frame.levelLimits[0] = frame.levelLimits[1] = {0, 2};
  // The limits stop at level 2, and 65535 fills the costs of the levels that may not be chosen.
  frame.levelBitCosts[0] = {100, 90, 20, 65535, 65535, 65535, 65535, 65535};
  frame.levelBitCosts[1] = {100, 60, 50, 65535, 65535, 65535, 65535, 65535};
  RDOptController controller;
  controller.SetTargetBitRate(165);
  const auto squared = RDOPT_DISTORTION_QSCALE_SQUARED;
  using Scales = std::vector<uint16_t>;

  EXPECT_EQ(controller.SetQuantLevels({}), KRO_ERROR_NOT_INITIALIZED);
  // Both lists are empty, but this one has an address: a missing list and an unusable one give
  // different errors.
  EXPECT_EQ(controller.SetQuantLevels({QuantLevels, 0}), KRO_ERROR_QUANT_LEVEL);
  // Scales must rise strictly and number at most eight, so a repeated, a falling and a ninth value
  // are each refused.
  for (const Scales &scales : {Scales{1, 2, 2}, Scales{2, 1}, Scales{1, 2, 3, 4, 5, 6, 7, 8, 9}})
    EXPECT_EQ(controller.SetQuantLevels(scales), KRO_ERROR_QUANT_LEVEL);
  EXPECT_EQ(controller.SetDistortionType(squared), KRO_ERROR_SETUP);
  EXPECT_EQ(controller.AssignBitCosts(nullptr, macroblocks), KRO_ERROR_NOT_INITIALIZED);
  EXPECT_EQ(controller.AssignBitCosts(&frame, macroblocks), 0);
  EXPECT_EQ(controller.DoRateControl(false), KRO_ERROR_NOT_INITIALIZED);

  // The second macroblock saves enough at level 1, the first one only at level 2.
  const std::pair<Scales, std::pair<int, int>> cases[] = {{{1, 2, 100}, {0, 1}}, {{1, 99, 100}, {2, 0}}};
  // Distortion is the square of the scale. With scales 1, 2, 100 the second macroblock saves 40
  // bits for 3 more distortion, and 100 + 60 = 160 bits fit into 165. With 1, 99, 100 level 1
  // costs nearly as much as level 2, so the 80 bits saved by the first macroblock are the better
  // bargain: 20 + 100 = 120.
  for (const auto &[scales, levels] : cases) {
    ASSERT_EQ(controller.SetQuantLevels(scales), 0);
    ASSERT_EQ(controller.SetDistortionType(squared), 0);
    // The refused type leaves the one set before in force, so the run that follows still succeeds.
    EXPECT_EQ(controller.SetDistortionType(RDOPT_DISTORTION_TYPE_t(2)), KRO_ERROR_DISTORTION_TYPE);
    EXPECT_EQ(controller.DoRateControl(false), 0);
    EXPECT_EQ((std::pair<int, int>(frame.mbLevel[0], frame.mbLevel[1])), levels);
  }
}

TEST(RDOptController, EqualsThePlainSearch) {
  Random random(2);
  for (int round = 0; round < 300; ++round) {
    const uint32_t count = 1 + random() % 500;
    FrameArrays frame;
    frame.resize(count, 8);
    std::vector<uint32_t> macroblocks(count);
    uint32_t finest = 0;
    for (uint32_t m = 0; m < count; ++m) {
      macroblocks[m] = m;
      const uint8_t low = round % 2 ? uint8_t(random() % 8) : 0;
      // Odd rounds allow at most three levels for a macroblock, low to low + 2 but not above 7.
      // Even rounds allow all eight.
      frame.levelLimits[m] = {low, round % 2 ? uint8_t(std::min(low + 2, 7)) : uint8_t(7)};
      uint32_t bits = 40 + random() % 4000;
      // Each level keeps 50 to 99 % of the bits of the one before, and the random 0 to 2 added on
      // top can make a coarser level slightly dearer.
      for (int q = 0; q < 8; ++q, bits = bits * (50 + random() % 50) / 100)
        frame.levelBitCosts[m].bits[q] =
            q < low || q > frame.levelLimits[m].high ? uint16_t(65535) : uint16_t(bits + random() % 3);
      finest += frame.levelBitCosts[m].bits[low];
    }
    // Targets range from 2 % to 112 % of the bits at the finest levels, which includes some out of
    // reach and some that need no search.
    const uint32_t target = uint32_t(finest * (0.02 + double(random() % 100) / 90));
    const int status = choose(frame, macroblocks, target);

    PlainSearch plain{frame, count, target, {}};
    // The last solution tried in the search need not belong to the lambda it returns, so the
    // levels are evaluated once more.
    uint32_t distortion, bits = plain.evaluate(plain.search(), distortion);
    EXPECT_EQ(status, bits > target ? KRO_ERROR_BIT_COST : 0);
    for (uint32_t m = 0; m < count; ++m) {
      ASSERT_EQ(frame.mbLevel[m], plain.levels[m]) << "round " << round;
      ASSERT_EQ(frame.mbBits[m], frame.levelBitCosts[m].bits[frame.mbLevel[m]]);
    }
  }
}

// Both the bits at level 0 and the distortion at level 7 add up to more than 32 bits.
TEST(RDOptController, SumsHugePictures) {
  constexpr uint32_t count = 300000;
  FrameArrays frame;
  // Resizes just the arrays this test reads or writes.
  frame.levelBitCosts.resize(count), frame.levelLimits.resize(count);
  frame.mbLevel.resize(count), frame.mbBits.resize(count);
  std::vector<uint32_t> macroblocks(count);
  for (uint32_t m = 0; m < count; ++m) {
    macroblocks[m] = m;
    frame.levelLimits[m] = {0, 7};
    // Level 0 adds up to about 12.1 billion bits, and level 7 to 300000 * 16384 = 4915200000 of
    // distortion. At level 7 some 95 million bits remain, so the smallest target can be met.
    for (int q = 0; q < 8; ++q) frame.levelBitCosts[m].bits[q] = uint16_t((40000 + m % 1000) >> q);
  }
  for (const uint64_t target : {5'000'000'000ull, 4'000'000'000ull, 150'000'000ull}) {
    EXPECT_EQ(choose(frame, macroblocks, target), 0);
    // The 64-bit start value makes the sum 64 bits wide as well.
    const uint64_t total = std::accumulate(&frame.mbBits[0], &frame.mbBits[0] + count, uint64_t{0});
    EXPECT_LE(total, target);
    // Fitting is not enough: choosing coarse levels throughout would pass the check above but
    // waste the budget.
    EXPECT_GT(total, target / 10 * 9);
  }
}

// Whatever the estimates say, the stage finds levels that fit when there are any, and leaves their exact bits.
TEST(HDEncMainBody, FitsTheBudgetWhereLevelsAllowIt) {
  Random random(3);
  const struct_vc_id &vcid = *find_vcid_struct(1271);
  const CodeTables codes(vcid);
  const ratecontrol::BitCounter counter(codes);
  FrameArrays frame;
  constexpr uint32_t columns = 20, rows = 10, count = columns * rows;
  frame.resize(count, 8);
  StageResources resources;
  resources.vcid = &vcid, resources.codes = &codes, resources.bitCounter = &counter, resources.arrays = &frame;
  resources.mbColumns = columns, resources.mbRows = rows;
  // The stage is built once, before any target exists, so it has to see each round's targetBits
  // through resources.
  HDEncMainBody stage(resources);

  int failed = 0;
  for (int round = 0; round < 200; ++round) {
    fillLevels(frame, count, codes.maxLevel, random);
    uint32_t least = 0;
    for (uint32_t m = 0; m < count; ++m) {
      least += uint32_t(plainBits(frame, codes, m, 10));
      // The estimates are random and unrelated to the levels, so the first choice may start
      // anywhere and the second has to recover.
      for (uint16_t &bits : frame.levelBitCosts[m].bits) bits = uint16_t(random() % 5000);
    }
    // The target is 90 % to 489 % of the bits at level 10, the coarsest level allowed here. About
    // one draw in forty falls below those bits.
    resources.targetBits = least * (90 + random() % 400) / 100;
    stage.chooseByEstimates({0, 0});
    // The costs are counted between the two choices, for every row, because chooseByBits must
    // leave exact bits in mbBits.
    for (uint32_t row = 0; row < rows; ++row) stage.ComputeBitCosts(row);
    const int status = stage.chooseByBits({0, 0});
    failed += status != 0;
    uint32_t total = 0;
    for (uint32_t m = 0; m < count; ++m) {
      ASSERT_LE(frame.mbLevel[m], 10);
      ASSERT_EQ(frame.mbBits[m], plainBits(frame, codes, m, frame.mbLevel[m]));
      total += frame.mbBits[m];
    }
    EXPECT_EQ(status, total <= resources.targetBits ? 0 : KRO_ERROR_BIT_COST);
  }
  // Both outcomes have to occur, or the comparison of the status with the total would test one
  // side of it. The fixed seed makes the number repeatable.
  EXPECT_GT(failed, 0);
  EXPECT_LT(failed, 60);
}

}  // namespace
