#pragma once

#include "Common/InputOutPutFormater/Formatter.h"
#include "Common/InputOutPutFormater/plain/InputSamples.h"

namespace formatters {

// The way from a raster's pixels to coded samples.
enum class Reading {
  pairs,            // 4:2:2 as it is
  v210,             // likewise, always as Cb Y Cr Y
  matrixThenRound,  // RGB to 4:2:2 on the common scale
  roundThenMatrix,  // RGB to 4:2:2 at the coded depth
  rgb,              // 4:4:4 as it is, all within the limits of luma
  ycbcr444,         // likewise, the second and third component being chroma
};

// Where samples are rounded to the coded depth; elsewhere their low bits are dropped. It differs by layout and by use,
// and hosts may rely on the exact values.
enum class InputRounding { never, always, exceptInPlanes, exceptInPartialMacroblock, onlyInPartialMacroblock };

// All that tells one input formatter from another.
struct InputRules {
  DF_ComponentType_t type = DF_COMPONENT_UCHAR;
  Reading reading = Reading::pairs;
  SampleReader *sample = nullptr;                   // `v210` and `roundThenMatrix` have their own
  uint16_t blockBits = 0xFFFF, planeBits = 0xFFFF;  // those of a sample that count, for macroblocks and for planes
  InputRounding rounding = InputRounding::always;
  bool alwaysShiftsBlocks = false;  // `noLevelShift` is for planes alone. 4:4:4 coding never heeds it.

  // The `mbLayout` with which 4:1:1 and alternating chroma lines are served, in six blocks; 0 when they are not.
  uint8_t sixBlockLayout = 0;
  ChromaFormat alternatingChroma = CHROMA_FORMAT_420_FIELDS;
  int otherChroma = FMT_UNSUPPORTED_CHROMA;  // the answer to a format that isn't served; FMT_OK ignores the format

  bool scalar = false;  // the family

  constexpr bool readsPairs() const { return reading == Reading::pairs || reading == Reading::v210; }
  constexpr bool codes444() const { return reading == Reading::rgb || reading == Reading::ycbcr444; }

  constexpr bool rounds(bool partialMacroblock, bool planes) const {
    switch (rounding) {
      case InputRounding::never:
        return false;
      case InputRounding::exceptInPlanes:
        return !planes;
      case InputRounding::exceptInPartialMacroblock:
        return !partialMacroblock;
      case InputRounding::onlyInPartialMacroblock:
        return partialMacroblock;
      default:
        return true;
    }
  }

  // What macroblocks hold below the picture.
  constexpr int fill(int bitDepth) const { return scalar && reading != Reading::v210 ? (1 << (bitDepth - 1)) - 1 : 0; }

  constexpr bool servesPlanarSampleSize(int code) const {
    return code == 2 || (code == 3 && scalar) || (code == 1 && reading == Reading::matrixThenRound);
  }
};

}  // namespace formatters
