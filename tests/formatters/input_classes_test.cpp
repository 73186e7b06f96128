// All input classes on small rasters: the values of each layout, the options, and what is refused.
#include <gtest/gtest.h>

#include <array>
#include <bit>
#include <cmath>
#include <cstring>
#include <functional>
#include <random>

#include "Common/InputOutPutFormater/Factory.h"
#include "Common/InputOutPutFormater/plain/PlainInputFormatter.h"
#include "reference/raster.h"

namespace {

using formatters::PlainInputFormatter;
using Samples = std::vector<int16_t>;
using Triple = std::array<int, 3>;

constexpr DF_ComponentType_t bytes = DF_COMPONENT_UCHAR, ten = DF_COMPONENT_USHORT_10_6,
                             twelve = DF_COMPONENT_USHORT_12_4, fixed = DF_COMPONENT_USHORT_2_14,
                             sixteen = DF_COMPONENT_SHORT, floats = DF_COMPONENT_FLOAT, split = DF_COMPONENT_10BIT_2_8,
                             v210 = DF_COMPONENT_V210;
// Marks output that nobody wrote. At 23130 it lies far outside the coded values, which end at 2047
// for 12 bits, and since both its bytes are equal it also works when cut to a byte.
constexpr int16_t untouched = 0x5A5A;

enum Family { simd, scalar };
// The order matters: `kind >= rgb` is the test for 4:4:4 coding throughout. converted is an RGB
// raster that the formatter turns into YCbCr.
enum Kind { ycbcr, converted, rgb, ycbcr444 };  // the last two are coded as 4:4:4

struct Class {
  Family family;
  Kind kind;
  DF_ComponentType_t type;
};

// Translates a kind into the factory's settings. An ycbcr444 class is also requested with an RGB
// color space and compressed RGB; CV_YCBCR_4 instead of CV_YCBCR_5 is what sets it apart from rgb.
std::unique_ptr<CDCTInputFormatter> make(const Class &c) {
  Factory factory;
  factory.SetBaseline(c.family == scalar);
  factory.SetCompressedRGB(c.kind >= rgb);
  return factory.NewCDCTInputFormatter(c.type, c.kind == ycbcr ? DF_CS_YCBCR_709 : DF_CS_RGB,
                                       c.kind == ycbcr444 ? CV_YCBCR_4 : CV_YCBCR_5);
}

enum Unshifted { nowhere, inPlanes, everywhere };  // where `noLevelShift` is heeded
const struct Named {
  Class c;
  std::string name;
  Unshifted unshifted;
  // Zero means that the format is accepted, which the SIMD classes for 4:4:4 do; the other values
  // are the statuses of a refusal.
  int otherChroma;  // the answer to format 512 for macroblocks
} classes[] = {
    {{simd, ycbcr, bytes}, "COptDCTInputFormatter_YUV_UCHAR", everywhere, 3},
    {{simd, ycbcr, ten}, "COptDCTInputFormatter_YUV_USHORT_10_6", inPlanes, 12},
    {{simd, ycbcr, twelve}, "COptDCTInputFormatter_YUV_USHORT_12_4", inPlanes, 12},
    {{simd, ycbcr, fixed}, "COptInputFormatter_YUV_USHORT_2_14", everywhere, 3},
    {{simd, ycbcr, floats}, "COptDCTInputFormatter_YUV_FLOAT", inPlanes, 12},
    {{simd, ycbcr, split}, "COptInputFormatter_YUV_10Bit_2_8", everywhere, 12},
    {{simd, ycbcr, v210}, "COptDCTInputFormatter_YUV_V210", everywhere, 12},
    {{simd, converted, bytes}, "COptDCTInputFormatter_RGB_UCHAR", everywhere, 12},
    {{simd, converted, ten}, "COptDCTInputFormatter_RGB_USHORT_10_6", everywhere, 12},
    {{simd, converted, fixed}, "COptDCTInputFormatter_RGB_USHORT_2_14", everywhere, 12},
    {{simd, converted, sixteen}, "COptDCTInputFormatter_RGB_SHORT", everywhere, 12},
    {{simd, rgb, bytes}, "COptDCTRGBInputFormatter_RGB_UCHAR", nowhere, 0},
    {{simd, rgb, ten}, "COptDCTRGBInputFormatter_RGB_USHORT_10_6", nowhere, 0},
    {{simd, rgb, twelve}, "COptDCTRGBInputFormatter_RGB_USHORT_12_4", nowhere, 0},
    {{simd, rgb, fixed}, "COptDCTRGBInputFormatter_RGB_USHORT_2_14", nowhere, 0},
    {{simd, rgb, sixteen}, "COPtDCTRGBInputFormatter_RGB_SHORT", nowhere, 0},
    {{simd, ycbcr444, fixed}, "COptDCTInputFormatter_YUV444_USHORT_2_14", nowhere, 0},
    {{scalar, ycbcr, bytes}, "CBaseDCTInputFormatter_YUV_UCHAR", everywhere, 12},
    {{scalar, ycbcr, ten}, "CBaseDCTInputFormatter_YUV_USHORT_10_6", inPlanes, 12},
    {{scalar, ycbcr, fixed}, "CBaseInputFormatterYUV_Short_2_14", everywhere, 12},
    {{scalar, ycbcr, floats}, "CBaseDCTInputFormatter_YUV_FLOAT", inPlanes, 12},
    {{scalar, ycbcr, split}, "CBaseInputFormatterYUV_10_2_8", everywhere, 12},
    {{scalar, ycbcr, v210}, "CBaseInputFormatterYUV_V210", everywhere, 12},
    {{scalar, converted, bytes}, "CBaseDCTInputFormatter_RGB_UCHAR", everywhere, 12},
    {{scalar, converted, ten}, "CBaseDCTInputFormatter_RGB_USHORT_10_6", everywhere, 12},
    {{scalar, converted, fixed}, "CBaseDCTInputFormatter_RGB_USHORT_2_14", everywhere, 12},
    {{scalar, converted, sixteen}, "CBaseDCTInputFormatter_RGB_SHORT", everywhere, 12},
    {{scalar, rgb, bytes}, "CBaseDCTRGBInputFormatter_RGB_UCHAR", nowhere, -8},
    {{scalar, rgb, ten}, "CBaseDCTRGBInputFormatter_RGB_USHORT_10_6", nowhere, -8},
    {{scalar, rgb, fixed}, "CBaseDCTRGBInputFormatter_RGB_USHORT_2_14", nowhere, 3},
    {{scalar, rgb, sixteen}, "CBaseDCTRGBInputFormatter_RGB_SHORT", nowhere, -8},
};

// A formatter with one macroblock row of packed lines, which have exactly their size.
struct Row {
  Class c;
  std::unique_ptr<CDCTInputFormatter> formatter;
  FormatterInfo_t info;
  InPutFormattingStruct record;
  // Allocated anew by each paint(), so that they end exactly with the last line and a sanitizer
  // can notice a read past it.
  std::vector<uint8_t> raster, lowBits;
  // The result of the latest macroblocks() or planes() call. Calls made directly on the formatter
  // do not set it.
  int status = 0;

