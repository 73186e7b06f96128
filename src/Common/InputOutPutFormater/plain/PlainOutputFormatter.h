#pragma once

#include "Common/InputOutPutFormater/CDCTOutputFormatter.h"
#include "Common/InputOutPutFormater/plain/OutputRules.h"

namespace formatters {

struct LineWalk;

// Every output operation with every option, pixel by pixel: a source is read, corrected, taken through a step and
// stored, as the rules of the raster say. It has no buffers and changes neither its sources nor its description.
// A null record counts as the default one.
class PlainOutputFormatter : public CDCTOutputFormatter {
 public:
  // PlainRows.cpp
  int ExtractInterleavedDataFromMBData2(const int16_t *macroblocks, uint8_t *raster, uint32_t width,
                                        const OutPutFormattingStruct *record) override;
  // PlainLines.cpp
  int ExtractInterleavedDataFromPlanarData(const void *y, const void *cb, const void *cr, uint8_t *raster,
                                           uint32_t firstLine, uint32_t lineCount,
                                           const OutPutFormattingStruct *record) override;
  int ExtractInterleavedDataFromMixedPlanarData(const uint8_t *y, const uint8_t *chroma, uint8_t *raster,
                                                uint32_t lineCount, const OutPutFormattingStruct *record) override;

 protected:
  // The three classes of a raster.
  enum class Takes { ycbcr, wordLines, rgbCoded };

  PlainOutputFormatter(const OutputRules &rules, Takes takes) : rules(rules), takes(takes) {}

  // Where the lines of a macroblock row go.
  RasterGeometry SetOutBufParams(const OutPutFormattingStruct &record, RasterLayout layout) const;

  const OutputRules &rules;
  Takes takes;

 private:
  // One call of an operation.
  struct Call {
    const SourceRules &source;
    OutPutFormattingStruct record;
    RasterLayout layout;
    LineTarget target;
  };
  template <class Sample>
  struct Planes {
    const Sample *y, *cb, *cr;
    int chromaSpacing;  // from a sample to the next of its component
  };

  Call callOf(const SourceRules &source, uint8_t *raster, const OutPutFormattingStruct *record) const;
  int check(const Call &call, bool sourcesGiven) const;
  int checkMacroblocks(const Call &call, int width) const;
  int checkLines(const Call &call, bool sourcesGiven) const;

  void writeMacroblock(const Call &call, const int16_t *macroblock, int firstPixel, int pixels) const;
  template <class Sample>
  void writeLines(const Call &call, const Planes<Sample> &planes, const LineWalk &walk) const;

  bool corrects(const SourceRules &source) const;
  Pixel corrected(const Pixel &p) const;
  // Takes `pixels` of a line through `step` into the raster. Chroma is interpolated within runs of `run` pixels, and
  // `line` has pixels up to `end`.
  void convertAndStore(const SourceRules &source, Step *step, PixelAt line, int pixels, int run, int end,
                       const LineTarget &to) const;
};

// The bases of a raster's named classes: that of YCbCr-coded streams, the `_10BitIn` class that derives from it, and
// that of RGB-coded streams.
template <const OutputRules &ofRaster>
class YCbCrCodedOutput : public PlainOutputFormatter {
 public:
  YCbCrCodedOutput() : PlainOutputFormatter(ofRaster, Takes::ycbcr) {}
};

template <class YCbCrCoded>
class WordLinesOutput : public YCbCrCoded {
 public:
  WordLinesOutput() { this->takes = YCbCrCoded::Takes::wordLines; }
};

template <const OutputRules &ofRaster>
class RGBCodedOutput : public PlainOutputFormatter {
 public:
  RGBCodedOutput() : PlainOutputFormatter(ofRaster, Takes::rgbCoded) {}
};

}  // namespace formatters
