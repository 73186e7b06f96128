#pragma once
#include <cstddef>
#include <cstdint>

#include "levels/StageRecords.h"

namespace encoder {

// Places the macroblock rows of a picture: the offset of each, and the end of the last one. Rows begin at multiples of
// 4 bytes. While they need more than `space`, macroblocks get coarser. Returns false when nothing is left to coarsen.
bool fitPicture(const StageResources &resources, uint32_t firstMacroblock, size_t space, uint32_t *rowOffsets);

}  // namespace encoder
