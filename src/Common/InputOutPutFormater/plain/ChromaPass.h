#pragma once

#include <cstdint>

#include "Common/types/descriptors.h"

// Macroblocks of 4:1:1 and of 4:2:0 by fields have one block of Cb and one of Cr where 4:2:2 has two.
namespace formatters {

// Where the 8 lines of such a block stand.
enum class ChromaBlock {
  straight,  // line j is row j; means are rounded down
  folded,    // four samples wide: down the left half of the block, then up the right one; means are rounded up
};

// Fills both blocks of Cb and of Cr from the first of each, at 8 bits of precision. The macroblock has the usual order
// of blocks and full resolution; `format` is CHROMA_FORMAT_411 or CHROMA_FORMAT_420_FIELDS.
void widenChromaTo422(int16_t *macroblock, ChromaFormat format, ChromaBlock arrangement, bool splitChromaRuns);

}  // namespace formatters
