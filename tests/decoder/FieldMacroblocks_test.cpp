/*
 * Checks the decoder's handling of field macroblocks on samples numbered from 0, so that each
 * value tells where it came from. One test undoes the encoder's line swap, the other reduces a
 * macroblock to fewer samples.
 */
#include "decoder/FieldMacroblocks.h"

#include <gtest/gtest.h>

#include <array>
#include <numeric>
#include <vector>

#include "encoder/FieldCoding.h"

namespace {

std::vector<int16_t> numberedMacroblocks(size_t count) {
  std::vector<int16_t> samples(512 * count);
  std::iota(samples.begin(), samples.end(), 0);
  return samples;
}

TEST(FieldMacroblocks, OnlyThoseWithFlag1GetTheirLinesBack) {
  std::vector<int16_t> samples = numberedMacroblocks(3);
  encoder::SwapMBRowsForward_SSE2(&samples[512]);
  // Only the middle macroblock was swapped. The last has flag 2 and must stay as it is, so testing
  // for any nonzero flag would fail here.
  const _zelBool flags[] = {0, 1, 2};
  SwapMBRowsRevert_SSE2(samples.data(), 3, flags);
  EXPECT_EQ(samples, numberedMacroblocks(3));
}

TEST(FieldMacroblocks, AreReducedAtHalfAndQuarterResolutionOnly) {
  using Four = std::array<int, 4>;
  const struct {
    uint32_t resolution;
    DF_BufferFieldOrder_t order;
    int factor;
    Four ofBlock, ofPlanes;  // the first samples; planes that are left alone have zeros
  } cases[] = {{2, DF_FIELDS_P_FIELD1_ONLY, 2, {0, 2, 4, 6}, {0, 0, 1, 1}},
               {4, DF_FIELDS_I_FIELD2_ONLY, 4, {8, 12, 40, 44}, {4, 5, 6, 7}},
               {1, DF_FIELDS_I_FIELD2_ONLY, 1, {0, 1, 2, 3}, {}},
               {3, DF_FIELDS_I_FIELD2_ONLY, 0, {0, 1, 2, 3}, {}},
               {0, DF_FIELDS_I_FIELD2_ONLY, 0, {0, 1, 2, 3}, {}}};
  for (const auto &c : cases) {
    SCOPED_TRACE(c.resolution);
    const auto resolution = DF_Resolution_t(c.resolution);
    EXPECT_EQ(get_downsample_factor(resolution), c.factor);
    std::vector<int16_t> samples = numberedMacroblocks(1);
    uint8_t bytes[128] = {};
    // Goes first, because DownSampleMBYUV then overwrites the samples in place.
    DownSamplePlanarYUV(resolution, c.order, samples.data(), bytes, 16);
    EXPECT_EQ((Four{bytes[0], bytes[1], bytes[2], bytes[3]}), c.ofPlanes);
    DownSampleMBYUV(resolution, c.order, samples.data(), 1);
    EXPECT_EQ((Four{samples[0], samples[1], samples[2], samples[3]}), c.ofBlock);
  }
}

}  // namespace
