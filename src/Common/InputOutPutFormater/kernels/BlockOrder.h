#pragma once

#include <cstdint>

namespace formatters {

// Where the blocks of a 4:2:2 macroblock begin, in samples. The right block of luma follows the left one.
struct BlockOffsets {
  struct Half {
    int y, cb, cr;
  };
  int halves;  // 1 for half-height macroblocks
  Half half[2];
};

constexpr BlockOffsets blockOffsets(uint8_t mbLayout) {
  switch (mbLayout) {
    case 1:
    case 2:
      return {1, {{0, 192, 128}}};
    case 8:
      return {1, {{0, 128, 192}}};
    case 3:
      return {2, {{0, 384, 256}, {128, 448, 320}}};
    case 5:
      return {2, {{0, 256, 320}, {128, 384, 448}}};
    default:
      return {2, {{0, 256, 384}, {128, 320, 448}}};
  }
}

}  // namespace formatters
