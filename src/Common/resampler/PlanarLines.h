/*
 * Locates lines in compact planes and runs the loop that widening resamplers share: each line of
 * the wanted field goes component by component through the sampler into one line buffer, then to
 * the formatter. Callers check pointers and parameters first.
 */
#pragma once

#include "Common/resampler/CResampler.h"

namespace resampler {

// Planes of Y, Cb and Cr, one after the other.
template <class Sample>
struct PlanarLines {
  Sample *planes;
  int width, rows;

  int samples(int component) const { return component ? width / 2 : width; }
  Sample *line(int component, int row) const {
    // With a width of 8 and 2 rows, row 1 of Cr begins at (8 + 4) * 2 + 1 * 4 = 28.
    const int before = component ? width + (component - 1) * (width / 2) : 0;
    return planes + before * rows + row * samples(component);
  }
};

}  // namespace resampler

template <class Sample, class Sampler>
int CResampler::widenLines(const Sample *planes, LineWriter *formatter, const FilterStruct *lines, Sampler sampler) {
  const resampler::PlanarLines<const Sample> in{planes, info.inputWidth, info.inputRows};
  // Planes of a single row, overwritten by the next line.
  const resampler::PlanarLines<Sample> out{reinterpret_cast<Sample *>(widenedLines.data()), info.outputWidth, 1};
  const bool wholeRaster = info.layout.hasLowBits() && !lines->lsbPlane;
  const LineStart first = wholeRaster ? places.row(lines->output, 0, 0) : LineStart{lines->output, lines->lsbPlane};
  for (uint32_t row = lines->startRow, end = row + lines->rowCount; row < end; ++row) {
    if (row % places.step != places.first) continue;  // a line of the other field
    for (int c = 0; c < 3; ++c) sampler(in.line(c, int(row)), in.samples(c), out.line(c, 0));
    const LineStart place = places.at(row, first);
    // A refusal ends the call; lines already written stay.
    if (const int status = formatter->writeWidenedLine(out.line(0, 0), out.line(1, 0), out.line(2, 0), place))
      return status;
  }
  return 0;
}
