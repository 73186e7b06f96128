#pragma once

#include <cstdint>

#include "kro.h"

// Filter banks, named after the widths they lead between.
enum DF_FilterType_t : uint32_t {
  DF_FILTER_1440_1920 = 1,
  DF_FILTER_1280_1920 = 2,
  DF_FILTER_960_1280 = 3,
  DF_FILTER_320_1280 = 4
};

// How the lines of a thin picture are widened to the caller's raster, or that raster's lines narrowed.
struct ICodecResampleData_t {
  uint8_t direction = 0;    // 1 widens (decoding), 0 narrows (encoding)
  int32_t inputWidth = 0;   // luma samples of a line; chroma has half as many
  int32_t inputRows = 0;    // of each input plane
  int32_t outputWidth = 0;  // luma samples
  int32_t outputRows = 0;   // widening: lines of the frame
  DF_Resolution_t resolution = DF_RES_FULL;
  DF_ComponentType_t componentType = DF_COMPONENT_UCHAR;
  DF_ColorSpace_t colorSpace = DF_CS_YCBCR_709;
  DF_BufferFieldOrder_t bufferFieldOrder = DF_FIELDS_P_INTERLEAVED;
  int32_t rowBytes = 0;  // widening: bytes of a raster line; 0: packed
  int32_t interFieldGap = 0;
  DF_FilterType_t filterSet = DF_FILTER_1440_1920;
  uint32_t frameCoded = 1;   // 0: two field pictures
  uint32_t offsetInput = 1;  // widening: samples are centred on 512, not on 0
  // The filter of reduced resolutions: it makes draftUpFactor samples of draftDownFactor.
  uint32_t draftUpFactor = 4;
  uint32_t draftDownFactor = 3;
  uint32_t draftCoefSum = 2048;
  uint16_t draftTaps = 8;
};
