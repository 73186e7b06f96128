#pragma once

#include <cstddef>

#include "Common/InputOutPutFormater/CDCTOutputFormatter.h"
#include "Common/InputOutPutFormater/plain/Band.h"
#include "Common/types/RasterGeometry.h"

// Which lines of its planes a call reads, and where they go in the raster.
namespace formatters {

// Line k reads luma at k * lumaStride, and chroma at band.chroma(k) * chromaStride.
struct LineWalk {
  Band band;
  ptrdiff_t lumaStride, chromaStride;  // in samples
  int pixels;                          // of a line that is written
  int run;                             // of pixels that interpolated chroma stays in
  int reduction = 1;                   // pixel x is the source's pixel x * reduction

  // Line k is line firstLine + k * lineStep of this frame.
  RasterGeometry frame;
  uint32_t firstLine = 0, lineStep = 1;
};

struct LineRequest {
  const FormatterInfo_t &info;  // its chroma is 4:2:2 or 4:2:0
  const OutPutFormattingStruct &record;
  RasterLayout layout;
  int reduction;  // 1 unless the class samples the lines
  uint32_t firstLine;
  int lineCount;
};

LineWalk walkOfBytes(const LineRequest &request);
LineWalk walkOfWords(const LineRequest &request);
LineWalk walkOfMixed(const LineRequest &request);

}  // namespace formatters
