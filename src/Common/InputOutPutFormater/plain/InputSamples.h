#pragma once

#include <algorithm>
#include <cstdint>

#include "Common/InputOutPutFormater/plain/V210Fields.h"
#include "Common/types/RasterGeometry.h"
#include "Common/types/ZelBool.h"

// What the samples of each layout mean, one at a time. Rasters may lie at any address.
namespace formatters {

// Sample `index` of a line on the common scale: 0 to 65535, an 8-bit code counting 256.
using SampleReader = int(SourceLine line, int index, bool chroma);

SampleReader byteSample, wordSample, splitSample;
// 16 bits, of which 65535 becomes the code 255: by a factor, or by a difference that is ready to be cut to 10 bits.
SampleReader scaledWordSample, narrowedWordSample;
// Luma from 0 to 1 becomes the codes 16 to 235, chroma from -0.5 to 0.5 the codes 16 to 240. Not a number is 0.
SampleReader video2_14Sample, roundedFloatSample, truncatedFloatSample;
SampleReader fullRange2_14Sample;

// Signed 2.14 from 0 to 1 over the whole scale.
uint16_t S214_To_HW16(int16_t sample);

// The last steps of every sample.
struct SampleCoding {
  int bitDepth;
  int minimum[2], maximum[2];  // of luma and of chroma, at that depth
  int levelShift;

  // From the common scale. Rounding can pass the largest code.
  int atDepth(int value, bool round) const { return (value + (round ? 0x8000 >> bitDepth : 0)) >> (16 - bitDepth); }
  int limited(int code, bool chroma) const { return std::min(std::max(code, minimum[chroma]), maximum[chroma]); }
  int16_t stored(int code, bool chroma) const { return int16_t(limited(code, chroma) - levelShift); }
};

// Unpacks an even `count` of pixels that begin `state` bits into the first word. Returns the state behind them.
V210_BROKEN_LONG Extract_From_V210(const void *words, V210_BROKEN_LONG state, int16_t *y, int16_t *cb, int16_t *cr,
                                   int count, const SampleCoding &coding);

// Rounds two pixels of four samples to `bitDepth` and then converts them; results are not limited. `positions` are
// those of alpha, R, G and B in a pixel. Without `bothChroma` only the first pixel's chroma is written.
template <class Sample>
using PairConverter = void(const Sample *pair, const int8_t *positions, int16_t *y, int16_t *cb, int16_t *cr,
                           _zelBool bt601, uint8_t bitDepth, bool bothChroma);
PairConverter<uint8_t> RGBTOYUV;
PairConverter<uint16_t> RGBTOYUV;
PairConverter<int16_t> RGBS214TOYUV;

}  // namespace formatters
