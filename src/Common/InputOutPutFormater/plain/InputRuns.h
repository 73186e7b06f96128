#pragma once

#include "Common/InputOutPutFormater/kernels/ComponentOrder.h"
#include "Common/InputOutPutFormater/plain/InputRules.h"

namespace formatters {

// 16 pixels of a line as macroblocks and planes hold them. 4:2:2 has 8 samples of Cb and of Cr.
struct InputRun {
  int16_t component[3][16] = {};
};

// Reads runs for one call of an input formatter.
class RunReader {
 public:
  // `firstField`: of V210, within the word at which lines begin.
  RunReader(const InputRules &rules, const FormatterInfo_t &info, const ComponentOrder &order, bool noLevelShift,
            bool planes, int firstField = 0);

  // Up to 16 `pixels` from x on, an even number in 4:2:2; the rest is 0. A run that `continues` the last one shares the
  // chroma filter with it, if that works at the coded depth.
  InputRun read(SourceLine line, int x, int pixels, bool continues);

 private:
  // Of every pixel of a run, before half of the chroma is dropped.
  struct WidePixels {
    int y[16], chroma[2][16];
  };

  int sample(SourceLine line, int index, bool chroma) const { return rules.sample(line, index, chroma) & bits; }
  int16_t coded(int value, bool chroma, int pixels) const;
  int keptChroma(const int *chroma, int x, int beforeRun) const;

  InputRun readPairs(SourceLine line, int x, int pixels) const;
  InputRun readV210(SourceLine line, int x, int pixels) const;
  InputRun read444(SourceLine line, int x, int pixels) const;
  InputRun matrixThenRound(SourceLine line, int x, int pixels) const;
  InputRun roundThenMatrix(SourceLine line, int x, int pixels, bool continues);
  template <class Sample>
  WidePixels convertPairs(PairConverter<Sample> *convert, SourceLine line, int x, int pixels) const;

  const InputRules &rules;
  const FormatterInfo_t &info;
  const ComponentOrder &order;
  const bool planes;
  const int firstField, bits;
  SampleCoding coding;
  int lastChroma[2] = {};  // of the last run's last pixel
};

}  // namespace formatters
