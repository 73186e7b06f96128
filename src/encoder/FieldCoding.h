#pragma once
#include <cstdint>

// Field or frame coding of macroblocks of 8-bit samples in 4:2:2 coding.
namespace encoder {

// Decides for each macroblock whether it is better coded by field: then its flag is 1, and its lines are regrouped.
void IdentifyMBCodingModeYUV422_SSE2(int16_t *macroblocks, int count, uint8_t *fieldModeFlags);
// The same by the measure below, which also compares the last two lines of a block.
void IdentifyMBCodingModeYUV422(int16_t *macroblocks, int count, uint8_t *fieldModeFlags);

// How much the lines of a block differ from the next one and from the next but one, both weighted to 336 differences.
// Returns the latter.
uint32_t FindNormalizedSumAbsDiff8x8(const int16_t *block, uint32_t *betweenNeighbours, uint32_t *withinField);

// Brings the lines of the first field into the upper blocks and those of the second into the lower ones.
void SwapMBRowsForward_SSE2(int16_t *macroblock);

}  // namespace encoder