  Row(const Class &c, int width, int depth = 10) : c(c), formatter(make(c)) {
    info.width = uint16_t(width), info.height = 16, info.bitDepth = uint8_t(depth);
    info.componentOrder = c.kind == ycbcr ? DF_ORDER_CBYCRY : c.kind == converted ? DF_ORDER_ARGB : DF_ORDER_RGB;
    if (c.kind >= rgb) info.chromaFormat = CHROMA_FORMAT_444;
  }

  // pixel(x, line) gives the stored values; floats as their bits.
  void paint(const std::function<Triple(int, int)> &pixel) {
    const RasterLayout layout = layoutOf(c.type, c.kind == ycbcr ? DF_CS_YCBCR_709 : DF_CS_RGB, info.componentOrder);
    // In the last macroblock row the padded lines are missing from the raster: padRows = 7 leaves
    // 9 of 16. To get such a short raster a test must set padRows and lastMBRow before painting.
    const size_t pitch = layout.lineBytes(info.width), lines = info.height - (record.lastMBRow ? info.padRows : 0);
    raster = std::vector<uint8_t>(lines * pitch), lowBits = std::vector<uint8_t>(lines * pitch / 4);
    // The old plane is gone after the assignment above, so the pointer has to be renewed with each
    // painting.
    record.lsbPlane = lowBits.data();
    const std::string_view order = model::memoryOrder(info.componentOrder);
    const size_t perPixel = size_t(layout.samplesPerPixel);
    for (size_t line = 0; line < lines; ++line)
      for (size_t i = 0; i < info.width * perPixel; ++i) {
        // Each digit of the order names the component stored at that place, and 3 is a fourth
        // sample that gets 77. In 4:2:2 there are two samples to a pixel, so with Cb Y Cr Y the Cb
        // is asked for at an even x and the Cr at the odd x after it; a pattern for chroma should
        // therefore give both the same value.
        const size_t component = size_t(order[i % order.size()] - '0');
        const int x = int(i / perPixel), value = component == 3 ? 77 : pixel(x, int(line))[component];
        if (c.type == floats)
          std::memcpy(&raster[line * pitch + 4 * i], &value, 4);
        else
          model::putSample(c.type, &raster[line * pitch], &lowBits[line * pitch / 4], i, value);
      }
  }
  void paint(Triple all) {
    paint([all](int, int) { return all; });
  }

  // Both leave room behind what they should write.
  Samples macroblocks(uint32_t count) {
    // 768 samples are the twelve blocks of a 4:4:4 macroblock; 4:2:2 fills 512 of them. The
    // description is handed over on every call, so a change to info takes effect at the next one,
    // and after a refusal the result still consists of the marker.
    Samples out(count * 768 + 1, untouched);
    formatter->InputDataFormatSetParameters(&info);
    status = formatter->ExtractMBDataFromInterleavedData(raster.data(), out.data(), count, &record);
    return out;
  }
  template <class Sample = int16_t>
  std::vector<Sample> planes(uint32_t firstLine = 0, uint32_t endLine = 16) {
    // Three 4:2:2 planes of 16 lines take 32 samples per unit of pitch. 64 times the width
    // therefore still suffices when the pitch is twice the width.
    std::vector<Sample> out(info.width * 64u, Sample(untouched));
    formatter->InputDataFormatSetParameters(&info);
    status = formatter->ExtractPlanarDataFromInterleavedData(raster.data(), out.data(), firstLine, endLine, &record);
    return out;
  }

