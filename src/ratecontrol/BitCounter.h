#pragma once
#include <cstdint>

#include "encoder/StageRecords.h"

namespace ratecontrol {

// Exact bits of a macroblock of the frame at a level from 0 to 10, without its header.
uint32_t exactBits(const encoder::StageResources &resources, uint32_t macroblock, int level);

}  // namespace ratecontrol
