// What instances derive from a configuration.
#include <gtest/gtest.h>

#include "kro/KROBase.h"
#include "kro/populate.h"

namespace {

// Opens the protected results of KROBase to the tests and counts how often setup goes back to the
// record. The count works because setup_from_vcid is virtual and the override passes the call on.
struct Instance : KROBase {
  using KROBase::compInfo, KROBase::formatterInfo, KROBase::mbRows, KROBase::resampleData, KROBase::resampled,
      KROBase::vcid;
  Instance() : KROBase(CODEC_OP_DECODE, CODEC_OP_DECODE_METADATA) {}
  int configured = 0;
  DF_ColorSpace_t colorSpace = DF_CS_YCBCR_709;
  int setup_from_vcid(uint16_t id) override {
    ++configured;
    return KROBase::setup_from_vcid(id);
  }
  // A failed ASSERT leaves just this function, so the calling test runs on with whatever state the
  // instance has.
  void configure(uint32_t id, uint32_t mode, uint32_t resolution, uint32_t width = 0, uint32_t height = 0) {
    CompInfo_t comp;
    UncompInfo_t uncomp;
    ASSERT_EQ(PopulateCompInfo(&comp, id, width, height, DF_COMPONENT_UCHAR), 0);
    PopulateUncompInfo(&uncomp, &colorVolume, DF_COMPONENT_UCHAR, 1, DF_ORDER_CBYCRY, mode, resolution, 1);
    uncomp.colorSpace = colorSpace;
    ASSERT_EQ(setup(&comp, &uncomp, CODEC_OP_DECODE), 0);
  }
};

TEST(Instance, ScalesFramesOfAnySize) {
  // The last frame has 541667328 bytes, more than 2^32 bits, and its budget of 4301009351 is above
  // 4294967295, so sizes in bits need 64-bit arithmetic. The frame sizes are whole multiples of
  // 4096 bytes.
  const struct {
    uint32_t id, width, height, frameSize;
    uint64_t bitBudget;
  } cases[] = {{1270, 1920, 1080, 1835008, 14565568},
               {1270, 256, 120, 28672, 222509},
               {1274, 256, 120, 8192, 58669},
               {1271, 3840, 2160, 3641344, 28689296},
               {1270, 24832, 24832, 541667328, 4301009351}};
  for (const auto &c : cases) {
    Instance instance;
    instance.configure(c.id, 1, 1, c.width, c.height);
    EXPECT_EQ(instance.vcid.frameSize, c.frameSize) << c.id;
    EXPECT_EQ(instance.vcid.bitBudget, c.bitBudget) << c.id;
  }
}

TEST(Instance, DescribesTheRasterToFormattersAndResamplers) {
  // Pad rows are the lines by which the macroblocks exceed the picture: 68 * 16 - 1080 = 8 and,
  // for one field, 34 * 16 - 540 = 4. They stay in full-size lines at reduced resolutions, as the
  // 8 beside 960x540 shows. Input rows are 16 divided by the resolution, doubled for the records
  // with 34 rows: 16 / 2 * 2 = 16 for 1244 at 1/2.
  const struct {
    uint32_t id, mode, resolution;
    int width, height, mbRows, padRows, bitDepth, inputRows;  // no input rows: not resampled
  } cases[] = {{1241, 1, 1, 1920, 1080, 34, 4, 10, 0},  {1238, 1, 2, 1920, 1080, 68, 8, 8, 0},
               {1250, 1, 1, 1280, 720, 45, 0, 10, 0},   {1260, 4, 1, 1440, 1080, 68, 8, 8, 0},
               {1260, 1, 1, 1920, 1080, 68, 8, 10, 16}, {1260, 1, 2, 960, 540, 68, 8, 10, 8},
               {1244, 1, 2, 960, 540, 34, 4, 10, 16},   {1244, 1, 4, 480, 270, 34, 4, 10, 8},
               {1258, 7, 4, 320, 180, 45, 0, 10, 4}};
  for (const auto &c : cases) {
    SCOPED_TRACE(std::to_string(c.id) + " at 1/" + std::to_string(c.resolution));
    Instance instance;
    instance.configure(c.id, c.mode, c.resolution);
    const FormatterInfo_t &info = instance.formatterInfo;
    EXPECT_EQ(info.width, c.width);
    EXPECT_EQ(info.height, c.height);
    EXPECT_EQ(info.mbRows, c.mbRows);
    EXPECT_EQ(info.padRows, c.padRows);
    EXPECT_EQ(info.bitDepth, c.bitDepth);
    EXPECT_EQ(instance.resampled(), c.inputRows != 0);
    if (c.inputRows) {
      EXPECT_EQ(instance.resampleData.inputRows, c.inputRows);
      // Resampling widens lines by 4/3: 1440 samples come in for 1920, and 240 for 320.
      EXPECT_EQ(instance.resampleData.inputWidth, c.width * 3 / 4);
    }
  }
}

TEST(Instance, HasColoursCorrectedForTheOtherMatrixOnly) {
  Instance instance;
  // Both rounds use one instance and the same compressed side, so the flag has to be worked out
  // anew from the colour space and must fall back to false in the second round.
  for (const DF_ColorSpace_t space : {DF_CS_YCBCR_601, DF_CS_YCBCR_709}) {
    instance.colorSpace = space;
    instance.configure(1238, 1, 1);
    EXPECT_EQ(instance.formatterInfo.matrixConversion, space == DF_CS_YCBCR_601);
  }
}

TEST(Instance, TakesTheRecordOnlyWhenTheCompressedSideChanges) {
  Instance instance;
  instance.configure(1272, 1, 1, 512, 256);
  // Another mode and resolution concern the uncompressed side alone, so the count stays at 1. The
  // 16 extra lines further down change the compressed side and raise it to 2.
  instance.configure(1272, 4, 2, 512, 256);
  EXPECT_EQ(instance.configured, 1);
  instance.configure(1272, 4, 2, 512, 272);
  EXPECT_EQ(instance.configured, 2);
}

TEST(Instance, KnowsTheBytesOfAPixel) {
  EXPECT_EQ(pix_pattern_lenght(DF_COMPONENT_V210, DF_CS_YCBCR_709, DF_ORDER_CBYCRY), 2u);
  // Two bytes for each component: three make 6, and a fourth for alpha makes 8. A colour space of
  // 0 gives 0 instead of a guess.
  EXPECT_EQ(pix_pattern_lenght(DF_COMPONENT_USHORT_2_14, DF_CS_RGB, DF_ORDER_RGB), 6u);
  EXPECT_EQ(pix_pattern_lenght(DF_COMPONENT_USHORT_2_14, DF_CS_RGB, DF_ORDER_ARGB), 8u);
  EXPECT_EQ(pix_pattern_lenght(DF_COMPONENT_UCHAR, DF_ColorSpace_t(0), DF_ORDER_RGB), 0u);
}

}  // namespace
