#pragma once

#include <cstdint>

#include "kro.h"

// What the transforms of one codec instance need to know. The defaults are the values for a frame picture of 4:2:2
// coding that is neither reduced nor resampled; the set-up leaves every option after blocksPerMB as it is here.
struct DCTInfo_t {
  uint8_t scanOrderOutput = 1;  // forward: coefficients leave in zigzag order
  DF_BufferFieldOrder_t bufferFieldOrder = DF_FIELDS_P_INTERLEAVED;
  DF_Resolution_t resolution = DF_RES_FULL;
  uint32_t frameCoded = 1;    // 0: the frame is coded as two field pictures
  uint32_t planarOutput = 0;  // inverse: planar rows for the resampler in place of macroblock data
  uint32_t planarRows = 16;   // of a macroblock row at full resolution
  uint32_t planarWidth = 0;   // luma samples of a coded line
  uint32_t blocksPerMB = 8;   // 12 for 4:4:4 coding

  uint32_t weightingMode = 0;  // inverse: 1 multiplies the coefficients by a table first
  const int16_t *lumaWeightTable = nullptr;
  const int16_t *chromaWeightTable = nullptr;
  uint32_t mismatchControl = 0;
  uint32_t reorderInput = 0;     // inverse: blocks arrive in zigzag order
  uint32_t clampInput = 1;       // inverse, 8 bits: coefficients are limited to 11 bits and scaled
  uint32_t altScaling = 0;       // inverse: signed samples without level shift; not in reduced planar output
  uint32_t transposedInput = 0;  // inverse: blocks arrive in natural order
};
