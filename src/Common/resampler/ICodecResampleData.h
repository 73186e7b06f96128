#pragma once

#include <cstdint>

#include "Common/types/FormatterInfo.h"
#include "Common/types/RasterLayout.h"

// Filter banks, named after the widths they lead between.
enum DF_FilterType_t : uint32_t {
  DF_FILTER_1440_1920 = 1,
  DF_FILTER_1280_1920 = 2,
  DF_FILTER_960_1280 = 3,
  DF_FILTER_320_1280 = 4
};

// How the lines of a thin picture are widened to the caller's raster, or that raster's lines narrowed.
struct ICodecResampleData_t {
  uint8_t direction = 0;   // 1 widens (decoding), 0 narrows (encoding)
  int32_t inputWidth = 0;  // luma samples of a line; chroma has half as many
  int32_t inputRows = 16;  // of each plane
  int32_t outputWidth = 0;
  DF_FilterType_t filterSet = DF_FILTER_1440_1920;
  FormatterInfo_t raster;   // widening: where the lines go; with a height of 0 it has only those of the planes
  RasterLayout layout{};    // likewise
  bool offsetInput = true;  // widening at full resolution: the samples are centred on 512, not on 0
};
