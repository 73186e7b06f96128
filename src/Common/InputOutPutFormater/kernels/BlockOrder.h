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

// Y0 Y1 Y2 Y3 Cb0 Cb1 Cr0 Cr1, as encoders and decoders have them.
constexpr BlockOffsets usualBlocks{2, {{0, 256, 384}, {128, 320, 448}}};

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
      return usualBlocks;
  }
}

// 4:4:4 has one order: R0 R1 G0 G1 B0 B1 R2 R3 G2 G3 B2 B3. This is where the left block of a half begins.
constexpr int blockOffset444(int component, int half) { return 384 * half + 128 * component; }

}  // namespace formatters
