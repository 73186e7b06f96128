#pragma once
#include <cstdint>
#include <cstring>

namespace encoder {

// Writes codes, highest bit first, eight bytes at a time: up to eight bytes beyond the last code are touched. Takes up
// to 56 bits between two flushes.
struct BitWriter {
  uint8_t *out;
  uint64_t word = 0;
  uint32_t held = 0;  // bits of the word that aren't written yet; only the low six bits count

  void add(uint32_t bits, uint32_t length) {
    word = word << length | bits;
    held += length;
  }
  // bits << 6 | length
  void add(uint32_t code) {
    word = word << (code & 63) | code >> 6;
    held += code;
  }
  // Leaves at most 7 bits.
  void flush() {
    held &= 63;
    const uint64_t next = __builtin_bswap64(word << (-held & 63));
    std::memcpy(out, &next, 8);
    out += held >> 3;
    held &= 7;
  }
};

}  // namespace encoder
