// What encoding a frame must neither take from the host's process nor do to it.
#include <atomic>
#include <cfenv>
#include <cstdlib>
#include <new>

#include "test_encoder.h"

namespace {
std::atomic<long> allocations;
}

// Not inlined, so that the compiler doesn't take malloc and delete for a mismatch.
[[gnu::noinline]] void *operator new(size_t size, const std::nothrow_t &) noexcept {
  ++allocations;
  return std::malloc(size ? size : 1);
}
[[gnu::noinline]] void *operator new(size_t size) {
  if (void *const memory = operator new(size, std::nothrow)) return memory;
  throw std::bad_alloc();
}
[[gnu::noinline]] void operator delete(void *memory) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete(void *memory, size_t) noexcept { std::free(memory); }

namespace {

TEST(EncodingAFrame, AllocatesNothing) {
  TestEncoder encoder(1274, 400, 200);
  encoder.draw(model::drawnPicture(400, 200, 1, true));
  for (const auto &[threads, type] :
       {std::pair{1u, RATE_CONTROL_RDOPT}, {8u, RATE_CONTROL_RDOPT}, {2u, RATE_CONTROL_LLLM}}) {
    encoder.rateControlType = type;
    ASSERT_EQ(encoder.configure(threads), 0);
    const long before = allocations;
    for (int i = 0; i < 4; ++i) ASSERT_EQ(encoder.encode(), 0);
    EXPECT_EQ(allocations - before, 0) << threads << " threads";
  }
}

// The handlers of the configuration before have shorter rows.
TEST(EncodingAFrame, WaitsForTheThreadsOfANewConfiguration) {
  TestEncoder encoder(1274, 400, 200);
  encoder.config.width = 256;
  ASSERT_EQ(encoder.configure(2), 0);
  encoder.config.width = 400;
  ASSERT_EQ(encoder.describe(), 0);
  EXPECT_EQ(encoder.encode(), KRO_ERROR_NOT_INITIALIZED);
  ASSERT_EQ(encoder.set_threads(2), 0);
  EXPECT_EQ(encoder.encode(), 0);
}

TEST(EncodingAFrame, IgnoresAndKeepsTheFloatingPointMode) {
  TestEncoder encoder(1274, 400, 200);
  for (uint32_t seed = 0; seed < 4; ++seed) {
    const uint32_t threads = 1 + seed % 2 * 3;
    encoder.draw(model::cloudyPicture(400, 200, seed));
    ASSERT_EQ(encoder.configure(threads), 0);
    ASSERT_EQ(encoder.encode(), 0);
    const std::vector<uint8_t> usual = encoder.frame;
    for (const int rounding : {FE_UPWARD, FE_DOWNWARD}) {
      // Workers inherit the mode. An inexact result outside the encoder's own mode would end the program.
      TestEncoder other(1274, 400, 200);
      other.raster = encoder.raster;
      std::fesetround(rounding);
      int status = other.configure(threads);
      std::feclearexcept(FE_ALL_EXCEPT);
      feenableexcept(FE_INEXACT);
      const unsigned before = _mm_getcsr();
      status |= other.encode();
      const unsigned after = _mm_getcsr();
      std::fesetenv(FE_DFL_ENV);
      EXPECT_EQ(status, 0);
      EXPECT_EQ(after, before);
      EXPECT_TRUE(other.frame == usual) << seed;
    }
  }
}

}  // namespace
