/*
 * Checks the matrix correction in two stages. Known values first fix what correctPair does to two
 * luma samples and their shared chroma; correctPair then serves as the yardstick for both
 * converter classes, on planar lines and on macroblocks. The typed fixture runs the same tests on
 * each class with random samples, and SetParameters has to precede a conversion that is to use the
 * matrix.
 */
#include <gtest/gtest.h>

#include <random>
#include <vector>

#include "Common/InputOutPutFormater/ColorConversion.h"

using formatters::correctPair;
using formatters::PixelPair;

namespace {

constexpr DF_ColorSpace_t to601 = DF_CS_YCBCR_601, to709 = DF_CS_YCBCR_709;

// The first two cases shift luma by 13 in opposite directions, and results are limited to the
// range: 1020 + 13 gives 1023, 0 - 13 gives 0. Neutral chroma, 512 at 10 bits, leaves luma as it
// is, and an RGB raster gets no matrix, just the upper limit.
TEST(MatrixCorrection, GivesKnownValues) {
  const struct {
    DF_ColorSpace_t raster;
    int bits;
    PixelPair given, expected;
  } cases[] = {
      {to601, 10, {500, 0, 600, 400}, {487, 0, 612, 395}},
      {to709, 10, {500, 1020, 600, 400}, {513, 1023, 589, 404}},
      {to709, 10, {64, 200, 960, 960}, {0, 55, 1020, 1005}},
      {to601, 10, {940, 64, 64, 64}, {810, 0, 118, 104}},
      {to709, 8, {128, 130, 200, 60}, {134, 136, 194, 64}},
      {to601, 8, {128, 255, 200, 60}, {122, 249, 207, 56}},
      {to601, 10, {1, 1023, 512, 512}, {1, 1023, 512, 512}},
      {DF_CS_RGB, 10, {500, 4095, 600, 2000}, {500, 1023, 600, 1023}},
  };
  for (const auto &c : cases) EXPECT_EQ(correctPair(c.given, c.raster, c.bits), c.expected) << "case " << &c - cases;
}

template <class Converter>
class Converters : public testing::Test {
 protected:
  // A quarter of them at either end of the range.
  template <class Sample>
  std::vector<Sample> noise(size_t count, unsigned largest) {
    std::vector<Sample> samples(count);
    for (Sample &s : samples) s = Sample(random() % 4 ? random() % (largest + 1) : random() % 2 * largest);
    return samples;
  }

  // The lines end with the width, so that the sanitizers see any access past it.
  template <class Sample, class Operation>
  void checkLine(const FormatterInfo_t &info, unsigned largest, Operation operation) {
    const size_t pairs = info.width / 2;
    auto y = noise<Sample>(2 * pairs, largest), cb = noise<Sample>(pairs, largest), cr = noise<Sample>(pairs, largest);
    std::vector<Sample> toY(y.size()), toCb(pairs), toCr(pairs);
    converter.SetParameters(&info);
    ASSERT_EQ((converter.*operation)(y.data(), cb.data(), cr.data(), toY.data(), toCb.data(), toCr.data()), 0);
    for (size_t k = 0; k < pairs; ++k) {
      // Of a 16-bit sample the low 12 bits count. 0xFFFF is taken as 4095, which is still above
      // the 10-bit range and so tests the limit as well.
      const PixelPair given{y[2 * k] & 0xFFF, y[2 * k + 1] & 0xFFF, cb[k] & 0xFFF, cr[k] & 0xFFF};
      ASSERT_EQ((PixelPair{toY[2 * k], toY[2 * k + 1], toCb[k], toCr[k]}),
                correctPair(given, info.colorSpace, sizeof(Sample) == 1 ? 8 : 10))
          << "pair " << k << " of " << pairs << ", samples up to " << largest;
    }
    // The refused call names the inputs as its outputs too. Had it changed them, the conversion in
    // place that follows would no longer match the first result.
    EXPECT_EQ((converter.*operation)(y.data(), nullptr, cr.data(), y.data(), cb.data(), cr.data()), 1);
    (converter.*operation)(y.data(), cb.data(), cr.data(), y.data(), cb.data(), cr.data());
    EXPECT_TRUE(y == toY && cb == toCb && cr == toCr) << "in place";
  }

