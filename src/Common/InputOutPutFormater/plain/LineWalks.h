#pragma once

#include <cstddef>

#include "Common/InputOutPutFormater/CDCTOutputFormatter.h"
#include "Common/InputOutPutFormater/plain/Band.h"
#include "Common/types/RasterGeometry.h"

// Which lines of its planes a call reads, and where they go in the raster.
namespace formatters {

// Which of its two chroma lines a line takes.
enum class ChromaLine { mean, earlier, later };

// When a line is corrected between BT.601 and BT.709, if its class and its description ask for that.
enum class Corrected { beforeReduction, afterReduction, never };

// Line k reads luma at lumaLine(k) * lumaStride, and chroma at chromaLines(k) * chromaStride.
struct LineWalk {
  int status = FMT_OK;  // any other refuses the call
  Band band;
  ptrdiff_t lumaStride, chromaStride;  // in samples
  int pixels;                          // of a line that is written
  int run;                             // of pixels that interpolated chroma stays in
  int reduction = 1;                   // pixel x is the source's pixel x * reduction

  // Line k is line firstLine + k * lineStep of this frame.
  RasterGeometry frame;
  uint32_t firstLine = 0, lineStep = 1;

  // What only the walks of SIMD classes change.
  int skipped = 0;   // lines of the planes before those of the band
  int thinning = 1;  // line k is the band's line k * thinning
  ChromaLine chromaLine = ChromaLine::mean;
  bool lastHasOwnChroma = false;  // whatever the band says
  Corrected corrected = Corrected::beforeReduction;
  int joinedUntil = 0;  // before this pixel chroma is interpolated from run to run
  int tail = 0;         // pixels at the end of a line that take the tail's step

  int count() const { return band.count() / thinning; }
  int lumaLine(int k) const { return skipped + k * thinning; }
  Band::ChromaLines chromaLines(int k) const;
};

struct LineRequest {
  const FormatterInfo_t &info;  // its chroma is 4:2:2 or 4:2:0
  const OutPutFormattingStruct &record;
  RasterLayout layout;
  int reduction;  // 1 unless the class samples the lines
  uint32_t firstLine;
  int lineCount;

  bool is420() const { return info.chromaFormat == CHROMA_FORMAT_420; }
};

using Walk = LineWalk(const LineRequest &request);

// Those of the scalar classes.
Walk walkOfBytes, walkOfWords, walkOfMixed;

// The raster as one whole frame. By default its lines simply follow each other.
RasterGeometry frameOf(const LineRequest &request, DF_BufferFieldOrder_t order = DF_FIELDS_P_INTERLEAVED);

}  // namespace formatters
