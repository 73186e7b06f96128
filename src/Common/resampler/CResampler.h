#pragma once

#include <cstdint>
#include <vector>

#include "Common/resampler/ICodecResampleData.h"
#include "Common/resampler/LineWriter.h"

// The lines of a call, and where they go.
struct FilterStruct {
  uint32_t startRow = 0;  // in the planes
  uint32_t rowCount = 16;
  uint8_t *output = nullptr;  // widening: raster address of the planes' first line
  // Split 10-bit rasters: where `output` is in the plane of low bits. Null when `output` is the start of the whole
  // raster, which begins with that plane.
  uint8_t *lsbPlane = nullptr;
};

// Changes the width of the lines of one macroblock row. A resampler belongs to one worker.
//
// The lines stand in compact planes: all of Y, `inputWidth` samples a line, then all of Cb, then all of Cr, both with
// half as many. Each plane has `inputRows` lines.
//
//   narrowing                     int16_t  10-bit scale less 512: -512 to 511, and -508 to 507 narrowed
//   widening, full resolution     int16_t  10-bit scale: 0 to 1023, and 4 to 1016 widened
//   widening, reduced resolution  uint8_t  0 to 255
class CResampler {
 public:
  virtual ~CResampler() = default;

  // Returns 0, or 3 for an unknown filter set.
  int SetResamplerParameters(const ICodecResampleData_t *data);

  // Narrowing writes planes of the coded width with `inputRows` lines to `narrowed`. Widening hands every line to
  // `formatter`, which writes it into the raster. Returns 0, 1 for a null argument, 3 before the parameters are set, or
  // what the formatter answered for a line that it refused.
  virtual int Resample(const void *planes, int16_t *narrowed, LineWriter *formatter, const FilterStruct *lines) = 0;

 protected:
  // Widens by sampler(line, samples, destination).
  template <class Sample, class Sampler>
  int widenLines(const Sample *planes, LineWriter *formatter, const FilterStruct *lines, Sampler sampler);

  ICodecResampleData_t info;
  RasterGeometry places;  // of widened lines
  bool parametersSet = false;
  std::vector<int16_t> scratchLine;   // a line with its ends prolonged
  std::vector<int16_t> widenedLines;  // Y, Cb and Cr of a line
};
