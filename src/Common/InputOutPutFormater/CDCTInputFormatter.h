#pragma once

#include "Common/InputOutPutFormater/Formatter.h"

struct InPutFormattingStruct {
  bool lastMBRow = false;                      // of the picture: lines below it are not read
  const uint8_t *lsbPlane = nullptr;           // split 10-bit rasters: the row's first line in the plane of low bits
  bool noLevelShift = false;                   // samples stay unsigned
  bool altLowerHalf = false;                   // 4:1:1: a macroblock has 16 x 16 pixels in place of 32 x 8
  V210_BROKEN_LONG v210State = V210_BROKEN_0;  // where a call for a single macroblock begins
};

// Reads the caller's raster, one macroblock row in each call. `raster` is the first byte of the row's first line.
// Samples leave at the coded depth, with half the range subtracted; those outside the picture are 0.
class CDCTInputFormatter : public Formatter {
 public:
  int InputDataFormatSetParameters(const FormatterInfo_t *description) {
    SetParameters(description);
    parametersSet = true;
    return FMT_OK;
  }

  // Whole macroblocks.
  int ExtractMBDataFromInterleavedData(const uint8_t *raster, int16_t *macroblocks, uint32_t mbCount,
                                       const InPutFormattingStruct *record) {
    return ExtractMBDataFromInterleavedData2(raster, macroblocks, 16 * mbCount, record);
  }

  // Any width, in pixels.
  virtual int ExtractMBDataFromInterleavedData2(const uint8_t *raster, int16_t *macroblocks, uint32_t width,
                                                const InPutFormattingStruct *record) = 0;

  // For the resampler: 16 lines of Y, then of Cb and Cr, which are half as long.
  virtual int ExtractPlanarDataFromInterleavedData(const uint8_t *raster, int16_t *planes,
                                                   const InPutFormattingStruct *record) = 0;
};
