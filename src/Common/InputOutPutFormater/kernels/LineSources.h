#pragma once

#include <cstring>

#include "Common/InputOutPutFormater/kernels/Pixels.h"

// Where output formatters find the pixels of a line. A source gives 16 pixels from pixel x on, x being a multiple of
// 16; those past the end of the line have no meaning. `run` is the number of pixels that interpolated chroma stays in.
namespace formatters {

// A line through the blocks of a run of macroblocks. At reduced resolution a macroblock has 16 / reduction pixels of
// it, and the samples of a block stand packed at the start of its place.
template <int macroblockSamples, int reduction>
struct BlockLine {
  static constexpr int run = 16 / reduction;

  const int16_t *start;  // in the first macroblock's first block
  ptrdiff_t last;        // macroblock of the run
  uint32_t lower;        // 1: the line is in the lower half of the macroblocks

  BlockLine(const int16_t *macroblocks, int pixels, uint32_t line, bool frameCoded) : last((pixels - 1) / run) {
    constexpr uint32_t width = 8 / reduction;
    // Reduced blocks of field pictures have twice the lines: the even ones, then the odd ones.
    const bool tall = reduction > 1 && !frameCoded;
    const uint32_t height = tall ? 2 * width : width, row = line % height;
    lower = line / height;
    start = macroblocks + width * (tall ? row / 2 + row % 2 * 4 : row);
  }

  // Eight pixels from pixel x + 8 * half on, out of two blocks side by side; `left` is the first macroblock's left one.
  Words fullWidth(const int16_t *left, ptrdiff_t x, int half) const {
    return join([=, this](int i) {
      const int block = reduction * half + i;
      return left + macroblock(x, block / 2) + 64 * (block % 2);
    });
  }
  // The samples that 16 pixels share in pairs.
  Words halfWidth(const int16_t *block, ptrdiff_t x) const {
    return join([=, this](int i) { return block + macroblock(x, i); });
  }

 private:
  // Offset of the macroblock `next` places after that of pixel x, or of the run's last one.
  ptrdiff_t macroblock(ptrdiff_t x, int next) const {
    if constexpr (reduction == 1) return macroblockSamples / run * x;
    const ptrdiff_t index = x / run + next;
    return macroblockSamples * (index < last ? index : last);
  }

  // Eight samples of as many blocks as it takes.
  template <class Place>
  static Words join(Place place) {
    if constexpr (reduction == 1) return load(place(0)) << 2;
    if constexpr (reduction == 2) return Words(_mm_set_epi64x(bits<int64_t>(place(1)), bits<int64_t>(place(0)))) << 2;
    if constexpr (reduction == 4)
      return Words(_mm_setr_epi32(bits<int>(place(0)), bits<int>(place(1)), bits<int>(place(2)), bits<int>(place(3))))
             << 2;
  }
  template <class Integer>
  static Integer bits(const int16_t *samples) {
    Integer value;
    std::memcpy(&value, samples, sizeof value);
    return value;
  }
};

// Macroblocks of YCbCr-coded streams: Y0 Y1 Y2 Y3 Cb0 Cb1 Cr0 Cr1.
template <int reduction>
class MacroblockLine422 {
 public:
  static constexpr int run = 16 / reduction;
  static constexpr int pixelsOf(int width) { return width / reduction / 2 * 2; }  // two share their chroma

  MacroblockLine422(const int16_t *macroblocks, int pixels, uint32_t line, bool frameCoded)
      : blocks(macroblocks, pixels, line, frameCoded),
        luma(blocks.start + 128 * blocks.lower),
        cb(blocks.start + 256 + 64 * blocks.lower) {}

  Pixels422 operator()(ptrdiff_t x) const {
    return {{blocks.fullWidth(luma, x, 0), blocks.fullWidth(luma, x, 1)},
            blocks.halfWidth(cb, x),
            blocks.halfWidth(cb + 128, x)};
  }

 private:
  BlockLine<512, reduction> blocks;
  const int16_t *luma, *cb;
};

// Macroblocks of RGB-coded streams: R0 R1 G0 G1 B0 B1 R2 R3 G2 G3 B2 B3.
template <int reduction>
class MacroblockLine444 {
 public:
  static constexpr int run = 16 / reduction;
  static constexpr int pixelsOf(int width) { return width / reduction; }

  MacroblockLine444(const int16_t *macroblocks, int pixels, uint32_t line, bool frameCoded)
      : blocks(macroblocks, pixels, line, frameCoded), red(blocks.start + 384 * blocks.lower) {}

  Pixels444 operator()(ptrdiff_t x) const {
    Pixels444 pixels;
    for (int c = 0; c < 3; ++c)
      for (int half = 0; half < 2; ++half) pixels.component[c][half] = blocks.fullWidth(red + 128 * c, x, half);
    return pixels;
  }

 private:
  BlockLine<768, reduction> blocks;
  const int16_t *red;
};

// Lines of a resampler. Of a word above 1023 the low 10 bits count, unless it `saturates`.
template <class Sample, bool saturates = false>
struct PlanarLine {
  static constexpr int run = 16;
  const Sample *y, *cb, *cr;

  Pixels422 operator()(ptrdiff_t x) const {
    return {{eight(y + x), eight(y + x + 8)}, eight(cb + x / 2), eight(cr + x / 2)};
  }

 private:
  static Words eight(const uint16_t *samples) {
    const Words codes = load(samples);
    return (saturates ? Words(_mm_min_epu16(__m128i(codes), __m128i(allWords(1023)))) : codes) << 6;
  }
  static Words eight(const uint8_t *samples) {
    return Words(_mm_unpacklo_epi8(__m128i(), _mm_loadl_epi64(reinterpret_cast<const __m128i *>(samples))));
  }
};

}  // namespace formatters
