// The parts of the model-based rate control.
#include <gtest/gtest.h>

#include <cmath>

#include "encoder/coded_picture.h"
#include "ratecontrol/BitTracker.h"
#include "ratecontrol/LLLMController.h"

namespace {

using namespace ratecontrol;

// Random levels in 25 macroblocks a row; every seventh has none.
struct ModelledPicture : CodedPicture {
  // A copy of the identifier's record, so that a test can change frameSize or bitBudget for this
  // picture alone. The resources point at this member, so a ModelledPicture must stay where it was
  // constructed.
  struct_vc_id vcid;
  std::optional<RateModel> rates;
  // A view of the macroblocks inside the model: what a test writes here is what the next call on
  // rates reads.
  std::span<MacroblockModel> mbs;

  ModelledPicture(uint32_t id, unsigned seed, uint32_t mbRows, uint32_t frameSize)
      : CodedPicture(id, seed), vcid(*resources.vcid) {
    // The record and the row count have to be in place before rates is built, since the model
    // takes both from the resources.
    vcid.frameSize = frameSize;
    resources.vcid = &vcid, resources.mbRows = mbRows;
    // A macroblock has 8 blocks, so blocks 24 to 31 (macroblock 3), then those of macroblocks 10,
    // 17 and so on, are cleared. Levels and magnitudes are cleared together because they describe
    // the same coefficients.
    for (size_t block = 0; block < 8 * picture.mbs.size(); ++block)
      if (block / 8 % 7 == 3) arrays.levels[block] = {}, arrays.magnitudes[block] = {};
    rates.emplace(resources, 0);
    rates->ComputeModelParams();
    mbs = rates->GetModelParam().macroblocks;
  }

