// One call of an output formatter, with sources and raster in heap blocks that are no larger than the call needs.
#pragma once

#include <gtest/gtest.h>

#include <cstring>
#include <functional>
#include <vector>

#include "Common/InputOutPutFormater/Factory.h"
#include "Common/InputOutPutFormater/plain/PlainOutputFormatter.h"

namespace output_job {

struct Raster {
  DF_ComponentType_t type;
  bool rgb;  // as it is described
  // Set for YCbCr samples in a raster that is described as RGB. It changes the component order and
  // the colour volume, while the colour space stays RGB.
  bool ycbcr444 = false;
};
constexpr Raster yuv8{DF_COMPONENT_UCHAR, false}, split{DF_COMPONENT_10BIT_2_8, false}, v210{DF_COMPONENT_V210, false},
    yuv10{DF_COMPONENT_USHORT_10_6, false}, yuv2_14{DF_COMPONENT_USHORT_2_14, false},
    yuvFloat{DF_COMPONENT_FLOAT, false}, rgb8{DF_COMPONENT_UCHAR, true}, rgb16{DF_COMPONENT_SHORT, true},
    rgb10{DF_COMPONENT_USHORT_10_6, true}, rgb2_14{DF_COMPONENT_USHORT_2_14, true};
// everySimdJob() combines each of these with each source.
constexpr Raster rasters[] = {yuv8, split, v210, yuv10, yuv2_14, yuvFloat, rgb8, rgb16, rgb10, rgb2_14};
// Of SIMD classes only.
constexpr Raster yuv12{DF_COMPONENT_USHORT_12_4, false}, rgb12{DF_COMPONENT_USHORT_12_4, true},
    yuv444{DF_COMPONENT_USHORT_2_14, true, true};

// The order matters: middleOf() takes everything from bytes on, except words, as 8-bit.
enum Source { blocks, rgbBlocks, bytes, words, mixed };

constexpr int middleOf(Source source) { return source == words ? 512 : source >= bytes ? 128 : 8192; }

// Sample `x` of a row of a component, as the source holds it. Rows of mixed chroma are as long as those of luma.
using Fill = std::function<int(int component, int x, int row)>;

// Set the fields first, then call run(), then read the result with sample(). Each run() starts
// with a fresh raster, so a job can be changed and run again.
struct Job {
  // Bytes that still have this value after a run show what the formatter left alone.
  static constexpr uint8_t untouched = 0xA5;

  Raster raster;
  Source source;
  FormatterInfo_t info;  // its height is the raster's
  OutPutFormattingStruct record;
  // Only planar sources use these two. Calls with macroblocks ignore them.
  uint32_t firstLine = 0, lineCount = 1;
  uint32_t runWidth = 0;  // of macroblocks; 0: enough whole ones for the width
  int spareRows = 0;      // of the planes, above and below those of a full-size call without chroma beyond its edges
  bool baseline = true;
  bool clampReserved = false;
  // Calls the plain class's own method by its qualified name, so an override in a SIMD class is
  // not entered.
  bool pastFastBody = false;  // macroblocks and planar lines
  std::vector<uint8_t> written;

  Job(Raster raster, Source source, int width, int height) : raster(raster), source(source) {
    info.componentOrder = raster.ycbcr444 ? DF_ORDER_RGB : raster.rgb ? DF_ORDER_RGBA : DF_ORDER_CBYCRY;
    info.colorSpace = raster.rgb ? DF_CS_RGB : DF_CS_YCBCR_709;
    info.chromaFormat = raster.rgb && source == rgbBlocks ? CHROMA_FORMAT_4444 : CHROMA_FORMAT_422;
    info.width = uint16_t(width);
    info.height = uint16_t(height);
  }

  RasterLayout layout() const { return layoutOf(raster.type, info.colorSpace, info.componentOrder); }
  // Worked out anew at each call, so it follows later changes of width, resolution, order or
  // outputRowBytes.
  size_t pitch() const { return layout().pitch(info.outputRowBytes, info.width / info.resolution); }

  std::unique_ptr<CDCTOutputFormatter> formatter() const {
    Factory factory;
    factory.SetBaseline(baseline);
    factory.SetCompressedRGB(source == rgbBlocks);
    // The 4:4:4 YCbCr raster has one volume whatever clampReserved says. For the others the flag
    // picks between CV_YCBCR_5 and a volume that depends on RGB or YCbCr.
    const ColorVolume volume = raster.ycbcr444  ? CV_YCBCR_0
                               : !clampReserved ? CV_YCBCR_5
                               : raster.rgb     ? CV_RGB_1
                                                : CV_YCBCR_0;
    return factory.NewCDCTOutputFormatter(raster.type, DF_RES_FULL, source == words, info.colorSpace, volume);
  }

