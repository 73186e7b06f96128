#pragma once

#include "Common/InputOutPutFormater/Formatter.h"
#include "Common/resampler/LineWriter.h"

struct OutPutFormattingStruct {
  bool lastMBRow = false;       // of the picture: lines below it are not written
  uint8_t *lsbPlane = nullptr;  // split 10-bit rasters: where `raster` is in the plane of low bits

  // Options that the decoder never sets.
  bool altRowMapping = false;                  // the upper blocks hold the first field, the lower ones the second
  bool altLowerAddress = false;                // the lower half of a macroblock goes beside the upper one
  bool splitChromaRuns = false;                // 4:1:1: chroma is interpolated within 4 samples in place of 8
  bool reserved32 = false;                     // 4:2:0: chroma lines are sited on the odd lines
  bool reserved36 = false;                     // 4:2:0: every line has a chroma line of its own
  uint8_t reserved40 = 1;                      // raster lines from one output line to the next
  bool reserved44 = false;                     // 4:2:0: there is no chroma line above the first
  bool reserved48 = false;                     // ... nor below the last
  V210_BROKEN_LONG v210State = V210_BROKEN_0;  // where a call for a single macroblock begins
};

// Writes the caller's raster. Samples of macroblock data have the 14-bit scale, whatever the coded depth.
class CDCTOutputFormatter : public Formatter, public LineWriter {
 public:
  virtual int OutputDataFormatSetParameters(const FormatterInfo_t *description) {
    parametersSet = true;
    SetParameters(description);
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

  // Planar lines: bytes, or for the `_10BitIn` classes 16-bit samples at the 10-bit scale.
  virtual int ExtractInterleavedDataFromPlanarData(const void * /*y*/, const void * /*cb*/, const void * /*cr*/,
                                                   uint8_t * /*raster*/, uint32_t /*firstLine*/, uint32_t /*lineCount*/,
                                                   const OutPutFormattingStruct * /*record*/) {
    return FMT_NOT_PROVIDED;
  }

  // Lines of luma bytes, and of chroma bytes in pairs of Cb and Cr.
  virtual int ExtractInterleavedDataFromMixedPlanarData(const uint8_t * /*y*/, const uint8_t * /*chroma*/,
                                                        uint8_t * /*raster*/, uint32_t /*lineCount*/,
                                                        const OutPutFormattingStruct * /*record*/) {
    return FMT_NOT_PROVIDED;
  }

  int writeWidenedLine(const void *y, const void *cb, const void *cr, LineStart<uint8_t> place) final {
    const OutPutFormattingStruct record{.lsbPlane = place.lowBits};
    return ExtractInterleavedDataFromPlanarData(y, cb, cr, place.samples, 0, 1, &record);
  }
};
