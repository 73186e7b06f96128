#pragma once
#include <smmintrin.h>

#include <span>

#include "levels/StoredLevels.h"

namespace encoder {

// Blocks in the order in which they are coded, with the predictor of their DC coefficient.
struct CodedBlock {
  uint8_t index, component;
};
constexpr CodedBlock blocks422[] = {{0, 0}, {1, 0}, {4, 1}, {6, 2}, {2, 0}, {3, 0}, {5, 1}, {7, 2}};
constexpr CodedBlock blocks444[] = {{0, 0}, {1, 0}, {2, 1}, {3, 1}, {4, 2},  {5, 2},
                                    {6, 0}, {7, 0}, {8, 1}, {9, 1}, {10, 2}, {11, 2}};

// What a macroblock consists of, in order: its header, then of each block the DC coefficient and those others that
// aren't 0. One list for all blocks, so that the loops over it are long and seldom mispredicted.
class CodedList {
 public:
  CodedList(const FrameArrays &frame, size_t firstBlock, std::span<const CodedBlock> blocks, int quantiserLevel) {
    size_t next = 1;  // not `count`, which every store of bytes would send through memory
    for (size_t b = 0; b < blocks.size(); ++b) {
      dcItem[b] = next;
      next = add(frame, firstBlock + blocks[b].index, quantiserLevel, next);
    }
    count = next;
  }

  // Number of a coefficient's level, from -127 to 127, and of the run before it.
  static constexpr size_t codeNumber(int level, int run) { return size_t(level + 128) * 64 + size_t(run); }
  static constexpr size_t codeNumbers = 256 * 64;

  // Fills `code` for everything but the header and the DC coefficients.
  void numberCodes() {
    for (size_t i = 1; i < count; i += 8) {
      const __m128i distances =
          _mm_sub_epi16(_mm_cvtepu8_epi16(load8(position + i)), _mm_cvtepu8_epi16(load8(position + i - 1)));
      const __m128i levels = _mm_slli_epi16(_mm_cvtepi8_epi16(load8(level + i)), 6);
      const __m128i first = _mm_set1_epi16(short(codeNumber(0, -1)));
      _mm_storeu_si128(reinterpret_cast<__m128i *>(code + i), _mm_add_epi16(_mm_add_epi16(levels, distances), first));
    }
  }

  size_t count;
  size_t dcItem[12];
  // Eight items are written at a time.
  static constexpr size_t most = 1 + 12 * 64 + 8;
  int8_t level[most];  // quantised; +-127 stands for that and more
  uint8_t position[most];
  uint16_t code[most];

 private:
  // The positions that are set in a mask of eight.
  struct SetBits {
    uint8_t count[256], list[256][8];
  };
  static constexpr SetBits setBits = [] {
    SetBits bits{};
    for (int mask = 0; mask < 256; ++mask)
      for (int i = 0; i < 8; ++i)
        if (mask >> i & 1) bits.list[mask][bits.count[mask]++] = uint8_t(i);
    return bits;
  }();

  static __m128i load8(const void *from) { return _mm_loadl_epi64(static_cast<const __m128i *>(from)); }
  static void store8(void *to, __m128i v) { _mm_storel_epi64(static_cast<__m128i *>(to), v); }

  // Enters a block from item `next` on and returns the item behind it.
  size_t add(const FrameArrays &frame, size_t block, int quantiserLevel, size_t next) {
    alignas(16) int8_t levels[64];
    __m128i marks[4];
    shiftedMagnitudes(frame, block, quantiserLevel, marks);
    for (int i = 0; i < 4; ++i) {
      const __m128i sign = _mm_load_si128(reinterpret_cast<const __m128i *>(frame.levels[block].value) + i);
      _mm_store_si128(reinterpret_cast<__m128i *>(levels) + i, _mm_sign_epi8(marks[i], sign));
      marks[i] = _mm_cmpgt_epi8(marks[i], _mm_setzero_si128());
    }
    uint64_t coded = positionsOf(marks) | 1;
    const int end = coded >> 32 ? 64 : 32;  // a finer distinction costs more than it saves
    for (int i = 0; i < end; i += 8, coded >>= 8) {
      const __m128i list = load8(setBits.list[coded & 255]);
      store8(level + next, _mm_shuffle_epi8(load8(levels + i), list));
      store8(position + next, _mm_add_epi8(list, _mm_set1_epi8(char(i))));
      next += setBits.count[coded & 255];
    }
    return next;
  }
};

}  // namespace encoder
