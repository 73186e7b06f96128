#pragma once

#include <memory>

#include "Common/InputOutPutFormater/Factory.h"
#include "Common/types/RasterGeometry.h"

// Writes planar lines of Y, Cb and Cr into a raster, without a decoder. Operations return a FormatterStatus.
class COutputFormatter {
 public:
  // The factory outlives this object.
  explicit COutputFormatter(const Factory *factory) : factory(factory) {}

  int GetInitializationStatus() const { return factory != nullptr; }

  // Returns -1 without a factory, -2 for a null descriptor, -8 for an unknown raster mode and -6 for an unknown depth,
  // and then changes nothing. Returns -2, too, when no class serves the raster; then no configuration is left.
  int SetFormattingParams(const UncompInfo_t *raster, const CompInfo_t *stream, ColorVolume volume);

  // Takes one line, or the lines of both fields by turns, without room between them. They hold bytes; for streams
  // deeper than 8 bits words at the 10-bit scale, unless an 8-bit raster is reduced. A reduced raster gets the lines of
  // one field. Bytes of 4:2:2 come at its width; other lines are reduced here.
  //
  // A split 10-bit raster needs `lsbPlaneIncluded`. In 4:2:0 that flag also says that no chroma line lies above the
  // first, and `auxFlag` that none lies below the last. Only 4:2:2 leaves a gap between stacked fields.
  //
  // Returns -1 without a configuration, -8 for a null buffer or an odd count above 1, -3 for an unknown field order,
  // -2 for a reduced raster with both fields, -5 for lines of odd width, 3 where the formatter would leave out the end
  // of a line (short of 16 pixels) or of a 4:2:0 field (short of two lines), or what the formatter answers.
  int Format(const void *y, const void *cb, const void *cr, uint8_t *dst, bool lsbPlaneIncluded, bool auxFlag,
             uint32_t lineCount, uint32_t rowBytes, uint32_t interFieldGap, bool chromaFilter);

 private:
  struct Planes {
    const uint8_t *y, *cb, *cr;
  };

  bool reduced() const { return formatterInfo.resolution != DF_RES_FULL; }
  RasterGeometry geometry(uint32_t interFieldGap) const;
  int writeFields(Planes source, uint32_t lineCount, const RasterGeometry &places, LineStart<uint8_t> start);
  int write(Planes source, uint32_t sourceLine, uint32_t lineCount, LineStart<uint8_t> place);

  const Factory *factory;
  std::unique_ptr<CDCTOutputFormatter> formatter;
  FormatterInfo_t formatterInfo;
  OutPutFormattingStruct planarStruct;
  RasterLayout layout;
  uint32_t lineWidth = 0, frameLines = 0;  // at full resolution
  uint32_t sampleBytes = 1;                // of the planar lines
  bool wholeRunsOnly = false;              // the formatter takes these lines in runs of 16 pixels
  DF_BufferFieldOrder_t effectiveFieldOrder = DF_FIELDS_I_INTERLEAVED;  // at full resolution
};
