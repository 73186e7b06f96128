// Replaces the program's allocator with one that counts, and that can be told to run out.
#include <gtest/gtest.h>

#include <cstdlib>
#include <new>

#include "threads/ThreadForeman.h"
#include "threads/WorkThread.h"

namespace {

// Each thread counts for itself, so allocations in other threads do not disturb the figures.
thread_local int blocksGranted = -1;  // below 0 there is no limit
thread_local int blocksHeld = 0;

template <class Object>
void constructWithEveryShortage() {
  // A constructor that needs three blocks fails with 0, 1 and 2 granted and succeeds with 3, which
  // ends the loop.
  for (int granted = 0, made = false; !made; ++granted) {
    const int before = blocksHeld;
    blocksGranted = granted;
    try {
      Object object;
      made = true;
    } catch (const std::bad_alloc &) {
    }
    // Lifted before the check, because reporting a failure needs memory of its own.
    blocksGranted = -1;
    EXPECT_EQ(blocksHeld, before) << "after " << granted << " blocks";
  }
}

TEST(ShortMemory, ConstructorsLeaveNothingBehind) {
  constructWithEveryShortage<ThreadForeman>();
  constructWithEveryShortage<WorkThread>();
}

}  // namespace

[[gnu::noinline]] void *operator new(size_t size, const std::nothrow_t &) noexcept {
  if (blocksGranted == 0) return nullptr;
  if (blocksGranted > 0) --blocksGranted;
  ++blocksHeld;
  return std::malloc(size);
}
void *operator new(size_t size) {
  // Goes through the nothrow form, so that both forms draw on the same grant and count.
  if (void *block = operator new(size, std::nothrow)) return block;
  throw std::bad_alloc();
}
[[gnu::noinline]] void operator delete(void *block) noexcept {
  blocksHeld -= block != nullptr;
  std::free(block);
}
void operator delete(void *block, size_t) noexcept { operator delete(block); }