  Converter converter;
  std::mt19937 random;
};
using Both = testing::Types<BaseColorConversion, OptColorConversion>;
TYPED_TEST_SUITE(Converters, Both);

// Widths such as 2, 10 and 30 leave pairs over after groups of eight or sixteen samples, and 65534
// is the largest even width the field can hold.
TYPED_TEST(Converters, CorrectEveryPairOfALine) {
  for (const DF_ColorSpace_t space : {to601, to709, DF_CS_RGB})
    for (const uint16_t width : {2, 8, 10, 16, 30, 65534}) {
      const FormatterInfo_t info{.colorSpace = space, .width = width};
      this->template checkLine<uint8_t>(info, 255, &TypeParam::PerformPlanarColorConversion_8Bit);
      this->template checkLine<uint16_t>(info, 1023, &TypeParam::PerformPlanarColorConversion_10Bit);
      this->template checkLine<uint16_t>(info, 65535, &TypeParam::PerformPlanarColorConversion_10Bit);
    }
}

// No SetParameters here: the low four bits are cleared, 14415 becoming 14400, and no matrix is
// applied.
TYPED_TEST(Converters, OnlyCutSamplesWithoutADescription) {
  std::vector<int16_t> macroblock(512, 900 << 4 | 15);
  this->converter.PerformColorConversion(macroblock.data(), macroblock.data(), 1);
  EXPECT_EQ(macroblock, std::vector<int16_t>(512, 900 << 4));
}

TYPED_TEST(Converters, GiveEveryPairOfAMacroblockItsOwnChroma) {
  const struct {
    uint8_t mbLayout;
    std::vector<int> cb, cr;  // blocks of the upper and the lower half
  } layouts[] = {{7, {4, 5}, {6, 7}}, {3, {6, 7}, {4, 5}}, {5, {4, 6}, {5, 7}}, {2, {3}, {2}}, {8, {2}, {3}}};
  for (const auto &layout : layouts)
    for (const DF_Resolution_t resolution : {DF_RES_FULL, DF_RES_HALF, DF_RES_QUARTER}) {
      // Two macroblocks of 512 samples are converted. The third one is noise that has to survive,
      // which shows that the count is kept.
      auto samples = this->template noise<int16_t>(3 * 512, 16383), expected = samples;
      const int width = 8 / resolution;  // of a block; 8 rows of it are converted
      for (int mb = 0; mb < 2; ++mb)
        for (size_t half = 0; half < layout.cb.size(); ++half)
          for (int row = 0; row < 8; ++row)
            for (int k = 0; k < width; ++k) {
              int16_t *line = &expected[512 * mb + width * row];
              // Pair k lies in the left luma block for the first half of the width and in the
              // right one after it. With width 8, half 1 and k = 5 this is block 3, column 2,
              // while the chroma is sample 5 of its block.
              int16_t *y = line + 64 * (2 * half + 2 * k / width) + 2 * k % width;
              int16_t &cb = line[64 * layout.cb[half] + k], &cr = line[64 * layout.cr[half] + k];
              const PixelPair p = correctPair({y[0] >> 4, y[1] >> 4, cb >> 4, cr >> 4}, to601, 10);
              y[0] = int16_t(16 * p.y0), y[1] = int16_t(16 * p.y1), cb = int16_t(16 * p.cb), cr = int16_t(16 * p.cr);
            }
      const FormatterInfo_t info{.resolution = resolution, .colorSpace = to601, .mbLayout = layout.mbLayout};
      this->converter.SetParameters(&info);
      // A null source must leave the samples alone; otherwise they would be converted twice by the
      // end.
      this->converter.PerformColorConversion(nullptr, samples.data(), 2);
      this->converter.PerformColorConversion(samples.data(), samples.data(), 2);
      EXPECT_EQ(samples, expected) << "layout " << int(layout.mbLayout) << ", reduced by " << resolution;
    }
}

}  // namespace
