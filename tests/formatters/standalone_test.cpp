/*
 * Drives COutputFormatter from outside, through SetFormattingParams and then Format, and compares
 * the rasters with ones that a simple model writes. A Job holds both descriptions and the
 * arguments: its format() fills source planes from a formula and runs the formatter on them, while
 * expectLine() applies the same formula to the lines that should appear. expectedRaster() arranges
 * such lines into field images, and expectRaster() brings the two paths together. The tests change
 * a few fields of a default Job and state which source lines land where, or which status comes
 * back.
 */
#include <gtest/gtest.h>

#include <vector>

#include "Common/InputOutPutFormater/COutputFormatter.h"
#include "reference/raster.h"

namespace {

using Bytes = std::vector<uint8_t>;
// Rasters are filled with this beforehand, so that gaps, padding and skipped lines can be checked
// too.
constexpr uint8_t untouched = 0xA5;
// Stands in a list of source lines for a raster line that must stay untouched.
constexpr int none = -1;

// Source lines and the buffers end with their last sample, so that the sanitizers see any access past it.
struct Job {
  UncompInfo_t raster{DF_CS_YCBCR_709,    DF_ORDER_CBYCRY,         CHROMA_FORMAT_422,     DF_RES_FULL,
                      DF_COMPONENT_UCHAR, DF_FIELDS_I_INTERLEAVED, RASTER_MODE_FULL_WIDTH};
  CompInfo_t stream{1242, 2, 48, 48, 2, CODING_FORMAT_YCBCR422, DF_CS_YCBCR_709, CHROMA_FORMAT_422, 8};
  // format() hands the last two flags to Format. For 4:2:0 they tell whether the chroma ends at
  // the top and at the bottom of the lines given.
  bool baseline = false, words = false, lsbPlaneIncluded = true, auxFlag = true;
  // With rowBytes at 0 the pitch follows from width and layout. `gap` is the number of bytes
  // between two field images.
  uint32_t sourceWidth = 48, lineCount = 4, rowBytes = 0, gap = 0;

  // At the 10-bit scale. The mean of two lines is that of their numbers.
  int sample(int component, int line, int x) const {
    return 4 * (20 + 30 * component + 8 * line + x % 50) + (words ? x % 2 : 0);
  }

  int format(Bytes &dst) const {
    Bytes planes[3];
    const uint8_t *start[3];
    for (int c = 0; c < 3; ++c) {
      const uint32_t width = c ? sourceWidth / 2 : sourceWidth, lineBytes = width * (words ? 2 : 1);
      // Chroma that goes on above the band is read from the line before the pointer, so that line
      // has to exist in the buffer.
      const uint32_t above = c && !lsbPlaneIncluded;  // lines before the first
      planes[c].resize((above + lineCount) * lineBytes);
      start[c] = planes[c].data() + above * lineBytes;
      // The line number wraps below zero for the extra line and becomes -1 in the cast, so its
      // first Cb sample is 4 * (50 - 8) = 168. Bytes drop the two low bits, which are zero there.
      for (uint32_t i = 0; i < (above + lineCount) * width; ++i)
        model::putSample(words ? model::type16 : model::type8, planes[c].data(), nullptr, i,
                         sample(c, int(i / width - above), int(i % width)) >> (words ? 0 : 2));
    }
    Factory factory;
    factory.SetBaseline(baseline);
    COutputFormatter formatter(&factory);
    // A refused description ends the job here, so `dst` is not passed on, and callers see one
    // status whichever of the two calls refused.
    if (const int status = formatter.SetFormattingParams(&raster, &stream, CV_YCBCR_0)) return status;
    return formatter.Format(start[0], start[1], start[2], dst.data(), lsbPlaneIncluded, auxFlag, lineCount, rowBytes,
                            gap, false);
  }

