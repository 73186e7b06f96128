#pragma once

#include <cstdint>
#include <cstring>

namespace decoder {

// Reads bits, the highest one first, without a branch. It loads eight bytes at a time, so eight must be readable behind
// the last one that is used.
struct BitReader {
  const uint8_t *next;  // byte to load
  uint64_t window = 0;  // left-aligned
  uint64_t held = 0;    // bits in the window: only the low six bits count, so flags may stand above a length

  // To 56 bits or more.
  [[gnu::always_inline]] void refill() {
    uint64_t bytes;
    std::memcpy(&bytes, next, sizeof bytes);
    window |= __builtin_bswap64(bytes) >> (held & 63);
    next += 7 - (held >> 3 & 7);
    held |= 56;
  }
  [[gnu::always_inline]] uint32_t peek(int count) const { return uint32_t(window >> (64 - count)); }
  [[gnu::always_inline]] void skip(uint64_t count) { window <<= count & 63, held -= count; }
  [[gnu::always_inline]] uint32_t take(uint32_t count) {  // 0 to 32 bits
    const uint64_t value = window >> 1 >> (63 - count);
    skip(count);
    return uint32_t(value);
  }
  // Bits between the reader and `end`, negative behind it.
  int64_t bitsBefore(const uint8_t *end) const { return 8 * (end - next) + int64_t(held & 63); }
};

}  // namespace decoder
