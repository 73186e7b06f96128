/*
 * Checks that a buffer hands out aligned storage, is left empty by a resize that fails, and on
 * destruction treats its block according to the header in front of data.
 */
#include "ruk/memory.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <utility>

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
  // Doubled for shorts, the first count wraps around to 2 bytes; the other two leave no room for a
  // header.
  for (const size_t n : {SIZE_MAX / 2 + 2, SIZE_MAX / 2, SIZE_MAX / 2 - 7}) {
    ASSERT_EQ(samples.resize(8), 1);
    EXPECT_EQ(samples.resize(n), 0) << n;
    EXPECT_EQ(samples.data, nullptr);
    EXPECT_EQ(samples.size, 0u);
  }
}

// The header is "tag, 12 unused bytes, distance 0".
TEST(Buffer, ReleasesABlockTheWayItsTagSays) {
  unsigned char foreign[32];
  const std::pair<const char *, unsigned char *> blocks[] = {{"NEW ", new unsigned char[32]}, {"????", foreign}};
  for (const auto &[tag, block] : blocks) {
    std::memcpy(block, tag, 4);
    block[16] = 0;
    buffer<unsigned char> bytes;
    // Destruction follows here: the first block came from new, while the second lies on the stack
    // and must not be freed.
    bytes.data = block + 17;
  }
}

}  // namespace
