// Which samples the scalar output classes read, where they put them, and what they refuse. Macroblocks are placed alike
// by the SIMD classes.
#include "output_job.h"

namespace {

using namespace output_job;

// Luma holds its place in its half of the macroblock's left blocks, in pairs of samples: row r of a full-size block
// begins with 4 r, and the lower blocks with 32.
TEST(ScalarOutput, PlacesTheLinesOfAMacroblock) {
  // lastRow<n> leaves at most 16 - n lines: 12 gives four, which begin with 0, 4, 8 and 12, and 11
  // gives five, which secondFirst parts into the odd rows 1 and 3, then the even rows 0, 2 and 4.
  // A `no` marks a line that must stay unwritten. Blocks of half size have two pairs to a row, so
  // their rows begin with 0, 2, 4 and 6.
  const struct {
    std::vector<Change *> changes;
    Values left, right = {};
  } cases[] = {
      {{lastRow<12>}, {0, 4, 8, 12, no}},
      {{stacked, lastRow<10>, gapOfARow}, {0, 8, 16, no, no, 4, 12, 20}},
      {{secondFirst, lastRow<11>}, {4, 12, no, 0, 8, 16}},
      {{fields<DF_FIELDS_I_FIELD2_ONLY>}, {4, 12, 20, 28, 36, 44, 52, 60, no}},
      {{fieldCoded, lastRow<13>}, {0, no, 4, no, 8, no, no}},
      {{half}, {0, 2, 4, 6, 32, 34, 36, 38, no}},
      {{quarter, fieldCoded}, {0, 4, 1, 5, 32, 36, 33, 37, no}},
      {{blockOrder<1>}, {0, 4, 8, 12, 16, 20, 24, 28, no}},
      {{blockOrder<8>, lastRow<2>}, {0, 4, 8, 12, 16, 20, 24, 28, no}},
      {{halvesAreFields, fieldCoded, lastRow<11>}, {0, 32, 4, 36, 8, no}},
      {{halvesAreFields, secondFirst, lastRow<10>}, {32, 36, 40, 0, 4, 8}},
      {{halvesAreFields, fields<DF_FIELDS_I_FIELD2_ONLY>}, {32, 36, 40, 44, 48, 52, 56, 60, no}},
      {{halvesAreFields, half}, {0, 8, 2, 10, 4, 12, 6, 14, no}},
      {{halvesAreFields, quarter}, {32, 36, 33, 37, no}},
      {{lowerAside, lastRow<5>}, {0, 4, 8, 12, 16, 20, 24, 28, no}, {32, 36, 40, no, no, no, no, no, no}},
      {{lowerAside, halvesAreFields}, {0, 32, 4, 36, 8, 40, 12, 44}, {16, 48, 20, 52, 24, 56, 28, 60}},
      {{lowerAside, half}, {0, 2, 4, 6, no}, {32, 34, 36, 38, no}},
  };
  for (const bool baseline : {true, false})
    for (const auto &c : cases) {
      SCOPED_TRACE(testing::Message() << "baseline " << baseline << ", case " << &c - cases);
      Job job(yuv8, blocks, 32, int(c.left.size()));
      job.baseline = baseline, job.runWidth = 16;
      for (Change *change : c.changes) change(job);
      // Macroblock samples have 14 bits and this raster keeps the upper eight, so the shift by 6
      // brings each number back unchanged: row 9 begins with 36 << 6 and is stored as 36.
      ASSERT_EQ(job.run([](int, int x, int row) { return (4 * row + x % 8 / 2) << 6; }), FMT_OK);
      EXPECT_EQ(columnOf(job, 1), c.left);
      // Sixteen pixels of two bytes put this column 32 bytes on, and nearer in a reduced picture.
      // Only the lowerAside cases fill it; in the others `right` is empty and the column must stay
      // untouched.
      EXPECT_EQ(columnOf(job, 1 + 32 / job.info.resolution), c.right.empty() ? Values(c.left.size(), no) : c.right);
    }
}

// Each block holds its number in memory, and those of chroma 16 more in every second row.
TEST(ScalarOutput, FindsTheBlocksOfChroma) {
  const struct {
    std::vector<Change *> changes;
    Values cbCr;  // of the lines 0 and 15
  } cases[] = {
      {{}, {4, 6, 21, 23}},
      {{blockOrder<3>}, {6, 4, 23, 21}},
      {{blockOrder<5>}, {4, 5, 22, 23}},
      {{blockOrder<2>}, {3, 2, no, no}},
      {{blockOrder<3>, chroma<CHROMA_FORMAT_411>}, {6, 4, 22, 20}},
      {{blockOrder<3>, chroma<CHROMA_FORMAT_420_FIELDS>}, {6, 4, 22, 20}},
  };
  for (const auto &c : cases) {
    Job job(yuv8, blocks, 32, 16);
    for (Change *change : c.changes) change(job);
    // The numbers follow the place in memory, not the block order: under blockOrder<2> chroma
    // shows 3 and 2, which are luma blocks in the other orders.
    const auto number = [](int component, int x, int row) {
      return (component ? 2 + 2 * component + row / 8 + row % 2 * 16 : row / 8 * 2 + x / 8 % 2) << 6;
    };
    ASSERT_EQ(job.run(number), FMT_OK);
    const Values cb = columnOf(job, 32), cr = columnOf(job, 34);  // of the second macroblock
    EXPECT_EQ((Values{cb[0], cr[0], cb[15], cr[15]}), c.cbCr) << "case " << &c - cases;
  }
}

// Row r of the luma plane holds r, and of the chroma planes 100 + 10 r.
TEST(ScalarOutput, PlacesLines) {
  // Without perLine, 4:2:0 chroma steps by two rows and the line between takes the mean: the case
  // with bottom has 100 from row 0, 110, 120 from row 2, and 120 again for want of a further row.
  // Under odd the line between comes first, so words begin with 90, the mean of 80 two rows above
  // and 100; top keeps them from that row and gives 100. Lines go in twos here, so of five, four
  // are written, and of one, none.
  const struct {
    Source source;
    std::vector<Change *> changes;
    Values luma, cb = {};
  } cases[] = {
      {bytes, {lines<2, 5>, stacked, everySecondRow}, {0, 1, no}, {100, 110, no}},
      {words, {lines<0>}, {no}},
      {words, {lines<1, 1>, secondFirst}, {no, 0, no, no}},
      {words, {lines<3, 1>, fields<DF_FIELDS_I_FIELD2_ONLY>, fieldCoded}, {no, 0, 1, 2}, {no, 100, 110, 120}},
      {words, {lines<3, 3>, stacked, gapOfARow}, {no, 0, 2, no, no, no, 1, no}},
      {words, {lines<4>, secondFirst}, {1, 3, 0, 2}},
      {words, {lines<5>, half}, {0, 2, no}, {100, 120, no}},
      {words, {lines<6>, quarter}, {0, 4, no}, {100, 140, no}},
      {words, {is420, lines<1>}, {no}},
      {words, {is420, lines<5, 2>, perLine}, {0, 2, 4, 6, no}, {100, 110, 120, 130, no}},
      {words, {is420, lines<4>, bottom}, {0, 2, 4, 6}, {100, 110, 120, 120}},
      {words, {is420, lines<4>, odd}, {0, 2, 4, 6}, {90, 100, 110, 120}},
      {words, {is420, lines<2>, odd, top, everySecondRow, secondFirst}, {0, no, 2}, {100, no, 100}},
      {mixed, {lines<2>, odd, perLine, everySecondRow}, {0, no, 2}, {100, no, 120}},
      {mixed, {lines<2>, half}, {0, 2}, {100, 120}},
      {mixed, {lines<2>, half, closeLines}, {0, 1}},
      {mixed, {lines<4>, quarter}, {0, 4, no}},
      {mixed, {lines<4>, quarter, closeLines}, {0, 2, no}},
      {mixed, {is420, lines<5>}, {0, 2, 4, 6, no}, {100, 110, 120, 120, no}},
      {mixed, {is420, lines<4>, odd}, {0, 2, 4, 6}, {100, 100, 110, 120}},
      {mixed, {is420, lines<3>, perLine}, {0, 2, 4}, {100, 110, 120}},
      {mixed, {is420, lines<3>, perLine, odd}, {0, 2, 4}, {95, 105, 110}},
  };
  for (const auto &c : cases) {
    SCOPED_TRACE(&c - cases);
    Job job(yuv8, c.source, 16, int(c.luma.size()));
    job.spareRows = 2;
    for (Change *change : c.changes) change(job);
    // Words carry ten bits and lose two in an eight-bit raster, so the fill is scaled by 4 to come
    // out as the number itself.
    const int scale = c.source == words ? 4 : 1;
    ASSERT_EQ(job.run([&](int component, int, int row) { return scale * (component ? 100 + 10 * row : row); }), FMT_OK);
    EXPECT_EQ(columnOf(job, 1), c.luma);
    if (c.cb.empty()) continue;
    EXPECT_EQ(columnOf(job, 0), c.cb);
  }
}

TEST(ScalarOutput, KeepsEveryFourthPixelAtQuarterResolution) {
  for (const Source source : {words, mixed}) {
    Job job(yuv8, source, 16, 1);
    quarter(job), lines<2>(job);
    ASSERT_EQ(job.run([&](int component, int x, int) { return (100 * component + x) << (source == words ? 2 : 0); }),
              0);
    // Chroma has one sample for two pixels. Of the pixels kept, 0, 4, 8 and 12, the first and
    // third bring their chroma along, from samples 0 and 8 / 2 = 4.
    EXPECT_EQ(job.written, (std::vector<uint8_t>{100, 0, 200, 4, 104, 8, 204, 12}));
  }
}

// A field is its plane of low bits, then its samples.
TEST(ScalarOutput, StacksTheFieldsOfBothPlanes) {
  Job job(split, words, 2, 4);
  stacked(job), gapOfARow(job);
  const auto formatter = job.formatter();
  formatter->OutputDataFormatSetParameters(&job.info);
  // Each sample is its upper eight bits times 4 plus two low bits: 9 is 2 and 1, 14 is 3 and 2, 19
  // is 4 and 3. The four samples of a line share one byte of low bits, so 1, 2 and 3 fill it as
  // 0x55, 0xAA and 0xFF.
  const uint16_t y[] = {4, 4, 9, 9, 14, 14, 19, 19}, c[] = {4, 9, 14, 19};
  std::vector<uint8_t> raster(24, no);
  const OutPutFormattingStruct record{.lsbPlane = &raster[0]};
  ASSERT_EQ(formatter->ExtractInterleavedDataFromPlanarData(y, c, c, &raster[2], 0, 4, &record), FMT_OK);
  EXPECT_EQ(raster, (std::vector<uint8_t>{0x00, 0xAA, 1, 1, 1, 1, 3, 3, 3, 3, no, no, no, no,  //
                                          0x55, 0xFF, 2, 2, 2, 2, 4, 4, 4, 4}));
}

TEST(ScalarOutput, ContinuesTheWordsOfV210) {
  std::vector<int16_t> macroblocks(3 * 512);
  for (size_t i = 0; i < macroblocks.size(); ++i) macroblocks[i] = int16_t(i * 2741 % 16384);
  Job job(v210, blocks, 48, 16);
  const auto formatter = job.formatter();
  formatter->OutputDataFormatSetParameters(&job.info);
  std::vector<uint8_t> whole(16 * 128, no), single = whole;
  const auto write = [&](size_t first, uint32_t count, uint8_t *to, OutPutFormattingStruct record) {
    EXPECT_EQ(formatter->ExtractInterleavedDataFromMBData(&macroblocks[512 * first], to, count, &record), FMT_OK);
  };
  write(0, 3, &whole[0], {.v210State = V210_BROKEN_10});  // counts for single macroblocks only
  write(0, 1, &single[0], {});
  // A macroblock's line has 32 samples at three to a word: ten words and two samples, so the next
  // one starts at byte 40 behind 20 used bits. After 64 samples, 21 words and one sample, it is
  // byte 84 behind 10 bits. The state has to match the bits already in the shared word, which must
  // survive.
  write(1, 1, &single[40], {.v210State = V210_BROKEN_20});
  write(2, 1, &single[84], {.v210State = V210_BROKEN_10});
  EXPECT_TRUE(single == whole);

  Job aside(v210, blocks, 32, 8);
  lowerAside(aside), aside.runWidth = 16;
  // The halves lie side by side and luma counts on from 15 to 16 between them. Sample 32, the
  // first of the lower half, shares word 10 with the last two of the upper half, so neither may
  // wipe out the other.
  ASSERT_EQ(aside.run([](int component, int x, int row) { return (component ? 0 : row / 8 * 16 + x) << 4; }), FMT_OK);
  for (size_t x = 0; x < 32; ++x) EXPECT_EQ(aside.sample(2 * x + 1, 7), x);
}

// Two pixels fill two of a group's four words, and the row has room for a second group.
TEST(ScalarOutput, EndsLinesOfV210) {
  // Four samples take 8 bytes, where blocks and bytes stop. Mixed data completes its group of 16
  // bytes, and words go on to the end of the row.
  for (const auto &[source, zeroedUpTo] : {std::pair{blocks, 8}, {bytes, 8}, {mixed, 16}, {words, 32}}) {
    Job job(v210, source, 2, 16);
    job.info.outputRowBytes = 32;
    ASSERT_EQ(job.run([](int, int, int) { return 0; }), FMT_OK);
    for (int i = 0; i < 32; ++i) EXPECT_EQ(job.written[size_t(i)], i < zeroedUpTo ? 0 : no) << job.name();
  }
}

bool takes(Raster raster, Source source) {
  const bool wordRaster = raster.type == DF_COMPONENT_SHORT || raster.type == DF_COMPONENT_USHORT_10_6;
  if (source == bytes) return !wordRaster && raster.type != DF_COMPONENT_FLOAT;
  return source != mixed || !(raster.rgb && wordRaster);
}

// Any access beyond the buffers is the address sanitizer's to find.
TEST(ScalarOutput, FillsExactBuffersOfAnyWidth) {
  for (const Raster raster : rasters)
    for (const Source source : {blocks, rgbBlocks, bytes, words, mixed})
      for (const int width : {2, 18, 40, 50})
        for (const bool band : {false, true}) {
          if (band && source != words && source != mixed) continue;
          Job job(raster, source, width, 4);
          job.info.matrixConversion = true;
          if (raster.rgb && width == 18) job.info.componentOrder = DF_ORDER_BGR;
          lastRow<12>(job), lines<4>(job), top(job), bottom(job);
          if (band) is420(job);
          const int grey = middleOf(source);
          ASSERT_EQ(job.run([&](int, int, int) { return grey; }), takes(raster, source) ? FMT_OK : FMT_NOT_PROVIDED);
          if (!takes(raster, source)) continue;
          // In a picture of one grey, a row repeats itself after one pixel of RGB or after Cb Y Cr
          // Y. So the first samples of row 0 serve as the model for all others, whatever their
          // value, and a sample left out shows up.
          const size_t period = raster.rgb ? size_t(job.layout().samplesPerPixel) : 4;
          for (size_t row = 0; row < 4; ++row)
            for (size_t i = 0; i < size_t(width * job.layout().samplesPerPixel); ++i)
              ASSERT_EQ(job.sample(i, row), job.sample(i % period)) << job.name() << ", row " << row << ", " << i;
        }
}

TEST(ScalarOutput, RefusesWithoutWriting) {
  constexpr Change *noFieldOrder = fields<DF_BufferFieldOrder_t(3)>, *is411 = chroma<CHROMA_FORMAT_411>;
  // Some cases are neighbours of accepted ones: FindsTheBlocksOfChroma has 4:1:1 pass with
  // blockOrder<3> at full size, and here it fails without that order or with half. lowerAside
  // passes in PlacesTheLinesOfAMacroblock, with a runWidth of 16 in a job 32 wide.
  const struct {
    Raster raster;
    Source source;
    std::vector<Change *> changes;
    int status;
  } cases[] = {
      {yuv8, blocks, {is420}, FMT_UNSUPPORTED_CHROMA},
      {yuv8, blocks, {is411}, FMT_UNSUPPORTED},
      {yuv8, blocks, {is411, blockOrder<3>, half}, FMT_UNSUPPORTED},
      {yuv8, blocks, {fields<DF_FIELDS_P_FIELD1_ONLY, DF_Resolution_t(3)>}, FMT_UNSUPPORTED},
      {yuv8, blocks, {lowerAside}, FMT_UNSUPPORTED},
      {yuv8, blocks, {lowerAside, wide<16>}, FMT_UNSUPPORTED},
      {rgb8, blocks, {[](Job &job) { job.info.componentOrder = DF_ORDER_YCBYCR; }}, FMT_UNSUPPORTED},
      {split, rgbBlocks, {chroma<CHROMA_FORMAT_444>}, FMT_UNSUPPORTED},
      {rgb10, rgbBlocks, {chroma<CHROMA_FORMAT_422>}, FMT_UNSUPPORTED},
      {v210, bytes, {wide<17>}, FMT_ODD_WIDTH},
      {yuv8, bytes, {is420}, FMT_UNSUPPORTED_CHROMA},
      {rgb16, words, {is411}, FMT_UNSUPPORTED_CHROMA},
      {yuv10, words, {noFieldOrder, lines<2>}, FMT_BAD_FIELD_ORDER},
      {yuv8, words, {is420, lines<2>, half}, FMT_UNSUPPORTED},
      {v210, mixed, {half}, FMT_UNSUPPORTED},
      {rgb8, mixed, {[](Job &job) { job.info.matrixIndex = 9; }}, FMT_UNSUPPORTED},
  };
  for (const auto &c : cases) {
    Job job(c.raster, c.source, 32, 16);
    for (Change *change : c.changes) change(job);
    EXPECT_EQ(job.run([](int, int, int) { return 0; }), c.status) << "case " << &c - cases;
    // The whole buffer has to keep its filler, so every refusal must be settled before the first
    // sample is stored.
    EXPECT_TRUE(job.written == std::vector<uint8_t>(job.written.size(), no)) << "case " << &c - cases;
  }
}

void expectNeedsADescriptionAndAllBuffers(bool baseline) {
  const int16_t macroblock[512] = {};
  const uint8_t line[16] = {};
  uint8_t raster[16 * 33];
  Job job(split, blocks, 16, 16), ofRGB(yuv8, rgbBlocks, 16, 16);
  job.baseline = ofRGB.baseline = baseline;
  const auto formatter = job.formatter();
  const auto statuses = [&](bool sources, uint8_t *to, uint8_t *lowBits) {
    const OutPutFormattingStruct record{.lsbPlane = lowBits};
    // For the planar calls only the last source is withheld, so a check of the first plane alone
    // would not be enough.
    const uint8_t *const last = sources ? line : nullptr;
    return Values{formatter->ExtractInterleavedDataFromMBData(sources ? macroblock : nullptr, to, 1, &record),
                  formatter->ExtractInterleavedDataFromPlanarData(line, line, last, to, 0, 1, &record),
                  formatter->ExtractInterleavedDataFromMixedPlanarData(line, last, to, 1, &record)};
  };
  // Null buffers are passed as well, which fixes the order of the checks: the missing description
  // is reported first.
  EXPECT_EQ(statuses(false, nullptr, nullptr), Values(3, FMT_NOT_CONFIGURED));
  formatter->OutputDataFormatSetParameters(&job.info);
  EXPECT_EQ(statuses(false, raster + 16, raster), Values(3, FMT_NULL_BUFFER));
  EXPECT_EQ(statuses(true, nullptr, raster), Values(3, FMT_NULL_BUFFER));
  EXPECT_EQ(statuses(true, raster + 16, nullptr), Values(3, FMT_NULL_BUFFER));
  EXPECT_EQ(statuses(true, raster + 16, raster), Values(3, FMT_OK));

  // This formatter gets no description, yet the answer is FMT_UNSUPPORTED and not
  // FMT_NOT_CONFIGURED: planes are refused before the description is asked for.
  const auto rgbCoded = ofRGB.formatter();
  EXPECT_EQ(rgbCoded->ExtractInterleavedDataFromPlanarData(line, line, line, raster, 0, 1, nullptr), FMT_UNSUPPORTED);
  EXPECT_EQ(rgbCoded->ExtractInterleavedDataFromMixedPlanarData(line, line, raster, 1, nullptr), FMT_UNSUPPORTED);
}

TEST(ScalarOutput, NeedsADescriptionAndAllBuffers) { expectNeedsADescriptionAndAllBuffers(true); }
TEST(SimdOutput, NeedsADescriptionAndAllBuffers) { expectNeedsADescriptionAndAllBuffers(false); }

}  // namespace
