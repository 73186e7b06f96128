// Every accepted raster, written from random macroblock data in several runs, or from a resampler's lines.
// The SIMD classes write the model's bytes, and the scalar ones come close.
#include <gtest/gtest.h>

#include <random>

#include "Common/InputOutPutFormater/Factory.h"
#include "reference/config.h"
#include "reference/lines.h"
#include "scalar_distance.h"

namespace {

// Compares what an output formatter writes with what the model writes from the same random
// samples, both into buffers filled with 0xA5. Whether a configuration is resampled decides if its
// formatter gets macroblocks or single lines. The formatter has to take its parameters before it
// writes. For the SIMD family all bytes must match. For the scalar family settleLine first judges
// the samples and then copies the model's over them, so the last comparison finds only what was
// written elsewhere, including in the guard bytes on both sides.
constexpr int guard = 64;

enum Family { simd, scalar };

// The model's list has one colour volume for each raster, but the volume chooses the class.
std::vector<model::Config> configsInEveryVolume(uint32_t seed) {
  std::vector<model::Config> configs;
  // The configuration is a copy because its flag is overwritten. Doubling from 1 tries one bit at
  // a time up to and including otherFlag, and only the combinations that configure accepts are
  // kept.
  for (model::Config c : model::acceptedConfigs(false, seed))
    for (c.colorVolumeFlag = 1; c.colorVolumeFlag <= model::otherFlag; c.colorVolumeFlag *= 2)
      if (model::configure(c, false) == model::done) configs.push_back(c);
  return configs;
}

int randomSample(std::mt19937 &random) {
  // The low three bits choose the case and the top 14 give the sample, so the two don't depend on
  // each other. About a quarter of the samples land on 0 or 16383, where rounding and limiting
  // matter most.
  const uint32_t value = random();
  return value % 8 == 0 ? 0 : value % 8 == 1 ? 16383 : int(value >> 18);
}

std::vector<int16_t> randomMacroblocks(const model::Config &c, const model::Record &r, Family family, size_t samples,
                                       std::mt19937 &random) {
  // The distances of the scalar classes depend on the depth. Reduced blocks can hold means, which are finer.
  // Streams for 10 bits in 16 have no more than those.
  const bool codedDepthOnly = family == scalar && c.resolution == 1;
  const int bits = codedDepthOnly ? model::codedDepth(c, r) : c.componentType == model::type10In16 ? 10 : 14;
  // Only the scalar classes look at both pixels of a pair for its chroma.
  const bool pairsAlike = family == scalar && r.codedRGB && model::is422(c.componentOrder);
  std::vector<int16_t> macroblocks(samples);
  // Samples stay at the 14-bit scale and lose their low bits: at 10 bits 16383 becomes 1023 << 4,
  // or 16368. A pair starts at an even index, so the copied neighbour is already there.
  for (size_t i = 0; i < samples; ++i)
    macroblocks[i] =
        pairsAlike && i % 2 ? macroblocks[i - 1] : int16_t(randomSample(random) >> (14 - bits) << (14 - bits));
  return macroblocks;
}

// Line `line` of a macroblock row, as the decoder leaves it in macroblock data.
model::Components lineOf(const std::vector<int16_t> &macroblocks, const model::Record &r, int resolution, int pixels,
                         int line) {
  // A reduced block keeps its lines packed, 8 / resolution samples apart, though blocks still
  // start 64 samples apart. In reduced field pictures a block has twice as many lines: the even
  // ones from its start, the odd ones from 4 * size on. With size 4, row 3 starts at 4 + 16 = 20.
  const int size = 8 / resolution, height = r.fieldPictures && resolution > 1 ? 2 * size : size;
  const int half = line / height, row = line % height;
  const int start = height == size ? row * size : row / 2 * size + (row % 2 ? 4 * size : 0);
  model::Components out;
  for (int c = 0; c < 3; ++c) {
    const bool chroma = c && !r.codedRGB;
    for (int x = 0; x < (chroma ? pixels / 2 : pixels); ++x) {
      const int perMacroblock = chroma ? size : 2 * size, column = x % perMacroblock;
      const int block = r.codedRGB ? 6 * half + 2 * c + column / size
                        : chroma   ? 2 + 2 * c + half
                                   : 2 * half + column / size;
      out[size_t(c)].push_back(
          macroblocks[size_t(x / perMacroblock * (r.codedRGB ? 768 : 512) + 64 * block + start + column % size)]);
    }
  }
  return out;
}

FormatterInfo_t infoOf(const model::Config &c, const model::Record &r, const model::Raster &raster) {
  FormatterInfo_t info;
  info.bufferFieldOrder = DF_BufferFieldOrder_t(c.fieldOrder);
  info.componentOrder = DF_ColorComponentOrder_t(model::plainOrder(c.componentOrder));
  info.resolution = DF_Resolution_t(c.resolution);
  info.outputRowBytes = uint32_t(raster.row);
  info.interFieldGap = c.interFieldGap;
  info.width = uint16_t(r.width);
  info.height = uint16_t(r.height);
  const int lines = r.fieldPictures ? r.height / 2 : r.height;
  // The lines that fill up the last macroblock row, counted in one field for field pictures: 1080
  // lines need 8, a field of 540 needs 4. The outer remainder turns 16 into 0 when nothing is
  // missing.
  info.padRows = uint16_t((16 - lines % 16) % 16);
  info.frameCoded = !r.fieldPictures;
  // RGB that goes to a 4:2:2 raster keeps the default chroma format, as do YCbCr pictures.
  // Otherwise the number of components in the raster's order decides between the two formats.
  if (r.codedRGB && !model::is422(c.componentOrder))
    info.chromaFormat = model::memoryOrder(info.componentOrder).size() == 3 ? CHROMA_FORMAT_444 : CHROMA_FORMAT_4444;
  return info;
}

std::unique_ptr<CDCTOutputFormatter> formatterOf(const model::Config &c, const model::Record &r, Family family) {
  Factory factory;
  factory.SetBaseline(family == scalar);
  factory.SetCompressedRGB(r.codedRGB);
  // The colour space only tells 4:2:2 rasters from the others. A 4:4:4 YCbCr raster is asked for
  // as DF_CS_RGB too, and the colour volume has to make the difference.
  const bool pairs = model::is422(c.componentOrder);
  return factory.NewCDCTOutputFormatter(DF_ComponentType_t(c.componentType), DF_Resolution_t(c.resolution),
                                        model::resampled(c, r), pairs ? DF_CS_YCBCR_709 : DF_CS_RGB,
                                        ColorVolume(model::colorVolume(c)));
}

std::string describe(const model::Config &c, const model::Record &r) {
  std::ostringstream out;
  out << "ID " << c.id << ", type " << c.componentType << ", order " << c.componentOrder << ", fields " << c.fieldOrder
      << ", resolution " << c.resolution << ", " << r.width << " x " << r.height << ", row bytes " << c.rowBytes
      << ", gap " << c.interFieldGap << ", flag " << c.colorVolumeFlag;
  return out.str();
}

// Where line `line` of a decoded picture, counted at the resolution of the raster, goes in the raster. -1: nowhere.
int rasterLine(const model::Config &c, const model::Record &r, int field, int line) {
  if (c.resolution > 1) return line;
  if (!model::oneField(c)) return r.fieldPictures ? 2 * line + field : line;
  if (r.fieldPictures) return line;
  return line % 2 == model::fieldOf(c) ? line / 2 : -1;
}

void checkMacroblocks(const model::Config &c, const model::Record &r, Family family, std::mt19937 &random) {
  const model::Raster raster = model::rasterOf(c, r);
  const model::LineFormat format = model::lineFormat(c, r);
  const auto formatter = formatterOf(c, r, family);
  ASSERT_TRUE(formatter) << describe(c, r);
  const FormatterInfo_t info = infoOf(c, r, raster);
  ASSERT_EQ(formatter->OutputDataFormatSetParameters(&info), FMT_OK);

  std::vector<uint8_t> written(raster.size + 2 * guard, 0xA5), expected = written;
  // Lines that one macroblock row gives: 16 / n, or twice that for reduced field pictures, whose
  // blocks hold twice the lines. This has to agree with the block height in lineOf.
  const int n = int(c.resolution), rowLines = n > 1 && r.fieldPictures ? 32 / n : 16 / n;
  const int rows = ((r.fieldPictures ? r.height / 2 : r.height) + 15) / 16, columns = (r.width + 15) / 16;
  const size_t size = r.codedRGB ? 768 : 512;
  // Where a macroblock starts in a line is the packed row length of a picture that ends just
  // before it, so the model's own layout gives the offset for each raster type.
  const auto bytesOf = [&](int macroblocks) {
    model::Record left = r;
    left.width = left.fullWidth = 16 * macroblocks;
    return size_t(model::rasterOf(c, left).packedRow);
  };
  for (int field = 0; field < (r.fieldPictures ? 2 : 1); ++field) {
    if (r.fieldPictures && model::oneField(c) && field != model::fieldOf(c)) continue;
    for (int row = 0; row < rows; ++row) {
      const std::vector<int16_t> macroblocks = randomMacroblocks(c, r, family, size_t(columns) * size, random);

      // Starts past the end, so that the first line found replaces it. The formatter gets one
      // address for the whole macroblock row, which is that of the line lowest in memory.
      model::LinePlace start{raster.size, raster.size};
      for (int k = 0; k < rowLines; ++k) {
        const int line = rasterLine(c, r, field, rowLines * row + k);
        // Skips lines of the field that isn't wanted and those that only fill up the last
        // macroblock row. They stay 0xA5 in the expected bytes, so a formatter that writes them
        // outside its other lines fails.
        if (line < 0 || line >= raster.lines) continue;
        const model::LinePlace at = model::placeOf(c, raster, line);
        if (at.line < start.line) start = at;
        model::writeLine(format, lineOf(macroblocks, r, n, raster.pixels, k), &expected[guard + at.line],
                         &expected[guard + at.lowBits], 0);
      }

      for (int m = 0, run; m < columns; m += run) {
        // A run starts at a multiple of three macroblocks, or 48 pixels. V210 packs six pixels
        // into 16 bytes, so only then does each run begin with a whole group, also at half and
        // quarter resolution.
        run = std::min(columns - m, 3 * int(1 + random() % 3));
        // The last run ends with the picture and not with its macroblock: at a width of 50, a run
        // from macroblock 3 is 2 pixels wide.
        const uint32_t width = uint32_t(std::min(16 * run, r.width - 16 * m));
        uint8_t *const to = &written[guard + start.line + bytesOf(m)];
        // A byte of low bits serves four samples. The 16 pixels of a 4:2:2 macroblock have 32
        // samples, which makes 8 bytes for each macroblock before the run.
        const OutPutFormattingStruct record{row == rows - 1, &written[guard + start.lowBits + size_t(m) * 8]};
        ASSERT_EQ(formatter->ExtractInterleavedDataFromMBData2(&macroblocks[size_t(m) * size], to, width, &record),
                  FMT_OK);
      }
    }
  }
  for (int line = 0; family == scalar && line < raster.lines; ++line)
    ASSERT_TRUE(scalar_distance::settleLine(format, model::codedDepth(c, r), raster.pixels,
                                            model::placeOf(c, raster, line), &written[guard], &expected[guard]))
        << describe(c, r) << ", line " << line;
  // Counted from the start of the raster, so a negative number means a byte in front of it.
  const auto differing = std::mismatch(written.begin(), written.end(), expected.begin()).first - written.begin();
  ASSERT_TRUE(written == expected) << describe(c, r) << ", first at byte " << differing - guard;
}

void checkAllMacroblocks(Family family) {
  std::mt19937 random(1);
  // Also a copy, as the row bytes are replaced to suit the small picture.
  for (model::Config c : configsInEveryVolume(1)) {
    model::Record r = *model::listedRecord(c.id);
    if (model::resampled(c, r)) continue;
    if (family == scalar && !scalar_distance::hasScalarClass(model::lineFormat(c, r))) continue;
    // A small picture in place of the whole one. Only progressive ones can have any size.
    const bool anySize = model::anySize(c.id);
    // Even widths from 8 to 106, or whole macroblocks from 16 to 128 pixels. Interlaced heights
    // are even, from 16 to 54, so both fields have the same number of lines.
    r.width = r.fullWidth = anySize ? 2 * int(4 + random() % 50) : 16 * int(1 + random() % 8);
    r.height = r.interlaced ? 2 * int(8 + random() % 20) : int(4 + random() % 40);
    // Has to follow the new size, as the packed row depends on it. Up to 39 units of alignment are
    // added, and the unused end of each row must stay untouched. Row bytes of 0 are left at 0.
    if (c.rowBytes)
      c.rowBytes = uint32_t(model::rasterOf(c, r).packedRow + random() % 40 * model::rowAlignment(c.componentType));
    // An ASSERT leaves only the function it is in. This one ends the loop as well, so the first
    // configuration that fails is the last one reported.
    ASSERT_NO_FATAL_FAILURE(checkMacroblocks(c, r, family, random));
  }
}

TEST(OutputFormatters, WriteMacroblocksLikeTheModel) { checkAllMacroblocks(simd); }
TEST(ScalarOutput, WritesMacroblocksCloseToTheModel) { checkAllMacroblocks(scalar); }

// Lines of 16-bit samples at the 10-bit scale, or of bytes.
template <class Sample>
void checkLine(const model::Config &c, const model::Record &r, Family family, CDCTOutputFormatter &formatter,
               int pixels, size_t rowBytes, std::mt19937 &random) {
  constexpr int bits = sizeof(Sample) == 1 ? 8 : 10;
  std::vector<Sample> planes[3];
  model::Components line;
  // The planes go on to a multiple of 16 pixels, with half as many chroma samples: 50 pixels get
  // 64 and 32. The model sees only the first 50 and 25, so a random sample from beyond the width
  // would show in the output.
  for (size_t i = 0; i < 3; ++i)
    for (int x = 0; x < ((pixels + 15) / 16 * 16) >> (i > 0); ++x) {
      planes[i].push_back(Sample(randomSample(random) >> (14 - bits)));
      // The model works at the 14-bit scale, so 1023 becomes 16368 and a byte of 255 becomes
      // 16320.
      if (x < pixels >> (i > 0)) line[i].push_back(int16_t(planes[i].back() << (14 - bits)));
    }
  // The low bits follow a row of 8 bytes a pixel, the length that the caller also sets as row
  // bytes. One more byte a pixel is more than enough for them, as 4:2:2 needs half of one.
  const int lowBits = guard + 8 * pixels;
  std::vector<uint8_t> written(size_t(9 * pixels + 2 * guard), 0xA5), expected = written;
  model::writeLine(model::lineFormat(c, r), line, &expected[guard], &expected[size_t(lowBits)], rowBytes);
  const OutPutFormattingStruct record{false, &written[size_t(lowBits)]};
  ASSERT_EQ(formatter.ExtractInterleavedDataFromPlanarData(planes[0].data(), planes[1].data(), planes[2].data(),
                                                           &written[guard], 0, 1, &record),
            FMT_OK);
  if (family == scalar) {
    // Here the place counts from the start of the buffer and includes the guard, while
    // checkMacroblocks moves the pointers past it.
    ASSERT_TRUE(scalar_distance::settleLine(model::lineFormat(c, r), bits, pixels, {guard, size_t(lowBits)},
                                            written.data(), expected.data()))
        << describe(c, r);
  }
  ASSERT_TRUE(written == expected) << describe(c, r);
}

void checkAllLines(Family family) {
  std::mt19937 random(2);
  for (const model::Config &c : configsInEveryVolume(2)) {
    const model::Record &r = *model::listedRecord(c.id);
    if (!model::resampled(c, r)) continue;
    const auto formatter = formatterOf(c, r, family);
    ASSERT_TRUE(formatter) << describe(c, r);
    FormatterInfo_t info = infoOf(c, r, model::rasterOf(c, r));
    // Short lines in longer rows. Those of 4:2:2 end at every place in a vector and in a V210 group.
    info.width = uint16_t(model::is422(c.componentOrder) ? 2 + random() % 60 * 2 : 16 + random() % 4 * 16);
    info.outputRowBytes = 8 * info.width;
    formatter->OutputDataFormatSetParameters(&info);
    // Full-resolution lines come as 10-bit words and reduced ones as bytes, so the resolution
    // chooses the sample type.
    if (c.resolution == 1)
      checkLine<uint16_t>(c, r, family, *formatter, info.width, info.outputRowBytes, random);
    else
      checkLine<uint8_t>(c, r, family, *formatter, info.width, info.outputRowBytes, random);
    if (testing::Test::HasFatalFailure()) return;
  }
}

TEST(OutputFormatters, WriteResampledLinesLikeTheModel) { checkAllLines(simd); }
TEST(ScalarOutput, WritesResampledLinesCloseToTheModel) { checkAllLines(scalar); }

TEST(OutputFormatters, RefuseWhatTheyCannotDo) {
  Factory factory;
  EXPECT_FALSE(factory.NewCDCTOutputFormatter(DF_COMPONENT_UCHAR, DF_RES_HALF, true, DF_CS_RGB, CV_RGB_1));
  EXPECT_FALSE(factory.NewCDCTOutputFormatter(DF_COMPONENT_FLOAT, DF_RES_FULL, false, DF_CS_RGB, CV_RGB_1));

  const auto formatter =
      factory.NewCDCTOutputFormatter(DF_COMPONENT_UCHAR, DF_RES_FULL, false, DF_CS_YCBCR_709, CV_YCBCR_0);
  const OutPutFormattingStruct record;
  const std::vector<int16_t> macroblock(512);
  std::vector<uint8_t> raster(16 * 32);
  // Both buffers are null here, yet the missing configuration is what gets reported, so it is
  // tested first.
  EXPECT_EQ(formatter->ExtractInterleavedDataFromMBData(nullptr, nullptr, 1, &record), FMT_NOT_CONFIGURED);
  const FormatterInfo_t info;
  formatter->OutputDataFormatSetParameters(&info);
  EXPECT_EQ(formatter->ExtractInterleavedDataFromMBData(nullptr, raster.data(), 1, &record), FMT_NULL_BUFFER);
  EXPECT_EQ(formatter->ExtractInterleavedDataFromMBData(macroblock.data(), nullptr, 1, &record), FMT_NULL_BUFFER);

  const auto split =
      factory.NewCDCTOutputFormatter(DF_COMPONENT_10BIT_2_8, DF_RES_FULL, false, DF_CS_YCBCR_709, CV_YCBCR_0);
  split->OutputDataFormatSetParameters(&info);
  // The default record has no address for low bits. That is fine for the 8-bit raster above, but
  // this type stores the low two bits of its samples apart.
  EXPECT_EQ(split->ExtractInterleavedDataFromMBData(macroblock.data(), raster.data(), 1, &record), FMT_NULL_BUFFER)
      << "without a plane of low bits";
}

TEST(OutputFormatters, FollowADescriptionThatIsSetDirectly) {
  const auto formatter = Factory().NewCDCTOutputFormatter(DF_COMPONENT_UCHAR, DF_RES_FULL, false, DF_CS_RGB, CV_RGB_1);
  const OutPutFormattingStruct record;
  // Half of the 14-bit scale in luma and chroma alike: 8192 is grey without colour and gives 128
  // in each RGB component.
  const std::vector<int16_t> grey(512, 128 << 6);
  std::vector<uint8_t> raster(16 * 64);
  const auto write = [&] {
    return formatter->ExtractInterleavedDataFromMBData(grey.data(), raster.data(), 1, &record);
  };
  FormatterInfo_t info{.componentOrder = DF_ORDER_BGRA, .width = 16, .height = 16};
  formatter->SetParameters(&info);
  // SetParameters alone doesn't make a formatter ready. It takes effect only once
  // OutputDataFormatSetParameters has been called.
  EXPECT_EQ(write(), FMT_NOT_CONFIGURED);

  formatter->OutputDataFormatSetParameters(&info);
  info.componentOrder = DF_ORDER_RGB;
  formatter->SetParameters(&info);
  EXPECT_EQ(write(), FMT_OK);
  // Three bytes a pixel now make rows of 48 bytes without gaps, 768 in all, and the other 256
  // bytes of the raster stay 0. The new order has thus changed the row length too.
  std::vector<uint8_t> expected(16 * 48, 128);
  expected.resize(raster.size());
  EXPECT_EQ(raster, expected);
  formatter->SetRowBytes(64);
  EXPECT_EQ(write(), FMT_OK);
  // The last byte of the last line, at 1007, is past the 768 bytes written before, so only the
  // longer rows can have set it.
  EXPECT_EQ(raster[15 * 64 + 47], 128);

  info.chromaFormat = CHROMA_FORMAT_444;
  formatter->SetParameters(&info);
  // The chroma format doesn't suit a formatter made for YCbCr macroblocks, and it is the write
  // that reports this.
  EXPECT_EQ(write(), FMT_UNSUPPORTED_CHROMA);
}

}  // namespace
