#pragma once

#include <array>
#include <cstdint>

// What each block of a macroblock carries: 1 Y, 2 Cb, 3 Cr, 4 R, 5 G, 6 B (or Y, Cb, Cr in their places), 0 nothing.
inline constexpr std::array<uint8_t, 8> BlockTypes_422 = {1, 1, 1, 1, 2, 2, 3, 3};
inline constexpr std::array<uint8_t, 12> BlockTypes_444 = {4, 4, 5, 5, 6, 6, 4, 4, 5, 5, 6, 6};
