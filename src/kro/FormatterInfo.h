#pragma once

#include <cstdint>

#include "kro/descriptors.h"

// The raster as the formatters see it.
struct FormatterInfo_t {
  DF_BufferFieldOrder_t bufferFieldOrder = DF_FIELDS_P_INTERLEAVED;
  DF_ColorComponentOrder_t componentOrder = DF_ORDER_YCBYCR;
  DF_Resolution_t resolution = DF_RES_FULL;
  DF_ColorSpace_t colorSpace = DF_CS_YCBCR_709;
  uint8_t bitDepth = 8;         // of the macroblock data or planar lines: 8, 10 or 12
  uint32_t inputRowBytes = 0;   // encoder: from one raster line to the next
  uint32_t outputRowBytes = 0;  // decoder: likewise
  uint32_t interFieldGap = 0;   // bytes between the lines of two stacked fields
  uint16_t width = 0;           // of the raster when it is resampled, else of the coded picture
  uint16_t height = 0;          // likewise; both fields
  uint16_t mbRows = 0;          // of one picture
  uint16_t mbColumns = 0;
  uint16_t padRows = 0;  // lines by which the last macroblock row overhangs the picture
  bool frameCoded = true;
};
