// Pictures that leave the rate control little room.
#include <gtest/gtest.h>

#include <random>

#include "kro.h"
#include "reference/config.h"
#include "reference/encode.h"
#include "test_encoder.h"

namespace {

using Pattern = uint8_t (*)(int x, int y, std::mt19937 &random);
// Each function gives one byte at a pixel's place. Except for the random ones, all bytes of a
// pixel are therefore equal, and chroma swings as far as luma does.
const std::pair<const char *, Pattern> patterns[] = {
    {"noise", [](int, int, std::mt19937 &random) { return uint8_t(random()); }},
    {"black and white noise", [](int, int, std::mt19937 &random) { return uint8_t(random() % 2 * 255); }},
    {"checks of one pixel", [](int x, int y, std::mt19937 &) { return uint8_t((x + y) % 2 * 255); }},
    {"checks of two pixels", [](int x, int y, std::mt19937 &) { return uint8_t((x / 2 + y / 2) % 2 * 255); }},
    {"checks of three pixels", [](int x, int y, std::mt19937 &) { return uint8_t((x / 3 + y / 3) % 2 * 255); }},
    {"diagonals", [](int x, int y, std::mt19937 &) { return uint8_t((x + 2 * y) % 5 * 63); }},
    {"rings", [](int x, int y, std::mt19937 &) { return uint8_t((x * x + y * y) / 64); }},
    {"black", [](int, int, std::mt19937 &) { return uint8_t(0); }},
};

// Every picture must fit, and be valid to the last bit, whatever the thread count and the pictures before it.
void encodePatterns(const model::Config &c, std::initializer_list<uint32_t> threadCounts) {
  SCOPED_TRACE(std::to_string(c.id) + ", " + std::to_string(c.width) + " x " + std::to_string(c.height));
  const model::Record r = model::findRecord(c.id, int(c.width), int(c.height));
  const model::Raster size = model::rasterOf(c, r);
  // Whole bytes per pixel, for instance 3 in 8-bit RGB, where bytes 3 to 5 of a line belong to
  // pixel 1.
  const int pixelBytes = int(size.packedRow) / size.pixels;
  std::vector<uint8_t> raster(size.size), frame(r.frameSize);
  for (uint32_t threads : threadCounts) {
    _KRO_Encoder *encoder = nullptr;
    ASSERT_EQ(KRO_CreateEncoder(c.id, c.componentType, c.colorVolumeFlag, c.componentOrder, c.rasterMode, c.fieldOrder,
                                c.rowBytes, c.interFieldGap, threads, c.width, c.height, &encoder),
              0);
    // Starts anew for each thread count, so that all of them get the same noise.
    std::mt19937 random(c.id);
    for (const auto &[name, pattern] : patterns) {
      for (size_t i = 0; i < raster.size(); ++i)
        raster[i] = pattern(int(i % size.row) / pixelBytes, int(i / size.row), random);
      uint32_t written = 0;
      const int status =
          KRO_EncodeFrame(encoder, raster.data(), frame.data(), uint32_t(raster.size()), r.frameSize, &written);
      EXPECT_EQ(status, 0) << name << ", " << threads << " threads";
      // After a failure the buffer may still hold the picture before, so it isn't examined.
      if (status == 0) {
        EXPECT_EQ(model::faultOf(r, model::headerChoice(c, r), frame), "") << name;
      }
    }
    KRO_DeleteEncoder(encoder);
  }
}

TEST(HardPictures, FitAtAnySize) {
  KRO_Initialize();
  using namespace model;
  // 338 x 187 is 21 macroblocks and 2 pixels by 11 macroblocks and 11 lines, so both edges are
  // cut. 256 x 120 and 272 x 1090 are cut at the bottom alone.
  for (uint32_t id : {1270, 1271, 1272, 1273, 1274})
    for (const auto &[width, height] : {std::pair{256u, 120u}, {338u, 187u}, {272u, 1090u}}) {
      const bool rgb = id == 1270;
      encodePatterns({id, type8, rgb ? 2u : 1u, rgb ? uint32_t(orderBGR) : uint32_t(orderYCbYCr), 1, 1, wholeFrame, 0,
                      0, width, height},
                     {1, 3, 8});
    }
}

TEST(HardPictures, FitInFixedFrames) {
  KRO_Initialize();
  using namespace model;
  // Width and height are 0 here, which leaves the size to the record.
  for (uint32_t id : {1253, 1258, 1260})
    encodePatterns(
        {id, type8, 1, orderCbYCrY, 4, 1, id == 1260 ? uint32_t(fieldsStacked) : uint32_t(wholeFrame), 0, 16, 0, 0},
        {8});
}

// A pattern fills both bytes of a word, so these reach the ends of the deeper ranges.
TEST(HardPictures, FitAtTenAndTwelveBits) {
  KRO_Initialize();
  using namespace model;
  for (uint32_t type : {type10In16, type12In16}) {
    // The odd width goes with RGB. In the order of the next line two neighbouring pixels share
    // their chroma, so its width is even.
    encodePatterns({1270, type, 2, orderBGR, 1, 1, wholeFrame, 0, 0, 337, 187}, {1, 8});
    encodePatterns({1271, type, 1, orderYCbYCr, 1, 1, wholeFrame, 0, 0, 338, 187}, {1, 8});
  }
}

// The DC codes of these stripes alone exceed the budget of a share that gets more macroblocks than the others.
TEST(HardPictures, FitThoughOneShareDoesNot) {
  TestEncoder encoder(1274, 256, 1080);
  // Luma is 0 for x from 0 to 7 and 255 from 8 to 15. Each luma block is flat, and its DC
  // coefficient is as far from its neighbour's as it can be. Chroma changes the same way from one
  // row of blocks to the next.
  encoder.fill([](int x, int y, bool chroma) { return (chroma ? y : x) / 8 % 2 * 255; });
  // 16 columns by 68 rows are 1088 macroblocks, which 48 threads can't share evenly. A single
  // thread has the whole picture as its share.
  for (const uint32_t threads : {1, 48}) {
    ASSERT_EQ(encoder.configure(threads), 0);
    ASSERT_EQ(encoder.encode(), 0) << threads;
    EXPECT_EQ(encoder.fault(), "");
  }
}

// No ID is as tight as these records. A failure leaves nothing behind for the next frame.
TEST(HardPictures, AreRefusedWhenNotEvenTheirDCCodesFit) {
  // The small budget is already too tight for the rate control. 80000 bits are 10000 bytes, so the
  // large one lets the picture through to rows that can't fit in a frame of 2048 bytes.
  const struct {
    uint64_t bitBudget;
    int status;
  } cases[] = {{8000, KRO_ERROR_BIT_COST}, {80000, KRO_ERROR_OVERFLOW}};
  for (const auto &c : cases)
    for (const uint32_t threads : {1, 3}) {
      TestEncoder encoder(1274);
      ASSERT_EQ(encoder.describe(), 0);
      // Must come after describe() and before set_threads(), so that the threads are set up with
      // the tight values.
      encoder.vcid.frameSize = 2048, encoder.vcid.bitBudget = c.bitBudget;
      ASSERT_EQ(encoder.set_threads(threads), 0);
      encoder.fill([](int x, int y, bool chroma) { return (chroma ? y : x) / 8 % 2 * 255; });
      EXPECT_EQ(encoder.encode(), c.status) << threads;
      // A flat picture needs so few bits that even these records hold it, so an error here would
      // be one left over from the frame before.
      std::ranges::fill(encoder.raster, 128);
      EXPECT_EQ(encoder.encode(), 0) << threads;
    }
}

}  // namespace