  // The reference count: divides each magnitude by the scale and adds up the code lengths one by
  // one. The first coefficient of a block is left out, and zeros after the last level cost
  // nothing. Magnitudes 5, 3, 0, 9 at scale 4 become 1, 0, 0, 2, so the 2 is coded with a run of
  // 2.
  int plainBits(size_t m, int scale) const {
    int bits = arrays.mbOverheadBits[m];
    for (size_t block = 8 * m; block < 8 * m + 8; ++block)
      for (int k = 1, run = 0; k < 64; ++k) {
        // The division truncates, so a magnitude below the scale vanishes and lengthens the run
        // instead.
        const int level = arrays.magnitudes[block].value[k] / scale;
        bits += level ? codes.levelBits(run > 0, level) + codes.runBits(run) : 0;
        run = level ? 0 : run + 1;
      }
    return bits;
  }
};

// A tie between two scales goes to the finer one in the first search: 14.0 lies midway between 12
// and 16 and gives 12. Values outside the table end at 1 or 128, infinity included.
TEST(RealScales, SearchesTakeTheNearest) {
  for (const auto &[scale, nearest] : {std::pair{0.0, 1},
                                       {1.5, 1},
                                       {9.0, 8},
                                       {11.0, 10},
                                       {14.0, 12},
                                       {14.1, 16},
                                       {97.0, 128},
                                       {200.0, 128},
                                       {HUGE_VAL, 128}})
    EXPECT_EQ(FindClosestQuantLevel(scale), nearest) << scale;
  // The model is 2001 / scale. In whole bits, 450.22 lies halfway between those of two scales; beyond 64 nothing is
  // compared.
  for (const auto &[bits, scale] :
       {std::pair{3000.0, 1}, {600, 3}, {560, 4}, {450.22, 5}, {33, 64}, {31, 128}, {1, 128}})
    EXPECT_EQ(AdjustQHatWhileTracking(std::log(2001), -1, bits), scale) << bits;
}

TEST(RateModel, CountsEveryScaleAndFitsItsLinesToBothEnds) {
  for (const uint32_t id : {1271, 1274}) {
    ModelledPicture picture(id, id, 4, 1 << 20);
    uint64_t overheadBits = 0;
    for (uint32_t m = 0; m < picture.mbs.size(); ++m) {
      for (const int scale : Quant_Levels_RD) ASSERT_EQ(picture.rates->bitsAt(m, scale), picture.plainBits(m, scale));
      const MacroblockModel &mb = picture.mbs[m];
      // Half the ceiling is the smallest scale at which no level is left: with 9 as the largest
      // magnitude that is 10, since 9 / 9 still leaves a 1. For a skipped macroblock it is already
      // 1.
      const int zeroScale = int(mb.scaleCeiling) / 2, floorBits = picture.arrays.mbOverheadBits[m];
      ASSERT_EQ(picture.plainBits(m, zeroScale), floorBits);
      ASSERT_TRUE(mb.skipped ? zeroScale == 1 : picture.plainBits(m, zeroScale - 1) > floorBits);
      // The line is straight in logarithms, bits = exp(modelA) * scale ^ modelB, so modelA alone
      // gives the bits at scale 1, and the second point fixes modelB.
      ASSERT_NEAR(std::exp(mb.modelA), picture.plainBits(m, 1), 1e-6);
      ASSERT_NEAR(std::exp(mb.modelA) * std::pow(zeroScale, mb.modelB), floorBits, 1e-6);
      // The total covers the skipped macroblocks alone; the fixed bits of the others are part of
      // their lines.
      overheadBits += mb.skipped ? uint64_t(floorBits) : 0;
    }
    EXPECT_EQ(picture.rates->GetModelParam().overheadBits, overheadBits);
  }
}

TEST(RateModel, TurnsItsLinesThroughTheCountedBits) {
  // Allowed scales and those at which they are counted: never 1, and at most one step below the one before.
  const std::pair<double, int> scales[] = {{1.2, 2}, {9, 8}, {9.1, 10}, {500, 128}, {3, 64}, {3, 32}, {26, 24}};
  ModelledPicture picture(1271, 1, 1, 1 << 20);
  for (size_t m = 0; m < std::size(scales); ++m) {
    MacroblockModel &mb = picture.mbs[m];
    // A slope of -9 marks a line as untouched, so the check below can tell which ones were turned.
    mb.qOut = scales[m].first, mb.modelB = -9;
    // The threshold lies between these two: a promise 25 bits off the count leaves the line alone,
    // one of 26 turns it.
    mb.bitsOut = picture.plainBits(m, scales[m].second) + (m == 2 ? 25 : 26);
  }
  picture.rates->ValidateLLLMModel();
  for (size_t m = 0; m < std::size(scales); ++m) {
    const MacroblockModel &mb = picture.mbs[m];
    const int scale = scales[m].second;
    // Macroblock 3 has no levels and keeps its line, yet its scale of 128 still limits the next
    // one, where an allowed 3 is counted at 64, and the one after that at 32.
    if (m == 2 || mb.skipped)
      EXPECT_EQ(mb.modelB, -9) << m;
    else
      EXPECT_NEAR(std::exp(mb.modelA) * std::pow(scale, mb.modelB), picture.plainBits(m, scale), 0.01) << m;
  }
}

TEST(LLLMController, MeetsTheBudget) {
  std::vector<MacroblockModel> mbs(3);
  mbs[0].modelA = std::log(2000), mbs[0].modelB = -1;
  mbs[1].modelA = std::log(1000), mbs[1].modelB = -0.5;
  mbs[2].skipped = true, mbs[2].bitsOut = 100;
  LLLMController controller;
  // Both calls must report the missing model instead of working on an empty one.
  EXPECT_EQ(controller.AssignModelParams({}), KRO_ERROR_NOT_INITIALIZED);
  EXPECT_EQ(controller.DoRateControl(false), KRO_ERROR_NOT_INITIALIZED);
  ASSERT_EQ(controller.AssignModelParams({false, 100, mbs}), 0);
  // The controller keeps the model between calls, so a new target and another run are enough.
  // Results arrive through the span, in the vector itself.
  const auto bitsFor = [&](uint64_t target, bool noScaling) {
    controller.SetTargetBitRate(target);
    EXPECT_EQ(controller.DoRateControl(noScaling), 0);
    return mbs[0].bitsOut + mbs[1].bitsOut;
  };

  // The skipped macroblock takes 100 of the 1600 bits. The sum stays below 1500 / 1.004 = 1494.02,
  // and the scales agree with the lines: 2000 / 2.657613 = 752.555.
  EXPECT_NEAR(bitsFor(1600, false), 1486.590, 0.001);
  EXPECT_NEAR(mbs[0].qOut, 2.657613, 1e-6);
  EXPECT_NEAR(mbs[1].qOut, 1.855949, 1e-6);
  EXPECT_NEAR(mbs[0].bitsOut, 752.555, 0.001);
  // Outside the probes the straight line promises too much.
  EXPECT_GT(bitsFor(300, true), 200);
  // With scaling allowed, the same target is met exactly: 300 - 100 leaves 200, less the margin of
  // 1.004.
  EXPECT_NEAR(bitsFor(300, false), 200 / 1.004, 1e-9);
  // 50 - 100 would be negative; the budget stops at 1 bit instead of wrapping around.
  EXPECT_NEAR(bitsFor(50, false), 1 / 1.004, 1e-9) << "less than the skipped macroblock needs";
  EXPECT_EQ(mbs[2].bitsOut, 100);
}

TEST(BitClasses, NeedDistanceAndSpread) {
  const struct {
    std::vector<double> bits;
    double average;
    bool twoClass;
    double reserve;
  } cases[] = {{{100, 120, 1000, 1010}, 500, true, 180},
               {{100, 120, 1000, 1010}, 400, true, 11},
               {{100, 100, 1000, 1000}, 500, false, 0},
               {{300, 300}, 500, false, 0}};
  for (const auto &c : cases) {
    // The extra macroblock at the end is skipped. Its 700 bits lie above either average and would
    // put it into the high class if it were counted.
    std::vector<MacroblockModel> mbs(c.bits.size() + 1, {.skipped = true, .bitsOut = 700});
    for (size_t m = 0; m < c.bits.size(); ++m) mbs[m] = {.bitsOut = c.bits[m]};
    const BitClasses classes(mbs, c.average);
    EXPECT_EQ(classes.twoClass, c.twoClass);
    EXPECT_DOUBLE_EQ(classes.reserve, c.reserve);
  }
}

// The tracking as one plain loop.
std::vector<int> plainScales(const ModelledPicture &picture, BitClasses c) {
  // The classes come in by value because the loop counts their remaining macroblocks down.
  std::vector<int> scales;
  double spent = 0, modelled = 0, balanceLow = 0, balanceHigh = 0;
  for (const MacroblockModel &mb : picture.mbs) {
    // Ahead is positive when more was spent than the model allowed, margin included, and negative
    // when bits are left over.
    const double allowed = std::trunc(mb.bitsOut), ahead = std::trunc(spent - 1.004 * modelled);
    const bool high = allowed > c.average;
    double target = allowed - 0.1 * ahead;
    // With one class, a tenth of the lead is taken back at each macroblock: allowed 300 and 100
    // ahead give 290. From 150 ahead, half the allowance, the target drops to 0.85 * 300 = 255.
    if (!c.twoClass) {
      if (ahead >= 1 && ahead >= std::trunc(allowed / 2)) target = 0.85 * allowed;
    } else if (!mb.skipped && high) {
      // The high class saves up the reserve in equal parts. With a reserve of 180 and two left,
      // 1000 allowed bits become 910; if exactly 910 are spent, the last one gives up the other
      // 90. Once the savings exceed the reserve, the first formula holds.
      const double left = double(c.countHigh--), d = std::trunc(spent - modelled + c.reserve);
      target = d < 0 ? allowed - std::trunc(d / left) : allowed;
      if (c.reserve >= balanceHigh) target = allowed + (balanceHigh - c.reserve) / left;
    } else if (!mb.skipped) {
      // The low class spends the reserve in the same way: 100 allowed bits become 190 with 180 in
      // reserve and two left. After that it only corrects the lead.
      const double left = double(c.countLow--);
      target = allowed + (c.reserve > balanceLow ? (c.reserve - balanceLow) / left : -std::trunc(ahead / left));
    }
    int scale = FindClosestQuantLevel(mb.qOut);
    if (!mb.skipped && (c.twoClass || ahead != 0)) {
      // Without a positive target there is nothing to search for, so the scale moves halfway to
      // its ceiling, by 4 at most: from 8 with a ceiling of 12 it becomes 10.
      scale = target > 0 ? AdjustQHatWhileTracking(mb.modelA, mb.modelB, target)
                         : FindClosestQuantLevel(scale + std::min((mb.scaleCeiling - float(scale)) / 2, 4.0F));
      // In one class, a lead may coarsen a macroblock by about 4 over its allowed scale: from 10,
      // a search result of 24 is cut to 14, which rounds to 12.
      if (!c.twoClass && ahead >= 1 && target > 0 && scale - mb.qOut > 4) scale = FindClosestQuantLevel(mb.qOut + 4);
    }
    // The number of scales found so far is the index of this macroblock, so the push has to come
    // last.
    const int bits = picture.plainBits(scales.size(), scale);
    if (!mb.skipped) (high ? balanceHigh : balanceLow) += high ? allowed - bits : bits - allowed;
    spent += bits, modelled += allowed;
    scales.push_back(scale);
  }
  return scales;
}

TEST(BitTracker, EqualsThePlainLoop) {
  int twoClasses = 0;
  for (unsigned seed = 0; seed < 24; ++seed) {
    // Even seeds give 325 macroblocks and odd ones 25, with budgets from 300 to 1220 bits for
    // each.
    ModelledPicture picture(1274, seed, seed % 2 ? 1 : 13, 2048);
    picture.vcid.bitBudget = picture.mbs.size() * (300 + 40 * seed);
    LLLMController controller;
    controller.SetTargetBitRate(picture.vcid.bitBudget);
    controller.AssignModelParams(picture.rates->GetModelParam());
    controller.DoRateControl(false);
    const double allowed = picture.mbs[0].qOut;
    picture.rates->QsCeil();
    ASSERT_EQ(picture.mbs[0].qOut, std::ceil(allowed));
    picture.vcid.frameSize = 1 << 20;  // modelled as too small for scale 1, but no emergency follows

    const BitClasses classes(picture.mbs, 300 + 40 * seed);
    twoClasses += classes.twoClass;
    // The plain loop has to run before the tracker, because it reads the same arrays that the
    // tracker works on.
    const std::vector<int> scales = plainScales(picture, classes);
    ASSERT_EQ(BitTracker(*picture.rates).TrackBitsAndEncode(), 0);
    for (size_t m = 0; m < scales.size(); ++m)
      ASSERT_EQ(picture.arrays.oddFactor[m] << picture.arrays.mbLevel[m], scales[m]) << seed << ", macroblock " << m;
  }
  // Both kinds of picture must turn up often enough, or one branch of the tracking would go
  // untested.
  EXPECT_GT(twoClasses, 4);
  EXPECT_LT(twoClasses, 20);
}

// From scale 1, each pass of the emergency takes a macroblock just far enough to give up its share of the excess.
std::vector<int> plainEmergencyScales(const ModelledPicture &picture, int passes) {
  double room = std::trunc(0.95 * double(picture.rates->pictureBudgetBits)), spent = 0;
  // The DC bits of skipped macroblocks cannot shrink, so they leave both the room and the sum to
  // be shared out.
  for (const MacroblockModel &mb : picture.mbs) {
    const int fixed = mb.skipped ? mb.dcBits : 0;
    room -= fixed, spent += mb.scale1Bits - fixed;
  }
  std::vector<int> scales;
  for (size_t m = 0; m < picture.mbs.size(); ++m) {
    auto scale = Quant_Levels_RD.begin();
    for (int pass = 0; pass < passes && !picture.mbs[m].skipped; ++pass) {
      // A macroblock of 1000 bits with half the room needed gets a limit of 499. A second pass
      // applies the same ratio to the bits at the scale reached by the first. The loop below moves
      // at least one step unless the scale is already 128.
      const int limit = std::max<int>(picture.mbs[m].dcBits, int(picture.plainBits(m, *scale) * (room / spent) - 1));
      while (*scale < 128 && picture.plainBits(m, *++scale) > limit) continue;
    }
    scales.push_back(*scale);
  }
  return scales;
}

// Scale 1 is allowed everywhere, which is far too much. The rows then hold the exact quotients of the levels.
TEST(BitTracker, CoarsensAPictureThatOverflows) {
  for (const auto &[frameSize, passes] : {std::pair{90000u, 1}, {44000u, 2}}) {
    SCOPED_TRACE(frameSize);
    ModelledPicture picture(1271, 1, 13, frameSize);
    picture.rates->SetSimpleFrame();
    // Keeps the magnitudes from before the run, as the check needs the quotients of the unscaled
    // values.
    const std::vector<encoder::BlockMagnitudes> atScale1(&picture.arrays.magnitudes[0],
                                                         &picture.arrays.magnitudes[8 * 325]);
    const std::vector<int> scales = plainEmergencyScales(picture, passes);
    ASSERT_EQ(BitTracker(*picture.rates).TrackBitsAndEncode(), 0);

    for (size_t m = 0; m < picture.mbs.size(); ++m) {
      model::Macroblock &mb = picture.picture.mbs[m];
      mb.scale = picture.mbs[m].codedScale;
      ASSERT_EQ(mb.scale, scales[m]) << "macroblock " << m;
      for (size_t b = 0; b < 8; ++b)
        for (size_t k = 1; k < 64; ++k) {
          // The magnitude is divided and the sign put back afterwards; the sign comes from the
          // levels. The zigzag table turns the scan position k into a place in the block.
          const int level = atScale1[8 * m + b].value[k] / mb.scale;
          mb.block[b][size_t(model::zigzag()[k])] =
              int16_t(picture.arrays.levels[8 * m + b].value[k] < 0 ? -level : level);
        }
    }
    picture.writeRows();
    // The bytes must fit the space for rows before comparing them says anything about the
    // emergency.
    EXPECT_LE(picture.rows.size(), picture.resources.spaceForRows());
    std::vector<uint8_t> output(picture.rows.size());
    ASSERT_EQ(picture.encode(output), 0);
    EXPECT_TRUE(output == picture.rows);
  }
}

}  // namespace
