// Whole macroblock rows, from planes to lines of the raster.
#include <gtest/gtest.h>

#include <map>
#include <random>

#include "Common/resampler/DraftPolyLine.h"
#include "Common/resampler/QualityPolyLine.h"
#include "reference/resample.h"

namespace {

using Line = std::vector<int16_t>;
using Lines = std::map<ptrdiff_t, std::array<Line, 3>>;  // by their distance from the first one

// It must be larger than the farthest offset in the tests, 54232, for differences between pointers
// into it to stay defined.
uint8_t raster[1 << 20];  // addresses only: nothing is written

// Keeps the lines that it gets.
template <class Sample>
struct Recorder final : LineWriter {
  // Lines are filed under their byte offset, so the order of calls doesn't matter and a place
  // written twice keeps the later line. The returned status lets a test play a failing writer.
  int writeWidenedLine(const void *y, const void *cb, const void *cr, LineStart<uint8_t> to) override {
    const auto copy = [](const void *from, int n) {
      const auto *samples = static_cast<const Sample *>(from);
      return Line(samples, samples + n);
    };
    lines[to.samples - raster] = {copy(y, width), copy(cb, width / 2), copy(cr, width / 2)};
    // These are kept in call order, unlike the map, so a comparison also checks the order in which
    // rows are written.
    if (to.lowBits) splitPlaces.push_back({to.lowBits - raster, to.samples - raster});
    return status;
  }
  // Must be set to the output width before lines are compared; at 0 the recorded lines are empty
  // and just their places count.
  int width = 0, status = 0;
  Lines lines;
  std::vector<std::pair<ptrdiff_t, ptrdiff_t>> splitPlaces;  // of low bits and samples
};

template <class Sample>
std::vector<Sample> randomPlanes(int width, int rows, int low, int high) {
  // The fixed seed gives the same samples on every run, so a failure can be repeated.
  std::mt19937 random(1);
  // Room for 4:2:2: width * rows luma samples and two chroma planes of half that size.
  std::vector<Sample> planes(size_t(2 * width * rows));
  for (Sample &sample : planes) sample = Sample(low + int(random() % uint32_t(high - low + 1)));
  return planes;
}

// Line `row` of the three planes.
template <class Sample>
std::array<Line, 3> lineOf(const std::vector<Sample> &planes, int width, int rows, int row) {
  // The end is reached by pointer arithmetic because the last Cr line ends one past the vector,
  // where indexing would be invalid.
  const auto copy = [&](int start, int n) { return Line(&planes[size_t(start)], &planes[size_t(start)] + n); };
  // Cb follows luma and Cr follows Cb without padding: with 24 by 16 samples they start at 384 and
  // 576. The width must be even.
  return {copy(row * width, width), copy(width * rows + row * width / 2, width / 2),
          copy(width * rows * 3 / 2 + row * width / 2, width / 2)};
}

TEST(Resamplers, PutWidenedLinesInTheirFields) {
  // In the stacked orders one field starts after the 540 lines of the other and the gap: 540 * 100
  // + 32 = 54032.
  constexpr int width = 24, pitch = 100, gap = 32, height = 1080, field = height / 2 * pitch + gap;
  const struct {
    DF_BufferFieldOrder_t order;
    bool frameCoded;
    std::array<int, 5> places;  // of five lines; -1: not written
    uint32_t rowBytes = pitch;
  } cases[] = {{DF_FIELDS_P_INTERLEAVED, true, {0, 100, 200, 300, 400}},
               {DF_FIELDS_I_INTERLEAVED, true, {0, 100, 200, 300, 400}},
               {DF_FIELDS_I_INTERLEAVED, false, {0, 200, 400, 600, 800}},
               {DF_FIELDS_I_STACKED, true, {0, field, 100, field + 100, 200}},
               {DF_FIELDS_I_STACKED_F2_FIRST, true, {field, 0, field + 100, 100, field + 200}},
               {DF_FIELDS_P_FIELD2_ONLY, true, {0, 100, 200, 300, 400}},
               {DF_FIELDS_P_INTERLEAVED, true, {0, 64, 128, 192, 256}, 0},
               {DF_FIELDS_I_STACKED, false, {0, 100, 200, 300, 400}},
               {DF_FIELDS_I_FIELD1_ONLY, true, {0, -1, 100, -1, 200}},
               {DF_FIELDS_I_FIELD2_ONLY, true, {-1, 0, -1, 100, -1}},
               {DF_FIELDS_I_FIELD2_ONLY, false, {0, 100, 200, 300, 400}}};
  const auto planes = randomPlanes<int16_t>(width, 16, 0, 1023);
  for (const auto &c : cases) {
    ICodecResampleData_t data{1, width, 16, width / 3 * 4, DF_FILTER_1440_1920, {}};
    data.raster.bufferFieldOrder = c.order;
    data.raster.frameCoded = c.frameCoded;
    data.raster.height = height;
    data.raster.outputRowBytes = c.rowBytes;
    data.raster.interFieldGap = gap;
    Lines want;
    for (int row = 0; row < 5; ++row) {
      // Left out of the expected map, such a row makes the comparison fail if the resampler writes
      // it after all.
      if (c.places[size_t(row)] < 0) continue;
      std::array<Line, 3> line = lineOf(planes, width, 16, row);
      for (Line &component : line) component = model::widenLine(component);
      want[c.places[size_t(row)]] = line;
    }
    COptQualityPolyLine resampler;
    Recorder<int16_t> recorder;
    recorder.width = data.outputWidth;
    resampler.SetResamplerParameters(&data);
    const FilterStruct lines{0, 5, raster, raster};
    ASSERT_EQ(resampler.Resample(planes.data(), nullptr, &recorder, &lines), 0);
    EXPECT_EQ(recorder.lines, want) << "order " << c.order << ", frame coded " << c.frameCoded;
  }
}

// Without a height and a place for the low bits, the raster consists of the planes' lines alone.
TEST(Resamplers, WidenIntoASplitRasterOfTheirOwn) {
  const struct {
    DF_BufferFieldOrder_t order;
    bool frameCoded;
    // Low bits take 32 pixels * 2 samples * 2 bits = 16 bytes a line, the samples 64. Sixteen
    // frame lines thus put the samples at 16 * 16 = 256. A lone interleaved field spans 32 lines,
    // so its samples start at 512 and all steps double. Stacked fields of 8 lines each hold their
    // own low bits and samples, 128 + 512 = 640 bytes, which is where the second field starts.
    std::vector<std::pair<ptrdiff_t, ptrdiff_t>> places;
  } cases[] = {{DF_FIELDS_P_INTERLEAVED, true, {{0, 256}, {16, 320}, {32, 384}}},
               {DF_FIELDS_I_INTERLEAVED, false, {{0, 512}, {32, 640}, {64, 768}}},
               {DF_FIELDS_I_STACKED, true, {{0, 128}, {640, 768}, {16, 192}}}};
  const std::vector<int16_t> planes(2 * 24 * 16);
  for (const auto &c : cases) {
    ICodecResampleData_t data{1, 24, 16, 32, DF_FILTER_1440_1920, {c.order}};
    data.raster.frameCoded = c.frameCoded;
    data.layout = layoutOf(DF_COMPONENT_10BIT_2_8, DF_CS_YCBCR_709, DF_ORDER_CBYCRY);
    COptQualityPolyLine resampler;
    // The width stays 0, since the places alone are checked here.
    Recorder<int16_t> recorder;
    resampler.SetResamplerParameters(&data);
    const FilterStruct lines{0, 3, raster};
    ASSERT_EQ(resampler.Resample(planes.data(), nullptr, &recorder, &lines), 0);
    EXPECT_EQ(recorder.splitPlaces, c.places) << "order " << c.order;
  }
}

// Each test of this suite runs once for every class in the list, with TypeParam as the resampler,
// so both draft versions must give identical results.
template <class Resampler>
class DraftResamplers : public testing::Test {};
using DraftClasses = testing::Types<CBaseDraftPolyLine, COptiDraftPolyLine>;
TYPED_TEST_SUITE(DraftResamplers, DraftClasses);

TYPED_TEST(DraftResamplers, WidenBytes) {
  constexpr int rows = 8, pitch = 2000;
  // Three sets of factors yield three samples for every two read; the second set is the first one
  // reversed. The sets add up to 2047, 2047 and 2048, about one at 11 fraction bits, so an even
  // area of 255 stays 255: (255 * 2047 + 1024) >> 11.
  const std::vector<model::thin::Phase> up2To3 = {{-3, {26, -198, 876, 1460, -114, -13, 10}},
                                                  {-3, {10, -13, -114, 1460, 876, -198, 26}},
                                                  {-2, {22, -112, 263, 1702, 263, -112, 22}}};
  const auto widen2To3 = [&](const Line &line) {
    Line out;
    // Adding 1024 rounds to nearest. The clamp is needed because negative factors can push a sum
    // below 0 or above 255 at sharp edges.
    for (int sum : model::thin::filterLine({line.begin(), line.end()}, 2, up2To3))
      out.push_back(int16_t(std::clamp((sum + 1024) >> 11, 0, 255)));
    return out;
  };
  for (const bool thin : {true, false}) {
    // The widths cover both ratios: 360 to 480 is 3 to 4, 640 to 960 is 2 to 3.
    const int width = thin ? 360 : 640;
    ICodecResampleData_t data{1, width, rows, thin ? 480 : 960, thin ? DF_FILTER_1440_1920 : DF_FILTER_1280_1920, {}};
    data.raster.resolution = DF_RES_QUARTER;
    data.raster.bufferFieldOrder = DF_FIELDS_I_FIELD2_ONLY;  // changes nothing at reduced resolution
    data.raster.outputRowBytes = pitch;
    const auto planes = randomPlanes<uint8_t>(width, rows, 0, 255);
    Lines want;
    // Rows 2 to 4 are asked for, and row 2 is expected at 2 * 2000: the raster address belongs to
    // row 0, not to the first row of the call.
    for (int row = 2; row < 5; ++row) {
      want[row * pitch] = lineOf(planes, width, rows, row);
      for (Line &line : want[row * pitch]) line = thin ? model::widenLineDraft(line) : widen2To3(line);
    }
    TypeParam resampler;
    Recorder<uint8_t> recorder;
    recorder.width = data.outputWidth;
    const FilterStruct lines{2, 3, raster, raster};
    // Before any parameters are set, a missing writer is reported first, as 1; with a writer the
    // missing parameters give 3. Neither call may leave lines in the recorder, or the comparison
    // below could fail.
    EXPECT_EQ(resampler.Resample(planes.data(), nullptr, nullptr, &lines), 1);
    EXPECT_EQ(resampler.Resample(planes.data(), nullptr, &recorder, &lines), 3);
    resampler.SetResamplerParameters(&data);
    ASSERT_EQ(resampler.Resample(planes.data(), nullptr, &recorder, &lines), 0);
    EXPECT_EQ(recorder.lines, want) << width;
  }
}

TEST(Resamplers, NarrowPlanes) {
  constexpr int width = 64, narrow = 48, rows = 16;
  // Signed samples centred on zero, unlike the 0 to 1023 of the widening test.
  const auto planes = randomPlanes<int16_t>(width, rows, -512, 511);
  std::vector<int16_t> narrowed(2 * narrow * rows);
  const ICodecResampleData_t data{0, width, rows, narrow, DF_FILTER_1440_1920, {}};
  COptQualityPolyLine resampler;
  resampler.SetResamplerParameters(&data);
  // Narrowing goes from planes to planes, so it needs no writer, and the defaults here must still
  // yield all 16 rows.
  const FilterStruct lines;
  ASSERT_EQ(resampler.Resample(planes.data(), narrowed.data(), nullptr, &lines), 0);
  for (int row = 0; row < rows; ++row) {
    std::array<Line, 3> want = lineOf(planes, width, rows, row);
    for (Line &line : want) line = model::narrowLine(line);
    EXPECT_EQ(lineOf(narrowed, narrow, rows, row), want) << row;
  }
}

TEST(Resamplers, ReportWhatTheyCannotDo) {
  const std::vector<int16_t> planes(2 * 12 * 16);
  // No filter set has the number 5. Setting it must fail with 3, and resampling must go on failing
  // with 3 until valid parameters are set on the same object.
  ICodecResampleData_t data{1, 12, 16, 16, DF_FilterType_t(5), {}};
  const FilterStruct lines{0, 4, raster, raster};
  Recorder<int16_t> recorder;
  recorder.width = 16;
  COptQualityPolyLine resampler;
  EXPECT_EQ(resampler.SetResamplerParameters(&data), 3);
  EXPECT_EQ(resampler.Resample(planes.data(), nullptr, &recorder, &lines), 3);
  data.filterSet = DF_FILTER_960_1280;
  EXPECT_EQ(resampler.SetResamplerParameters(&data), 0);
  EXPECT_EQ(resampler.Resample(planes.data(), nullptr, nullptr, &lines), 1);
  // An error of the writer must come back from Resample unchanged.
  recorder.status = -8;
  EXPECT_EQ(resampler.Resample(planes.data(), nullptr, &recorder, &lines), -8);
}

}  // namespace