  // Low bits stand before all samples.
  int run(const Fill &fill) {
    // The block holds the low bits, all rows and the gap between fields, and nothing more. The
    // pointer to the low bits is set after this, because assigning may move the block.
    written.assign(lowBitBytes() + info.height * pitch() + info.interFieldGap, untouched);
    if (layout().hasLowBits()) record.lsbPlane = written.data();
    const auto writer = formatter();
    writer->OutputDataFormatSetParameters(&info);
    uint8_t *const to = written.data() + lowBitBytes();
    if (source == blocks || source == rgbBlocks) return runBlocks(*writer, fill, to);
    return source == words ? runLines<uint16_t>(*writer, fill, to) : runLines<uint8_t>(*writer, fill, to);
  }

  // Stored sample i of a row of the raster.
  double sample(size_t i, size_t row = 0) const {
    // Rows are counted by pitch from the first sample, without regard to the gap between fields. A
    // gap of one row therefore counts as a row here.
    const uint8_t *const line = written.data() + lowBitBytes() + row * pitch();
    switch (raster.type) {
      case DF_COMPONENT_UCHAR:
        return line[i];
      case DF_COMPONENT_10BIT_2_8:
        // A byte of low bits serves four samples, the first in its lowest two bits. Sample 5 takes
        // bits 2 and 3 of its byte; with 100 as its high part and 2 there it is 402. This relies
        // on a pitch that is a multiple of 4.
        return line[i] << 2 | (written[(row * pitch() + i) / 4] >> i % 4 * 2 & 3);
      case DF_COMPONENT_V210:
        // Three samples share a 32-bit word. Sample 7 is in word 2, at bits 10 to 19.
        return element<uint32_t>(line, i / 3) >> i % 3 * 10 & 1023;
      case DF_COMPONENT_USHORT_2_14:
        return element<int16_t>(line, i);
      case DF_COMPONENT_FLOAT:
        return element<float>(line, i);
      default:
        return element<uint16_t>(line, i);
    }
  }

  std::string name() const {
    return testing::PrintToString(std::tuple("type", raster.type, raster.rgb ? "RGB" : "YCbCr", "source", int(source),
                                             "width", info.width, "resolution", info.resolution));
  }

 private:
  using Plain = formatters::PlainOutputFormatter;
  // The cast is not checked, so pastFastBody needs a formatter that derives from the plain class.
  static Plain &plain(CDCTOutputFormatter &writer) { return static_cast<Plain &>(writer); }

  // Two low bits for each 8-bit sample make a quarter of the raster's size.
  size_t lowBitBytes() const { return layout().hasLowBits() ? info.height * pitch() / 4 : 0; }

  template <class Element>
  static Element element(const uint8_t *line, size_t i) {
    // Copied rather than read through a cast pointer, since a row need not start at an address
    // aligned for the element.
    Element value;
    std::memcpy(&value, line + i * sizeof value, sizeof value);
    return value;
  }

  // Blocks are filled in the usual order and at full size, whatever the description says.
  int runBlocks(CDCTOutputFormatter &writer, const Fill &fill, uint8_t *to) const {
    // Widths are rounded up to whole macroblocks: 40 pixels give 3. A macroblock is 8 blocks of 64
    // samples, or 12 for RGB.
    const int count = (int(runWidth ? runWidth : info.width) + 15) / 16, size = source == blocks ? 512 : 768;
    std::vector<int16_t> data(size_t(count * size));
    for (int i = 0; i < count * size; ++i) {
      const int mb = i / size, block = i % size / 64, row = i % 64 / 8, column = i % 8;
      const int x = 16 * mb + block % 2 * 8 + column;
      // RGB has six blocks for the upper 8 rows, two for each component, then six for the lower
      // ones. YCbCr has four of luma, then two of Cb, one above the other, and two of Cr. With 512
      // samples to a macroblock, i = 900 is block 6 of macroblock 1, so component 2 at x = 12, row
      // 0.
      data[size_t(i)] = int16_t(source == rgbBlocks ? fill(block % 6 / 2, x, block / 6 * 8 + row)
                                : block < 4         ? fill(0, x, block / 2 * 8 + row)
                                                    : fill(block / 2 - 1, 8 * mb + column, block % 2 * 8 + row));
    }
    // Kept to check that the formatter doesn't write to its source.
    const std::vector<int16_t> given = data;
    // The plain method gets runWidth as it stands, even 0. Otherwise 0 selects the call that takes
    // a count of macroblocks.
    const int status = pastFastBody
                           ? plain(writer).Plain::ExtractInterleavedDataFromMBData2(data.data(), to, runWidth, &record)
                       : runWidth ? writer.ExtractInterleavedDataFromMBData2(data.data(), to, runWidth, &record)
                                  : writer.ExtractInterleavedDataFromMBData(data.data(), to, uint32_t(count), &record);
    EXPECT_TRUE(data == given) << name();
    return status;
  }

