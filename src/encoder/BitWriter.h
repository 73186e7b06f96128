#pragma once
#include <cstdint>
#include <cstring>

namespace encoder {

// Writes codes, highest bit first, eight bytes at a time: up to eight bytes beyond the last code are touched.
struct BitWriter {
  uint8_t *out;
  uint64_t word = 0;
  uint32_t held = 0;  // bits of the word that aren't written yet

  void add(uint64_t bits, uint32_t length) {
    word = word << length | bits;
    held += length;
  }
  // Leaves at most 7 bits, so that 57 more can be added.
  void flush() {
    const uint64_t next = __builtin_bswap64(word << (-held & 63));
    std::memcpy(out, &next, 8);
    out += held >> 3;
    held &= 7;
  }
};

}  // namespace encoder
