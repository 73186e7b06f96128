#pragma once

#include <cstdint>

#include "Common/types/RasterGeometry.h"

// What a resampler hands its widened lines to: an output formatter.
class LineWriter {
 public:
  // 16-bit samples at the 10-bit scale, or bytes at reduced resolution. Returns 0 or why nothing was written.
  virtual int writeWidenedLine(const void *y, const void *cb, const void *cr, LineStart<uint8_t> place) = 0;

 protected:
  ~LineWriter() = default;
};
