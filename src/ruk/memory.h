#pragma once

#include <cstddef>
#include <cstdint>
#include <type_traits>

namespace ruk::memory {

enum ruk_align_policy : unsigned { ruk_align_16 = 16 };

// Returns an aligned address in a heap block, or null when memory runs short. The block can be found again from that
// address alone: it starts with a tag, and the byte before the elements tells how far they were moved.
//   tag (4) | unused (12 + distance) | distance (1) | elements
void *allocate(size_t bytes, ruk_align_policy alignment);

// A block whose tag was overwritten is abandoned: a leak does less harm than a damaged heap.
void release(void *elements);

template <ruk_align_policy alignment>
struct mlc_allocator {
  static void *allocate(size_t bytes) { return memory::allocate(bytes, alignment); }
  static void release(void *elements) { memory::release(elements); }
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
  ~buffer() { clear(); }

  // Replaces the contents by room for n elements. Returns 1, or 0 with an empty buffer when memory runs short.
  int resize(size_t n) {
    clear();
    if (n > SIZE_MAX / sizeof(T)) return 0;
    data = static_cast<T *>(Allocator::allocate(n * sizeof(T)));
    if (!data) return 0;
    size = n;
    return 1;
  }

  T *data = nullptr;
  size_t size = 0;

 private:
  void clear() {
    if (data) Allocator::release(data);
    data = nullptr;
    size = 0;
  }
};

}  // namespace ruk::memory
