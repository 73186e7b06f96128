#pragma once

#include <algorithm>
#include <cstring>

#include "Common/InputOutPutFormater/Pixels.h"

// Where output formatters find the pixels of a line. A source gives 16 pixels from pixel x on, x being a multiple of
// 16; those past the end of the line have no meaning. `run` is the number of pixels that interpolated chroma stays in.
namespace formatters {

// A line of a run of macroblocks. A reduced macroblock has 16 / reduction pixels of it, and the samples of a reduced
// block stand packed at the start of its place.
template <int macroblockSamples, int reduction>
class MacroblockLine {
 public:
  static constexpr int run = 16 / reduction;

  MacroblockLine(const int16_t *macroblocks, int pixels, int line, bool frameCoded) : last((pixels - 1) / run) {
    constexpr int width = 8 / reduction;
    // Reduced blocks of field pictures have twice the lines: the even ones, then the odd ones.
    const bool tall = reduction > 1 && !frameCoded;
    const int height = tall ? 2 * width : width, row = line % height;
    lower = line / height;
    samples = macroblocks + width * (tall ? row / 2 + row % 2 * 4 : row);
  }

 protected:
  // Eight pixels from pixel x + 8 * half on, out of the block at `left` and its right neighbour.
  Words fullWidth(int x, int half, int left) const {
    return join([=, this](int i) {
      const int block = reduction * half + i;
      return macroblock(x, block / 2) + left + 64 * (block % 2);
    });
  }
  // The chroma of 16 pixels in 4:2:2 coding.
  Words halfWidth(int x, int block) const {
    return join([=, this](int i) { return macroblock(x, i) + block; });
  }

  int lower;  // 1: the line is in the lower half of the macroblocks

 private:
  const int16_t *macroblock(int x, int next) const {
    const int index = x / run + next;
    return samples + macroblockSamples * (reduction == 1 ? index : std::min(index, last));
  }

  // Eight samples of as many blocks as it takes.
  template <class Place>
  static Words join(Place place) {
    const auto piece = [&]<class Integer>(Integer, int i) {
      Integer bits;
      std::memcpy(&bits, place(i), sizeof bits);
      return bits;
    };
    if constexpr (reduction == 1) return load(place(0)) << 2;
    if constexpr (reduction == 2) return Words(_mm_set_epi64x(piece(0LL, 1), piece(0LL, 0))) << 2;
    if constexpr (reduction == 4) return Words(_mm_setr_epi32(piece(0, 0), piece(0, 1), piece(0, 2), piece(0, 3))) << 2;
  }

  const int16_t *samples;
  int last;  // macroblock of the run
};

// Of YCbCr-coded streams: blocks Y0 Y1 Y2 Y3 Cb0 Cb1 Cr0 Cr1.
template <int reduction>
struct MacroblockLine422 : MacroblockLine<512, reduction> {
  static constexpr int pixelsOf(int width) { return width / reduction / 2 * 2; }  // two share their chroma
  using MacroblockLine<512, reduction>::MacroblockLine;

  Pixels422 operator()(int x) const {
    const int luma = 128 * this->lower, chroma = 256 + 64 * this->lower;
    return {{this->fullWidth(x, 0, luma), this->fullWidth(x, 1, luma)},
            this->halfWidth(x, chroma),
            this->halfWidth(x, chroma + 128)};
  }
};

// Of RGB-coded streams: blocks R0 R1 G0 G1 B0 B1 R2 R3 G2 G3 B2 B3.
template <int reduction>
struct MacroblockLine444 : MacroblockLine<768, reduction> {
  static constexpr int pixelsOf(int width) { return width / reduction; }
  using MacroblockLine<768, reduction>::MacroblockLine;

  Pixels444 operator()(int x) const {
    Pixels444 pixels;
    for (int c = 0; c < 3; ++c)
      for (int half = 0; half < 2; ++half)
        pixels.component[c][half] = this->fullWidth(x, half, 384 * this->lower + 128 * c);
    return pixels;
  }
};

}  // namespace formatters
