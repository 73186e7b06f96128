// What the scalar output classes store: known values, and how far they may be from those of the SIMD classes.
#include <bit>
#include <random>

#include "Common/InputOutPutFormater/scalar/SampleFunctions.h"
#include "output_job.h"

namespace {

using namespace output_job;
using Triple = std::array<int, 3>;

// The largest float below 1. Float luma is limited to it, so exact white, 235 in bytes, stores
// this value and not 1, just like the brighter 15360 at the 14-bit scale.
const double almostOne = std::bit_cast<float>(0x3F7FFFFF);

struct Case {
  Raster raster;
  Source source;
  // One value for each component, Y Cb Cr or R G B, at the scale of the source. It fills the whole
  // picture, so neither interpolation nor the mean of a pair can alter the result.
  Triple given;
  std::vector<double> stored;  // Cb Y Cr Y or R G B A, or as many of them as matter
  // Applied to the finished job just before it runs. Null leaves the job as it was built.
  Change *change = nullptr;
};

TEST(ScalarOutput, StoresKnownValues) {
  // The 8-bit YCbCr cases show rounding: 96 is 1.5 steps of 64 and gives 2, while 95 gives 1, and
  // 16383 would round to 256 but is limited to 255. The 10-bit rasters cut instead: 258 << 4 | 15
  // stays 258. Values above 16383 must end at the top of the range and not wrap round.
  const Case cases[] = {
      {yuv8, blocks, {16383, 0, 16288}, {0, 255, 255, 255}},
      {yuv8, blocks, {96, 95, 8192}, {2, 1, 2, 128}, ordered<DF_ORDER_YCBYCR>},
      {yuv8, blocks, {8000, 9600, 6400}, {150, 125, 100}, toColorSpace601},
      {yuv8, blocks, {16384, 8192, 20000}, {128, 255, 255}},  // beyond the scale
      {yuv8, words, {1024, 512, 2000}, {128, 255, 255}},
      {yuv8, bytes, {0, 255, 7}, {255, 0, 7, 0}},
      {yuv8, words, {1016, 1023, 4}, {255, 254, 1}},
      {yuv8, words, {500, 600, 400}, {153, 122, 99}, toColorSpace601},
      {yuv8, mixed, {1, 2, 3}, {2, 1, 3, 1}},
      {yuv8, rgbBlocks, {235 << 6 | 63, 235 << 6, 235 << 6}, {128, 235, 128}},
      {yuv8, rgbBlocks, {255 << 6, 0, 0}, {98, 54, 255}},
      {yuv8, rgbBlocks, {255 << 6, 0, 0}, {84, 76, 255}, bt601},

      {split, blocks, {16383, 8192, 258 << 4 | 15}, {512, 1023, 258, 1023}},
      {split, bytes, {255, 1, 128}, {4, 1020, 512}},
      {split, words, {513, 2, 1023}, {513, 2, 513, 1023}, ordered<DF_ORDER_YCBYCR>},
      {split, words, {500, 600, 400}, {589, 513, 404}, toColorSpace709},
      {split, mixed, {255, 1, 128}, {4, 1020, 512}},
      {split, rgbBlocks, {16383, 16383, 16383}, {512, 1023, 512}},

      {v210, blocks, {16383, 64, 8207}, {4, 1023, 512, 1023}, ordered<DF_ORDER_YCBYCR>},
      {v210, blocks, {8000, 9600, 6400}, {612, 487, 395}, toColorSpace601},
      {v210, bytes, {255, 1, 128}, {4, 1020, 512}},
      {v210, words, {64, 960, 960}, {1020, 0, 1005}, toColorSpace709},
      {v210, mixed, {255, 1, 128}, {4, 1020, 512}},
      {v210, rgbBlocks, {16383, 0, 0}, {392, 217, 1023}},

      {yuv10, blocks, {16383, 64, 0}, {256, 65532, 0}},
      {yuv10, words, {1016, 4, 512}, {256, 65024, 32768}},
      {yuv10, words, {940, 64, 64}, {118 << 6, 810 << 6, 104 << 6}, toColorSpace601},
      {yuv10, mixed, {0x10, 0x80, 0x90}, {0x8000, 0x1000, 0x9000}},
      {yuv10, rgbBlocks, {15040, 1024, 1024}, {26198, 16014, 61440}},
      {yuv10, rgbBlocks, {15040, 1024, 1024}, {23091, 20860, 61440}, bt601},

      {yuv2_14, blocks, {15040, 8192, 0}, {0, 16384, -9362}},
      {yuv2_14, blocks, {16383, 16383, 8192}, {9361, 17954, 0}},
      {yuv2_14, bytes, {255, 240, 16}, {8192, 17880, -8192}},
      {yuv2_14, words, {4, 512, 512}, {0, -1122, 0}},
      {yuv2_14, words, {64, 960, 960}, {9289, -1197, 9015}, toColorSpace709},
      {yuv2_14, mixed, {16, 128, 240}, {0, 0, 8192}},
      {yuv2_14, rgbBlocks, {15040, 15040, 15040}, {0, 16384, 0}},

      {yuvFloat, blocks, {15040, 15360, 1024}, {0.5, almostOne, -0.5}},
      {yuvFloat, blocks, {0, 0, 8192}, {-0.5714286f, -0.07305936f, 0}},
      {yuvFloat, words, {64, 512, 960}, {0, 0, 0.5}},
      {yuvFloat, mixed, {235, 16, 128}, {-0.5, almostOne, 0}},
      {yuvFloat, rgbBlocks, {1024, 1024, 1024}, {0, 0, 0}},

      {rgb8, blocks, {15, 15, 15}, {1, 82, 1, 0}},
      {rgb8, blocks, {15, 15, 15}, {0, 1, 133, 1}, [](Job &j) { bt601(j), ordered<DF_ORDER_ARGB>(j); }},
      {rgb8, blocks, {16400, 8192, 0}, {59, 255, 255, 0}},  // beyond the scale
      {rgb8, rgbBlocks, {16384, 20000, 64}, {255, 255, 1, 255}},
      {rgb8, bytes, {128, 255, 0}, {0, 163, 255, 0}},
      {rgb8, bytes, {128, 0, 255}, {0, 82, 255, 0}, [](Job &j) { bt601(j), ordered<DF_ORDER_BGRA>(j); }},
      {rgb8, words, {0, 512, 512}, {1, 1, 1, 0}},
      {rgb8, words, {1023, 512, 512}, {255, 255, 255}},
      {rgb8, words, {514, 0, 770}, {229, 123, 1}, band601},
      {rgb8, mixed, {100, 50, 200}, {229, 78, 0, 0}},
      {rgb8, mixed, {100, 50, 200}, {199, 76, 0}, lastMatrix},
      {rgb8, rgbBlocks, {0, 88, 16368}, {1, 2, 255, 255}},
      {rgb8, rgbBlocks, {0, 88, 16368}, {255, 2, 1, 255, 2, 1}, ordered<DF_ORDER_BGR>},

      {rgb16, blocks, {16383, 16383, 16383}, {65472, 696 << 6, 65472, 0}},
      {rgb16, words, {512, 512, 768}, {57994, 25269, 32768, 0}},
      {rgb16, words, {512, 512, 768}, {57994, 25269, 32768}, band601},
      {rgb16, rgbBlocks, {64, 16320, 16368}, {65535, 65535, 65535, 257}, ordered<DF_ORDER_ABGR>},

      {rgb10, blocks, {0, 0, 0}, {0, 328 << 6, 0, 0}},
      {rgb10, words, {512, 512, 768}, {906 << 6}},
      {rgb10, words, {512, 512, 768}, {863 << 6}, bt601},
      {rgb10, words, {512, 513, 769}, {907 << 6, 394 << 6, 513 << 6}, band},
      {rgb10, rgbBlocks, {7, 8, 16380}, {0, 0x40, 0xFFC0, 65535}},

      {rgb2_14, blocks, {940 << 4, 8192, 8192}, {16384, 16384, 16384, 0}},
      {rgb2_14, bytes, {128, 255, 0}, {-1197, 10997, 17880, 0}},
      {rgb2_14, words, {512, 512, 512}, {8379, 8379, 8379, 0}},
      {rgb2_14, mixed, {16, 128, 128}, {0, 0, 0, 0}},
      {rgb2_14, rgbBlocks, {0, 1024, 16380}, {-1197, 0, 17936, 16384}},
  };
  for (const Case &c : cases) {
    Job job(c.raster, c.source, 16, 16);
    if (c.change) c.change(job);
    ASSERT_EQ(job.run([&](int component, int, int) { return c.given[size_t(component)]; }), FMT_OK);
    // Only the samples listed are compared, and exactly, also for the float raster.
    for (size_t i = 0; i < c.stored.size(); ++i)
      EXPECT_EQ(job.sample(i), c.stored[i]) << "case " << &c - cases << ", sample " << i;
  }
}

// Luma is in the middle of its range, Cr neutral, and Cb takes turns: `low` in the even pairs, `high` in the odd ones.
TEST(ScalarOutput, InterpolatesChromaAlongALine) {
  const struct {
    Raster raster;
    Source source;
    int low, high;
    // Blue of a pixel halfway between two chroma samples. The mean of 400 and 501 is 450.5, which
    // some classes round up, some down, and the 16-bit ones keep.
    double between;  // blue
    // Whether pixel 15 also takes the mean with the chroma of pixel 16. Where it is false,
    // interpolation stops at every sixteenth pixel here and pixel 15 repeats the chroma of its own
    // pair.
    bool pastSixteen;
    Change *change = nullptr;
  } cases[] = {
      {rgb10, blocks, 400 << 4, 501 << 4, 401 << 6, false},  // Cb 451
      {rgb10, words, 400, 501, 400 << 6, false},             // 450
      {rgb8, words, 400, 503, 101, false},                   // 452
      {rgb16, words, 400, 501, 25627, false},                // 450.5
      {rgb8, bytes, 100, 125, 101, false},                   // 113
      {rgb8, mixed, 100, 125, 95, true},                     // 112.5
      {rgb10, words, 400, 501, 400 << 6, true, band},
      {rgb16, words, 400, 501, 25627, true, band},
  };
  for (const auto &c : cases) {
    SCOPED_TRACE(&c - cases);
    Job job(c.raster, c.source, 32, 16);
    if (c.change) c.change(job);
    const int middle = middleOf(c.source);
    // The x of a chroma component counts pairs, so pixels 12 and 13 belong to pair 6 and have the
    // low Cb, and pixels 14 and 15 the high one.
    ASSERT_EQ(job.run([&](int component, int x, int) { return component != 1 ? middle : x % 2 ? c.high : c.low; }), 0);
    const auto blue = [&](size_t x) { return job.sample(4 * x + 2); };
    // Odd pixels lie between their own pair and the next: 13 between pairs 6 and 7, 17 between
    // pairs 8 and 9. Both means are the same, as low and high only change places.
    EXPECT_EQ(blue(13), c.between);
    EXPECT_EQ(blue(15), c.pastSixteen ? c.between : blue(14));
    EXPECT_EQ(blue(17), c.between);
    // No pair follows the last pixel, so it repeats the chroma of its own.
    EXPECT_EQ(blue(31), blue(30));
  }
}

// Row 0 of the chroma planes holds `upper`, row 2 `lower`; the second line of the band lies between them.
TEST(ScalarOutput, TakesTheMeanOfChromaLines) {
  const struct {
    Raster raster;
    Source source;
    int upper, lower;
    // The mean of 100 and 201 is 150.5. The 8-bit raster stores 151, and the 10-bit ones round
    // before they scale, which gives 151 * 4 = 604 and not 602. In 16 bits the half survives, as
    // 150.5 * 256 = 38528. For RGB in 10 bits, 400 and 501 round up to 451 here, but down to 450
    // along a line.
    double stored;  // Cb, or blue
    bool corrected = false;
  } cases[] = {
      {yuv8, mixed, 100, 201, 151},       {split, mixed, 100, 201, 604},      {v210, mixed, 100, 201, 604},
      {yuv10, mixed, 100, 201, 38528},    {yuv2_14, mixed, 128, 129, 37},     {rgb8, mixed, 100, 201, 174},
      {split, words, 100, 201, 151},      {yuv10, words, 100, 201, 151 << 6}, {rgb16, words, 400, 501, 25627},
      {rgb10, words, 400, 501, 401 << 6}, {v210, words, 12, 212, 105, true},
  };
  for (const auto &c : cases) {
    Job job(c.raster, c.source, 6, 4);
    job.info.matrixConversion = c.corrected;
    // The line count is set after band, so that it holds whatever band has set.
    band(job), job.lineCount = 4;
    const int middle = middleOf(c.source);
    ASSERT_EQ(job.run([&](int component, int, int row) { return component != 1 ? middle
                                                                : row          ? c.lower
                                                                               : c.upper; }),
              0);
    EXPECT_EQ(job.sample(c.raster.rgb ? 2 : 0, 1), c.stored) << "case " << &c - cases;
  }
}

// Beside black, pure red gives Cb 25088 and Cr 65535, or at 8 bits 98 and 255.
TEST(ScalarOutput, GivesAPairTheMeanOfItsPixelsChroma) {
  const struct {
    Raster raster;
    // Black has neutral chroma, 128 or 32768. At 8 bits the mean of 98 and 128 is 113, and that of
    // 255 and 128 is cut from 191.5 to 191. At 16 bits Cb is (25088 + 32768) / 2 = 28928, of which
    // V210 keeps the top ten bits, 452. The float raster keeps the exact half.
    double cb, cr;
  } cases[] = {{yuv8, 113, 191},
               {v210, 452, 767},
               {yuv10, 28928, 49151},
               {yuv2_14, -1097, 4681},
               {yuvFloat, -7680 * (1.f / 57344) / 2, 32767 * (1.f / 57344) / 2}};
  for (const auto &c : cases) {
    Job job(c.raster, rgbBlocks, 16, 16);
    // Even pixels are black and odd ones red, so a class that took the chroma of one pixel alone
    // would give neutral or full red and fail.
    ASSERT_EQ(job.run([](int component, int x, int) { return component == 0 && x % 2 ? 16383 : 0; }), FMT_OK);
    EXPECT_EQ(job.sample(0), c.cb) << job.name();
    EXPECT_EQ(job.sample(2), c.cr) << job.name();
  }
}

TEST(ScalarOutput, ConvertsSinglePairs) {
  // The chroma of the second pixel is the mean with the next sample, two places on. The 0 between
  // them must not be used.
  const uint16_t y[] = {512 << 4, 0}, cb[] = {400 << 4, 0, 501 << 4}, cr[] = {512 << 4, 0, 512 << 4};
  const uint16_t bgra[] = {3, 2, 1, 0};
  std::array<uint8_t, 8> bytes;
  YUVtoRGB8(bytes.data(), bgra, y, cb, cr, 2, false);
  EXPECT_EQ(bytes, (std::array<uint8_t, 8>{77, 133, 128, 0, 1, 3, 1, 0}));
  // Both functions have to give the same words for the same pair.
  for (const auto convert : {YUVtoRGB_SHORT, YUVtoRGB_USHORT_10_6}) {
    std::array<uint16_t, 8> words;
    convert(words.data(), bgra, y, cb, cr, 2, 2);
    EXPECT_EQ(words, (std::array<uint16_t, 8>{318 << 6, 550 << 6, 512 << 6, 0, 0, 21 << 6, 0, 0}));
  }
  std::array<int16_t, 8> fixed;
  // A chroma step of 0 makes the second pixel use the same sample again. With neutral Cr in place
  // of Cb as well, both pixels are grey.
  YUVtoRGBA_USHORT_S214(fixed.data(), bgra, y, cr, cr, 0, false);
  // Replaces just the seventh value, which the conversion before it had set. The scale runs from
  // -1197 for 0 to 17955 for 65535, so neither end is limited to the range from 0 to 16384.
  Y_HW16_To_S214(65535, &fixed[6]);
  EXPECT_EQ(fixed, (std::array<int16_t, 8>{8379, 8379, 8379, 0, -1197, -1197, 17955, 0}));

  // The same four 10-bit codes at the 14-bit and the 16-bit scale, so both functions must store
  // the same samples.
  const uint16_t narrow[] = {1023 << 4, 1 << 4, 512 << 4, 258 << 4}, wide[] = {1023 << 6, 1 << 6, 512 << 6, 258 << 6};
  const uint16_t lumaFirst[] = {0, 1, 2, 3}, chromaFirst[] = {1, 0, 3, 2};
  std::array<uint8_t, 5> pair;
  // The top eight bits go to the first four bytes and the low two bits to the fifth, with the
  // first sample lowest. Y 1023, Cb 512, Y 1 and Cr 258 leave 3, 0, 1 and 2, so 3 + (1 << 4) + (2
  // << 6) = 0x93, which is also returned.
  EXPECT_EQ(YUVtoYUV10_2_8(&pair[0], &pair[4], lumaFirst, narrow, narrow + 2, narrow + 3), 0x93);
  EXPECT_EQ(pair, (std::array<uint8_t, 5>{0xFF, 0x80, 0, 0x40, 0x93}));
  // With chroma first the low bits come in the order 0, 3, 2, 1, which makes 0x6C.
  EXPECT_EQ(YUVtoYUV10_2_8_16Bit(&pair[0], &pair[4], chromaFirst, wide, wide + 2, wide + 3), 0x6C);
  EXPECT_EQ(pair, (std::array<uint8_t, 5>{0x80, 0xFF, 0x40, 0, 0x6C}));
}

TEST(ScalarOutput, PacksV210InRuns) {
  for (const int shift : {4, 6}) {
    const auto pack = shift == 4 ? Pack_to_V210 : Pack_to_V210_16Bit;
    uint16_t y[] = {64, 65, 66, 67, 68, 69}, chroma[] = {512, 514, 516, 513, 515, 517};
    // Luma gets low bits that have to be cut off: 64 << shift | 15 must still be packed as 64.
    for (int i = 0; i < 6; ++i) y[i] = uint16_t(y[i] << shift | 15), chroma[i] = uint16_t(chroma[i] << shift);
    // All bits are set, so a word that stays ~0 hasn't been written, and old bits left in a partly
    // filled word would show.
    std::vector<uint32_t> words(4, ~0u);
    // A run of two pixels ends inside a word. The returned state says where the next run goes on,
    // and the caller passes it back with the address of the unfinished word. This first state
    // starts a new group.
    EXPECT_EQ(pack(y, chroma, chroma + 3, &words[0], V210_BROKEN_LONG(7), 2), V210_BROKEN_10);
    // The first word is 512 | 64 << 10 | 513 << 20, or Cb, Y and Cr. The second holds only the
    // luma of the second pixel, 65, with its upper bits cleared for the next run to fill.
    EXPECT_EQ(words, (std::vector<uint32_t>{0x20110200, 65, ~0u, ~0u}));
    EXPECT_EQ(pack(y + 2, chroma + 1, chroma + 4, &words[1], V210_BROKEN_10, 2), V210_BROKEN_20);
    EXPECT_EQ(pack(y + 4, chroma + 2, chroma + 5, &words[2], V210_BROKEN_20, 2), V210_BROKEN_0);
    // The second run added Cb 514 and Y 66 to the 65, and the third completed the word begun with
    // Cr 515 and Y 67. Six pixels fill the four words exactly, so the state is back at the start.
    EXPECT_EQ(words, (std::vector<uint32_t>{0x20110200, 0x04280841, 0x20410E03, 0x04581444}));
  }
}

// The largest distance between the two families, alpha apart, for random samples of `bits` bits. The pixels of
// RGB-coded pairs are alike, as only the scalar classes look at both for chroma.
double distance(Job scalar, int bits) {
  std::mt19937 random(5);
  // Sixteen rows of 128 codes for each component. The row and x that fill gets must stay below
  // these, or it reads the codes of another component or beyond the end.
  std::vector<int> codes(3 * 16 * 128);
  const int top = (1 << bits) - 1, shift = scalar.source == words ? 0 : 14 - bits;
  // Three quarters of the codes are random and the rest are split between 0 and the top code.
  // Words stay at their own 10-bit scale, and macroblock samples move up to 14 bits.
  for (int &code : codes) code = (random() % 4 ? int(random()) & top : random() % 2 ? top : 0) << shift;
  const Fill fill = [&](int component, int x, int row) {
    return codes[size_t((component * 16 + row) * 128 + (scalar.source == rgbBlocks ? x / 2 : x))];
  };
  // A copy that differs only in its family, so both jobs turn the same codes into the same kind of
  // raster.
  Job simd = scalar;
  simd.baseline = false;
  EXPECT_EQ(scalar.run(fill), FMT_OK) << scalar.name();
  EXPECT_EQ(simd.run(fill), FMT_OK) << simd.name();

  double largest = 0;
  const size_t samples = size_t(scalar.info.width / scalar.info.resolution * scalar.layout().samplesPerPixel);
  for (size_t row = 0; row < scalar.info.height; ++row)
    for (size_t i = 0; i < samples; ++i)
      if (!scalar.raster.rgb || i % 4 != 3)
        largest = std::max(largest, std::abs(scalar.sample(i, row) - simd.sample(i, row)));
  return largest;
}

// In stored units, with the SIMD classes that don't keep off the reserved codes, most of which no configuration makes.
// Those saturate RGB at 65535 and the scalar ones at 65472: in 2.14 that is 18, where other 8-bit colours give 10.
TEST(ScalarOutput, StaysCloseToTheUnlimitedSimdClasses) {
  const struct {
    Raster raster;
    // The largest distance allowed for each kind of input. Blocks have two limits because the
    // depth matters for some rasters: RGB in 16 bits may differ by 284 at 8 bits and by 305 at 10.
    double of8Bits, of10Bits, ofWords, ofRGB;
  } limits[] = {{yuv8, 0, 0, 0, 2},       {split, 0, 0, 0, 0},   {v210, 0, 0, 0, 0},      {yuv10, 0, 0, 0, 0},
                {yuv2_14, 0, 0, 0, 1},    {rgb8, 1, 1, 1, 1},    {rgb16, 284, 305, 0, 0}, {rgb10, 64, 128, 64, 0},
                {rgb2_14, 18, 27, 27, 0}, {yuvFloat, 0, 0, 0, 0}};
  for (const auto &limit : limits) {
    const auto check = [&](Source source, int bits, double allowed) {
      for (const DF_Resolution_t resolution : {DF_RES_FULL, DF_RES_HALF, DF_RES_QUARTER})
        for (const bool frameCoded : {true, false}) {
          const bool reduced = resolution != DF_RES_FULL;
          // Reduced resolutions are tried only for 8-bit rasters from macroblocks.
          if (reduced && (limit.raster.type != DF_COMPONENT_UCHAR || source == words)) continue;
          // Macroblock pictures are 104 pixels wide, so the last macroblock is half used and the
          // end of a line is compared too. Lines of words have 96, a multiple of 16.
          Job job(limit.raster, source, source == words ? 96 : 104, 32);
          // One run covers the whole width, so no line is divided between calls.
          job.runWidth = job.info.width;
          job.info.resolution = resolution;
          job.info.frameCoded = frameCoded;
          if (reduced) job.info.bufferFieldOrder = DF_FIELDS_I_FIELD1_ONLY;
          EXPECT_LE(distance(job, bits), allowed) << job.name() << ", " << bits << " bits";
        }
    };
    check(blocks, 8, limit.of8Bits);
    check(blocks, 10, limit.of10Bits);
    check(words, 10, limit.ofWords);
    check(rgbBlocks, 10, limit.ofRGB);
  }
}

}  // namespace
