#pragma once

#include "Common/InputOutPutFormater/RowLines.h"
#include "Common/resampler/CResampler.h"

namespace resampler {

// Planes of Y, Cb and Cr, one after the other.
template <class Sample>
struct PlanarLines {
  Sample *planes;
  int width, rows;

  int samples(int component) const { return component ? width / 2 : width; }
  Sample *line(int component, int row) const {
    const int before = component ? width + (component - 1) * (width / 2) : 0;
    return planes + before * rows + row * samples(component);
  }
};

}  // namespace resampler

template <class Sample, class Sampler>
int CResampler::widenLines(const Sample *planes, CDCTOutputFormatter *formatter, const FilterStruct *lines,
                           Sampler sampler) {
  if (!formatter) return 1;
  const resampler::PlanarLines<const Sample> in{planes, info.inputWidth, info.inputRows};
  const resampler::PlanarLines<Sample> out{reinterpret_cast<Sample *>(widened.data()), info.outputWidth, 1};
  const formatters::RowLines places(info.raster, false, info.raster.outputRowBytes);
  for (uint32_t row = lines->startRow, end = row + lines->rowCount; row < end; ++row) {
    if (row % places.step != places.first) continue;  // a line of the other field
    for (int c = 0; c < 3; ++c) sampler(in.line(c, int(row)), in.samples(c), out.line(c, 0));
    const formatters::LineStart<uint8_t> place = places.at(row, formatters::LineStart{lines->output, lines->lsbPlane});
    const OutPutFormattingStruct record{false, place.lowBits};
    const int status = formatter->ExtractInterleavedDataFromPlanarData(out.line(0, 0), out.line(1, 0), out.line(2, 0),
                                                                       place.samples, &record);
    if (status != FMT_OK) return status;
  }
  return 0;
}
