#pragma once

#include "Common/InputOutPutFormater/CDCTOutputFormatter.h"
#include "Common/InputOutPutFormater/plain/OutputRules.h"

namespace formatters {

// Every output operation with every option, pixel by pixel: a source is read, corrected, taken through a step and
// stored, as the rules of the raster say. It has no buffers and changes neither its sources nor its description.
// A null record counts as the default one.
class PlainOutputFormatter : public CDCTOutputFormatter {
 public:
  void SetParameters(const FormatterInfo_t *description) final;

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

  PlainOutputFormatter(const OutputRules &rules, Takes takes, bool clampReserved)
      : rules(rules), takes(takes), clampReserved(clampReserved) {}

  // Where the lines of a macroblock row go.
  RasterGeometry SetOutBufParams(const OutPutFormattingStruct &record, RasterLayout layout) const;

  // Of a run of macroblocks. At full resolution its last pixel brings its pair along, if the raster has room for it.
  int writtenWidth(uint32_t runWidth) const {
    const bool halfAPair = runWidth % 2 && rules.pairs && info.resolution == DF_RES_FULL;
    return runWidth < info.width ? int(runWidth + halfAPair) : info.width;
  }

  const OutputRules &rules;
  Takes takes;
  bool clampReserved;

  // What the description says. It is usual if it has none of the options that a fast body leaves to this one.
  const ComponentOrder *order = nullptr;  // null: the class doesn't have it
  bool usualMacroblocks = false, usualLines = false;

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
  // Chroma is interpolated within runs of `length` pixels. The other members are numbers of pixels of the line.
  struct Runs {
    int length;
    int end;
    int joinedUntil = 0;  // before this one a run goes on into the next
    int tailFrom = end;
  };

  Call callOf(const SourceRules &source, uint8_t *raster, const OutPutFormattingStruct *record) const;
  int check(const Call &call, bool sourcesGiven) const;
  int checkMacroblocks(const Call &call, int width) const;
  int checkLines(const Call &call, bool sourcesGiven, bool needsFieldOrder = false) const;

  void writeMacroblock(const Call &call, const int16_t *macroblock, int firstPixel, int pixels) const;
  template <class Sample>
  int writeLines(const Call &call, const Planes<Sample> &planes, const LineWalk &walk) const;
  template <class Sample>
  Pixel readPixel(const SourceRules &source, const Planes<Sample> &planes, const LineWalk &walk, int line, int x) const;

  bool corrects(const SourceRules &source) const;
  Pixel corrected(const Pixel &p, int bits) const;
  // Takes `pixels` of a line through `step` into the raster.
  void convertAndStore(const SourceRules &source, Step *step, PixelAt line, int pixels, const Runs &runs,
                       const LineTarget &to) const;
};

// The bases of a raster's named classes: that of YCbCr-coded streams, the `_10BitIn` class that derives from it, and
// that of RGB-coded streams.
template <const OutputRules &ofRaster, bool clamps = false>
class YCbCrCodedOutput : public PlainOutputFormatter {
 public:
  static constexpr bool saturatesWords = ofRaster.words.saturates(clamps);

  YCbCrCodedOutput() : PlainOutputFormatter(ofRaster, Takes::ycbcr, clamps) {}
};

template <class YCbCrCoded>
class WordLinesOutput : public YCbCrCoded {
 public:
  WordLinesOutput() { this->takes = YCbCrCoded::Takes::wordLines; }
};

template <const OutputRules &ofRaster, bool clamps = false>
class RGBCodedOutput : public PlainOutputFormatter {
 public:
  RGBCodedOutput() : PlainOutputFormatter(ofRaster, Takes::rgbCoded, clamps) {}
};

}  // namespace formatters
