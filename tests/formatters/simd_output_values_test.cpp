// What the SIMD output classes store where no configuration takes them: known values, and both bodies alike.
#include <random>

#include "Common/InputOutPutFormater/simd/SimdOutputRules.h"
#include "output_job.h"

namespace {

using namespace output_job;

// Keeps the codes at the ends of the range out of YCbCr made from words: 0 and 255 become 1 and
// 254 in eight bits, and ten bits are held within 4 and 1016. YCbCr that comes as bytes passes
// unchanged, as {0, 255, 7} shows.
void clamped(Job &job) { job.clampReserved = true; }
// RGB from bytes is listed at both widths because the results differ: rgb2_14 turns {255, 128,
// 255} into 17954 at 32 pixels, clamped, and into 17880 here.
void inTail(Job &job) { job.info.width = 16; }
template <int index>
void matrix(Job &job) {
  job.info.matrixIndex = index;
}

TEST(SimdOutput, StoresKnownValues) {
  // `given` holds Y, Cb and Cr, or R, G and B for rgbBlocks, while `stored` follows the raster:
  // {0, 255, 7} comes out as 255, 0, 7, 0. Words above ten bits fare differently by raster. yuv8
  // takes 1024 to its upper limit, 255. split keeps the low ten bits, so 1027 becomes 3, but 1016
  // when clamped. yuv10 drops the excess before it clamps, so 1024 becomes 0, then 4, stored as 4
  // << 6 = 0x100.
  const struct {
    Raster raster;
    Source source;
    std::array<int, 3> given;
    std::vector<double> stored;  // Cb Y Cr Y or R G B A, or as many of them as matter
    std::vector<Change *> changes = {};
  } cases[] = {
      {yuv8, blocks, {8000, 9600, 6400}, {153, 122, 99}, {toColorSpace601}},
      {yuv8, bytes, {0, 255, 7}, {255, 0, 7, 0}, {clamped, lines<2>}},
      {yuv8, bytes, {100, 200, 100}, {202, 102, 95, 102}, {toColorSpace601}},
      {yuv8, bytes, {100, 200, 100}, {198, 98, 105, 98}, {toColorSpace709, band}},
      {yuv8, words, {1023, 0, 6}, {1, 254, 2}, {clamped, lines<2>}},
      {yuv8, words, {1018, 1, 2}, {0, 255, 1}, {band}},
      {yuv8, words, {1024, 65535, 2}, {255, 255, 1}},
      {yuv8, words, {1100, 4096 + 512, 512}, {128, 255, 128}, {toColorSpace709}},
      {yuv8, mixed, {16, 128, 240}, {141, 0, 243}, {toColorSpace709, clamped}},
      {yuv8, mixed, {0, 255, 255}, {240, 37, 244}, {toColorSpace601}},
      {yuv8, mixed, {235, 16, 128}, {248, 14, 248, 120}, {toColorSpace709, ordered<DF_ORDER_YCBYCR>}},
      {yuv8, rgbBlocks, {16383, 0, 0}, {83, 76, 254}, {bt601, clamped}},
      {yuv8, rgbBlocks, {4096, 8192, 12288}, {171, 116, 89}, {bt601}},

      {split, blocks, {8000, 9600, 6400}, {589, 513, 404}, {toColorSpace709}},
      {split, bytes, {255, 0, 128}, {0, 1020, 512}, {clamped}},
      {split, bytes, {255, 1, 128}, {4, 1020, 512}, {band}},
      {split, words, {1020, 2, 515}, {4, 1016, 515}, {clamped, band}},
      {split, words, {1027, 2, 1020}, {4, 1016, 1016}, {clamped}},
      {split, words, {1027, 2, 1020}, {2, 3, 1020}},
      {split, mixed, {16, 128, 240}, {564, 0, 972}, {toColorSpace709}},
      {split, rgbBlocks, {0, 0, 16383}, {1023, 116, 426}, {bt601}},

      {v210, blocks, {8000, 9600, 6400}, {600, 500, 400}, {toColorSpace601, ordered<DF_ORDER_YCBYCR>}},
      {v210, bytes, {255, 0, 128}, {0, 1020, 512}, {clamped}},
      {v210, bytes, {100, 200, 100}, {808, 408, 380}, {toColorSpace601}},
      {v210, words, {500, 600, 400}, {612, 487, 395}, {toColorSpace601}},
      {v210, words, {1027, 0, 512}, {4, 1016, 512}, {clamped}},
      {v210, mixed, {255, 0, 128}, {0, 1020, 512}, {clamped}},
      {v210, rgbBlocks, {15040, 1024, 1024}, {23091 >> 6, 20860 >> 6, 960}, {bt601}},

      {yuv10, bytes, {255, 0, 128}, {0, 0xFF00, 0x8000}, {clamped}},
      {yuv10, words, {1023, 0, 512}, {0x100, 0xFE00, 0x8000}, {clamped, lines<2>}},
      {yuv10, words, {1024 + 64, 1024, 512}, {0x100, 0x1000, 0x8000}, {clamped}},
      {yuv10, mixed, {255, 0, 128}, {0, 0xFF00, 0x8000}, {clamped}},
      {yuv10, rgbBlocks, {15040, 1024, 1024}, {23091, 20860, 61440}, {bt601}},
      {yuv12, blocks, {8004, 9604, 6404}, {612 << 6, 487 << 6, 395 << 6}, {toColorSpace601}},

      {yuv2_14, bytes, {255, 0, 255}, {-9362, 17880, 9289}, {clamped}},
      {yuv2_14, bytes, {100, 200, 50}, {4681, 6883, -5486}, {toColorSpace709, band}},
      {yuv2_14, bytes, {16, 240, 16}, {8192, 0, -8192}, {toColorSpace709, is420, perLine}},
      {yuv2_14, words, {1023, 0, 1024}, {-9289, 17805, 9216}, {clamped, band}},
      {yuv2_14, mixed, {0, 128, 240}, {0, -1197, 8192}, {clamped}},
      {yuv2_14, rgbBlocks, {16383, 16383, 16383}, {0, 17806, 0}, {bt601, clamped}},
      {yuv444, rgbBlocks, {16383, 0, 16383}, {17805, -9289, 9216}, {halvesAreFields}},

      {yuvFloat, blocks, {1024, 8192, 1024}, {0, 0, -0.5, 0}},
      {yuvFloat, blocks, {16383, 0, 15360}, {-4 / 7., 61436 / 56064., 0.5}, {clamped}},
      {yuvFloat, words, {940, 512, 960}, {1, 0, 1, 0.5}, {ordered<DF_ORDER_YCBYCR>}},
      {yuvFloat, words, {500, 600, 400}, {77 / 896., 449 / 876., -108 / 896.}, {toColorSpace709}},
      {yuvFloat, mixed, {235, 16, 240}, {-0.5, 1, 0.5}},
      {yuvFloat, rgbBlocks, {0, 0, 16383}, {32767 / 57344., 636 / 56064., -3072 / 57344.}},

      {rgb16, blocks, {15040, 8192, 8192}, {0xEBEB, 0xEBEB, 0xEBEB, 0xFFFF}},
      {rgb16, blocks, {16320, 8192, 8192}, {0xFE00, 0xFE00, 0xFE00, 0xFFFF}, {clamped}},
      {rgb16, bytes, {235, 128, 240}, {65535, 47220, 60395, 65535}, {clamped}},
      {rgb16, bytes, {235, 128, 240}, {65280, 47104, 60160, 65535}, {inTail}},
      {rgb16, bytes, {235, 128, 240}, {65535, 40299, 60395}, {inTail, band601}},
      {rgb16, bytes, {16, 240, 16}, {0, 14592, 53760}, {inTail, bt601}},
      {rgb16, bytes, {128, 0, 0}, {0, 53896, 0}},
      {rgb16, words, {940, 512, 960}, {65024, 47037, 60160, 65535}, {clamped}},
      {rgb16, words, {940, 512, 960}, {65535, 40142, 60160}, {bt601}},
      {rgb16, words, {64, 960, 64}, {56113, 11968, 256}, {clamped, ordered<DF_ORDER_BGR>}},
      {rgb16, mixed, {128, 128, 128}, {33126, 32801, 33166, 65535}},
      {rgb16, mixed, {128, 128, 128}, {65535, 33071, 32764, 33118}, {lastMatrix, ordered<DF_ORDER_ARGB>}},
      {rgb16, mixed, {0, 255, 0}, {0, 8996, 59446}, {matrix<1>, clamped}},

      {rgb8, blocks, {940 << 4, 64 << 4, 960 << 4}, {255, 194, 41, 255}, {bt601}},
      {rgb8, blocks, {64 << 4, 960 << 4, 64 << 4}, {1, 57, 210}, {bt601, clamped}},
      {rgb8, rgbBlocks, {23, 24, 16383}, {0, 1, 255, 255}},
      {rgb8, bytes, {255, 128, 128}, {254, 254, 254, 255}, {clamped}},
      {rgb8, bytes, {0, 128, 128}, {0, 0, 0, 255}, {clamped, inTail}},
      {rgb8, words, {1016, 1016, 512}, {254, 212, 254}, {bt601, clamped}},
      {rgb8, mixed, {235, 128, 128}, {236, 234, 236, 255}, {lastMatrix}},
      {rgb8, mixed, {60, 102, 202}, {194, 26, 6}},
      {rgb8, mixed, {255, 255, 255}, {255}, {clamped}},

      // What chroma adds to green is beyond 16 bits here.
      {rgb10, blocks, {0, 0, 0}, {0, 33902 & 0xFFC0, 0}, {bt601}},
      {rgb10, bytes, {100, 128, 200}, {0xD2C0, 0x4300, 0x6400, 0xFFFF}},
      {rgb10, bytes, {100, 128, 200}, {0xC700, 0x3200, 0x6400}, {inTail, bt601}},
      {rgb10, bytes, {235, 240, 128}, {0xEB00, 0xD640, 0xFFC0}, {clamped}},
      {rgb10, words, {1016, 512, 1016}, {0xFE00, 0xA600, 0xFE00}, {bt601, clamped}},
      {rgb10, mixed, {255, 128, 128}, {0xFFC0, 0xFE80, 0xFFC0, 0xFFFF}, {matrix<1>, clamped}},
      {rgb10, mixed, {0, 0, 0}, {0, 24384, 0}},

      {rgb2_14, blocks, {16383, 8192, 8192}, {17806, 17806, 17806, 16384}, {bt601, clamped}},
      {rgb2_14, bytes, {128, 128, 200}, {15762, 4618, 8379, 16384}, {bt601}},
      {rgb2_14, bytes, {255, 128, 255}, {17954, 13531, 17880}, {clamped}},
      {rgb2_14, bytes, {255, 128, 255}, {17880, 13541, 17880}, {inTail}},
      {rgb2_14, words, {1023, 512, 512}, {17805, 17805, 17805}, {band, clamped}},
      {rgb2_14, words, {1024 + 64, 512, 1024 + 512}, {0, 0, 0}, {clamped}},
      {rgb2_14, mixed, {16, 128, 128}, {57, -24, 68, 16384}, {matrix<1>}},
      {rgb2_14, mixed, {255, 255, 255}, {17954, 10743, 17954}, {clamped}},
  };
  for (const auto &c : cases) {
    Job job = simdJob(c.raster, c.source, 32, 16, c.changes);
    // The picture is one flat colour, so interpolating chroma or taking the mean of its lines
    // changes nothing; the tests below cover both.
    ASSERT_EQ(job.run([&](int component, int, int) { return c.given[size_t(component)]; }), FMT_OK);
    // The tolerance matters for floats alone: integer samples are whole numbers and have to be met
    // exactly.
    for (size_t i = 0; i < c.stored.size(); ++i)
      EXPECT_NEAR(job.sample(i), c.stored[i], 1e-6) << "case " << &c - cases << ", sample " << i;
  }
}

// Luma is in the middle of its range, Cb neutral, and Cr takes turns: neutral in the even pairs, `high` in the odd
// ones. Of the odd pixels, the last of a run and that of the line have the red of the pixel before them.
TEST(SimdOutput, InterpolatesChromaAlongALine) {
  // An odd pixel takes the mean of its own pair's chroma and the next pair's. As neutral and
  // `high` alternate, that mean is the same all along the line, so one `between` serves it. Six
  // pixels of rgb16 have every odd pixel in runEnds, so their 0 is not compared; five pixels of
  // rgb10 have none there, as their last pixel, 4, is an even one.
  const struct {
    Raster raster;
    Source source;
    int width, high;
    double between;
    Values runEnds;
    std::vector<Change *> changes = {};
  } cases[] = {
      {rgb16, words, 34, 960, 54841, {15, 31, 33}, {band}},
      {rgb16, bytes, 32, 240, 55055, {15, 31}},
      {rgb16, bytes, 6, 240, 0, {1, 3, 5}},
      {rgb10, bytes, 50, 240, 0xD600, {15, 31, 47, 49}},
      {rgb10, bytes, 5, 240, 0xD600, {}},
      {rgb10, mixed, 48, 200, 47168, {47}, {matrix<1>}},
      {rgb2_14, mixed, 16, 200, 12600, {15}, {matrix<1>}},
      {rgb2_14, bytes, 64, 192, 12065, {47, 63}, {band}},
      {rgb2_14, bytes, 64, 192, 12065, {15, 31, 47, 63}, {is420, perLine}},
      {rgb2_14, blocks, 32, 12288, 12065, {15, 31}, {halvesAreFields}},
  };
  for (const auto &c : cases) {
    Job job = simdJob(c.raster, c.source, c.width, 16, c.changes);
    const int middle = middleOf(c.source);
    ASSERT_EQ(job.run([&](int component, int x, int) { return component == 2 && x % 2 ? c.high : middle; }), FMT_OK);
    // Red is the first of a pixel's four samples, hence 4 * x, and 4 * x - 4 is the red of the
    // pixel to the left.
    for (size_t x = 1; x < size_t(c.width); x += 2)
      EXPECT_EQ(job.sample(4 * x), std::ranges::count(c.runEnds, int(x)) ? job.sample(4 * x - 4) : c.between)
          << "case " << &c - cases << ", pixel " << x;
  }
}

// The products of green have an odd sum here, and their mean lies next to a step of the result.
TEST(SimdOutput, RoundsTheMeanOfProductsDownButUpForMixedData) {
  const formatters::Pixel p{1000, 32768 + 41, 32768 - 17}, next{1000, 32768 + 41, 32768 - 18};
  EXPECT_EQ(formatters::simd::Convert_YCbCr_to_RGB_for_full_res_SHORT(p, next, {})[1], 1001);
  // 122 and 123 are one step of a byte, held in the upper half of the component, so the neighbours
  // differ by 256 here and not by 1.
  const formatters::Pixel left{32768, 117 << 8, 122 << 8}, right{32768, 117 << 8, 123 << 8};
  EXPECT_EQ(formatters::simd::tableProductsToRGB(left, right, {.matrixIndex = 1})[1], 33850);
}

// Row 0 of the chroma planes holds `upper`, row 2 `lower`; the second line of the band lies between them.
TEST(SimdOutput, TakesTheMeanOfChromaLines) {
  // Bytes 10 and 11 have the mean 10.5, which goes up to 11 and is stored in ten bits as 44. 100
  // and 1100 give 600, where limiting 1100 to 1023 first would give 562. In the last two cases
  // chroma averages to neutral, (56 + 200) / 2 = 128 and (412 + 612) / 2 = 512, so luma alone
  // shows the order: 128 is untouched, while 480 has been corrected for the 612 of the later line.
  const struct {
    Raster raster;
    Source source;
    int upper, lower;
    std::vector<double> stored;
    std::vector<Change *> changes = {};
  } cases[] = {
      {v210, bytes, 10, 11, {44}},
      {v210, mixed, 0, 255, {512}},
      {split, words, 100, 101, {101}},
      {split, words, 100, 1100, {600}},  // the excess goes after the mean
      {rgb16, mixed, 128, 129, {33489, 32649, 33594}, {matrix<1>}},
      {rgb10, bytes, 100, 101, {22126 & 0xFFC0}},  // the colours of 101
      {rgb16, words, 100, 101, {0, 49625}},
      {rgb8, words, 510, 511, {127, 128, 127}},  // exact: with 511 all would be 128
      // Bytes are corrected after the mean, so the luma of neutral chroma stays; that of words goes by the later line.
      {yuv8, bytes, 56, 200, {128, 128, 128}, {toColorSpace709}},
      {split, words, 412, 612, {512, 480, 512}, {toColorSpace709}},
  };
  for (const auto &c : cases) {
    Job job = simdJob(c.raster, c.source, 16, 4, c.changes);
    band(job), job.lineCount = 4;
    const int middle = middleOf(c.source);
    ASSERT_EQ(job.run([&](int component, int, int row) { return component ? (row ? c.lower : c.upper) : middle; }), 0);
    for (size_t i = 0; i < c.stored.size(); ++i)
      EXPECT_EQ(job.sample(i, 1), c.stored[i]) << "case " << &c - cases << ", sample " << i;
  }
}

// Only the first pair has colour. Reduced, its right pixel comes from a grey pair, and is corrected as such.
TEST(SimdOutput, CorrectsPixelsBeforeTheyAreReduced) {
  // Beside a Cb of 200 and a Cr of 100, a luma of 100 is corrected to 102, as in
  // StoresKnownValues; beside neutral chroma it stays 100. So `right` tells which chroma the
  // second pixel was corrected by: the coloured pair's in the one case with 102, the grey pair's
  // in the others.
  const struct {
    Source source;
    std::vector<Change *> changes;
    uint8_t right;
  } cases[] = {
      {bytes, {half, odd}, 100}, {bytes, {quarter}, 100}, {bytes, {quarter, odd}, 102}, {mixed, {quarter, odd}, 100}};
  for (const auto &c : cases) {
    Job job = simdJob(yuv8, c.source, 16, 2, c.changes);
    band(job), top(job), toColorSpace601(job);
    ASSERT_EQ(job.run([](int component, int x, int) { return !component ? 100 : x ? 128 : 300 - 100 * component; }), 0);
    // The parentheses matter: they choose the constructor from two iterators, while braces would
    // make a vector of two pointers.
    EXPECT_EQ(std::vector(&job.written[0], &job.written[4]), (std::vector<uint8_t>{202, 102, 95, c.right}));
  }
}

// Covers every store and limit of the plain body, as the fast one is held against the model.
TEST(SimdOutput, WritesTheSameInBothBodies) {
  std::mt19937 random(7);
  // Macroblock jobs grow to 2 + 2 * 59 = 120 pixels, which takes eight macroblocks, so each of the
  // 16 rows needs 128 samples.
  std::vector<int> codes(3 * 16 * 128);
  for (Job job : everySimdJob(96, 32))
    for (int round = 0; round < 12; ++round) {
      if (job.source == mixed) continue;
      const bool macroblocks = job.source == blocks || job.source == rgbBlocks;
      // The second value is the greatest code of the source, 255 for bytes. `top` is a power of
      // two less one and so serves as a mask below. The last four rounds give words all 16 bits,
      // to reach the codes beyond ten.
      const int top = job.source == words && round >= 8 ? 65535 : 2 * middleOf(job.source) - 1;
      // One code in eight is `top` and one in eight is 0, since chance alone would seldom bring up
      // the limits of a wide range.
      for (int &code : codes) code = random() % 4 ? int(random()) & top : random() % 2 ? top : 0;
      const Fill fill = [&](int component, int x, int row) { return codes[size_t((component * 16 + row) * 128 + x)]; };

      // The round number steps through the settings: clamping changes with each round, frameCoded
      // with every second one, and the order goes through entries 2 to 7 of componentOrders for
      // RGB, and 0 and 1 for YCbCr.
      job.clampReserved = round % 2;
      job.info.frameCoded = round / 2 % 2;
      if (!job.raster.ycbcr444)
        job.info.componentOrder = formatters::componentOrders[job.raster.rgb ? 2 + round / 2 : round / 2 % 2].order;
      if (macroblocks) job.runWidth = job.info.width = uint16_t(2 + 2 * (random() % 60));
      if (macroblocks && job.raster.type == DF_COMPONENT_UCHAR && round >= 4) (round < 8 ? half : quarter)(job);
      job.info.outputRowBytes = 1024;

      // The copy is taken after all settings, so that pastFastBody is the one difference between
      // the two jobs.
      Job plain = job;
      plain.pastFastBody = true;
      ASSERT_EQ(job.run(fill), FMT_OK) << job.name();
      ASSERT_EQ(plain.run(fill), FMT_OK) << job.name();
      ASSERT_TRUE(job.written == plain.written) << job.name() << ", round " << round;
    }
}

TEST(SimdOutput, PacksMacroblockSamplesIntoV210) {
  using formatters::simd::Pack_to_V210_MB;
  // Of the 14 bits the lowest four are dropped: 63 becomes 3, 80 becomes 5, 8192 becomes 512 and
  // 16383 becomes 1023. Clamping then takes 0 and 3 up to 4, and 1023 down to 1016.
  const uint16_t y[] = {0, 16383, 64, 80}, cb[] = {63, 8192}, cr[] = {16383, 8192};
  const auto word = [](uint32_t a, uint32_t b, uint32_t c) { return a | b << 10 | c << 20; };
  std::vector<uint32_t> words(4, ~0u);
  EXPECT_EQ(Pack_to_V210_MB<false>(y, cb, cr, &words[0], V210_BROKEN_0, 2), V210_BROKEN_10);
  // The first call packed Cb Y Cr Y: three samples fill word 0, and the last, 1023, is in the low
  // bits of word 1. This call starts from y[0] again, keeps that 1023 although it clamps its own
  // samples, and adds eight more. That makes 10 + 80 = 90 bits, three full words, so the state
  // returns to V210_BROKEN_0.
  EXPECT_EQ(Pack_to_V210_MB<true>(y, cb, cr, &words[1], V210_BROKEN_10, 4), V210_BROKEN_0);
  EXPECT_EQ(words, (std::vector{word(3, 0, 1023), word(1023, 4, 4), word(1016, 1016, 512), word(4, 512, 5)}));
}

}  // namespace
