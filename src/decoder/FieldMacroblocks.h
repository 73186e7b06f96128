#pragma once

#include <cstdint>

#include "Common/types/ZelBool.h"
#include "kro.h"

// Interlaced pictures whose macroblocks choose between field and frame coding are always transformed at full
// resolution. These operations then bring the lines into order and reduce the result.

// Put the lines of the macroblocks whose flag is 1 in frame order: they come as those of the first field, then those
// of the second one. Macroblock data or planar lines of 4:2:2 coding.
void SwapMBRowsRevert_SSE2(int16_t *macroblocks, uint16_t count, const _zelBool *fieldModes);
void SwapMBRowsRevertPlanar_SSE2(int16_t *planes, uint16_t count, const _zelBool *fieldModes);

// 1, 2 or 4; 0 for an unknown resolution.
int get_downsample_factor(DF_Resolution_t resolution);

// Keep every second or fourth sample of the lines of one field, which `order` names. At other resolutions than half and
// quarter they do nothing.
void DownSampleMBYUV(DF_Resolution_t resolution, DF_BufferFieldOrder_t order, int16_t *macroblocks, uint32_t count);
// `lineWidth` luma samples at the 10-bit scale become bytes. `output` may be `planes`.
void DownSamplePlanarYUV(DF_Resolution_t resolution, DF_BufferFieldOrder_t order, const int16_t *planes,
                         uint8_t *output, uint32_t lineWidth);