  // The first pixel.
  Triple inMacroblock() {
    const Samples out = macroblocks(1);
    // A 4:4:4 macroblock begins with two blocks each of the three components, hence steps of 128.
    // A 4:2:2 one begins with four luma blocks, so chroma starts at 256 and 384.
    return c.kind >= rgb ? Triple{out[0], out[128], out[256]} : Triple{out[0], out[256], out[384]};
  }
  Triple inPlanes() {
    const Samples out = planes();
    // Packed planes of 16 lines: luma takes 16 widths and Cb, being half as wide, 8 more. With a
    // width of 16 the planes start at 0, 256 and 384.
    return {out[0], out[16u * info.width], out[24u * info.width]};
  }
};

constexpr Triple grey(int value) { return {value, value, value}; }
// paint() takes integers and copies their bytes for float rasters, so the floats travel as bit
// patterns.
constexpr Triple bitsOf(float y, float cb, float cr) {
  return {std::bit_cast<int>(y), std::bit_cast<int>(cb), std::bit_cast<int>(cr)};
}

// Which route the first pixel takes: a macroblock of full width, a raster just 4 pixels wide, or
// planes. The tables hold cases where the same stored value comes out differently by route.
enum Use { whole, partial, planar };
struct Example {
  Kind kind;
  DF_ComponentType_t type;
  int depth;
  Use use;
  Triple stored, coded;
};

void expectExamples(Family family, std::initializer_list<Example> examples) {
  for (const Example &e : examples) {
    // Width 4 leaves the macroblock incomplete. For SIMD rgb with 10-bit samples this shows in
    // 0x0020, half a step: a whole macroblock rounds it up to -511, a partial one cuts it to -512.
    Row row({family, e.kind, e.type}, e.use == partial ? 4 : 16, e.depth);
    row.paint(e.stored);
    EXPECT_EQ(e.use == planar ? row.inPlanes() : row.inMacroblock(), e.coded) << "example " << &e - examples.begin();
  }
}

TEST(InputClasses, SimdValues) {
  // Coded values are centred on zero. At 10 bits the byte 235 gives 235 * 4 - 512 = 428. Fixed
  // point and float luma map 0 to 1 onto 64 to 940, so 16384 gives 940 - 512 = 428, and chroma
  // spans 896 steps, so 8192 gives 448. Results beyond the range are limited, and a NaN ends at
  // the lower limit. Fixed point luma 10 is 0.53 of a step, rounded to -447 in a macroblock but
  // cut to -448 in a plane.
  const std::initializer_list<Example> examples = {
      {ycbcr, bytes, 10, whole, {235, 255, 0}, {428, 508, -512}},
      {ycbcr, ten, 10, whole, {0xFFFF, 0x803F, 0xFFC0}, {511, 0, 511}},
      {ycbcr, ten, 8, partial, {0xFFC0, 0x0080, 0x007F}, {127, -127, -128}},
      {ycbcr, twelve, 12, planar, {0xFFF0, 0x0010, 0x001F}, {2047, -2047, -2047}},
      {ycbcr, v210, 10, planar, {940, 512, 64}, {428, 0, -448}},
      {ycbcr, split, 8, whole, {943, 514, 65}, {108, 1, -112}},
      {ycbcr, fixed, 10, whole, {10, 8192, 16384}, {-447, 448, 511}},
      {ycbcr, fixed, 10, planar, {10, -8192, 0}, {-448, -448, 0}},
      {ycbcr, fixed, 12, partial, {16384, 0, -16384}, {1712, 0, -2048}},
      {ycbcr, floats, 10, whole, bitsOf(1, 0.5, -0.5), {428, 448, -448}},
      {ycbcr, floats, 8, whole, bitsOf(0, 0, 2), {-112, 0, 127}},
      {ycbcr, floats, 10, planar, bitsOf(1e30f, NAN, -1e30f), {511, -512, -512}},
      {ycbcr, floats, 10, whole, bitsOf(63.25f / 56064, 40.f / 57344, 0), {-447, 0, 0}},  // rounded, then cut
      {converted, bytes, 10, whole, {0, 0, 255}, {-438, 511, -48}},
      {converted, bytes, 8, whole, {0, 0, 255}, {-110, 127, -12}},
      {converted, bytes, 10, planar, {255, 0, 0}, {-295, -120, 511}},
      {converted, bytes, 10, planar, {0, 255, 0}, {218, -402, -474}},
      {converted, ten, 10, planar, grey(0x0020), {-511, 0, 0}},
      {converted, sixteen, 10, whole, grey(65535), {508, 0, 0}},
      {converted, sixteen, 10, planar, grey(255), {-508, 0, 0}},
      {converted, fixed, 10, whole, grey(16384), {428, 0, 0}},
      {rgb, bytes, 10, whole, {0, 255, 128}, {-512, 508, 0}},
      {rgb, sixteen, 10, whole, {0x0020, 0x0021, 0xFFE0}, {-512, -511, 508}},
      {rgb, ten, 10, whole, {0xFFFF, 0x0020, 0}, {511, -511, -512}},
      {rgb, ten, 10, partial, {0xFFFF, 0x0020, 0}, {511, -512, -512}},
      {rgb, twelve, 12, whole, {0x8000, 0xFFFF, 8}, {0, 2047, -2047}},
      {rgb, fixed, 12, whole, {0, 16384, 32767}, {-1792, 1712, 2047}},
      {ycbcr444, fixed, 12, whole, {3, 8192, -8192}, {-1792, 1792, -1792}},
      {ycbcr444, fixed, 12, partial, {3, 0, 32767}, {-1791, 0, 2047}},
  };
  expectExamples(simd, examples);
}

TEST(InputClasses, ScalarValues) {
  // Here the rounding of 10-bit samples depends on the kind as well: 0x803F, just below 513, gives
  // 0 in macroblocks and 1 in planes for ycbcr, and the reverse for converted. Fixed point rgb
  // uses the full range, so at 12 bits 16384 is limited to 2047, where the SIMD class gives 1712.
  const std::initializer_list<Example> examples = {
      {ycbcr, bytes, 10, whole, {235, 128, 16}, {428, 0, -448}},
      {ycbcr, bytes, 8, planar, {255, 128, 16}, {127, 0, -112}},
      {ycbcr, v210, 8, whole, {1023, 514, 1}, {127, 1, -128}},
      {ycbcr, split, 10, planar, {514, 1023, 0}, {2, 511, -512}},
      {ycbcr, split, 8, whole, {2, 514, 1023}, {-127, 1, 127}},
      {ycbcr, ten, 10, whole, {0x803F, 0, 0xFFC0}, {0, -512, 511}},
      {ycbcr, ten, 10, planar, {0x803F, 0, 0xFFFF}, {1, -512, 511}},
      {ycbcr, fixed, 10, planar, {10, 8192, -32768}, {-447, 448, -512}},
      {ycbcr, fixed, 12, whole, {16384, 0, 32767}, {1712, 0, 2047}},
      {ycbcr, floats, 8, whole, bitsOf(1, -0.5, 0), {107, -112, 0}},
      {ycbcr, floats, 10, planar, bitsOf(1e30f, NAN, -1), {511, -512, -512}},
      {ycbcr, floats, 10, whole, bitsOf(31.25f / 56064, 40.f / 57344, 0), {-448, 1, 0}},  // cut, then rounded
      {converted, bytes, 10, whole, {255, 0, 0}, {-295, -120, 511}},
      {converted, sixteen, 10, whole, grey(65535), {511, 0, 0}},
      {converted, sixteen, 10, whole, {0, 65535, 0}, {220, -404, -476}},  // 1024 enters the matrix
      {converted, ten, 10, whole, grey(0x803F), {1, 0, 0}},
      {converted, ten, 10, planar, grey(0x803F), {0, 0, 0}},
      {converted, ten, 8, planar, grey(0xFFC0), {127, 0, 0}},
      {converted, fixed, 10, whole, grey(-8192), {-512, 0, 0}},
      {converted, fixed, 10, planar, {0, 20480, 0}, {220, -404, -476}},
      {rgb, bytes, 10, partial, {0, 128, 255}, {-512, 0, 508}},
      {rgb, sixteen, 10, whole, {0, 32768, 65535}, {-512, -2, 508}},
      {rgb, sixteen, 12, whole, {0, 32768, 65535}, {-2048, -8, 2032}},
      {rgb, ten, 10, whole, {0xFFFF, 0x003F, 0x8000}, {511, -512, 0}},
      {rgb, ten, 8, whole, {0xFFFF, 0x003F, 0x8000}, {127, -128, 0}},
      {rgb, fixed, 12, whole, {-4096, 8192, 16384}, {-2048, 0, 2047}},
  };
  expectExamples(scalar, examples);
}

// Runs the overridden reading methods of the SIMD classes and those of their base class on the
// same raster and expects identical output, untouched samples included. The generator has a fixed
// seed, so a failing round can be repeated.
TEST(InputClasses, FastAndPlainBodiesAgree) {
  std::mt19937 random(1);
  for (const Named &named : classes)
    for (int round = 0; round < 24 && named.c.family == simd; ++round) {
      const Class &c = named.c;
      // A quarter of the rounds read planes, which the 4:4:4 kinds do not offer.
      const bool planes = c.kind < rgb && round % 4 == 3;
      // Kinds coded as 4:2:2 need an even width, 2 to 120; the others take any from 1 to 120.
      // Widths that are no multiple of 16 exercise the incomplete last macroblock.
      const int width = planes ? 64 : c.kind < rgb ? 2 + 2 * int(random() % 60) : 1 + int(random() % 120);
      Row row(c, width, 8 + 2 * (round % 3));
      if (c.kind == ycbcr && c.type != v210 && round % 8 < 4) row.info.componentOrder = DF_ORDER_YCBYCR;
      if (c.kind == converted || c.kind == rgb)
        row.info.componentOrder = formatters::componentOrders[2 + round / 4].order;
      // Set before paint(), which leaves out the padded lines. Reading them would go past the end
      // of the raster.
      row.info.padRows = uint16_t(random() % 16), row.record.lastMBRow = random() % 2;
      // Painting serves to size the buffers; the noise below replaces the content. A quarter of
      // the bytes are 0 or 255, to reach the limits more often.
      row.paint(grey(0));
      for (auto *plane : {&row.raster, &row.lowBits})
        for (uint8_t &byte : *plane) byte = uint8_t(random() % 4 ? random() : random() % 2 * 255);
      for (size_t i = 0; c.type == floats && i < row.raster.size(); i += 4) {
        // Random bits seldom make a float near the valid range, so seven in eight are replaced by
        // values from -0.75 to 1.25. The rest keep their bits, which may be huge or NaN.
        const float near = float(random() % 1000000) / 500000 - 0.75f;
        if (random() % 8) std::memcpy(&row.raster[i], &near, 4);
      }

      auto &body = static_cast<PlainInputFormatter &>(*row.formatter);
      body.InputDataFormatSetParameters(&row.info);
      const formatters::InputCall call(row.raster.data(), &row.record);
      // Enough for the widest case: 120 pixels are 8 macroblocks of at most 768 samples. A 64
      // pixel wide picture in planes takes 2048.
      Samples fast(8 * 768, untouched), plain = fast;
      if (planes) {
        // The fast method is called directly here, so the formatter's own condition for it has to
        // be confirmed first.
        ASSERT_TRUE(body.usualPlanes(call, fast.data()));
        body.readPlanes(call, fast.data(), 1, 14);
        body.PlainInputFormatter::readPlanes(call, plain.data(), 1, 14);
      } else {
        ASSERT_TRUE(body.usualMacroblocks(call, fast.data(), row.info.width));
        body.readMacroblocks(call, fast.data(), row.info.width);
        body.PlainInputFormatter::readMacroblocks(call, plain.data(), row.info.width);
      }
      ASSERT_TRUE(fast == plain) << named.name << ", round " << round;
    }
}

TEST(InputClasses, LimitsLevelShiftAndFill) {
  for (const Named &named : classes) {
    SCOPED_TRACE(named.name);
    const Class &c = named.c;
    Row row(c, 16);
    row.info.padRows = 7, row.record.lastMBRow = true;
    row.paint(grey(0));
    const int shifted = row.inMacroblock()[0];
    // Start of the lower luma blocks: after two luma blocks in 4:2:2, after six blocks of all
    // three components in 4:4:4.
    const size_t lowerLuma = c.kind >= rgb ? 384 : 128;
    const Samples last = row.macroblocks(1);
    EXPECT_EQ(last[lowerLuma + 7], shifted);
    EXPECT_EQ(last[lowerLuma + 8], c.family == scalar && c.type != v210 ? 511 : 0);

    row.record.noLevelShift = true;
    // At 10 bits the level shift is 512. Classes that heed the flag just in planes, or not at all,
    // give the same macroblock as before, whereas planes of the 4:2:2 kinds follow it for all
    // classes.
    EXPECT_EQ(row.inMacroblock()[0], shifted + (named.unshifted == everywhere ? 512 : 0));
    if (c.kind < rgb) {
      EXPECT_EQ(row.inPlanes()[0], shifted + 512);
    }
    row.record.noLevelShift = false;

    row.info.lumaMin = 600, row.info.chromaMin = 700;
    // Limits are given before the level shift: 600 - 512 = 88 and 700 - 512 = 188. For rgb the
    // luma limits hold for all three components; ycbcr444 uses the chroma limits for the other
    // two.
    EXPECT_EQ(row.inMacroblock(), c.kind == rgb ? grey(88) : (Triple{88, 188, 188}));
    row.info.lumaMin = row.info.chromaMin = 0, row.info.lumaMax = 12, row.info.chromaMax = 2;
    // The upper limits need stored values that exceed them, and the number that does so depends on
    // the type. Expected are 12 - 512 = -500 and 2 - 512 = -510.
    row.paint(c.type == floats ? bitsOf(1, 0, 0)
                               : grey(c.type == bytes || c.type == split || c.type == v210 ? 200 : 9000));
    EXPECT_EQ(row.inMacroblock(), c.kind == rgb ? grey(-500) : (Triple{-500, -510, -510}));
  }
}

TEST(InputClasses, RefuseWithoutWriting) {
  EXPECT_EQ(CDCTInputFormatter().ExtractMBDataFromInterleavedData(nullptr, nullptr, 1, nullptr), -8);
  EXPECT_EQ(CDCTInputFormatter().ExtractMBDataFromInterleavedData2(nullptr, nullptr, 2, nullptr), -8);
  EXPECT_EQ(CDCTInputFormatter().ExtractPlanarDataFromInterleavedData(nullptr, nullptr, 0, 2, nullptr), -8);
  for (const Named &named : classes) {
    SCOPED_TRACE(named.name);
    const Class &c = named.c;
    // Starts from an accepted description, applies one change and checks the status of both ways
    // of reading. Output must have been written exactly when the status is zero. The change comes
    // after painting, so it does not alter the size of the raster by itself.
    const auto expect = [&](int ofMacroblocks, int ofPlanes, auto change) {
      Row row(c, 32);
      row.paint(grey(0));
      row.record.lastMBRow = true, row.info.padRows = 8, row.info.planeLines = 16;
      change(row);
      const auto wrote = [](const Samples &out) { return out != Samples(out.size(), untouched); };
      EXPECT_EQ(wrote(row.macroblocks(1)), ofMacroblocks == 0);
      EXPECT_EQ(row.status, ofMacroblocks);
      EXPECT_EQ(wrote(row.planes(0, 4)), ofPlanes == 0);
      EXPECT_EQ(row.status, ofPlanes);
    };
    // The 4:4:4 kinds answer 3 to any request for planes that gets this far. A missing
    // description, a missing raster and an unsupported field order are reported before that, which
    // is why those checks do not use this helper.
    const auto planarOr = [&](int status) { return c.kind >= rgb ? 3 : status; };
    // Null pointers are passed as well, yet the missing description is what gets reported.
    EXPECT_EQ(make(c)->ExtractMBDataFromInterleavedData(nullptr, nullptr, 1, nullptr), -1);
    EXPECT_EQ(make(c)->ExtractPlanarDataFromInterleavedData(nullptr, nullptr, 0, 2, nullptr), -1);
    expect(-2, -2, [&](Row &r) {
      c.type == split ? void(r.record.lsbPlane = nullptr) : void(r.raster = std::vector<uint8_t>());
    });
    expect(-3, -3, [](Row &r) { r.info.bufferFieldOrder = DF_FIELDS_I_FIELD1_ONLY; });
    expect(named.otherChroma, planarOr(12), [](Row &r) { r.info.chromaFormat = CHROMA_FORMAT_420_ALT; });
    // An odd width is refused for planes alone; macroblocks accept it even in the 4:2:2 kinds.
    expect(0, planarOr(-5), [](Row &r) { r.info.width = 31; });
    // The scalar classes accept sample size 3 and the SIMD ones do not. Size 1, below, is accepted
    // by the SIMD classes that convert RGB.
    expect(0, planarOr(c.family == scalar ? 0 : -6), [](Row &r) { r.info.planarSampleSize = 3; });
    expect(0, planarOr(c.family == simd && c.kind == converted ? 0 : -6), [](Row &r) { r.info.planarSampleSize = 1; });
    if (c.kind != ycbcr)
      expect(3, 3, [&](Row &r) { r.info.componentOrder = c.kind == ycbcr444 ? DF_ORDER_BGR : DF_ORDER_CBYCRY; });
    if (c.kind == converted) expect(3, 12, [](Row &r) { r.info.chromaFormat = CHROMA_FORMAT_411; });  // in layout 7
  }
}

// The first line of chroma, unshifted, of a grey picture with one blue pixel.
Samples blueChroma(Family family, int blueAt, bool planes) {
  Row row({family, converted, bytes}, 32);
  row.info.chromaFilter = row.record.noLevelShift = true;
  row.paint([=](int x, int) { return x == blueAt ? Triple{0, 0, 255} : grey(90); });
  const Samples out = planes ? row.planes() : row.macroblocks(2);
  Samples cb;
  // Planes have Cb after 16 lines of 32 luma samples. In macroblocks each one holds 8 samples of
  // the line: i = 9 is sample 1 of the second macroblock's Cb, at 512 + 256 + 1 = 769.
  for (size_t i = 0; i < 16; ++i) cb.push_back(out[planes ? 16 * 32 + i : i / 8 * 512 + 256 + i % 8]);
  return cb;
}

TEST(InputClasses, ChromaFilterAndMatrix) {
  // Blue has a Cb of 1033.6, which only the scalar classes limit before the filter.
  const struct {
    Family family;
    int blueAt;
    bool planes;
    size_t index;
    // Cb of the pair at index and of the next one; the rest of the line stays at the neutral 512.
    // The filter weighs the even pixel 2 and its neighbours 1 each. Scalar blue at pixel 4 gives
    // (512 + 2 * 1023 + 512) / 4 = 767, and at pixel 5 it gives a quarter to the pairs on both
    // sides, (3 * 512 + 1023) / 4 = 639.
    int16_t first, second;
  } cases[] = {{scalar, 4, false, 2, 767, 512},  {scalar, 5, false, 2, 639, 639}, {scalar, 0, false, 0, 895, 512},
               {scalar, 15, false, 7, 639, 512}, {scalar, 15, true, 7, 639, 639}, {scalar, 16, true, 7, 512, 767},
               {simd, 5, false, 2, 642, 642},    {simd, 15, true, 7, 642, 512},   {simd, 16, true, 7, 512, 903}};
  // Where a left neighbour is missing, the pixel itself replaces it: blue at 0 gives (3 * 1023 +
  // 512) / 4 = 895. Macroblocks restart the filter this way every 16 pixels. Scalar planes carry
  // it across, so blue at 15 reaches pair 8 too, while SIMD planes restart at 16, where unlimited
  // blue gives 903.
  for (const auto &c : cases) {
    Samples expected(16, 512);
    expected[c.index] = c.first, expected[c.index + 1] = c.second;
    EXPECT_EQ(blueChroma(c.family, c.blueAt, c.planes), expected) << "case " << &c - cases;
  }
  for (const Family family : {simd, scalar}) {
    Row row({family, converted, bytes}, 16);
    // Red has a luma weight of 0.299 in BT.601: 0.299 * 1020 - 512 is -207, against -295 with the
    // default matrix.
    row.info.useBT601 = true;
    row.paint({255, 0, 0});
    EXPECT_EQ(row.inMacroblock(), (Triple{-207, -176, 511}));
  }
  // In 4:1:1 the scalar filter goes on into the second half of a macroblock, wherever that lies.
  for (const Family family : {simd, scalar})
    for (const bool stacked : {false, true}) {
      Row row({family, converted, bytes}, 32);
      row.info.chromaFormat = CHROMA_FORMAT_411, row.info.mbLayout = 3, row.record.altLowerHalf = stacked;
      row.info.chromaFilter = row.record.noLevelShift = true;
      row.paint([](int x, int) { return x == 15 ? Triple{0, 0, 255} : grey(90); });
      // In 4:1:1 the fifth Cb belongs to pixel 16, and layout 3 has Cb in block 5. A quarter of
      // blue from pixel 15 makes it 639; a filter that restarts with the second half leaves 512.
      EXPECT_EQ(row.macroblocks(1)[5 * 64 + 4], family == scalar ? 639 : 512) << "the fifth Cb, stacked " << stacked;
    }
}

// Every sample tells its component and place. Chroma counts pairs.
int mark(int component, int x, int line) { return component ? 32 * line + x + (component == 2) * 512 : 64 * line + x; }
// The marks fit 10 bits up to a width of 64: luma ends at 64 * 15 + 63 and Cr at 512 + 32 * 15 +
// 31, both 1023. 10.6 samples hold their value in the upper bits, hence the shift. Halving x gives
// the two chroma samples of a pair the same place.
Row markedRow(Family family, DF_ComponentType_t type, int width) {
  Row row({family, ycbcr, type}, width);
  const int shift = type == ten ? 6 : 0;
  row.paint([=](int x, int line) {
    return Triple{mark(0, x, line) << shift, mark(1, x / 2, line) << shift, mark(2, x / 2, line) << shift};
  });
  return row;
}

TEST(InputClasses, BlockLayoutsAndChromaFormats) {
  // Each block as its component (Y, U, V) and quarter or half, or as chroma of a six-block macroblock (u, v).
  const struct {
    Family family;
    DF_ComponentType_t type;
    uint32_t format, layout;
    bool stacked;
    std::string_view blocks;
  } cases[] = {{simd, ten, 1, 0, false, "Y0Y1Y2Y3U0U2V0V2"},   {simd, split, 1, 3, false, "Y0Y1Y2Y3V0V2U0U2"},
               {scalar, ten, 1, 5, false, "Y0Y1Y2Y3U0V0U2V2"}, {simd, v210, 1, 1, false, "Y0Y1V0U0"},
               {scalar, v210, 1, 2, false, "Y0Y1V0U0"},        {scalar, split, 1, 8, false, "Y0Y1U0V0"},
               {simd, v210, 8, 3, false, "Y0Y1Y2Y3v0u0"},      {scalar, ten, 256, 5, false, "Y0Y1Y2Y3u0v0"},
               {scalar, split, 32, 3, false, "Y0Y1Y2Y3v0u0"},  {scalar, ten, 32, 5, true, "Y0Y1Y2Y3u0v0"}};
  for (const auto &c : cases) {
    Row row = markedRow(c.family, c.type, 64);
    row.info.chromaFormat = ChromaFormat(c.format), row.info.mbLayout = uint8_t(c.layout);
    row.record.altLowerHalf = c.stacked;
    // A 4:1:1 macroblock covers 32 by 8 pixels with its luma blocks side by side. When stacked, it
    // covers 16 by 16 and its second half lies below the first. Either way the loop goes through
    // two macroblocks.
    const bool wide = c.format == 32 && !c.stacked;
    Samples expected;
    for (int left = 0; left < (wide ? 64 : 32); left += wide ? 32 : 16)
      for (size_t b = 0; b < c.blocks.size(); b += 2)
        for (int i = 0; i < 64; ++i) {
          const int component = int(std::string_view("YUV").find(char(std::toupper(c.blocks[b]))));
          const int quarter = c.blocks[b + 1] - '0', blockRow = i / 8, column = i % 8;
          int x = (component ? left / 2 : left) + 8 * (wide ? quarter : quarter % 2) + column;
          int line = (wide ? 0 : 8 * (quarter / 2)) + blockRow;
          if (std::islower(c.blocks[b]) && c.format != 32)
            line = blockRow / 2 * 4 + blockRow % 2 + (component == 1 ? 2 : 0);
          else if (std::islower(c.blocks[b]))
            x = left / 2 + 2 * (wide ? column : column % 4), line += wide ? 0 : 8 * (column / 4);
          expected.push_back(int16_t(mark(component, x, line) - 512));
        }
    const Samples out = row.macroblocks(2);
    // Whatever follows the two macroblocks must still be the marker, so a layout that writes too
    // many blocks fails as well.
    expected.resize(out.size(), untouched);
    EXPECT_TRUE(out == expected) << "case " << &c - cases;
  }
}

TEST(InputClasses, FollowFieldsInWholeMacroblocksOnly) {
  // Negative, so that it cannot be confused with a line number.
  constexpr int refused = -1;
  // Of the raster's lines, those that become lines 0 and 1 of a macroblock.
  const struct {
    DF_BufferFieldOrder_t order;
    bool frameCoded;
    std::array<int, 2> lines;
  } cases[] = {{DF_FIELDS_I_STACKED, true, {0, 8}},
               {DF_FIELDS_P_STACKED_F2_FIRST, true, {8, 0}},
               {DF_FIELDS_I_INTERLEAVED_2, false, {0, 2}},
               {DF_FIELDS_I_FIELD1_ONLY, true, {refused, refused}}};
  for (const auto &c : cases)
    for (const DF_ComponentType_t type : {ten, v210}) {
      SCOPED_TRACE(testing::Message() << "case " << &c - cases << ", type " << type);
      Row row = markedRow(simd, type, 16);
      row.info.bufferFieldOrder = c.order, row.info.frameCoded = c.frameCoded;
      row.info.padRows = 8, row.record.lastMBRow = true;
      const auto linesIn = [&](const Samples &out) {
        // Undoes the level shift and the mark: the first column of line n holds 64 * n - 512.
        // Samples 0 and 8 begin the first two lines of the block.
        return row.status ? std::array{refused, refused} : std::array{(out[0] + 512) / 64, (out[8] + 512) / 64};
      };
      Samples out = row.macroblocks(1);
      EXPECT_EQ(linesIn(out), c.lines);
      row.status = row.formatter->ExtractMBDataFromInterleavedData2(row.raster.data(), out.data(), 16, &row.record);
      EXPECT_EQ(linesIn(out), type == v210 ? c.lines : (std::array{0, 1}));
    }
}

TEST(InputClasses, RowBytesAndGapHoldUntilTheNextDescription) {
  Row row = markedRow(simd, ten, 16);
  row.info.bufferFieldOrder = DF_FIELDS_I_STACKED;
  row.info.height = 4, row.info.padRows = 12, row.record.lastMBRow = true;
  const Samples packed = row.macroblocks(1);
  Samples out = packed;
  // Must follow the description made by macroblocks(), and the formatter is then called directly,
  // because another macroblocks() would describe the raster again and drop both values.
  row.formatter->SetRowBytes(2 * 64), row.formatter->SetInterFieldGap(3 * 64);
  row.formatter->ExtractMBDataFromInterleavedData(row.raster.data(), out.data(), 1, &row.record);
  const int lines[] = {0, 7, 2, 9};
  for (size_t i = 0; i < 4; ++i) EXPECT_EQ(out[8 * i], mark(0, 0, lines[i]) - 512);
  EXPECT_TRUE(row.macroblocks(1) == packed);
}

TEST(InputClasses, PlanesGetJustTheLinesAskedFor) {
  const struct {
    Family family;
    int width, sampleSize, padRows;
    bool halfLines;
    size_t pitch, lines;  // of the plane of luma
  } cases[] = {{simd, 32, 2, 4, false, 32, 20}, {simd, 22, 2, 2, true, 22, 10}, {scalar, 22, 3, 0, false, 44, 16}};
  for (const auto &c : cases) {
    Row row = markedRow(c.family, v210, c.width);
    row.info.planarSampleSize = uint8_t(c.sampleSize), row.info.padRows = uint16_t(c.padRows);
    row.info.reserved100 = c.halfLines;
    const Samples out = row.planes(3, 7);
    Samples expected(out.size(), untouched);
    // Chroma planes have half the pitch of luma and as many lines. 20 lines of 32 samples put them
    // at 640 and 960. Where the pitch exceeds the width, the samples between must stay untouched.
    const size_t starts[] = {0, c.lines * c.pitch, c.lines * c.pitch * 3 / 2};
    for (int component = 0; component < 3; ++component)
      for (int line = 3; line < 7; ++line)
        for (int x = 0, shift = component > 0; x < c.width >> shift; ++x)
          expected[starts[component] + size_t(line) * (c.pitch >> shift) + size_t(x)] =
              int16_t(mark(component, x, line) - 512);
    EXPECT_TRUE(out == expected) << "case " << &c - cases;
  }
}

TEST(InputClasses, BytePlanesShareChromaBetweenLines) {
  Row row({simd, converted, bytes}, 16);
  row.info.planarSampleSize = 1;
  // The blue steps grow from line to line over the six lines in use, so that a chroma mean tells
  // which two lines went into it.
  row.paint([](int, int line) { return Triple{100, 100, 100 + 5 * line * line % 150}; });
  // The 4:2:2 planes of the same lines supply the chroma from which the expected 4:2:0 means are
  // formed.
  const std::vector<uint8_t> full = row.planes<uint8_t>(0, 6);
  EXPECT_EQ((Triple{full[0], full[256], full[384]}), (Triple{100, 128, 128}));

  const struct {
    DF_BufferFieldOrder_t order;
    ChromaFormat format;
    size_t pairs[3][2];
  } cases[] = {{DF_FIELDS_P_INTERLEAVED, CHROMA_FORMAT_420, {{0, 1}, {2, 3}, {4, 5}}},
               {DF_FIELDS_I_INTERLEAVED, CHROMA_FORMAT_420_ALT, {{0, 2}, {1, 3}, {4, 5}}}};
  for (const auto &c : cases) {
    row.info.bufferFieldOrder = c.order, row.info.chromaFormat = c.format;
    std::vector<uint8_t> expected(full.size(), uint8_t(untouched));
    std::copy_n(full.begin(), 6 * 16, expected.begin());
    for (size_t plane = 0; plane < 2; ++plane)
      for (size_t line = 0; line < 3; ++line) {
        const uint8_t *const chroma = &full[256 + 128 * plane];
        const int mean = (chroma[8 * c.pairs[line][0]] + chroma[8 * c.pairs[line][1]] + 1) / 2;
        // With half the chroma lines the second chroma plane starts 64 bytes after the first
        // instead of 128. Everything else in the buffer has to keep the marker.
        std::fill_n(&expected[256 + 64 * plane + 8 * line], 8, mean);
      }
    EXPECT_EQ(row.planes<uint8_t>(0, 6), expected);
  }
  EXPECT_EQ(row.planes<uint8_t>(0, 5)[0], uint8_t(untouched));
  EXPECT_EQ(row.status, FMT_ODD_WIDTH);
}

TEST(InputClasses, V210BeginsWithinAWord) {
  for (const Family family : {simd, scalar}) {
    Row row = markedRow(family, v210, 48);
    const Samples all = row.macroblocks(3);
    for (const auto &[index, offset, state] : {std::tuple{1, 40, V210_BROKEN_20}, {2, 84, V210_BROKEN_10}}) {
      Samples one(512);
      row.record.v210State = state;
      row.formatter->ExtractMBDataFromInterleavedData(row.raster.data() + offset, one.data(), 1, &row.record);
      EXPECT_TRUE(std::equal(one.begin(), one.end(), all.begin() + 512 * index)) << "macroblock " << index;
      EXPECT_TRUE(row.macroblocks(3) == all);  // longer calls begin with a group
    }
  }
  const uint32_t words[] = {0x20110200, 0x04280841, 0x20410E03, 0x04581444};
  const formatters::SampleCoding coding{10, {0, 0}, {1023, 1023}, 0};
  int16_t y[4], cb[2], cr[2];
  // Two pixels are four samples. Starting 10 bits into a word they use up its last two samples and
  // two of the next word, so the call returns the 20-bit state. The second call takes that state
  // with the pointer moved on by one word and ends on a word boundary.
  EXPECT_EQ(formatters::Extract_From_V210(words + 1, V210_BROKEN_10, y, cb, cr, 2, coding), V210_BROKEN_20);
  EXPECT_EQ(formatters::Extract_From_V210(words + 2, V210_BROKEN_20, y + 2, cb + 1, cr + 1, 2, coding), V210_BROKEN_0);
  EXPECT_EQ((Samples{y[0], y[1], y[2], y[3], cb[0], cr[0], cb[1], cr[1]}),
            (Samples{66, 67, 68, 69, 514, 515, 516, 517}));
}

}  // namespace
