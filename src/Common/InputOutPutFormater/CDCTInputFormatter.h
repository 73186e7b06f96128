#pragma once

#include "Common/InputOutPutFormater/Formatter.h"

struct InPutFormattingStruct {
  bool lastMBRow = false;                      // of the picture: lines below it are not read
  const uint8_t *lsbPlane = nullptr;           // split 10-bit rasters: the row's first line in the plane of low bits
  bool noLevelShift = false;                   // samples stay unsigned
  bool altLowerHalf = false;                   // 4:1:1: a macroblock has 16 x 16 pixels in place of 32 x 8
  V210_BROKEN_LONG v210State = V210_BROKEN_0;  // where in its word a call for a single macroblock begins
};

// Reads the caller's raster, one macroblock row in each call. `raster` is the first byte of the row's first line.
// Samples leave at the coded depth, with half the range subtracted. Those right of the picture are 0, and so are those
// below it, except in the macroblocks of most scalar classes.
class CDCTInputFormatter : public Formatter {
 public:
  int InputDataFormatSetParameters(const FormatterInfo_t *description) {
    SetParameters(description);
    parametersSet = true;
    return FMT_OK;
  }

  // Whole macroblocks.
  virtual int ExtractMBDataFromInterleavedData(const uint8_t * /*raster*/, int16_t * /*macroblocks*/,
                                               uint32_t /*mbCount*/, const InPutFormattingStruct *) {
    return FMT_NOT_PROVIDED;
  }

  // Any width, in pixels. Only progressive frames have such sizes, so lines are read one after the other, whatever the
  // field order says; the V210 classes alone follow it.
  virtual int ExtractMBDataFromInterleavedData2(const uint8_t * /*raster*/, int16_t * /*macroblocks*/,
                                                uint32_t /*width*/, const InPutFormattingStruct *) {
    return FMT_NOT_PROVIDED;
  }

  // For the resampler: lines from `firstLine` up to `endLine` go to the same lines of three planes, Y, Cb and Cr.
  virtual int ExtractPlanarDataFromInterleavedData(const uint8_t * /*raster*/, void * /*planes*/,
                                                   uint32_t /*firstLine*/, uint32_t /*endLine*/,
                                                   const InPutFormattingStruct *) {
    return FMT_NOT_PROVIDED;
  }
};
