// Random pictures in random configurations, through the public functions: what is encoded must come back.
// KRO_STRESS_FRAMES asks for a longer run. A failure names its seed; KRO_STRESS_SEED begins with that one.
#include <gtest/gtest.h>

#include <memory>

#include "reference/check.h"
#include "reference/encode.h"
#include "threads/stress.h"

namespace {
using namespace model;

const Library codec;

class Configs {
 public:
  explicit Configs(bool encoder) : all(acceptedConfigs(encoder, 1)) {}

  template <class Condition>
  Config pick(std::mt19937 &random, Condition condition) const {
    for (;;)
      if (const Config &c = all[random() % all.size()]; condition(c)) return c;
  }

 private:
  std::vector<Config> all;
};

Config resized(Config c, uint32_t width, uint32_t height, std::mt19937 &random) {
  if (anySize(c.id)) c.width = width, c.height = height;
  c.rowBytes = 0;
  const Raster raster = rasterOf(c, findRecord(c.id, int(width), int(height)));
  const uint32_t unit = rowAlignment(c.componentType);
  if (random() % 2) c.rowBytes = uint32_t(raster.packedRow + random() % 40 / unit * unit);
  return c;
}

// From flat to noise: colours on a slope, and in some of the tiles a pattern of single pixels or a little more.
// Levels are 8-bit codes; a fraction gives deep layouts their low bits. Between the lines lies junk.
void paint(const Config &c, const Record &r, int contrast, std::mt19937 &random, uint8_t *raster) {
  const auto below = [&random](int limit) { return int(random() % uint32_t(limit)); };
  const int base[] = {below(256), below(256), below(256), below(256)};
  const int across = below(3) - 1, down = below(3) - 1, acrossPattern = below(3), downPattern = below(3);
  const int cell = 1 + below(3), tiles = 1 + below(3), strength = 1 + below(below(2) ? 255 : 15);
  const bool noise = below(2);
  const int noiseStep = below(2) ? 1 : strength;

  const Raster size = rasterOf(c, r);
  const std::string_view order = memoryOrder(plainOrder(c.componentOrder));
  const size_t perPixel = is422(c.componentOrder) ? 2 : order.size();
  const bool yCbCr = holdsYCbCr(lineFormat(c, r));
  const LineFormat unlimited{c.componentType, 0, 5, 1, false, false};
  std::fill_n(raster, size.size, uint8_t(random()));
  for (int y = 0; y < size.lines; ++y) {
    const LinePlace place = placeOf(c, size, y);
    for (int x = 0; x < size.pixels; ++x) {
      const bool plain = (x / 48 + y / 40) % tiles;
      int level = (across * x + down * y) / 4;
      if (!plain && !noise) level += (acrossPattern * x + downPattern * y) / cell % 2 * strength;
      for (size_t i = size_t(x) * perPixel; i < size_t(x + 1) * perPixel; ++i) {
        const int component = order[i % order.size()] - '0';
        int code = base[component] + level;
        if (!plain && noise) code += below(strength / noiseStep + 1) * noiseStep;
        const int fraction = (5 * x + 3 * y) % 256;
        const int value = 32768 + (std::clamp(256 * code + fraction, 0, 0xFF00) - 32768) * contrast / 4;
        putSample(c.componentType, raster + place.line, raster + place.lowBits, i,
                  storedValue(unlimited, value, component && yCbCr, false));
      }
    }
  }
}

// Quantising takes no coefficient further from its value than 0 is. So each area comes out about as close to the source
// as its own mean is, or closer, which a line, field or colour at the wrong place isn't.
std::string difference(const Config &from, const Config &to, Record r, const uint8_t *source, const uint8_t *decoded) {
  r.codedRGB = r.codedRGB && !is422(to.componentOrder);
  const Lines a = readRaster(from, r, source), b = readRaster(to, r, decoded);
  const int height = 32, width = resampled(from, r) ? r.fullWidth : 16;  // whole macroblocks of both fields
  const auto stepOf = [&r](const Config &c) { return resampled(c, r) ? 4 : 1 << (codedDepth(c, r) - 8); };
  const double step = stepOf(from), decodedStep = stepOf(to);  // of an 8-bit code
  const int every = oneField(to) ? 2 : 1, first = oneField(to) ? fieldOf(to) : 0;
  for (int top = 0; top < int(a.size()); top += height)
    for (int left = 0; left < r.fullWidth; left += width) {
      double allowed = 0, errors = 0;
      for (int k = 0; k < 3; ++k) {
        const int pixels = k && !r.codedRGB ? 2 : 1;
        double sum = 0, squares = 0;
        for (int y = top; y < std::min(top + height, int(a.size())); ++y)
          for (int x = left / pixels; x < std::min((left + width) / pixels, int(a[y][k].size())); ++x) {
            const double value = a[y][k][x] / step;
            sum += value, squares += value * value;
            if (y % every == first) errors += std::pow(value - b[y / every][k][x] / decodedStep, 2);
          }
        allowed += squares - sum * sum * pixels / (width * height);  // samples outside the picture are 0
      }
      // The limits can cost each component a code, and a deep layout's rounding adds a little to that.
      if (errors > 1.25 * allowed + 3.5 * width * height)
        return "off at " + std::to_string(left) + ", " + std::to_string(top) + ": square errors of " +
               std::to_string(errors) + ", around the mean " + std::to_string(allowed);
    }
  return "";
}

class RandomFrames : public testing::Test {
 protected:
  // The instances live on, through all configurations.
  std::unique_ptr<_KRO_Encoder, decltype(&KRO_DeleteEncoder)> encoder{nullptr, &KRO_DeleteEncoder};
  std::unique_ptr<_KRO_Decoder, decltype(&KRO_DeleteDecoder)> decoder{nullptr, &KRO_DeleteDecoder};
  const Configs encoders{true}, decoders{false};

