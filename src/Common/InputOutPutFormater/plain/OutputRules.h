#pragma once

#include "Common/InputOutPutFormater/kernels/ComponentOrder.h"
#include "Common/InputOutPutFormater/plain/ChromaPass.h"
#include "Common/InputOutPutFormater/plain/LineWalks.h"
#include "Common/InputOutPutFormater/plain/PixelSteps.h"
#include "Common/InputOutPutFormater/plain/V210Fields.h"
#include "Common/types/RasterGeometry.h"

// What the output classes of one raster tell the plain body about themselves.
namespace formatters {

// A line: a function from x to its pixel. It is only referred to, so this is a type for arguments.
class PixelAt {
 public:
  template <class Function>
  PixelAt(const Function &function)
      : function(&function),
        call([](const void *f, int x) -> Pixel { return (*static_cast<const Function *>(f))(x); }) {}

  Pixel operator()(int x) const { return call(function, x); }

 private:
  const void *function;
  Pixel (*call)(const void *function, int x);
};

// Where and how a run of pixels is stored.
struct LineTarget {
  LineStart<uint8_t> start;
  const ComponentOrder *order;
  bool opaque = false;                         // or alpha is 0
  V210_BROKEN_LONG v210State = V210_BROKEN_0;  // bits of the first word that belong to the pixels before the run
};

// Asks for no pixel beyond the run, and writes none. A 4:2:2 raster is given whole pairs.
using StoreLine = void(PixelAt at, int pixels, const LineTarget &to);

// What an operation does at half and quarter resolution.
enum class Reduced {
  ignored,  // the source has the raster's size already, or the class's own walk sees to it
  sampled,  // every second or fourth pixel of a line is kept; 4:2:2 only
  refused,
};

// What is zeroed before a line is stored.
enum class Clears { nothing, packedLine, row };

// What becomes of a sample beyond its scale: of 10 bits in lines of words, of 14 in macroblocks. No resampler or
// transform gives one.
enum class Excess {
  wraps,
  passes,  // on to a step that limits its results
  saturates,
  saturatesIfClamped,  // with `clampReserved`; else it wraps
};

// How one kind of source becomes pixels of the raster.
struct SourceRules {
  Step *step = nullptr;       // null: the class doesn't take this source
  bool corrects = false;      // between BT.601 and BT.709, before the step, if the description asks for it
  int keptBits = 0xFFFF;      // of the samples after the step
  int lowest = 0;             // likewise
  int highestUnreserved = 0;  // `clampReserved` keeps them between the 8-bit code 1 and this; 0: it has no effect
  bool opaque = false;

  // Of lines only, but that macroblocks, too, can be refused at reduced resolution.
  Step *bandStep = nullptr;     // in place of `step` for 4:2:0; null: 4:2:2 only
  Mean *chromaMean = mean<16>;  // of two chroma lines
  Reduced reduced = Reduced::ignored;
  Clears clears = Clears::nothing;
  Walk *walk = nullptr;      // null: that of the scalar classes
  Step *tailStep = nullptr;  // for the walk's tail, in place of the step and all that follows it
  Excess excess = Excess::wraps;

  constexpr bool saturates(bool clampReserved) const {
    return excess == Excess::saturates || (excess == Excess::saturatesIfClamped && clampReserved);
  }
  constexpr Pixel withinScale(Pixel p, bool clampReserved) const {
    if (excess == Excess::passes) return p;
    for (int &sample : p) sample = saturates(clampReserved) ? std::min(sample, 1023 << 6) : sample & 0xFFFF;
    return p;
  }
};

struct OutputRules {
  DF_ComponentType_t type;
  bool pairs;  // the raster is YCbCr 4:2:2
  StoreLine *store;

  SourceRules macroblocks{};     // of YCbCr-coded streams
  SourceRules bytes{};           // three planes of 8 bits
  SourceRules words{};           // three planes of 10 bits, which the `_10BitIn` class takes in place of bytes
  SourceRules mixed{};           // bytes: a plane of luma and one of Cb Cr pairs
  SourceRules rgbMacroblocks{};  // of RGB-coded streams

  ChromaBlock chromaBlock = ChromaBlock::straight;  // of macroblocks with a quarter of the chroma
  bool checksRasterChroma = true;                   // beside an RGB-coded stream `chromaFormat` must be the raster's
  DF_ColorComponentOrder_t onlyOrder{};             // if given, others are refused
};

}  // namespace formatters
