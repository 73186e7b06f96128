#pragma once

#include "Common/InputOutPutFormater/Formatter.h"

struct OutPutFormattingStruct {
  bool lastMBRow = false;       // of the picture: lines below it are not written
  uint8_t *lsbPlane = nullptr;  // split 10-bit rasters: where `raster` is in the plane of low bits
};

// Writes the caller's raster. Samples of macroblock data have the 14-bit scale, whatever the coded depth.
class CDCTOutputFormatter : public Formatter {
 public:
  int OutputDataFormatSetParameters(const FormatterInfo_t *description) {
    SetParameters(description);
    parametersSet = true;
    return FMT_OK;
  }

  // A run of whole macroblocks of one row; `raster` is where the first pixel of the run's first line goes. Rows may be
  // written in several runs of three macroblocks or a multiple: in every layout these fill whole bytes.
  int ExtractInterleavedDataFromMBData(const int16_t *macroblocks, uint8_t *raster, uint32_t mbCount,
                                       const OutPutFormattingStruct *record) {
    return ExtractInterleavedDataFromMBData2(macroblocks, raster, 16 * mbCount, record);
  }

  // The same for any width: pixels at full resolution.
  virtual int ExtractInterleavedDataFromMBData2(const int16_t * /*macroblocks*/, uint8_t * /*raster*/,
                                                uint32_t /*width*/, const OutPutFormattingStruct * /*record*/) {
    return FMT_NOT_PROVIDED;
  }

  // One line of a resampler: 16-bit samples at the 10-bit scale, or bytes at reduced resolution. It is read in groups
  // of 16 pixels, so its buffers end with a whole one. `raster` is where it goes.
  virtual int ExtractInterleavedDataFromPlanarData(const void * /*y*/, const void * /*cb*/, const void * /*cr*/,
                                                   uint8_t * /*raster*/, const OutPutFormattingStruct * /*record*/) {
    return FMT_NOT_PROVIDED;
  }
};
