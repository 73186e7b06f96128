#pragma once

#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <type_traits>

namespace ruk::memory {

enum ruk_align_policy : unsigned { ruk_align_16 = 16 };

// Places elements on an aligned address of a heap block and finds the block again from that address alone. The block
// starts with a tag, and the byte before the elements tells how far they were moved:
//   tag (4) | unused (12 + distance) | distance (1) | elements
template <ruk_align_policy alignment>
class mlc_allocator {
 public:
  // Null when the heap can't supply the block.
  static void *allocate(size_t bytes) {
    if (bytes > SIZE_MAX - overhead) return nullptr;
    auto *block = static_cast<uint8_t *>(std::malloc(bytes + overhead));
    if (!block) return nullptr;
    const unsigned distance = alignment - 1 - reinterpret_cast<uintptr_t>(block + headerBytes) % alignment;
    std::memcpy(block, &mallocTag, sizeof mallocTag);
    block[headerBytes + distance] = static_cast<uint8_t>(distance);
    return block + headerBytes + distance + 1;
  }

  // A block whose tag was overwritten is abandoned: a leak does less harm than a damaged heap.
  static void release(void *elements) {
    auto *first = static_cast<uint8_t *>(elements);
    uint8_t *block = first - 1 - first[-1] - headerBytes;
    uint32_t tag;
    std::memcpy(&tag, block, sizeof tag);
    if (tag == mallocTag) std::free(block);
    if (tag == newTag) delete[] block;
  }

 private:
  static constexpr size_t headerBytes = 16;
  static constexpr size_t overhead = headerBytes + alignment;
  static constexpr uint32_t mallocTag = 0x434C414D;  // "MALC"
  static constexpr uint32_t newTag = 0x2057454E;     // "NEW "
};

// Heap array for samples and coefficients whose first element suits aligned 128-bit loads and stores. Elements are not
// initialised.
template <class T, class Allocator = mlc_allocator<ruk_align_16>>
class buffer {
  static_assert(std::is_trivial_v<T>);

 public:
  buffer() = default;
  buffer(const buffer &) = delete;
  buffer &operator=(const buffer &) = delete;
  ~buffer() { release(); }

  // Replaces the contents by room for n elements. Returns 1, or 0 with an empty buffer when memory runs short.
  int resize(size_t n) {
    release();
    if (n > SIZE_MAX / sizeof(T)) return 0;
    data = static_cast<T *>(Allocator::allocate(n * sizeof(T)));
    if (!data) return 0;
    size = n;
    return 1;
  }

  T *data = nullptr;
  size_t size = 0;

 private:
  void release() {
    if (data) Allocator::release(data);
    data = nullptr;
    size = 0;
  }
};

}  // namespace ruk::memory
