#pragma once

#include <cstdint>

#include "Common/types/descriptors.h"

// The raster as the formatters see it.
struct FormatterInfo_t {
  DF_BufferFieldOrder_t bufferFieldOrder = DF_FIELDS_P_INTERLEAVED;
  DF_ColorComponentOrder_t componentOrder = DF_ORDER_YCBYCR;
  DF_Resolution_t resolution = DF_RES_FULL;
  DF_ColorSpace_t colorSpace = DF_CS_YCBCR_709;
  uint8_t bitDepth = 8;         // of the macroblock data or planar lines: 8, 10 or 12
  uint32_t inputRowBytes = 0;   // encoder: from one raster line to the next; 0 for packed lines
  uint32_t outputRowBytes = 0;  // decoder: likewise
  uint32_t interFieldGap = 0;   // bytes between two stacked fields
  uint16_t width = 0;           // of the raster when it is resampled, else of the coded picture
  uint16_t height = 0;          // likewise; both fields
  uint16_t mbRows = 0;          // of one picture
  uint16_t mbColumns = 0;
  uint16_t padRows = 0;  // lines by which the last macroblock row overhangs the picture
  bool frameCoded = true;

  // Options that no configuration changes. They are served by the plain bodies of the formatters.
  ChromaFormat chromaFormat = CHROMA_FORMAT_422;  // of the stream; of the raster when the stream is RGB-coded
  uint16_t lumaMin = 0, lumaMax = 4095;           // input is limited to these, and to the coded range
  uint16_t chromaMin = 0, chromaMax = 4095;
  uint8_t mbLayout = 7;           // order of the blocks in a macroblock
  uint8_t planarSampleSize = 2;   // planar input: 1 bytes, 2 words, 3 the room of four bytes
  uint8_t matrixIndex = 0;        // RGB from mixed planar data: row of YUVToRGBCoefficientMatrix
  bool useBT601 = false;          // the matrix between RGB and YCbCr, in place of BT.709
  bool chromaFilter = false;      // RGB input: filter chroma before half of it is dropped
  bool matrixConversion = false;  // YCbCr output: correct between BT.601 and BT.709
  bool reserved100 = false;       // planar input: the planes have half the lines
  bool reserved104 = false;       // reduced mixed planar data: its lines are half as far apart
  uint16_t planeLines = 0;        // planar input: lines of each plane; 0 for those of the whole picture
};
