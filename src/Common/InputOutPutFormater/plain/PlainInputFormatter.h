#pragma once

#include "Common/InputOutPutFormater/CDCTInputFormatter.h"
#include "Common/InputOutPutFormater/kernels/ComponentOrder.h"
#include "Common/InputOutPutFormater/plain/InputRules.h"

namespace formatters {

// Where the lines of the planar operation go: a plane of Y, one of Cb and one of Cr.
class InputPlanes {
 public:
  InputPlanes(const FormatterInfo_t &info, void *planes)
      : start(static_cast<uint8_t *>(planes)),
        lumaBytes(size_t(info.width) << (info.planarSampleSize - 1)),
        lumaLines(info.planeLines ? info.planeLines
                                  : (info.reserved100 ? info.height / 2 : info.height) + info.padRows),
        chromaLines(info.chromaFormat == CHROMA_FORMAT_422 ? lumaLines : lumaLines / 2) {}

  template <class Sample>
  Sample *line(int component, size_t index) const {
    const size_t chromaLine = (component == 2 ? chromaLines : 0) + index;
    return reinterpret_cast<Sample *>(
        start + (component ? lumaLines * lumaBytes + chromaLine * (lumaBytes / 2) : index * lumaBytes));
  }

 private:
  uint8_t *start;
  size_t lumaBytes, lumaLines, chromaLines;
};

// What a call of any operation reads. A null record counts as the default one.
struct InputCall {
  SourceLine start;
  InPutFormattingStruct record;
  bool ignoresFields;  // its lines follow each other in the raster

  InputCall(const uint8_t *raster, const InPutFormattingStruct *given, bool ignoresFields = false)
      : start{raster, given ? given->lsbPlane : nullptr},
        record(given ? *given : InPutFormattingStruct{}),
        ignoresFields(ignoresFields) {}
};

// The plain body of the input formatters. It is all of the scalar classes, and serves the SIMD ones for every call that
// an encoder would not make. A call that fails has written nothing.
class PlainInputFormatter : public CDCTInputFormatter {
 public:
  explicit PlainInputFormatter(const InputRules &rules) : rules(rules) {}

  int ExtractMBDataFromInterleavedData(const uint8_t *raster, int16_t *macroblocks, uint32_t mbCount,
                                       const InPutFormattingStruct *record) final;
  int ExtractMBDataFromInterleavedData2(const uint8_t *raster, int16_t *macroblocks, uint32_t width,
                                        const InPutFormattingStruct *record) final;
  int ExtractPlanarDataFromInterleavedData(const uint8_t *raster, void *planes, uint32_t firstLine, uint32_t endLine,
                                           const InPutFormattingStruct *record) final;

  // The bodies of these operations.
  virtual int readMacroblocks(const InputCall &call, int16_t *macroblocks, uint32_t width) const;
  virtual int readPlanes(const InputCall &call, void *planes, uint32_t firstLine, uint32_t endLine) const;

  // Whether a call is valid and asks for no option, so that a fast body can serve it.
  bool usualMacroblocks(const InputCall &call, const int16_t *macroblocks, uint32_t width) const;
  bool usualPlanes(const InputCall &call, const void *planes) const;

 protected:
  // Both need a valid call.
  const ComponentOrder &storedOrder() const { return *componentOrder(info.componentOrder, rules.readsPairs()); }
  RasterGeometry geometry(const InputCall &call) const;

 private:
  uint32_t macroblockWidth(const InPutFormattingStruct &record) const;
  int check(const InputCall &call, const void *destination) const;
  int checkMacroblockFormat() const;
  int checkPlanarFormat(uint32_t lineCount) const;
  bool usual(const InputCall &call, const void *destination) const;

  const InputRules &rules;
};

template <const InputRules &classRules>
class ScalarInputFormatter : public PlainInputFormatter {
 public:
  ScalarInputFormatter() : PlainInputFormatter(classRules) {}
};

}  // namespace formatters
