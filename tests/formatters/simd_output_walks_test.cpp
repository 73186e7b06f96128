// Which samples the SIMD output classes read where no configuration takes them, where they put them, and what they
// refuse.
#include "output_job.h"

namespace {

using namespace output_job;

// Row r of the luma plane holds r, and of the chroma planes 100 + 10 r.
int numbered(int component, int /*x*/, int row) { return component ? 100 + 10 * row : row; }

// Each list has one value for each raster row, and `no` marks a row that has to keep its old
// bytes. In 4:2:0 a chroma entry can lie between two rows or above the first: 95 is the mean of
// row -1, which holds 100 - 10 = 90, and of row 0 with 100, while 105 is the mean of rows 0 and 1.
TEST(SimdOutput, PlacesLines) {
  const struct {
    Source source;
    std::vector<Change *> changes;
    // A case that leaves cb out compares luma alone; the loop goes on before the chroma check.
    Values luma, cb = {};
  } cases[] = {
      {bytes, {lines<0>, wide<17>}, {no}},
      {bytes, {lines<1, 3>}, {0, no}, {100, no}},
      {bytes, {lines<3, 2>, stacked, everySecondRow}, {4, no, 6, no, 8}, {140, no, 160, no, 180}},
      {bytes, {is420, lines<1>, odd, top}, {no}},
      {bytes, {is420, lines<5, 2>}, {0, 2, 4, 6, no}, {100, 110, 120, 130, no}},
      {bytes, {is420, lines<4>, bottom, top}, {0, 2, 4, 6}, {100, 110, 120, 120}},
      {bytes, {is420, lines<4>, odd, bottom}, {0, 2, 4, 6}, {90, 100, 110, 120}},
      {bytes, {is420, lines<4>, odd, top}, {0, 2, 4, 6}, {100, 100, 110, 120}},
      {bytes, {is420, lines<3>, perLine, bottom, wide<48>}, {0, 2, 4, no}, {100, 110, 120, no}},
      {bytes, {is420, lines<3>, perLine, odd, top}, {0, 2, 4}, {95, 105, 115}},
      {bytes, {is420, lines<3>, perLine, odd, bottom}, {0, 2, 4}, {95, 105, 110}},
      {bytes, {is420, lines<4>, half}, {0, 2, 4, 6, no, no}, {100, 120, 120, 140, no, no}},
      {bytes, {is420, lines<4>, half, bottom}, {0, 2, 4, 6}, {100, 120, 120, 120}},
      {bytes, {is420, lines<4>, half, odd}, {0, 2, 4, 6}, {100, 100, 120, 120}},
      {bytes, {is420, lines<3>, half, perLine, odd}, {0, 2, 4}, {90, 100, 110}},
      {bytes, {is420, lines<6>, quarter}, {0, 4, 8, no}, {100, 120, 140, no}},
      {bytes, {is420, lines<4>, quarter, odd}, {0, 4, no}, {100, 110, no}},
      {bytes, {is420, lines<5>, quarter, perLine, odd, everySecondRow}, {0, no, 4, no, no}, {95, no, 115, no, no}},

      {mixed, {lines<2>, odd, perLine, everySecondRow, closeLines}, {0, no, 2}, {100, no, 120}},
      {mixed, {lines<2>, half}, {0, 2}, {100, 120}},
      {mixed, {lines<2>, half, closeLines}, {0, 1}, {100, 110}},
      {mixed, {lines<5>, quarter}, {0, 4, no}, {100, 140, no}},
      {mixed, {lines<4>, quarter, closeLines}, {0, 2, no}},
      {mixed, {is420, lines<0>, odd, top}, {no}},
      {mixed, {is420, lines<5>}, {0, 2, 4, 6, no}, {100, 110, 120, 130, no}},
      {mixed, {is420, lines<5>, odd}, {0, 2, 4, 6, no}, {90, 100, 110, 120, no}},
      {mixed, {is420, lines<1>, perLine, odd, bottom}, {0}, {90}},
      {mixed, {is420, lines<5>, half, bottom, closeLines}, {0, 2, 4, 6, no}, {100, 120, 120, 120, no}},
      {mixed, {is420, lines<3>, half, perLine, odd, bottom}, {0, 2, 4}, {100, 110, 110}},
      {mixed, {is420, lines<6>, quarter, odd}, {0, 4, 8, no}, {90, 110, 130, no}},
      {mixed, {is420, lines<4>, quarter, odd, top}, {0, 4}, {100, 110}},

      {words, {lines<1, 1>, secondFirst}, {no, 0, no, no}},
      {words, {lines<3, 3>, stacked, gapOfARow}, {no, 0, 2, no, no, no, 1, no}, {no, 100, 120, no, no, no, 110, no}},
      {words, {lines<1>, half}, {no}},
      {words, {lines<5, 2>, half, everySecondRow}, {0, 2, no}, {100, 120, no}},
      {words, {lines<7>, quarter}, {0, no}, {100, no}},
      {words, {lines<8>, fields<DF_FIELDS_I_STACKED, DF_RES_QUARTER>}, {0, 4, no, no}, {100, 140, no, no}},
      {words, {is420, lines<5, 2>, perLine}, {0, 2, 4, 6, no}, {100, 110, 120, 130, no}},
      {words, {is420, lines<2>, odd, everySecondRow, secondFirst}, {0, no, 2}, {90, no, 100}},
      {words, {is420, lines<4>, half}, {0, 2, 4, 6}, {100, 100, 120, 120}},
      {words, {is420, lines<4>, half, odd}, {0, 2, 4, 6}, {100, 100, 100, 120}},
      {words,
       {is420, lines<6>, quarter, odd, everySecondRow},
       {0, no, 4, no, 8, no, no},
       {100, no, 120, no, 140, no, no}},
  };
  for (const auto &c : cases) {
    SCOPED_TRACE(&c - cases);
    // The length of the luma list sets the height of the raster, so a list with `no` at its end
    // also proves that the rows below the band are left alone.
    Job job = simdJob(yuv8, c.source, 16, int(c.luma.size()), c.changes);
    job.spareRows = 2;
    // The word source gets its samples at four times the 8-bit scale: chroma row 3 goes in as 520
    // and is expected as 130. So one table of numbers serves the three sources.
    const int scale = c.source == words ? 4 : 1;
    ASSERT_EQ(job.run([&](int component, int x, int row) { return scale * numbered(component, x, row); }), FMT_OK);
    // Samples run Cb, Y, Cr, Y, so column 1 is the luma of the first pixel and column 0 its Cb.
    EXPECT_EQ(columnOf(job, 1), c.luma);
    if (c.cb.empty()) continue;
    EXPECT_EQ(columnOf(job, 0), c.cb);
  }
}

// The last line of a call has the pixels of a 4:2:2 line with the luma and chroma of the given rows.
TEST(SimdOutput, EndsBandsAsEachClassDoes) {
  // The same band can end differently: with identical changes, rgb10 takes chroma row 2 for its
  // last line from bytes, but row 1 from the mixed source. The table pins the rows for each pair
  // of raster and source, and one shared expectation would fail.
  const struct {
    Raster raster;
    Source source;
    std::vector<Change *> changes;
    int lumaRow, chromaRow;
  } cases[] = {
      {rgb10, bytes, {is420, lines<3>, perLine, odd, bottom}, 4, 2},
      {rgb10, mixed, {is420, lines<3>, perLine, odd, bottom}, 4, 1},
      {rgb16, bytes, {is420, lines<3>, perLine, odd, bottom}, 4, 1},
      {rgb8, bytes, {is420, odd, top}, 0, 0},
      {rgb2_14, words, {is420, odd, top}, 0, 0},
      {rgb16, mixed, {is420, odd, top}, 0, 0},
      {yuv2_14, mixed, {is420, odd, top}, 0, 0},
      {yuv10, bytes, {lines<1, 2>}, 4, 4},
      {v210, bytes, {lines<2, 3>}, 8, 8},
  };
  for (const auto &c : cases) {
    // `single` is a raster of one plain line without the changes. Comparing with it leaves colour
    // conversion and rounding to the code under test, so no RGB value has to be worked out here.
    Job job = simdJob(c.raster, c.source, 32, 3, c.changes), single = simdJob(c.raster, c.source, 32, 1);
    job.spareRows = 2;
    ASSERT_EQ(job.run([](int component, int x, int row) { return 50 + numbered(component, x, row); }), FMT_OK);
    // The row argument is ignored: a plane holds the one row that the case names. In the first
    // case luma is 50 + 4 = 54 and chroma 50 + 100 + 20 = 170.
    ASSERT_EQ(single.run([&](int component, int x, int) {
      return 50 + numbered(component, x, component ? c.chromaRow : c.lumaRow);
    }),
              FMT_OK);
    for (size_t i = 0; i < 4; ++i)
      EXPECT_EQ(job.sample(i, job.lineCount - 1), single.sample(i)) << "case " << &c - cases;
  }
}

// The pixels kept are 0, 4, 8 and 12. Chroma has half as many samples, so the second output pair
// takes chroma sample 4, which belongs to luma 8: hence 104 and 204. Comparing the whole of
// `written` also fixes its size at eight bytes.
TEST(SimdOutput, KeepsEveryFourthPixelAtQuarterResolution) {
  for (const Source source : {bytes, words, mixed}) {
    Job job = simdJob(yuv8, source, 16, 1, {quarter, band});
    const int scale = source == words ? 4 : 1;
    ASSERT_EQ(job.run([&](int component, int x, int) { return scale * (100 * component + x); }), FMT_OK);
    EXPECT_EQ(job.written, (std::vector<uint8_t>{100, 0, 200, 4, 104, 8, 204, 12}));
  }
}

// Layouts deeper than 8 bits have no fast body for this. Reduced blocks are packed: here four samples to a row.
TEST(SimdOutput, WritesReducedMacroblocksIntoDeepRasters) {
  Job job = simdJob(yuv10, blocks, 32, 8, {half});
  ASSERT_EQ(job.run([](int, int x, int row) { return 100 * row + x; }), FMT_OK);
  EXPECT_EQ(job.sample(1, 1), 4 * 4);
  EXPECT_EQ(job.sample(2 * 13 + 1, 6), 4 * (900 + 25));
}

TEST(SimdOutput, WritesReducedLinesOneAfterTheOtherInAnyFieldOrder) {
  for (const bool frameCoded : {true, false}) {
    Job oneField = simdJob(yuv8, blocks, 16, 32, {half});
    oneField.info.frameCoded = frameCoded;
    // The copy is taken after frameCoded is set and before either job runs, so the two differ in
    // their field order alone.
    Job both = oneField;
    both.info.bufferFieldOrder = frameCoded ? DF_FIELDS_I_STACKED : DF_FIELDS_I_INTERLEAVED;
    // The shift by 6 makes the 8-bit sample equal to the row number, so two exchanged lines would
    // show in `written`.
    for (Job *job : {&oneField, &both}) ASSERT_EQ(job->run([](int, int, int row) { return row << 6; }), FMT_OK);
    EXPECT_EQ(both.written, oneField.written);
  }
}

TEST(SimdOutput, CompletesThePairOfAnOddRun) {
  for (const bool plain : {false, true}) {
    Job job = simdJob(yuv8, blocks, 32, 16);
    // A run of 25 ends on pixel 24, the first of a pair that shares its chroma. Pixel 25 is
    // written with it, and pixel 26 stays as it was. Both settings of pastFastBody have to agree
    // on this.
    job.runWidth = 25, job.pastFastBody = plain;
    ASSERT_EQ(job.run([](int, int x, int) { return x << 6; }), FMT_OK);
    EXPECT_EQ(job.sample(2 * 25 + 1), 25);
    EXPECT_EQ(job.sample(2 * 26), no);
  }
}

// A row of Cr holds its number, in the second macroblock 100 more. Lines 4 to 7 are the right halves of rows 3 to 0.
TEST(SimdOutput, UnfoldsTheChromaOfEveryMacroblock) {
  // `pixel` picks the pair whose Cr is read: 16 is the first pair of the second macroblock and 30
  // its last. In 4:1:1 that last pair starts two rows lower, at 102 instead of 100, unless
  // splitChromaRuns is set; then both pairs have the same column.
  const struct {
    Change *format;
    bool splitRuns;
    size_t pixel;
    Values cr;
  } cases[] = {
      {chroma<CHROMA_FORMAT_411>, false, 16, {100, 101, 102, 103, 103, 102, 101, 100, 104, 105, 106, 107}},
      {chroma<CHROMA_FORMAT_411>, false, 30, {102, 103, 104, 105, 105, 104, 103, 102, 104, 105, 106, 107}},
      {chroma<CHROMA_FORMAT_411>, true, 30, {100, 101, 102, 103, 103, 102, 101, 100, 104, 105, 106, 107}},
      {chroma<CHROMA_FORMAT_420_FIELDS>, false, 16, {100, 101, 101, 102, 102, 103, 102, 102, 103, 102, 102, 101}}};
  // This order of blocks has Cr where the usual one has Cb.
  const auto fill = [](int component, int x, int row) { return (component == 1 ? x / 8 * 100 + row : 128) << 6; };
  for (const auto &c : cases) {
    SCOPED_TRACE(&c - cases);
    Job job = simdJob(yuv8, blocks, 32, 12, {blockOrder<3>, c.format, lastRow<4>});
    job.record.splitChromaRuns = c.splitRuns;
    ASSERT_EQ(job.run(fill), FMT_OK);
    // A pixel has two samples, so pixel 16 starts with Cb at sample 32 and its Cr is sample 34.
    EXPECT_EQ(columnOf(job, 2 * c.pixel + 2), c.cr);

    // RGB has the red of 4:2:2 with that Cr.
    Job as422 = simdJob(rgb8, blocks, 32, 12, {lastRow<4>}), rgb = as422;
    // `rgb` starts as a copy of the plain 4:2:2 job and then gets the block order, format and
    // record of the YCbCr job. The record carries splitChromaRuns over, without which the third
    // case would unfold differently.
    blockOrder<3>(rgb), c.format(rgb), rgb.record = job.record;
    ASSERT_EQ(rgb.run(fill), FMT_OK);
    // In the usual order Cr is component 2, and its rows are filled straight from the expected
    // list. A macroblock has 16 rows and the list 12 values, so the index wraps to stay inside it.
    ASSERT_EQ(as422.run([&](int component, int, int row) { return (component == 2 ? c.cr[row % 12] : 128) << 6; }), 0);
    EXPECT_EQ(columnOf(rgb, 4 * c.pixel), columnOf(as422, 4 * c.pixel));
  }
}

// The last macroblock ends inside a group, or has only some of its pixels.
TEST(SimdOutput, WritesV210OneMacroblockACall) {
  std::vector<int16_t> macroblocks(6 * 512);
  // The values spread over 0 to 16383, and neighbours differ, so a sample put one place off shows.
  for (size_t i = 0; i < macroblocks.size(); ++i) macroblocks[i] = int16_t(i * 2741 % 16384);
  // 80 ends two pixels into a group of six, 86 leaves six pixels for the last macroblock, and 96
  // fills both groups and macroblocks.
  for (const uint32_t width : {80, 86, 96}) {
    const Job job = simdJob(v210, blocks, int(width), 16);
    const auto formatter = job.formatter();
    formatter->OutputDataFormatSetParameters(&job.info);
    // Both buffers start with the same bytes, so whatever just one of the two ways writes shows up
    // in the comparison, padding included.
    std::vector<uint8_t> whole(16 * job.pitch(), no), single = whole;
    ASSERT_EQ(
        formatter->ExtractInterleavedDataFromMBData(macroblocks.data(), whole.data(), (width + 15) / 16, &job.record),
        0);
    // Neighbouring macroblocks share words: word 10 takes samples 30 and 31 from the first and
    // sample 32 from the second, whose call must keep the bits already there.
    for (uint32_t x = 0; x < width; x += 16) {
      // A macroblock adds 32 samples, and a word holds three of ten bits. At x = 16 the start is
      // sample 32: word 10, byte 40, bit 2 * 10 = 20. The division by 3 has to come before the
      // factor 4, or the address would fall inside a word.
      const OutPutFormattingStruct record{.v210State = V210_BROKEN_LONG(2 * x % 3 * 10)};
      ASSERT_EQ(formatter->ExtractInterleavedDataFromMBData2(&macroblocks[32 * x], &single[2 * x / 3 * 4],
                                                             std::min(width - x, 16u), &record),
                0);
    }
    EXPECT_TRUE(single == whole) << width;
  }
}

// Every row has `pixels` of one colour. After them it holds zeros in V210, else what it held before.
void expectOneColorUpTo(const Job &job, size_t pixels) {
  // The colour repeats after one pixel in RGB, else after the four samples of a pair.
  const size_t perPixel = size_t(job.layout().samplesPerPixel), period = job.raster.rgb ? perPixel : 4;
  // The background is read through the same layout as the picture, because a packed sample over
  // bytes of `no` need not itself equal `no`.
  Job blank = job;
  blank.written.assign(job.written.size(), job.raster.type == DF_COMPONENT_V210 ? 0 : no);
  for (size_t row = 0; row < job.info.height; ++row)
    for (size_t i = 0; i < job.info.width * perPixel; ++i)
      ASSERT_EQ(job.sample(i, row), i < pixels * perPixel ? job.sample(i % period) : blank.sample(i, row))
          << job.name() << ", row " << row << ", sample " << i;
  // Without this, a formatter that stored nothing could pass with a raster of plain background.
  // Where no pixels are expected, there is nothing to tell apart.
  EXPECT_TRUE(!pixels || job.sample(0) != blank.sample(0)) << job.name();
}

// Any access beyond the buffers is the address sanitizer's to find.
TEST(SimdOutput, FillsExactBuffersOfAnyWidth) {
  // 18 and 50 leave two pixels after whole runs of 16, 40 leaves eight, and 2 has no whole run at
  // all.
  for (const int width : {2, 18, 40, 50})
    for (const int height : {1, 4})
      for (Job job : everySimdJob(width, height))
        for (const bool band : {false, true}) {
          if (band && (job.source < bytes || height == 1)) continue;
          // padRows is what the raster lacks to a full macroblock row: 15 or 12 rows here.
          job.record.lastMBRow = true, job.info.padRows = uint16_t(16 - height), job.lineCount = uint32_t(height);
          job.info.matrixConversion = width == 40;
          if (band) is420(job), top(job), bottom(job);
          ASSERT_EQ(job.run([&](int component, int, int) { return component ? middleOf(job.source) : 0; }), FMT_OK)
              << job.name();
          // These combinations write whole runs of 16 pixels and drop the rest: width 50 is filled
          // up to 48, 18 up to 16, and 2 not at all.
          const bool wholeRuns =
              job.source == mixed || (job.source == bytes && (band || job.raster.type == DF_COMPONENT_V210));
          expectOneColorUpTo(job, size_t(wholeRuns ? width / 16 * 16 : width));
        }
}

TEST(SimdOutput, RefusesWithoutWriting) {
  // Resolutions divide the width by 1, 2 or 4, so 3 stands for none of them.
  constexpr Change *noResolution = fields<DF_FIELDS_P_FIELD1_ONLY, DF_Resolution_t(3)>;
  const struct {
    Raster raster;
    Source source;
    std::vector<Change *> changes;
    int status;
  } cases[] = {
      {yuv8, blocks, {chroma<CHROMA_FORMAT_444>}, FMT_UNSUPPORTED_CHROMA},
      {rgb8, blocks, {chroma<CHROMA_FORMAT_411>}, FMT_UNSUPPORTED},
      {yuv8, blocks, {noResolution}, FMT_UNSUPPORTED},
      {yuv8, bytes, {noResolution}, FMT_UNSUPPORTED},
      {rgb10, blocks, {ordered<DF_ORDER_YCBYCR>}, FMT_UNSUPPORTED},
      {yuv444, rgbBlocks, {ordered<DF_ORDER_BGR>}, FMT_UNSUPPORTED},
      {yuv444, rgbBlocks, {half}, FMT_UNSUPPORTED},
      {rgb16, rgbBlocks, {quarter}, FMT_UNSUPPORTED},
      {yuv8, bytes, {wide<41>}, FMT_ODD_WIDTH},
      {rgb8, words, {wide<41>}, FMT_ODD_WIDTH},
      {rgb8, bytes, {chroma<CHROMA_FORMAT_444>}, FMT_UNSUPPORTED_CHROMA},
      {yuv8, words, {chroma<CHROMA_FORMAT_420_ALT>}, FMT_UNSUPPORTED_CHROMA},
      {split, mixed, {chroma<CHROMA_FORMAT_411>}, FMT_UNSUPPORTED_CHROMA},
      {v210, bytes, {band, half}, FMT_UNSUPPORTED},
      {yuv8, words, {band, fields<DF_BufferFieldOrder_t(3)>}, FMT_BAD_FIELD_ORDER},
      {rgb16, words, {lines<2>, chroma<CHROMA_FORMAT_444>, fields<DF_BufferFieldOrder_t(3)>}, FMT_BAD_FIELD_ORDER},
      {rgb2_14, mixed, {[](Job &job) { job.info.matrixIndex = 9; }}, FMT_UNSUPPORTED},
      {yuvFloat, bytes, {}, FMT_NOT_PROVIDED},
      {yuv12, bytes, {}, FMT_NOT_PROVIDED},
      {yuv12, mixed, {}, FMT_NOT_PROVIDED},
  };
  for (const auto &c : cases) {
    Job job = simdJob(c.raster, c.source, 32, 16, c.changes);
    EXPECT_EQ(job.run([](int, int, int) { return 0; }), c.status) << "case " << &c - cases;
    // A refusal has to come before the first store, or the caller would get an error together with
    // a half-changed raster.
    EXPECT_TRUE(job.written == std::vector<uint8_t>(job.written.size(), no)) << "case " << &c - cases;
  }
}

}  // namespace
