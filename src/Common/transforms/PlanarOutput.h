#pragma once

#include <array>
#include <cstddef>

#include "Common/transforms/CInverseDCT.h"

// Planar output of the inverse transforms: Y, then the two chroma planes of one macroblock row.
namespace transforms {

// Where the rows of a block go, counted in samples from the first plane's start.
struct PlanarPlace {
  size_t upper, lower, pitch;  // `lower` is where the lower half of the block begins

  size_t row(int y, int rows) const { return y < rows / 2 ? upper + y * pitch : lower + (y - rows / 2) * pitch; }
};

struct Planes {
  size_t width, rows;  // of the Y plane
  int blockWidth;
  bool crFirst;  // the last two blocks fill the second plane, not the third
  bool inTurn;   // chroma blocks come as Cb, Cr, Cb, Cr, and the Cr blocks count as the last two
};

// Whether two block types are those of Cb and of Cr.
inline bool isCbThenCr(const unsigned char *types) { return types[0] == 2 && types[1] == 3; }

// The places of a macroblock's eight blocks.
std::array<PlanarPlace, 8> planarPlaces(const Planes &planes, const IDCTStruct &idct);

}  // namespace transforms
