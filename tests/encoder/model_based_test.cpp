// Whole frames from the model-based rate control.
#include <bit>

#include "test_encoder.h"

namespace {

// A second opinion on the library's decoder: the same frame must give the same raster in both.
std::vector<uint8_t> decodedByModel(const TestEncoder &e) {
  std::vector<uint8_t> raster(e.raster.size());
  EXPECT_EQ(model::decodeFrame(e.config, e.frame.data(), e.frame.size(), raster), 0);
  return raster;
}

std::vector<uint8_t> decodedByLibrary(const TestEncoder &e) {
  const model::Config &c = e.config;
  std::vector<uint8_t> raster(e.raster.size());
  _KRO_Decoder *decoder = nullptr;
  EXPECT_EQ(KRO_CreateDecoder(c.id, c.componentType, c.colorVolumeFlag, c.componentOrder, c.rasterMode, 1, c.fieldOrder,
                              0, 0, 1, c.width, c.height, &decoder),
            0);
  EXPECT_EQ(KRO_DecodeFrame(decoder, e.frame.data(), raster.data(), uint32_t(e.frame.size()), uint32_t(raster.size())),
            0);
  KRO_DeleteDecoder(decoder);
  return raster;
}

// Sums the squares without dividing by their number, so results compare only between pictures of
// one size, and higher means worse. The step of two visits the luma bytes, which come first in
// each pair.
double lumaErrorInDecibels(const TestEncoder &e) {
  const std::vector<uint8_t> decoded = decodedByLibrary(e);
  double squares = 0;
  for (size_t i = 0; i < decoded.size(); i += 2) squares += std::pow(decoded[i] - e.raster[i], 2);
  return 10 * std::log10(squares);
}

void drawn(TestEncoder &e) { e.draw(model::drawnPicture(640, 360, 1, false)); }
void cloudy(TestEncoder &e) { e.draw(model::cloudyPicture(640, 360, 1)); }
void flat(TestEncoder &e) { std::ranges::fill(e.raster, 90); }
// The generator is seeded from the place of a 4 x 4 square, so its pixels agree without any stored
// state. The square at x 4 to 7, y 0 to 3 has seed 2 for luma and 3 for chroma.
void randomSquares(TestEncoder &e) {
  e.fill(
      [](int x, int y, bool chroma) { return std::mt19937(unsigned(y / 4 * 999 + x / 4 * 2 + chroma))() % 2 * 255; });
}

TEST(ModelBasedEncoder, WritesValidFrames) {
  const struct {
    uint32_t id;
    void (*paint)(TestEncoder &);
  } cases[] = {{1272, flat}, {1253, cloudy}, {1242, drawn}, {1260, drawn}, {1271, drawn}, {1274, randomSquares}};
  for (const auto &c : cases) {
    SCOPED_TRACE(c.id);
    TestEncoder encoder(c.id);
    c.paint(encoder);
    encoder.rateControlType = RATE_CONTROL_LLLM;
    ASSERT_EQ(encoder.configure(1), 0);
    ASSERT_EQ(encoder.encode(), 0);
    const std::vector<uint8_t> frame = encoder.frame;
    ASSERT_EQ(encoder.fault(), "");
    EXPECT_TRUE(decodedByLibrary(encoder) == decodedByModel(encoder));

    const std::vector<model::Macroblock> mbs = model::readPicture(encoder.record, frame.data(), 0).mbs;
    if (c.paint == flat) {
      // A flat picture has nothing to save bits on, so it must keep the finest scale.
      EXPECT_TRUE(std::ranges::all_of(mbs, [](const auto &mb) { return mb.scale == 1; }));
    } else if (c.id != 1271) {
      // Scales between the powers of two show that the model-based control was at work. 1271 is
      // exempt from this check.
      EXPECT_FALSE(std::ranges::all_of(mbs, [](const auto &mb) { return std::has_single_bit(unsigned(mb.scale)); }));
    }
    // Among these records 1260 alone may set the flag, and the drawn picture must make it do so.
    EXPECT_EQ(std::ranges::any_of(mbs, &model::Macroblock::flag), c.id == 1260);

    // Neither the thread count nor the frame encoded before may change a byte.
    ASSERT_EQ(encoder.configure(5), 0);
    for (int i = 0; i < 2; ++i) ASSERT_EQ(encoder.encode(), 0);
    EXPECT_TRUE(encoder.frame == frame);
  }
}

TEST(ModelBasedEncoder, IsAsGoodAsTheUsualOneAndLeavesItNothingBehind) {
  TestEncoder encoder(1274, 640, 360);
  cloudy(encoder);
  // The type must be set before configure(). The frame is returned as a copy, so later calls don't
  // alter it.
  const auto encodeBy = [&](_RateControlType type) {
    encoder.rateControlType = type;
    EXPECT_EQ(encoder.configure(1), 0);
    EXPECT_EQ(encoder.encode(), 0);
    return encoder.frame;
  };
  const std::vector<uint8_t> usual = encodeBy(RATE_CONTROL_RDOPT);
  // Measured from the encoder's current frame, so this must come before the next encodeBy().
  const double usualError = lumaErrorInDecibels(encoder);
  encodeBy(RATE_CONTROL_LLLM);
  // A tenth of a decibel allows about 2.3 percent more squared error.
  EXPECT_LT(lumaErrorInDecibels(encoder), usualError + 0.1);
  EXPECT_TRUE(encodeBy(RATE_CONTROL_RDOPT) == usual);
}

TEST(ModelBasedEncoder, RefusesWhatItCannotCode) {
  TestEncoder rgb(1270), checks(1271);
  ASSERT_EQ(rgb.configure(1), 0);
  rgb.rateControlType = checks.rateControlType = RATE_CONTROL_LLLM;
  // RGB is refused from the configuration alone, and the encoder then stays unusable. The checks
  // below depend on the picture, so configure() accepts them and encode() fails.
  EXPECT_EQ(rgb.configure(1), KRO_ERROR_ENCODE_MODE);
  EXPECT_EQ(rgb.encode(), KRO_ERROR_NOT_INITIALIZED);
  checks.fill([](int x, int y, bool) { return (x / 2 + y / 2) % 2 * 255; });
  ASSERT_EQ(checks.configure(1), 0);
  EXPECT_EQ(checks.encode(), KRO_ERROR_OVERFLOW) << "its scales end at 128";
}

}  // namespace
