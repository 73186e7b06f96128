// Whole frames through the public functions, with the scalar classes in place of the SIMD ones.
#include <gtest/gtest.h>

#include "formatters/baseline_mode.h"
#include "reference/check.h"
#include "reference/decode.h"
#include "reference/encode.h"
#include "reference/pictures.h"

namespace {
using namespace model;
using Bytes = std::vector<uint8_t>;

// Both helpers below create their instances through this one object, and each test calls
// KRO_Initialize before using them.
const Library codec;

Record recordOf(const Config &c) { return findRecord(c.id, int(c.width), int(c.height)); }

// The mode object is made before the encoder and outlives it, so creation, coding and deletion all
// happen in the chosen mode. The checks are EXPECTs, so a failed call still returns a frame of the
// record's size.
Bytes encoded(const Config &c, const Bytes &raster, bool baseline) {
  const BaselineMode mode(baseline);
  Bytes frame(recordOf(c).frameSize);
  _KRO_Encoder *encoder = nullptr;
  EXPECT_EQ(codec.createEncoder(c, 2, &encoder), 0);
  EXPECT_EQ(
      KRO_EncodeFrame(encoder, raster.data(), frame.data(), uint32_t(raster.size()), uint32_t(frame.size()), nullptr),
      0);
  KRO_DeleteEncoder(encoder);
  return frame;
}

Bytes decoded(const Config &c, const Bytes &frame, bool baseline) {
  const BaselineMode mode(baseline);
  Bytes raster(rasterSize(c));
  _KRO_Decoder *decoder = nullptr;
  EXPECT_EQ(codec.createDecoder(c, 2, &decoder), 0);
  EXPECT_EQ(KRO_DecodeFrame(decoder, frame.data(), raster.data(), uint32_t(frame.size()), uint32_t(raster.size())), 0);
  KRO_DeleteDecoder(decoder);
  return raster;
}

Bytes pictureFor(const Config &c) {
  // Built once, on the first call. linesOf fits this one photo to each configuration, so both
  // families are given equal input.
  static const Photo photo = cloudyPicture(333, 211, 1);
  Bytes raster(rasterSize(c));
  writeRaster(c, recordOf(c), linesOf(photo, c, recordOf(c)), raster.data());
  return raster;
}

// In 8-bit codes: the root of the mean square in the line where that is largest. Alpha doesn't count.
double distance(const Config &c, const Bytes &a, const Bytes &b) {
  const Raster size = rasterOf(c, recordOf(c));
  const std::string_view order = memoryOrder(c.componentOrder);
  // A 4:2:2 line has two samples per pixel, other orders one per component: 330 pixels give 660
  // samples, or 1320 in BGRA.
  const size_t samples = size_t(size.pixels) * (is422(c.componentOrder) ? 2 : order.size());
  const uint32_t type = c.componentType;
  // The size of one 8-bit code in the units of getSample. Ten-bit layouts have 4 steps to a code,
  // but type10In16 holds its ten bits shifted up by 6, so there a code is 4 * 64 = 256, as with 16
  // bits.
  const double code = type == type8 ? 1 : type & (typeSplit10 | typeV210) ? 4 : type == type2_14 ? 74 : 256;
  double worst = 0;
  for (int y = 0; y < size.lines; ++y) {
    const LinePlace at = placeOf(c, size, y);
    double squares = 0;
    for (size_t i = 0; i < samples; ++i) {
      const double off =
          getSample(type, &a[at.line], &a[at.lowBits], i) - getSample(type, &b[at.line], &b[at.lowBits], i);
      if (order[i % order.size()] != '3') squares += off * off;
    }
    // Keeping the worst line, not the mean of all, lets a single misplaced line show in a picture
    // that is otherwise right.
    worst = std::max(worst, squares);
  }
  // If all samples of a ten-bit line are 3 steps off, this gives sqrt(9) / 4 = 0.75, which the
  // test no longer accepts; 2 steps give 0.5.
  return std::sqrt(worst / double(samples)) / code;
}

// Both families read the same samples from YCbCr rasters, but fill the lines below a picture differently.
enum Frame { same, differs, either };

// The frame member says how the encoded bytes of the two families must compare: equal, unequal, or
// not checked. Where resolution is above 1, fieldOrder applies to the decoder alone.
struct Case {
  uint32_t id, type, order, fieldOrder;
  Frame frame;
  uint32_t resolution = 1;  // of the decoder
};

class BaselineFrames : public testing::TestWithParam<Case> {};

TEST_P(BaselineFrames, ComeCloseToThoseOfTheSimdClasses) {
  ASSERT_EQ(KRO_Initialize(), 0);
  const Case &t = GetParam();
  Config from{t.id, t.type, is422(t.order) ? 1u : 2u, t.order, 1, 1, t.fieldOrder, 0, 0, 0, 0};
  // 330 is 20 * 16 + 10 and 122 is 7 * 16 + 10, so the last column and row of macroblocks lie
  // partly outside the picture.
  if (anySize(t.id)) from.width = 330, from.height = 122;
  if (t.fieldOrder == fieldsStacked) from.interFieldGap = 48;
  Config to = from;
  to.resolution = t.resolution;
  // Must follow the copy into "to", which keeps the order of the case. The encoder gets a full
  // raster instead, interlaced or not as the record says.
  if (t.resolution > 1) from.fieldOrder = recordOf(from).interlaced ? fieldsInterleaved : wholeFrame;

  const Bytes source = pictureFor(from), simd = encoded(from, source, false), scalar = encoded(from, source, true);
  if (t.frame != either) {
    // Checks both ways: a case marked differs fails on equal frames, as they would come out if the
    // mode never reached the encoder.
    EXPECT_EQ(scalar == simd, t.frame == same);
  }
  const Bytes expected = decoded(to, simd, false);
  EXPECT_LT(distance(to, decoded(to, scalar, true), expected), 0.75);
  // The scalar 8-bit transform rounds its own way, which shows that the decoder is in baseline mode, too.
  if (t.frame == differs) {
    EXPECT_FALSE(decoded(to, simd, true) == expected);
  }
}

constexpr Case cases[] = {
    {1250, type8, orderYCbYCr, wholeFrame, same},
    {1250, type10In16, orderCbYCrY, wholeFrame, same},
    {1250, typeV210, orderCbYCrY, wholeFrame, same},
    {1251, typeSplit10, orderYCbYCr, wholeFrame, same},
    {1251, type2_14, orderYCbYCr, wholeFrame, same},
    {1258, type8, orderCbYCrY, wholeFrame, same},
    {1238, type8, orderYCbYCr, wholeFrame, differs},
    {1252, type8, orderBGRA, wholeFrame, either},
    {1258, type10In16, orderARGB, wholeFrame, either},
    {1241, typeSplit10, orderCbYCrY, fieldsStacked, either},
    {1260, typeV210, orderCbYCrY, fieldsInterleaved, either},
    {1256, type16, orderBGR, wholeFrame, either},
    {1270, type8, orderRGBA, wholeFrame, either},
    {1270, type10In16, orderRGB, wholeFrame, either},
    {1271, type2_14, orderCbYCrY, wholeFrame, either},
    {1272, typeV210, orderCbYCrY, wholeFrame, either},
    {1244, type8, orderYCbYCr, secondField, either, 2},
    {1272, type8, orderCbYCrY, firstFieldProgressive, either, 4},
};
// The name has only the ID and the type, and gtest needs unique names, so two cases may not share
// both, even with different orders.
INSTANTIATE_TEST_SUITE_P(, BaselineFrames, testing::ValuesIn(cases), [](const auto &test) {
  return std::to_string(test.param.id) + "_type" + std::to_string(test.param.type);
});

TEST(BaselineMode, RefusesTwelveBitsInSixteen) {
  ASSERT_EQ(KRO_Initialize(), 0);
  // Has to exist before the create calls, which are expected to refuse this type while it does.
  const BaselineMode mode;
  const Config c{1271, type12In16, 1, orderCbYCrY, 1, 1, wholeFrame, 0, 0, 256, 120};
  _KRO_Encoder *encoder = nullptr;
  _KRO_Decoder *decoder = nullptr;
  EXPECT_EQ(codec.createEncoder(c, 1, &encoder), notOffered);
  EXPECT_EQ(codec.createDecoder(c, 1, &decoder), notOffered);
}

}  // namespace
