#pragma once

#include <array>
#include <cstdint>

// The natural position of a coefficient is 8 * v + u, v the vertical and u the horizontal frequency.

// Scan index of each natural position.
inline constexpr std::array<int16_t, 64> ZigZagShort = {0,  1,  5,  6,  14, 15, 27, 28,  //
                                                        2,  4,  7,  13, 16, 26, 29, 42,  //
                                                        3,  8,  12, 17, 25, 30, 41, 43,  //
                                                        9,  11, 18, 24, 31, 40, 44, 53,  //
                                                        10, 19, 23, 32, 39, 45, 52, 54,  //
                                                        20, 22, 33, 38, 46, 51, 55, 60,  //
                                                        21, 34, 37, 47, 50, 56, 59, 61,  //
                                                        35, 36, 48, 49, 57, 58, 62, 63};

// Where the inverse transforms expect each natural position: its six bits reversed. So a row of a block holds one
// horizontal frequency, and rows and lanes come in the order 0, 4, 2, 6, 1, 5, 3, 7.
inline constexpr std::array<int16_t, 64> BitReversal = [] {
  std::array<int16_t, 64> reversed{};
  for (int n = 0; n < 64; ++n)
    for (int bit = 0; bit < 6; ++bit) reversed[n] = int16_t(reversed[n] | (n >> bit & 1) << (5 - bit));
  return reversed;
}();

// Where the inverse transforms expect each scan index. The last entry catches a run that ends one past the block.
inline constexpr std::array<int16_t, 65> IZigZag88 = [] {
  std::array<int16_t, 65> position{};
  for (int n = 0; n < 64; ++n) position[ZigZagShort[n]] = BitReversal[n];
  position[64] = 63;
  return position;
}();
