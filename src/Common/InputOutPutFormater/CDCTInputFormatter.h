#pragma once

#include "Common/InputOutPutFormater/Formatter.h"

struct InPutFormattingStruct {
  bool lastMBRow = false;             // of the picture: lines below it are not read
  const uint8_t *lsbPlane = nullptr;  // split 10-bit rasters: the row's first line in the plane of low bits
};

// Reads the caller's raster, one macroblock row in each call. `raster` is the first byte of the row's first line.
// Samples leave at the coded depth, with half the range subtracted.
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

  // Lines for the resampler, into planes of Y, Cb and Cr.
  virtual int ExtractPlanarDataFromInterleavedData(const uint8_t * /*raster*/, int16_t * /*planes*/,
                                                   uint32_t /*firstLine*/, uint32_t /*lineCount*/,
                                                   const InPutFormattingStruct * /*record*/) {
    return FMT_NOT_PROVIDED;
  }
};
