/*
 * Gives out aligned heap memory with enough written in front of it for release to find the start
 * of the block again.
 */
#include "ruk/memory.h"

#include <cstdlib>
#include <cstring>

namespace ruk::memory {

namespace {

constexpr size_t headerBytes = 16;
constexpr uint32_t mallocTag = 0x434C414D;  // "MALC"
constexpr uint32_t newTag = 0x2057454E;     // "NEW "

}  // namespace

void *allocate(size_t bytes, ruk_align_policy alignment) {
  const size_t overhead = headerBytes + alignment;
  if (bytes > SIZE_MAX - overhead) return nullptr;
  auto *block = static_cast<uint8_t *>(std::malloc(bytes + overhead));
  if (!block) return nullptr;
  // Ranges from 0 to alignment - 1: when block + 16 lies 8 past a multiple of 16, distance is 7
  // and the elements start 24 bytes into the block.
  const size_t distance = alignment - 1 - reinterpret_cast<uintptr_t>(block + headerBytes) % alignment;
  std::memcpy(block, &mallocTag, sizeof mallocTag);
  block[headerBytes + distance] = static_cast<uint8_t>(distance);
  return block + headerBytes + distance + 1;
}

void release(void *elements) {
  auto *first = static_cast<uint8_t *>(elements);
  uint8_t *block = first - 1 - first[-1] - headerBytes;
  uint32_t tag;
  std::memcpy(&tag, block, sizeof tag);
  if (tag == mallocTag) std::free(block);
  if (tag == newTag) delete[] block;
}

}  // namespace ruk::memory