  // What a line of the raster holds when it takes every `step`th pixel of these source lines.
  void expectLine(uint8_t *line, uint8_t *lowBits, uint32_t pixels, int luma, int chroma, int step = 1) const {
    // This type differs in the source it takes, not in what it stores: the raster has plain bytes.
    const uint32_t type =
        raster.componentType == DF_COMPONENT_UCHAR_10BITIN ? DF_COMPONENT_UCHAR : raster.componentType;
    for (int i = 0; i < int(2 * pixels); ++i) {
      // Odd samples are luma, even ones Cb and Cr in turn, one of each to two pixels. Sample 5 is
      // luma pixel 2; sample 6 has component 1 + 3 % 2 = 2 and is Cr sample 1, shared by pixels 2
      // and 3.
      const int v = i % 2 ? sample(0, luma, i / 2 * step) : sample(1 + i / 2 % 2, chroma, i / 4 * step);
      model::putSample(type, line, lowBits, size_t(i),
                       type == model::type8 ? v / 4 : v << 6 * (type == model::type10In16));
    }
  }
};

// Each image is a plane of low bits, if there is one, and its lines; they are given by their source lines.
Bytes expectedRaster(const Job &job, size_t pitch, const std::vector<std::vector<int>> &images) {
  Bytes raster;
  for (const std::vector<int> &lines : images) {
    // The gap lies between images, not before the first. Two lines of 36 bytes and a gap of 32 put
    // the second image at 72 + 32 = 104.
    const size_t start = raster.empty() ? 0 : raster.size() + job.gap;
    // Four pairs of low bits fit into a byte, so this plane takes a quarter of the size of the
    // lines: 56 bytes for two lines of 112.
    const size_t lowPlane = job.raster.componentType == DF_COMPONENT_10BIT_2_8 ? lines.size() * pitch / 4 : 0;
    // Growing the raster also fills the gap with the untouched value, so a store into it fails the
    // comparison.
    raster.resize(start + lowPlane + lines.size() * pitch, untouched);
    for (size_t k = 0; k < lines.size(); ++k)
      if (lines[k] != none)
        job.expectLine(&raster[start + lowPlane + k * pitch], &raster[start + k * pitch / 4], job.sourceWidth, lines[k],
                       lines[k]);
  }
  return raster;
}

void expectRaster(const Job &job, const Bytes &expected) {
  // The buffer is exactly as long as the expected raster, so a store past its last line is an
  // overrun that the sanitizers catch.
  Bytes raster(expected.size(), untouched);
  EXPECT_EQ(job.format(raster), FMT_OK);
  EXPECT_EQ(raster, expected);
}

TEST(Standalone, PlacesEveryLineInEveryLayoutAndFieldOrder) {
  // Some pitches exceed the pixels: 50 pixels take 100 of 103 bytes, and 48 take 96 of 112. The
  // bytes left over must stay untouched. A layout marked baselineOnly is skipped in the round
  // without the baseline.
  const struct {
    DF_ComponentType_t type;
    uint32_t depth, width, rowBytes, pitch;
    bool baselineOnly = false;
  } layouts[] = {{DF_COMPONENT_UCHAR, 8, 18, 0, 36},         {DF_COMPONENT_UCHAR, 10, 50, 103, 103},
                 {DF_COMPONENT_10BIT_2_8, 8, 48, 112, 112},  {DF_COMPONENT_10BIT_2_8, 10, 18, 0, 36},
                 {DF_COMPONENT_USHORT_10_6, 12, 48, 0, 192}, {DF_COMPONENT_V210, 8, 48, 0, 128},
                 {DF_COMPONENT_V210, 10, 18, 0, 48},         {DF_COMPONENT_V210, 8, 18, 0, 48, true}};
  // With fewer lines than the frame's four, the images keep their size and place: two stacked
  // lines go to the top of each image. A single line lands in the first raster line for the orders
  // tried, even where just the second field is wanted.
  const struct {
    std::vector<uint32_t> orders;
    uint32_t lineCount;
    std::vector<std::vector<int>> images;
  } arrangements[] = {{{1, 2, 64}, 4, {{0, 1, 2, 3}}},
                      {{4, 128}, 4, {{0, 2}, {1, 3}}},
                      {{8, 256}, 4, {{1, 3}, {0, 2}}},
                      {{16, 512}, 4, {{0, 2}}},
                      {{32, 1024}, 4, {{1, 3}}},
                      {{4}, 2, {{0, none}, {1, none}}},
                      {{1}, 1, {{0, none, none, none}}},
                      {{4, 8}, 1, {{0, none}, {none, none}}},
                      {{32}, 1, {{0, none}}}};
  for (const bool baseline : {false, true})
    for (const auto &layout : layouts)
      for (const auto &arrangement : arrangements)
        for (const uint32_t order : arrangement.orders) {
          if (layout.baselineOnly && !baseline) continue;
          SCOPED_TRACE(testing::Message() << "baseline " << baseline << ", layout " << &layout - layouts << ", order "
                                          << order << ", " << arrangement.lineCount << " lines");
          Job job{.baseline = baseline, .words = layout.depth > 8, .rowBytes = layout.rowBytes, .gap = 32};
          job.raster.componentType = layout.type, job.raster.bufferFieldOrder = DF_BufferFieldOrder_t(order);
          job.stream.bitDepth = layout.depth, job.stream.width = job.sourceWidth = layout.width;
          job.lineCount = arrangement.lineCount;
          expectRaster(job, expectedRaster(job, layout.pitch, arrangement.images));
        }
}

// The stream is 48 pixels wide throughout. Coded width 32 narrows the raster in coded-width mode,
// and for 1272 with mode 0. At 480 the coded width replaces the 48 even in full-width mode. The
// order asks for one field, yet 1258 and the stream of coded width 480 give all four lines.
TEST(Standalone, TakesTheWidthAndTheFieldsThatTheStreamCallsFor) {
  const struct {
    uint32_t id;
    KRO_RasterMode_t mode;
    uint32_t codedWidth, expectedWidth;
    std::vector<int> lines;
  } cases[] = {{1244, RASTER_MODE_FULL_WIDTH, 32, 48, {0, 2}},
               {1244, RASTER_MODE_CODED_WIDTH, 32, 32, {0, 2}},
               {1272, KRO_RasterMode_t(0), 32, 32, {0, 2}},
               {1258, RASTER_MODE_FULL_WIDTH, 960, 48, {0, 1, 2, 3}},
               {1272, RASTER_MODE_FULL_WIDTH, 480, 480, {0, 1, 2, 3}}};
  for (const auto &c : cases) {
    SCOPED_TRACE(&c - cases);
    // The planes are as wide as the expected raster, so a formatter that took the wrong width
    // would read past them or come out short.
    Job job{.sourceWidth = c.expectedWidth};
    job.raster.rasterMode = c.mode, job.raster.bufferFieldOrder = DF_FIELDS_P_FIELD1_ONLY;
    job.stream.compressionID = c.id, job.stream.codedWidth = c.codedWidth;
    expectRaster(job, expectedRaster(job, 2 * c.expectedWidth, {c.lines}));
  }
}

TEST(Standalone, WritesOneFieldIntoAReducedRaster) {
  const struct {
    DF_ComponentType_t type;
    uint32_t depth, resolution, order;
    std::vector<int> lines;
    uint32_t frameLines = 8;
  } cases[] = {{DF_COMPONENT_UCHAR, 8, 2, 16, {0, 2, 4, 6}},          {DF_COMPONENT_UCHAR, 10, 2, 512, {1, 3, 5, 7}},
               {DF_COMPONENT_10BIT_2_8, 8, 2, 32, {1, 3, 5, 7}},      {DF_COMPONENT_UCHAR, 8, 4, 1024, {0, 2}},
               {DF_COMPONENT_UCHAR_10BITIN, 10, 2, 16, {0, 2, 4, 6}}, {DF_COMPONENT_UCHAR_10BITIN, 10, 4, 32, {1, 5}},
               {DF_COMPONENT_UCHAR_10BITIN, 10, 4, 512, {1, 5}, 10}};
  for (const bool baseline : {false, true})
    for (const auto &c : cases) {
      SCOPED_TRACE(testing::Message() << "baseline " << baseline << ", case " << &c - cases);
      const uint32_t pixels = 64 / c.resolution;
      Job job{.baseline = baseline, .sourceWidth = pixels, .lineCount = uint32_t(2 * c.lines.size())};
      job.raster.componentType = c.type, job.raster.resolution = DF_Resolution_t(c.resolution);
      job.raster.bufferFieldOrder = DF_BufferFieldOrder_t(c.order);
      job.stream.width = 64, job.stream.height = c.frameLines / 2, job.stream.bitDepth = c.depth;
      // This has to run while sourceWidth is still the reduced width, since expectedRaster writes
      // that many pixels to a line. With 64 set first, the lines would overrun the raster.
      Bytes expected = expectedRaster(job, 2 * pixels, {c.lines});
      if (c.type == DF_COMPONENT_UCHAR_10BITIN) {
        job.words = true, job.sourceWidth = 64, job.lineCount = c.frameLines;
        // These lines replace the first version: pixel k now comes from source pixel k times the
        // resolution, so pixel 3 at half resolution takes luma 6.
        for (size_t k = 0; k < c.lines.size(); ++k)
          job.expectLine(&expected[k * 2 * pixels], nullptr, pixels, c.lines[k], c.lines[k], int(c.resolution));
      }
      expectRaster(job, expected);
    }
}

// In 4:2:0 a field has chroma in its lines 0 and 2 only, which belong to its even lines or to its odd ones.
TEST(Standalone, SitesTheChromaOfEachField) {
  const struct {
    DF_BufferFieldOrder_t order;
    std::vector<int> luma, chroma;   // source lines of each raster line; one between two stands for their mean
    bool top = true, bottom = true;  // chroma ends there
    DF_Resolution_t resolution = DF_RES_FULL;
    uint32_t fieldLines = 4;
  } cases[] = {{DF_FIELDS_I_INTERLEAVED, {0, 1, 2, 3, 4, 5, 6, 7}, {0, 1, 1, 1, 2, 2, 2, 3}},
               {DF_FIELDS_I_STACKED, {0, 2, 4, 6, 1, 3, 5, 7}, {0, 0, 1, 2, 1, 2, 3, 3}},
               {DF_FIELDS_I_STACKED_F2_FIRST, {1, 3, 5, 7, 0, 2, 4, 6}, {1, 1, 2, 3, 0, 1, 2, 2}},
               {DF_FIELDS_I_FIELD1_ONLY, {0, 2, 4, 6}, {0, 1, 2, 2}},
               {DF_FIELDS_I_FIELD2_ONLY, {1, 3, 5, 7}, {1, 1, 2, 3}},
               {DF_FIELDS_I_FIELD2_ONLY, {1, 3, 5, 7}, {0, 1, 2, 3}, false, true},
               {DF_FIELDS_I_FIELD1_ONLY, {0, 2, 4, 6}, {0, 1, 2, 3}, true, false},
               {DF_FIELDS_I_FIELD1_ONLY, {0, 4}, {0, 2}, true, true, DF_RES_QUARTER},
               {DF_FIELDS_I_FIELD1_ONLY, {0, 4}, {0, 2}, true, true, DF_RES_QUARTER, 5}};
  const std::pair<bool, uint32_t> sources[] = {{false, 8}, {false, 10}, {true, 10}};
  for (const auto &[baseline, depth] : sources)
    for (const auto &c : cases) {
      SCOPED_TRACE(testing::Message() << "baseline " << baseline << ", depth " << depth << ", case " << &c - cases);
      const bool reduced = c.resolution != DF_RES_FULL;
      if (reduced && baseline) continue;  // no scalar class reduces 4:2:0
      Job job{.baseline = baseline, .words = depth > 8, .lsbPlaneIncluded = c.top, .auxFlag = c.bottom};
      // The stream's height counts the lines of one field, while lineCount covers both.
      job.stream.height = c.fieldLines, job.lineCount = 2 * c.fieldLines;
      job.raster.bufferFieldOrder = c.order, job.raster.resolution = c.resolution;
      // Words can be reduced just into this type. Both kinds of source stay 48 pixels wide here,
      // and the formatter does the thinning.
      if (reduced && job.words) job.raster.componentType = DF_COMPONENT_UCHAR_10BITIN;
      job.stream.chromaFormat = CHROMA_FORMAT_420, job.stream.bitDepth = depth;
      const uint32_t pixels = 48 / c.resolution;
      Bytes expected(2 * pixels * c.luma.size());
      for (size_t k = 0; k < c.luma.size(); ++k)
        job.expectLine(&expected[2 * pixels * k], nullptr, pixels, c.luma[k], c.chroma[k], int(c.resolution));
      expectRaster(job, expected);
    }
}

// Cb grows by 8 from line to line. Both fields take every chroma line, the second one half a line further down.
TEST(Standalone, TakesAChromaLineForEachLineAtCodedWidth480) {
  Job job{.lineCount = 8};
  job.raster.bufferFieldOrder = DF_FIELDS_I_FIELD1_ONLY;
  job.stream.chromaFormat = CHROMA_FORMAT_420, job.stream.codedWidth = 480, job.stream.height = 4;
  Bytes raster(8 * 96), cb;
  ASSERT_EQ(job.format(raster), FMT_OK);
  // The first byte of a line is its first Cb sample.
  for (size_t line = 0; line < 8; ++line) cb.push_back(raster[96 * line]);
  EXPECT_EQ(cb, (Bytes{50, 54, 58, 62, 66, 70, 74, 74}));

  job.stream.height = 3, job.lineCount = 6;  // such lines need no pairs
  raster.assign(6 * 96, untouched);
  ASSERT_EQ(job.format(raster), FMT_OK);
  EXPECT_EQ(raster[5 * 96], 66);
}

// Equal colour spaces leave the samples as they are. In RGB the luma enters unscaled: red is 100 +
// 1.54 * (100 - 128) = 57 with the 709 matrix and 100 + 1.37 * (100 - 128) = 62 with the 601 one.
TEST(Standalone, UsesTheMatricesOfStreamAndRaster) {
  const uint8_t y[] = {100, 100}, cb = 200, cr = 100;
  const struct {
    DF_ColorSpace_t stream, raster;
    Bytes expected;
  } cases[] = {{DF_CS_YCBCR_601, DF_CS_YCBCR_601, {200, 100, 100, 100}},
               {DF_CS_YCBCR_709, DF_CS_YCBCR_601, {202, 102, 95, 102}},
               {DF_CS_YCBCR_601, DF_CS_YCBCR_709, {198, 98, 105, 98}},
               {DF_CS_YCBCR_709, DF_CS_RGB, {57, 100, 231, 57, 100, 231}},
               {DF_CS_YCBCR_601, DF_CS_RGB, {62, 95, 225, 62, 95, 225}}};
  const Factory factory;
  // One formatter serves the cases in turn, so a matrix left over from the case before would show.
  COutputFormatter formatter(&factory);
  for (const auto &c : cases) {
    Job job;
    job.stream.colorSpace = c.stream, job.stream.width = 2, job.raster.colorSpace = c.raster;
    // The default component order is one of 4:2:2 and does not go with an RGB raster.
    if (c.raster == DF_CS_RGB) job.raster.componentOrder = DF_ORDER_RGB;
    Bytes pair(c.expected.size());
    ASSERT_EQ(formatter.SetFormattingParams(&job.raster, &job.stream, CV_YCBCR_0), FMT_OK);
    EXPECT_EQ(formatter.Format(y, &cb, &cr, pair.data(), false, false, 1, 0, 0, false), FMT_OK);
    EXPECT_EQ(pair, c.expected) << "from " << c.stream << " to " << c.raster;
  }
}

// The default Job is accepted, so each status comes from the change alone. Some depend on the
// rest: mode 0 is refused here but accepted for 1272, and three lines are refused although a
// single one is not.
TEST(Standalone, RefusesWithoutWriting) {
  const struct {
    void (*change)(Job &);
    int status;
  } cases[] = {
      {[](Job &j) { j.raster.rasterMode = KRO_RasterMode_t(0); }, -8},
      {[](Job &j) { j.stream.bitDepth = 9; }, -6},
      {[](Job &j) { j.raster.componentType = DF_COMPONENT_SHORT; }, -2},
      {[](Job &j) { j.lineCount = 3; }, -8},
      {[](Job &j) { j.raster.componentType = DF_COMPONENT_10BIT_2_8, j.lsbPlaneIncluded = false; }, -8},
      {[](Job &j) { j.raster.bufferFieldOrder = DF_BufferFieldOrder_t(3); }, -3},
      {[](Job &j) { j.raster.resolution = DF_RES_HALF; }, -2},
      {[](Job &j) { j.stream.width = 47, j.raster.colorSpace = DF_CS_RGB, j.raster.componentOrder = DF_ORDER_RGB; },
       FMT_ODD_WIDTH},
      {[](Job &j) { j.stream.width = j.sourceWidth = 40, j.stream.chromaFormat = CHROMA_FORMAT_420; }, FMT_UNSUPPORTED},
      {[](Job &j) { j.stream.width = j.sourceWidth = 40, j.raster.componentType = DF_COMPONENT_V210; },
       FMT_UNSUPPORTED},
      {[](Job &j) { j.stream.height = 3, j.lineCount = 6, j.stream.chromaFormat = CHROMA_FORMAT_420; },
       FMT_UNSUPPORTED},
      {[](Job &j) { j.stream.chromaFormat = CHROMA_FORMAT_444; }, FMT_UNSUPPORTED_CHROMA}};
  for (const auto &c : cases) {
    Job job;
    c.change(job);
    Bytes raster(1000, untouched);
    // The status may come from the description or from Format; format() passes on either.
    EXPECT_EQ(job.format(raster), c.status) << "case " << &c - cases;
    EXPECT_EQ(raster, Bytes(1000, untouched)) << "case " << &c - cases;
  }
}

TEST(Standalone, FormatsOnlyWhileItHasAConfiguration) {
  Job job;
  // One line of 48 bytes serves as all three planes, and the raster holds exactly one line of 48
  // pixels.
  Bytes line(48), raster(96);
  COutputFormatter without(nullptr);
  EXPECT_EQ(without.GetInitializationStatus(), 0);
  // Without a factory the object can be built, but it reports 0 and takes no description.
  EXPECT_EQ(without.SetFormattingParams(&job.raster, &job.stream, CV_YCBCR_0), -1);

  const Factory factory;
  COutputFormatter formatter(&factory);
  const auto format = [&](uint8_t *dst) {
    return formatter.Format(line.data(), line.data(), line.data(), dst, false, false, 1, 0, 0, false);
  };
  EXPECT_EQ(formatter.GetInitializationStatus(), 1);
  // Format before any description is refused with -1, the same status as after a configuration is
  // lost.
  EXPECT_EQ(format(raster.data()), -1);
  EXPECT_EQ(formatter.SetFormattingParams(&job.raster, &job.stream, CV_YCBCR_0), 0);
  EXPECT_EQ(format(nullptr), -8);

  // A refused description leaves the old one whole: its wider lines would overrun these buffers.
  job.stream.width = 4800, job.stream.bitDepth = 9;
  // Both arguments are wrong here, and the absent raster is reported ahead of the bit depth.
  EXPECT_EQ(formatter.SetFormattingParams(nullptr, &job.stream, CV_YCBCR_0), -2);
  EXPECT_EQ(formatter.SetFormattingParams(&job.raster, &job.stream, CV_YCBCR_0), -6);
  EXPECT_EQ(format(raster.data()), 0);

  job.stream.bitDepth = 8, job.raster.componentType = DF_COMPONENT_SHORT;
  // This refusal differs from the two before it: depth and pointers pass, the component type does
  // not, and the old configuration is gone afterwards. A caller has to set a valid description
  // again before the next Format.
  EXPECT_EQ(formatter.SetFormattingParams(&job.raster, &job.stream, CV_YCBCR_0), -2);
  EXPECT_EQ(format(raster.data()), -1);
}

}  // namespace
