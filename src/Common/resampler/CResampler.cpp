/*
 * Checks the filter set, settles the raster's field order and height, and sizes the line buffers,
 * all of which Resample relies on.
 */
#include "Common/resampler/CResampler.h"

#include "Common/resampler/Polyphase.h"

int CResampler::SetResamplerParameters(const ICodecResampleData_t *data) {
  if (data->filterSet < DF_FILTER_1440_1920 || data->filterSet > DF_FILTER_320_1280) return 3;
  info = *data;
  // The orders of reduced frames take every line, whatever the resolution.
  if (info.raster.frameCoded && info.raster.bufferFieldOrder & (DF_FIELDS_P_FIELD1_ONLY | DF_FIELDS_P_FIELD2_ONLY))
    info.raster.bufferFieldOrder = DF_FIELDS_P_INTERLEAVED;
  if (!info.raster.height) info.raster.height = uint16_t(info.raster.frameCoded ? info.inputRows : 2 * info.inputRows);
  // Takes the order and height settled above, so it comes after them.
  places = RasterGeometry(info.raster, info.layout, info.raster.outputRowBytes, size_t(info.outputWidth));
  scratchLine.resize(size_t(info.inputWidth + resampler::before + resampler::after));
  // Y, Cb and Cr together: 1920 + 960 + 960 for a width of 1920.
  widenedLines.resize(size_t(2 * info.outputWidth));
  parametersSet = true;
  return 0;
}
