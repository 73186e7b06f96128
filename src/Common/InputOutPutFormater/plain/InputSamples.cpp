/*
 * Reads single samples of each raster layout and brings them to the common 16-bit scale, where an
 * 8-bit code counts 256. The readers share one signature, so that a caller can hold any of them as
 * a pointer. V210 and the RGB pair converters go further: the first unpacks whole pairs to stored
 * samples, the others round to the coded depth before the matrix and leave limiting to their
 * caller.
 */
#include "Common/InputOutPutFormater/plain/InputSamples.h"

#include <cmath>
#include <cstring>

#include "Common/InputOutPutFormater/plain/PixelSteps.h"

namespace formatters {
namespace {

template <class Stored>
Stored storedAt(const void *samples, int index) {
  // Copying bytes makes any address valid, where a cast pointer would need an aligned one.
  Stored value;
  std::memcpy(&value, static_cast<const uint8_t *>(samples) + size_t(index) * sizeof value, sizeof value);
  return value;
}

// Limited before it becomes an integer, which a huge value would overflow.
float scaledFloat(SourceLine line, int index, bool chroma) {
  const float value = storedAt<float>(line.samples, index);
  const float scaled = chroma ? value * (224 * 256) + 32768.5f : value * (219 * 256) + 4096.5f;
  // The comparison is false for not a number, which thus becomes 0 instead of reaching the integer
  // conversion.
  return scaled > 0 ? std::min(scaled, 65535.f) : 0;
}

// `scaled` brings a sample to the common scale.
template <class Sample, class Scale>
void convertPair(const Sample *pair, const int8_t *positions, int16_t *y, int16_t *cb, int16_t *cr, _zelBool bt601,
                 int bitDepth, bool bothChroma, Scale scaled) {
  for (int pixel = 0; pixel < 2; ++pixel) {
    Pixel rgb;
    for (int c = 0; c < 3; ++c)
      rgb[c] = (scaled(pair[4 * pixel + positions[1 + c]]) + (0x8000 >> bitDepth)) >> (16 - bitDepth);
    const Pixel ycbcr = ycbcrOf(rgb, bt601, bitDepth);
    y[pixel] = int16_t(ycbcr[0]);
    if (pixel && !bothChroma) break;
    cb[pixel] = int16_t(ycbcr[1]);
    cr[pixel] = int16_t(ycbcr[2]);
  }
}

}  // namespace

int byteSample(SourceLine line, int index, bool) { return line.samples[index] << 8; }

int wordSample(SourceLine line, int index, bool) { return storedAt<uint16_t>(line.samples, index); }

int splitSample(SourceLine line, int index, bool) {
  // Each byte holds the low bits of four samples, the first in its lowest two: sample 5 takes bits
  // 2 and 3 of byte 1.
  const int lowBits = line.lowBits[index / 4] >> 2 * (index % 4) & 3;
  return line.samples[index] << 8 | lowBits << 6;
}

int scaledWordSample(SourceLine line, int index, bool) { return wordSample(line, index, false) * 255 >> 8; }

int narrowedWordSample(SourceLine line, int index, bool) {
  const int word = wordSample(line, index, false);
  // 65535 gives 65535 - 255 + 32 = 65312, and cutting off 6 bits leaves 1020, the code 255 at 10
  // bits. The 32 is the rounding for that cut.
  return word - (word >> 8) + 32;
}

int video2_14Sample(SourceLine line, int index, bool chroma) {
  const int value = storedAt<int16_t>(line.samples, index);
  // 16384 stands for 1, so luma of 1 gives 56064 + 4096 = 60160, the code 235. The type reaches
  // almost from -2 to 2, hence the clamp.
  return std::clamp(chroma ? ((value * 7 + 1) >> 1) + 128 * 256 : ((value * 219 + 32) >> 6) + 16 * 256, 0, 65535);
}

int roundedFloatSample(SourceLine line, int index, bool chroma) {
  // The scaled value already includes a half, so in the default rounding mode 4097.5 becomes 4098
  // here but 4097 when truncated.
  return int(std::nearbyint(scaledFloat(line, index, chroma)));
}

int truncatedFloatSample(SourceLine line, int index, bool chroma) { return int(scaledFloat(line, index, chroma)); }

int fullRange2_14Sample(SourceLine line, int index, bool) {
  return S214_To_HW16(storedAt<int16_t>(line.samples, index));
}

// The clamp also keeps the product within 31 bits. 8192, one half, becomes 32768.
uint16_t S214_To_HW16(int16_t sample) { return uint16_t((std::clamp<int>(sample, 0, 16384) * 65535 + 8192) >> 14); }

V210_BROKEN_LONG Extract_From_V210(const void *words, V210_BROKEN_LONG state, int16_t *y, int16_t *cb, int16_t *cr,
                                   int count, const SampleCoding &coding) {
  // Fields are counted from the start of the first word, so those already used are skipped.
  int index = usedFields(state);
  const auto next = [&](bool chroma) {
    const auto [wordOffset, shift] = v210Field(index++);
    const int value = int(storedAt<uint32_t>(static_cast<const uint8_t *>(words) + wordOffset, 0) >> shift & 1023);
    return coding.stored(coding.atDepth(value << 6, true), chroma);
  };
  for (int pair = 0; pair < count / 2; ++pair) {
    // Each call moves on by one field, so these four must keep the order of the raster.
    cb[pair] = next(true);
    y[2 * pair] = next(false);
    cr[pair] = next(true);
    y[2 * pair + 1] = next(false);
  }
  return v210Field(index).state;
}

void RGBTOYUV(const uint8_t *pair, const int8_t *positions, int16_t *y, int16_t *cb, int16_t *cr, _zelBool bt601,
              uint8_t bitDepth, bool bothChroma) {
  convertPair(pair, positions, y, cb, cr, bt601, bitDepth, bothChroma, [](int byte) { return byte << 8; });
}

void RGBTOYUV(const uint16_t *pair, const int8_t *positions, int16_t *y, int16_t *cb, int16_t *cr, _zelBool bt601,
              uint8_t bitDepth, bool bothChroma) {
  convertPair(pair, positions, y, cb, cr, bt601, bitDepth, bothChroma, [](int word) { return word; });
}

void RGBS214TOYUV(const int16_t *pair, const int8_t *positions, int16_t *y, int16_t *cb, int16_t *cr, _zelBool bt601,
                  uint8_t bitDepth, bool bothChroma) {
  convertPair(pair, positions, y, cb, cr, bt601, bitDepth, bothChroma, S214_To_HW16);
}

}  // namespace formatters
