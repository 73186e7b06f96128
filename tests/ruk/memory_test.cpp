#include "ruk/memory.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>

namespace {

using ruk::memory::buffer;

TEST(Buffer, HoldsAlignedElementsUntilItIsResized) {
  buffer<short> samples;
  EXPECT_EQ(samples.data, nullptr);
  for (const size_t n : {0, 1, 7, 512, 100000}) {
    ASSERT_EQ(samples.resize(n), 1);
    EXPECT_EQ(samples.size, n);
    ASSERT_NE(samples.data, nullptr);
    EXPECT_EQ(reinterpret_cast<uintptr_t>(samples.data) % 16, 0u);
    std::fill_n(samples.data, n, short{-1});
  }
}

TEST(Buffer, IsEmptyWhenMemoryRunsShort) {
  buffer<short> samples;
  for (const size_t n : {SIZE_MAX / 2 + 2, SIZE_MAX / 2, SIZE_MAX / 2 - 7}) {
    ASSERT_EQ(samples.resize(8), 1);
    EXPECT_EQ(samples.resize(n), 0) << n;
    EXPECT_EQ(samples.data, nullptr);
    EXPECT_EQ(samples.size, 0u);
  }
}

// Gives a buffer a block with the header "tag, 12 unused bytes, distance 0".
void adopt(buffer<unsigned char> &bytes, unsigned char *block, const char *tag) {
  std::memcpy(block, tag, 4);
  block[16] = 0;
  bytes.data = block + 17;
  bytes.size = 15;
}

TEST(Buffer, ReleasesABlockTheWayItsTagSays) {
  buffer<unsigned char> bytes;
  adopt(bytes, new unsigned char[32], "NEW ");
  ASSERT_EQ(bytes.resize(0), 1);

  unsigned char foreign[32];
  adopt(bytes, foreign, "????");
  ASSERT_EQ(bytes.resize(0), 1);
}

}  // namespace
