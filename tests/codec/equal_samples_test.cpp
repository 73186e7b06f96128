// A frame depends on the samples alone, not on how the raster holds them.
#include <gtest/gtest.h>

#include <random>

#include "kro.h"
#include "reference/config.h"

namespace {
using namespace model;

// Slow slopes with noise in the two low bits, so that these decide much of the frame. In the order Cb Y Cr Y.
std::vector<uint16_t> tenBitSamples(const Raster &size, std::mt19937 &random) {
  std::vector<uint16_t> samples;
  for (int y = 0; y < size.lines; ++y)
    for (int i = 0; i < 2 * size.pixels; ++i)
      samples.push_back(uint16_t((64 * (i % 4) + i / 32 + y / 8 + y % 2) % 256 * 4 + int(random() % 4)));
  return samples;
}

std::vector<uint8_t> encoded(const Config &c, const std::vector<uint16_t> &samples) {
  const Record &r = *listedRecord(c.id);
  const Raster size = rasterOf(c, r);
  std::vector<uint8_t> raster(size.size, 0xA5), frame(r.frameSize);
  const size_t count = 2 * size_t(size.pixels), swap = c.componentOrder == orderYCbYCr;
  const int shift = c.componentType == type10In16 ? 6 : 0;
  for (int y = 0; y < size.lines; ++y) {
    const LinePlace place = placeOf(c, size, y);
    const uint16_t *const line = &samples[size_t(y) * count];
    for (size_t i = 0; i < count; ++i)
      putSample(c.componentType, &raster[place.line], &raster[place.lowBits], i, line[i ^ swap] << shift);
  }
  _KRO_Encoder *encoder = nullptr;
  EXPECT_EQ(KRO_CreateEncoder(c.id, c.componentType, c.colorVolumeFlag, c.componentOrder, c.rasterMode, c.fieldOrder,
                              c.rowBytes, c.interFieldGap, 2, 0, 0, &encoder),
            0);
  EXPECT_EQ(KRO_EncodeFrame(encoder, raster.data(), frame.data(), uint32_t(raster.size()), r.frameSize, nullptr), 0);
  KRO_DeleteEncoder(encoder);
  return frame;
}

TEST(EqualSamples, GiveEqualFramesInEveryTenBitLayout) {
  KRO_Initialize();
  std::mt19937 random(1);
  const struct {
    uint32_t type, order;
    bool stacked;
    uint32_t morePerRow, gap;
  } layouts[] = {{typeSplit10, orderYCbYCr, false, 48, 0},
                 {typeSplit10, orderCbYCrY, true, 16, 80},
                 {typeV210, orderCbYCrY, true, 32, 16},
                 {type10In16, orderYCbYCr, true, 7, 32}};
  // Progressive with a partial group of V210, two field pictures, and an interlaced frame picture that is narrowed.
  for (const uint32_t id : {1250, 1241, 1260}) {
    const Record &r = *listedRecord(id);
    const Config plain{id, type10In16, 1, orderCbYCrY, 1, 1, r.interlaced ? fieldsInterleaved : wholeFrame, 0, 0, 0, 0};
    const std::vector<uint16_t> samples = tenBitSamples(rasterOf(plain, r), random);
    const std::vector<uint8_t> expected = encoded(plain, samples);
    for (const auto &layout : layouts) {
      Config c = plain;
      c.componentType = layout.type, c.componentOrder = layout.order, c.interFieldGap = layout.gap;
      if (layout.stacked && r.interlaced) c.fieldOrder = fieldsStacked;
      c.rowBytes = uint32_t(rasterOf(c, r).packedRow) + layout.morePerRow;
      EXPECT_TRUE(encoded(c, samples) == expected) << "ID " << id << ", layout " << &layout - layouts;
    }
  }
}

}  // namespace
