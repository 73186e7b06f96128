#pragma once

#include <array>
#include <cstdint>

// Coding family of a compression ID. The members of the last one that are interlaced choose field or frame coding for
// every macroblock.
enum Kro_Compression_Type : uint32_t { KRO_COMPRESSION_HD = 0, KRO_COMPRESSION_444 = 1, KRO_COMPRESSION_100 = 2 };

namespace catalogue {

struct Code {
  uint16_t bits;  // right-aligned, written from the highest one on
  uint8_t length;
};

// Stands for one coefficient and, with `run`, the zeros before it. In the stream follow: the sign, with `escaped` the
// upper bits of the magnitude, with `run` the code of the run.
struct AcSymbol {
  uint8_t level;  // 1 to 64; 0 ends the block, without a sign
  bool escaped;
  bool run;
  Code code;
};

// A complete prefix code of 2 to 16 bits.
struct AcCodes {
  std::array<AcSymbol, 257> symbols;  // the end of the block, then levels 1 to 64 of each kind

  constexpr const Code &endOfBlock() const { return symbols[0].code; }
  // Magnitudes from 64 on have the level (magnitude - 1) % 64 + 1 and are always written escaped.
  constexpr const Code &code(unsigned level, bool escaped, bool run) const {
    return symbols[128 * escaped + 64 * run + level].code;
  }
};

using Weights = std::array<uint8_t, 64>;  // in natural order, 31 to 134
using RunCodes = std::array<Code, 63>;    // of runs 1 to 62: a complete prefix code of 1 to 10 bits
using DcCodes = std::array<Code, 14>;     // by the bits of the difference; 8-bit coding has none for 12 and 13

}  // namespace catalogue

// What a compression ID fixes. Instances keep a copy in which the IDs of any size get the values of their raster.
struct struct_vc_id {
  uint32_t compressionID;
  Kro_Compression_Type family;
  uint16_t displayWidth;  // of the whole picture; 0 for the records that only the parser knows
  uint16_t width;         // as coded: narrower in the thin rasters
  uint16_t height;        // lines of the frame
  uint8_t bitDepth;       // of the codes: 8 or 10
  bool interlaced;
  bool frameCoded;      // or each field is a picture of its own, in its half of the frame's bytes
  bool fixedFrameSize;  // or `width` to `bitBudget` follow from the caller's raster
  uint32_t frameSize;   // bytes
  uint64_t bitBudget;   // of the coded macroblocks of one picture
  const catalogue::Weights *lumaWeights;
  const catalogue::Weights *chromaWeights;
  const catalogue::AcCodes *acCodes;
  const catalogue::RunCodes *runCodes;
  const catalogue::DcCodes *dcCodes;

  // Macroblocks choose field or frame coding.
  constexpr bool hasFieldModes() const { return family == KRO_COMPRESSION_100 && interlaced; }
};

namespace catalogue {

constexpr uint32_t inMacroblocks(uint32_t pixels) { return (pixels + 15) / 16; }

// Bytes before the macroblocks of a picture, by the lines of its frame.
constexpr uint32_t headerSizeFor(uint32_t frameLines) {
  return frameLines <= 1080 ? 640 : 368 + 4 * inMacroblocks(frameLines);
}

}  // namespace catalogue