  template <class Sample>
  int runLines(CDCTOutputFormatter &writer, const Fill &fill, uint8_t *to) const {
    const bool is420 = info.chromaFormat == CHROMA_FORMAT_420;
    // The SIMD classes take every second row of bytes. Rows have whole runs of 16 pixels, but a line of three planes of
    // 4:2:2 has all its pixels, and goes on into the row that is left out.
    const bool simdBytes = !baseline && source != words, longLines = simdBytes && source == bytes && !is420;
    // A width of 100 gives rows of 96 here.
    const int width = simdBytes ? info.width / 16 * 16 : info.width;
    const int lines = int(lineCount + (longLines ? firstLine : 0));
    // When every second row is used, the last line needs no row after it: 2 lines take 3 rows.
    // With 4:2:0 the chroma planes then have a single row.
    const int rows = std::max(is420 || source == mixed || simdBytes ? 2 * lines - 1 : lines, 1);
    std::vector<Sample> planes[3];
    const Sample *start[3];
    for (int c = 0; c < 3; ++c) {
      const int length = c && source != mixed ? width / 2 : width;
      // With a width of 100, long lines have 100 samples of luma and 50 of chroma, though rows
      // start only 96 and 48 apart.
      const int used = !longLines ? length : c ? (info.width + 1) / 2 : info.width;
      for (int row = -spareRows; row < (c && is420 ? std::max(lines - 1, 1) : rows) + spareRows; ++row) {
        if (longLines && row % 2) continue;
        // Brings the plane up to where this row starts. After a long line this fills the rest of
        // the row left out: row 0 ends at 100 and row 2 starts at 192. For other sources the size
        // is already right.
        planes[c].resize(size_t((spareRows + row) * length));
        for (int x = 0; x < used; ++x)
          planes[c].push_back(Sample(c && source == mixed ? fill(1 + x % 2, x / 2, row) : fill(c, x, row)));
      }
      planes[c].resize(std::max<size_t>(planes[c].size(), 1));  // not null
      // Growing leaves spare capacity, which would hide a read past the end. This may move the
      // samples, so the pointer is taken afterwards.
      planes[c].shrink_to_fit();
      // Points behind the spare rows, so that those above the first row can be reached at negative
      // offsets.
      start[c] = planes[c].data() + spareRows * length;
    }
    // Kept to check that the planes come back unchanged.
    const std::vector<Sample> given[] = {planes[0], planes[1], planes[2]};
    int status = FMT_OK;
    if (pastFastBody)
      status = plain(writer).Plain::ExtractInterleavedDataFromPlanarData(start[0], start[1], start[2], to, firstLine,
                                                                         lineCount, &record);
    else if (source != mixed)
      status =
          writer.ExtractInterleavedDataFromPlanarData(start[0], start[1], start[2], to, firstLine, lineCount, &record);
    else if constexpr (sizeof(Sample) == 1)
      status = writer.ExtractInterleavedDataFromMixedPlanarData(start[0], start[1], to, lineCount, &record);
    EXPECT_TRUE(std::ranges::equal(planes, given)) << name();
    return status;
  }
};

// ---- What tables of cases change in a job

using Change = void(Job &);

template <DF_BufferFieldOrder_t order, DF_Resolution_t resolution = DF_RES_FULL>
void fields(Job &job) {
  // Changes take nothing but the job, so that tables can hold plain function pointers. Their
  // values are therefore template arguments.
  job.info.bufferFieldOrder = order;
  job.info.resolution = resolution;
}
inline void fieldCoded(Job &job) { job.info.frameCoded = false; }
inline void halvesAreFields(Job &job) { job.record.altRowMapping = true; }
inline void lowerAside(Job &job) { job.record.altLowerAddress = true; }
template <int padRows>
void lastRow(Job &job) {
  // The flag and the padding go together: padRows says how many of the 16 rows lie below the
  // picture.
  job.record.lastMBRow = true;
  job.info.padRows = padRows;
}
template <int layout>
void blockOrder(Job &job) {
  job.info.mbLayout = layout;
}
template <ChromaFormat format>
void chroma(Job &job) {
  job.info.chromaFormat = format;
}
template <int count, int first = 0>
void lines(Job &job) {
  job.lineCount = count;
  job.firstLine = first;
}
template <int width>
void wide(Job &job) {
  job.info.width = width;
}
inline void odd(Job &job) { job.record.reserved32 = true; }
inline void perLine(Job &job) { job.record.reserved36 = true; }
inline void everySecondRow(Job &job) { job.record.reserved40 = 2; }
inline void top(Job &job) { job.record.reserved44 = true; }
inline void bottom(Job &job) { job.record.reserved48 = true; }
inline void closeLines(Job &job) { job.info.reserved104 = true; }
// Reads the pitch at the moment it is applied, so it belongs after changes of width, resolution or
// component order.
inline void gapOfARow(Job &job) { job.info.interFieldGap = uint32_t(job.pitch()); }

constexpr Change *is420 = chroma<CHROMA_FORMAT_420>, *stacked = fields<DF_FIELDS_I_STACKED>,
                 *secondFirst = fields<DF_FIELDS_P_STACKED_F2_FIRST>,
                 *half = fields<DF_FIELDS_P_FIELD1_ONLY, DF_RES_HALF>,
                 *quarter = fields<DF_FIELDS_P_FIELD2_ONLY, DF_RES_QUARTER>;

inline void bt601(Job &job) { job.info.useBT601 = true; }
inline void toColorSpace709(Job &job) { job.info.matrixConversion = true; }
// The colour space also goes into the layout and the choice of formatter, so this does more than
// switch the matrix.
inline void toColorSpace601(Job &job) { job.info.matrixConversion = true, job.info.colorSpace = DF_CS_YCBCR_601; }
inline void band(Job &job) {
  // Sets the same flag as bottom(). Two lines of 4:2:0 make runLines() supply three rows of luma
  // and one of chroma.
  job.info.chromaFormat = CHROMA_FORMAT_420, job.lineCount = 2, job.record.reserved48 = true;
}
inline void band601(Job &job) { band(job), bt601(job); }
inline void lastMatrix(Job &job) { job.info.matrixIndex = 8; }
template <DF_ColorComponentOrder_t order>
void ordered(Job &job) {
  job.info.componentOrder = order;
}

// ---- Jobs of SIMD classes

inline Job simdJob(Raster raster, Source source, int width, int height, const std::vector<Change *> &changes = {}) {
  Job job(raster, source, width, height);
  // Set before the changes, which run in the order given, so a later one can override an earlier
  // one.
  job.baseline = false;
  for (Change *change : changes) change(job);
  return job;
}

// One for each operation of each class.
inline std::vector<Job> everySimdJob(int width, int height) {
  // These three rasters are not in the list, so they are added with one source each.
  std::vector<Job> jobs{simdJob(yuv12, blocks, width, height), simdJob(rgb12, rgbBlocks, width, height),
                        simdJob(yuv444, rgbBlocks, width, height)};
  for (const Raster raster : rasters)
    for (const Source source : {blocks, rgbBlocks, bytes, words, mixed})
      if (source != bytes || raster.type != DF_COMPONENT_FLOAT) jobs.push_back(simdJob(raster, source, width, height));
  return jobs;
}

// ---- Results

using Values = std::vector<int>;

// Stands for an unwritten row in an expected column. A source that yields 165 itself could not be
// told apart from it.
constexpr int no = Job::untouched;

// One sample of every row of an 8-bit YCbCr raster: 0 is Cb, 1 luma.
inline Values columnOf(const Job &job, size_t sample) {
  // Needs a job that has run. The column has as many entries as the raster has lines, so with a
  // gap between fields the last lines fall outside it.
  Values column;
  for (size_t row = 0; row < job.info.height; ++row) column.push_back(int(job.sample(sample, row)));
  return column;
}

}  // namespace output_job
