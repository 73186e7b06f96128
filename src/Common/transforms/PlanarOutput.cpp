/*
 * Works out where a macroblock's eight blocks begin among the planes: each is placed within its
 * own plane, then moved by that plane's start and the offset.
 */
#include "Common/transforms/PlanarOutput.h"

namespace transforms {

// `across` blocks of the component stand side by side in a macroblock.
static PlanarPlace placeOf(size_t index, size_t across, size_t pitch, const Planes &planes, const IDCTStruct &idct) {
  const bool oneRow = idct.planarLayout, interleaved = idct.planarLayout2;
  const size_t blockRows = planes.rows / 2, width = planes.blockWidth;
  const size_t step = interleaved ? 2 * pitch : pitch;
  // When interleaved, luma blocks 2 and 3 start one line below 0 and 1, and the doubled step keeps
  // them on the odd lines.
  const size_t upper = oneRow && !interleaved
                           ? index * width
                           : index % across * width + index / across * (interleaved ? 1 : blockRows) * pitch;
  return {upper, upper + (oneRow && interleaved ? across * width : blockRows / 2 * step), step};
}

std::array<PlanarPlace, 8> planarPlaces(const Planes &planes, const IDCTStruct &idct) {
  const size_t chromaWidth = planes.width / 2;
  const bool inTurn = planes.inTurn;
  std::array<PlanarPlace, 8> places;
  for (size_t i = 0; i < 8; ++i) {
    const bool luma = i < 4;
    const size_t second = inTurn ? i / 2 % 2 : i % 2, component = inTurn ? i % 2 : i / 2 % 2;
    places[i] = luma ? placeOf(i, 2, planes.width, planes, idct) : placeOf(second, 1, chromaWidth, planes, idct);
    // With crFirst, a width of 1920 and 16 rows, component 1 starts at 30720 and component 0 at
    // 46080, before the offset.
    const size_t start =
        luma ? idct.planarOffset / 2
             : planes.rows * (planes.width + (component != planes.crFirst) * chromaWidth) + idct.planarOffset / 4;
    places[i].upper += start;
    places[i].lower += start;
  }
  return places;
}

}  // namespace transforms