  void SetUp() override {
    ASSERT_EQ(codec.Initialize(), 0);
    _KRO_Encoder *newEncoder = nullptr;
    _KRO_Decoder *newDecoder = nullptr;
    const Config any{1272, type8, 1, orderYCbYCr, 1, 1, wholeFrame, 0, 0, 256, 120};
    ASSERT_EQ(codec.createEncoder(any, 1, &newEncoder), 0);
    ASSERT_EQ(codec.createDecoder(any, 1, &newDecoder), 0);
    encoder.reset(newEncoder), decoder.reset(newDecoder);
  }

  static std::vector<uint8_t> encode(_KRO_Encoder *with, const uint8_t *raster, uint32_t size, uint32_t frameSize) {
    std::vector<uint8_t> frame(frameSize, uint8_t(0x5A));
    uint32_t written = 0;
    EXPECT_EQ(codec.EncodeFrame(with, raster, frame.data(), size, frameSize, &written), 0);
    EXPECT_EQ(written, frameSize);
    return frame;
  }

  // Returns the number of frames.
  int run(uint32_t seed, uint32_t id) {
    std::mt19937 random(seed);
    Config from = encoders.pick(random, [id](const Config &c) { return c.id == id; });
    uint32_t width = 256 + random() % 100, height = 120 + random() % 100;
    if (random() % 64 == 0) (random() % 2 ? width : height) += 1000;
    if (id != 1270) width -= width % 2;
    from = resized(from, width, height, random);
    const Record r = findRecord(id, int(width), int(height));
    const bool fullSize = random() % 4;
    const auto fits = [&](const Config &c) {
      return c.id == id && resampled(c, r) == resampled(from, r) && (c.resolution == 1) == fullSize;
    };
    const Config to = resized(decoders.pick(random, fits), width, height, random);
    const uint32_t encoderThreads = random() % 9, decoderThreads = random() % 9;
    SCOPED_TRACE("seed " + std::to_string(seed) + "\n  encoder: " + describe(from) + ", threads " +
                 std::to_string(encoderThreads) + "\n  decoder: " + describe(to) + ", threads " +
                 std::to_string(decoderThreads));

    EXPECT_EQ(codec.configureEncoder(from, encoderThreads, encoder.get()), 0);
    EXPECT_EQ(codec.configureDecoder(to, decoderThreads, decoder.get()), 0);
    const uint32_t size = codec.rasterSize(from), offset = random() % 2 * (random() % 64);
    const uint32_t frames = anySize(id) ? 1 + random() % 3 : 1;
    // Strong colours have no place in R, G and B, and 16 bits are limited two codes below the top.
    const int contrast = !r.codedRGB && !is422(to.componentOrder) ? 1 : to.componentType == type16 ? 3 : 4;
    std::vector<uint8_t> source(offset + size), decoded(codec.rasterSize(to));
    uint8_t *const raster = source.data() + offset;
    for (uint32_t i = 0; i < frames && !HasFailure(); ++i) {
      paint(from, r, contrast, random, raster);
      const std::vector<uint8_t> frame = encode(encoder.get(), raster, size, r.frameSize);

      _KRO_Encoder *fresh = nullptr;
      EXPECT_EQ(codec.createEncoder(from, encoderThreads, &fresh), 0);
      EXPECT_TRUE(encode(fresh, raster, size, r.frameSize) == frame) << "a new encoder writes other bytes";
      codec.DeleteEncoder(fresh);

      EXPECT_EQ(codec.DecodeFrame(decoder.get(), frame.data(), decoded.data(), r.frameSize, uint32_t(decoded.size())),
                0);
      if (fullSize) {
        EXPECT_EQ(difference(from, to, r, raster, decoded.data()), "");
      }
      if (random() % 8 == 0) {
        EXPECT_EQ(faultOf(r, headerChoice(from, r), frame), "");
      }
    }
    return int(frames);
  }
};

TEST_F(RandomFrames, ComeBackInEveryID) {
  for (const Record &r : records()) run(r.id, r.id);
}

// Small ones, but for a few.
TEST_F(RandomFrames, ComeBack) {
  const size_t ids = records().size();
  uint32_t seed = uint32_t(stressNumber("KRO_STRESS_SEED", 1));
  for (int left = stressNumber("KRO_STRESS_FRAMES", 200); left > 0 && !HasFailure(); ++seed)
    left -= run(seed, seed % 64 ? 1270 + seed % 5 : records()[seed / 64 % ids].id);
}

}  // namespace
