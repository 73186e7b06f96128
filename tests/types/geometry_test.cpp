#include <gtest/gtest.h>

#include <vector>

#include "Common/types/RasterGeometry.h"

namespace {

// 32 lines of 64 bytes, with a gap of 16 between stacked fields.
FormatterInfo_t raster(uint32_t order, bool frameCoded) {
  return {
      .bufferFieldOrder = DF_BufferFieldOrder_t(order), .interFieldGap = 16, .height = 32, .frameCoded = frameCoded};
}

// Where the lines of the frame lie in one of the planes; -1 for those that the raster doesn't hold.
std::vector<ptrdiff_t> places(const RasterGeometry &geometry, bool frameCoded, uint8_t *LineStart<uint8_t>::*plane) {
  static uint8_t bytes[4096];
  std::vector<ptrdiff_t> found(32, -1);
  for (uint32_t i = 0; i < 2; ++i) {  // two rows of a frame picture, or one of each field picture
    if (!geometry.holds(i)) continue;
    const LineStart<uint8_t> row = frameCoded ? geometry.row(bytes, 0, i) : geometry.row(bytes, i, 0);
    for (uint32_t line = geometry.first; line < geometry.end(false); line += geometry.step)
      found[frameCoded ? 16 * i + line : 2 * line + i] = geometry.at(line, row).*plane - bytes;
  }
  return found;
}

TEST(RasterGeometry, PlacesEveryLineOfFrameAndFieldPictures) {
  struct Plane {
    ptrdiff_t even, odd, stride;  // the first line of each field, or -1; from there to the next
  };
  const struct {
    std::vector<uint32_t> orders;
    Plane bytes, split, lowBits;
  } cases[] = {{{1, 2, 64}, {0, 64, 128}, {512, 576, 128}, {0, 16, 32}},
               {{4, 128}, {0, 1040, 64}, {256, 1552, 64}, {0, 1296, 16}},
               {{8, 256}, {1040, 0, 64}, {1552, 256, 64}, {1296, 0, 16}},
               {{16, 512}, {0, -1, 64}, {256, -1, 64}, {0, -1, 16}},
               {{32, 1024}, {-1, 0, 64}, {-1, 256, 64}, {-1, 0, 16}}};
  const auto lines = [](Plane plane) {
    std::vector<ptrdiff_t> all;
    for (int line = 0; line < 16; ++line)
      for (const ptrdiff_t first : {plane.even, plane.odd}) all.push_back(first < 0 ? -1 : first + line * plane.stride);
    return all;
  };
  for (const auto &c : cases)
    for (const uint32_t order : c.orders)
      for (const bool frameCoded : {true, false}) {
        SCOPED_TRACE(testing::Message() << "order " << order << ", frame coded " << frameCoded);
        const RasterGeometry packed(raster(order, frameCoded), {DF_COMPONENT_UCHAR, 2}, 0, 32);
        const RasterGeometry split(raster(order, frameCoded), {DF_COMPONENT_10BIT_2_8, 2}, 64, 18);
        EXPECT_EQ(places(packed, frameCoded, &LineStart<uint8_t>::samples), lines(c.bytes));
        EXPECT_EQ(places(split, frameCoded, &LineStart<uint8_t>::samples), lines(c.split));
        EXPECT_EQ(places(split, frameCoded, &LineStart<uint8_t>::lowBits), lines(c.lowBits));
      }
}

}  // namespace
