#include "encoder/FitPicture.h"

#include "ratecontrol/BitCounter.h"

namespace encoder {
namespace {

// Returns the bytes of all rows.
size_t placeRows(const StageResources &resources, uint32_t firstMacroblock, uint32_t *rowOffsets) {
  size_t bytes = 0;
  rowOffsets[0] = 0;
  for (uint32_t row = 0; row < resources.mbRows; ++row) {
    bytes += resources.arrays->rowBytes(firstMacroblock + row * resources.mbColumns, resources.mbColumns);
    rowOffsets[row + 1] = uint32_t(bytes);
  }
  return bytes;
}

// Raises macroblocks below level `top`, from the first one on, until that has saved enough. Returns false when there
// are none.
bool coarsen(const StageResources &resources, uint32_t firstMacroblock, int top, int64_t bitsToSave) {
  const FrameArrays &arrays = *resources.arrays;
  const uint32_t end = firstMacroblock + resources.mbRows * resources.mbColumns;
  bool raised = false;
  for (uint32_t m = firstMacroblock; m < end && bitsToSave >= 0; ++m) {
    if (arrays.mbLevel[m] >= top) continue;
    // The costs that the rate control left are exact only near its choice.
    const uint32_t bits = ratecontrol::exactBits(resources, m, ++arrays.mbLevel[m]);
    bitsToSave -= int64_t(arrays.mbBits[m]) - bits;
    arrays.mbBits[m] = uint16_t(bits);
    raised = true;
  }
  return raised;
}

}  // namespace

bool fitPicture(const StageResources &resources, uint32_t firstMacroblock, size_t space, uint32_t *rowOffsets) {
  int top = levelCount - 1;
  for (;;) {
    const size_t bytes = placeRows(resources, firstMacroblock, rowOffsets);
    if (bytes <= space) return true;
    const int64_t bitsToSave =
        int64_t{macroblockHeaderBits} * resources.macroblocksPerPicture() + 8 * int64_t(bytes - space);
    while (!coarsen(resources, firstMacroblock, top, bitsToSave))
      if (top++ == resources.coarsestLevel()) return false;
  }
}

}  // namespace encoder
