/*
 * Tests the encoder's early steps directly, without coding a frame: reading and transforming a
 * row, the frame handler's answers, the estimate of bits per level, and the choice between frame
 * and field coding. The first two tests borrow a CodedPicture for its resources and add the
 * weights and raster description that it leaves unset. The last one checks two versions of the
 * same decision against separately computed sums.
 */
#include <gtest/gtest.h>

#include "coded_picture.h"
#include "encoder/BitEstimate.h"
#include "encoder/FieldCoding.h"
#include "encoder/HDEncoder.h"
#include "encoder/InputFormatAndFDCTRes.h"
#include "reference/transform.h"

namespace {

TEST(InputStage, PassesOnWhatFormatterAndResamplerAnswer) {
  CodedPicture picture(1274, 1);
  const std::vector<int32_t> weights(64, 65536);
  FormatterInfo_t raster;
  raster.width = 400, raster.height = 200, raster.mbColumns = 25, raster.mbRows = 13;
  ICodecResampleData_t narrowing;
  narrowing.filterSet = DF_FilterType_t(0);
  encoder::StageResources &resources = picture.resources;
  resources.lumaReciprocalWeights = resources.chromaReciprocalWeights = weights.data();
  resources.formatterInfo = &raster, resources.resampleData = &narrowing;
  // One row of macroblocks: 16 lines of 400 pixels at two bytes each.
  const std::vector<uint8_t> lines(16 * 800);
  const auto read = [&](const uint8_t *source) {
    return InputFormatAndFDCTRes(resources).run({source, nullptr, 0, 0, false});
  };

  // Succeeds first, which proves the setup complete. Each failure below then comes from the one
  // thing changed before it, and resample is switched back so that it can't hide the last one.
  EXPECT_EQ(read(lines.data()), 0);
  EXPECT_EQ(read(nullptr), KRO_ERROR_MEMORY);
  resources.resample = true;
  EXPECT_EQ(read(lines.data()), 3) << "a resampler without filters";
  resources.resample = false;
  raster.colorSpace = DF_CS_RGB;  // in an order of YCbCr
  EXPECT_EQ(read(lines.data()), FMT_UNSUPPORTED);
}

TEST(FrameHandler, KeepsItsJobTypeAndNeedsAJob) {
  CodedPicture picture(1274, 1);
  const std::vector<int32_t> weights(64, 65536);
  const FormatterInfo_t raster;
  picture.resources.lumaReciprocalWeights = picture.resources.chromaReciprocalWeights = weights.data();
  picture.resources.formatterInfo = &raster;
  HDEncoder core;
  encoder::FrameHandler handler(core, 0, picture.resources);
  int type = 0;
  // The type is given back both as the result and through the pointer.
  handler.SetJobType(7);
  EXPECT_EQ(handler.GetJobType(&type), 7);
  EXPECT_EQ(type, 7);
  EXPECT_EQ(handler.doJob(nullptr), -1);
  EXPECT_EQ(handler.doJobCompletion(nullptr), 0);
}

// Frames stay valid with any estimates, so no other test would notice wrong ones.
TEST(BitModel, AddsTruncatedProductsToTheOverhead) {
  // Eight levels from fine to coarse, each with the overhead of 100 and the model's share on top:
  // 66 bits at the first and 2 at the last.
  const encoder::LevelBitCosts costs = encoder::bitModelOf(1235).LinearModelBitCostEstimation({10, 3, 1}, 100);
  EXPECT_TRUE(std::ranges::equal(costs.bits, std::array{166, 136, 119, 116, 109, 105, 104, 102}));
}

TEST(FieldCoding, BothMeasuresDecideByTheirSums) {
  std::mt19937 random(1);
  int disagreements = 0;
  for (int round = 0; round < 300; ++round) {
    // Noise and a comb between the fields, around the point where the decision turns; the last ones at full contrast.
    model::Blocks samples{};
    // In the last ten rounds the lines alternate between -128 and 127. A block's sum over
    // neighbours is then 6 * 56 * 255 = 85680, more than 16 bits hold, so sums kept too narrow
    // would show.
    const int comb = round < 290 ? round % 40 : 255, noise = round < 290 ? 100 : 1;
    for (model::Block &block : samples)
      for (size_t i = 0; i < 64; ++i) block[i] = int16_t(int(random() % unsigned(noise)) + int(i / 8 % 2) * comb - 128);

    uint32_t betweenNeighbours = 0, withinField = 0;
    for (size_t b = 0; b < 4; ++b) {
      uint32_t near = 0, far = 0, gotNear, gotFar;
      // A block has 56 pairs of adjacent lines' samples but 48 pairs two lines apart. The factors
      // 6 and 7 bring both to 336, so the sums can be compared.
      for (size_t i = 0; i < 56; ++i) near += 6 * uint32_t(std::abs(samples[b][i] - samples[b][i + 8]));
      for (size_t i = 0; i < 48; ++i) far += 7 * uint32_t(std::abs(samples[b][i] - samples[b][i + 16]));
      alignas(16) const model::Block block = samples[b];
      ASSERT_EQ(encoder::FindNormalizedSumAbsDiff8x8(block.data(), &gotNear, &gotFar), far);
      ASSERT_EQ(std::pair(gotNear, gotFar), std::pair(near, far));
      betweenNeighbours += near, withinField += far;
    }

    // The SSE2 version must follow the model's rule. The other one chooses fields when the sum
    // between neighbours is more than a tenth larger: 1100 against 1000 stays a frame, 1101
    // doesn't.
    const std::pair<decltype(&encoder::IdentifyMBCodingModeYUV422), bool> measures[] = {
        {encoder::IdentifyMBCodingModeYUV422_SSE2, model::codesAsFields(samples)},
        {encoder::IdentifyMBCodingModeYUV422, 10 * betweenNeighbours > 11 * withinField}};
    disagreements += measures[0].second != measures[1].second;
    for (const auto &[identify, fields] : measures) {
      // The flat macroblock in front must get flag 0, and the one behind it shows that the
      // function moves on correctly. Flags start at 9, so one that was never written is noticed.
      alignas(16) int16_t row[2][8][64] = {};  // behind a flat macroblock
      std::memcpy(row[1], samples.data(), sizeof row[1]);
      uint8_t flags[2] = {9, 9};
      identify(row[0][0], 2, flags);
      // Samples must be reordered for fields and left untouched otherwise.
      model::Blocks expected = samples;
      if (fields) model::splitFields(expected);
      ASSERT_EQ(flags[0], 0);
      ASSERT_EQ(flags[1], fields) << round;
      ASSERT_EQ(std::memcmp(row[1], expected.data(), sizeof row[1]), 0) << round;
    }
  }
  // The two rules have to differ somewhere in these rounds, or the test couldn't tell which
  // function follows which.
  EXPECT_GT(disagreements, 0);
}

}  // namespace
