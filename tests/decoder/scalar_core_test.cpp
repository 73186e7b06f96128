/*
 * Decodes the same random or drawn frame twice, once the usual way and once with a scalar part
 * swapped in, and compares the two results. WithScalarCore swaps the core alone through newCore(),
 * while the last test puts the whole decoder into baseline mode. configOf() turns a record's ID
 * into a full configuration that frame maker and decoder share.
 */
#include "decoder/instances.h"
#include "formatters/baseline_mode.h"
#include "reference/encode.h"

namespace {

using namespace model;

// The scalar core around the SIMD transforms and formatters.
struct WithScalarCore : KRODecoder {
  std::unique_ptr<HDDecoder> newCore() const override {
    return std::make_unique<HDDecoder>(&uncompInfo, &compInfo, &vcid, colorVolume);
  }
};

// The ID must be a listed one, as the record is read without a check. 330 and 121 aren't multiples
// of 16, so a record that takes its size from here has cut macroblocks at the right and at the
// bottom.
Config configOf(uint32_t id, uint32_t resolution, uint32_t fields, uint32_t type = type8) {
  const bool rgb = listedRecord(id)->codedRGB;
  return {id, type, rgb ? 2u : 1u, rgb ? orderBGRA : orderCbYCrY, 1, resolution, fields, 0, 0, 330, 121};
}

TEST(ScalarCore, GivesTheRastersOfTheOther) {
  const Config cases[] = {configOf(1238, 1, wholeFrame),
                          configOf(1235, 4, firstFieldProgressive),
                          configOf(1256, 1, wholeFrame),
                          configOf(1270, 2, secondFieldProgressive),
                          configOf(1270, 1, wholeFrame, type12In16),
                          configOf(1271, 1, wholeFrame, type12In16),
                          configOf(1244, 1, fieldsStacked),
                          configOf(1244, 2, secondField),
                          configOf(1258, 4, firstFieldProgressive),
                          configOf(1260, 1, fieldsInterleaved),
                          configOf(1260, 2, firstField)};
  for (const Config &c : cases) {
    const Bytes frame = randomFrame(c);
    const Decoded expected = decodedByInstance(c, frame);
    // Without this, two decoders failing alike would count as agreeing.
    ASSERT_EQ(expected.status, KRO_SUCCESS) << c.id;
    EXPECT_EQ(decodedByInstance(c, frame, WithScalarCore()), expected) << c.id << " at 1/" << c.resolution;
  }
}

TEST(ScalarCore, RefusesADamagedRow) {
  const Config c = configOf(1272, 1, wholeFrame);
  Bytes frame = randomFrame(c);
  std::fill(frame.begin() + 700, frame.end(), 0);  // zeros never end a block
  EXPECT_EQ(decodedByInstance(c, frame, WithScalarCore()).status, KRO_ERROR_CODES);
}

// The scalar 8-bit transform rounds a little differently; the formatters of this layout don't.
TEST(ScalarCore, ServesBaselineModeWithTheScalarTransforms) {
  const Config c = configOf(1272, 1, wholeFrame);
  const Record r = recordOf(c);
  Bytes picture = blankRaster(c);
  writeRaster(c, r, linesOf(drawnPicture(330, 121, 1, false), c, r), picture.data());
  const Bytes frame = encodeFrame(c, picture.data());
  const Decoded simd = decodedByInstance(c, frame);

  // Works by its lifetime, so the frame for comparison must be decoded above this line.
  const BaselineMode baseline;
  const Decoded scalar = decodedByInstance(c, frame);
  ASSERT_EQ(scalar.status, KRO_SUCCESS);
  // Shows that the mode took effect. The tolerance of one below would also accept two runs of the
  // same transforms.
  EXPECT_NE(scalar, simd);
  EXPECT_TRUE(std::ranges::equal(scalar.raster, simd.raster, [](int a, int b) { return std::abs(a - b) <= 1; }));
}

}  // namespace
