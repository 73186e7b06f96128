#pragma once

#include <cstdint>

#include "Common/transforms/CoefficientOrder.h"
#include "Common/transforms/InverseKernels.h"
#include "Common/types/Quantisation.h"

namespace decoder {

// What a coefficient of a magnitude and sign is worth to the transform.
struct Dequantiser {
  uint32_t weights[2][64];  // of luma and chroma, by scan index
  uint32_t shift;
  bool prescaled;  // the first step of the 8-bit transform is done here

  // Coefficients beyond 16 bits wrap: only damaged rows have them.
  int16_t operator()(int chroma, uint32_t k, uint32_t scale, uint32_t magnitude, bool negative) const {
    const uint32_t value = catalogue::dequantised(magnitude, weights[chroma][k] * scale, shift);
    const auto coefficient = int16_t(negative ? 0 - value : value);
    return prescaled ? transforms::scaledCoefficient(coefficient, IZigZag88[k]) : coefficient;
  }
};

// Bits that one look-up sees. 13 would be up to 3 % faster where the first cache holds 48 KB, and slower elsewhere.
constexpr int lookupBits = 12;

// Flags above the number of bits.
constexpr uint32_t blockEnds = 64;   // after the coefficients, if any
constexpr uint32_t notListed = 128;  // the coefficient is read by its symbol

// The codes of a compression ID. A place is 64 * scan index + 2 * magnitude + sign, so that it finds both the
// coefficient's value and its position; only magnitudes up to 31 have one.
struct CodeTables {
  // By the next lookupBits bits. `length` comes first because every look-up waits for the one before, and a load
  // without displacement is a cycle shorter.
  uint8_t length[1 << lookupBits];   // of one or two coefficients, of the end of the block, or of both
  uint32_t places[1 << lookupBits];  // two of 16 bits, counted from the next scan index; notListed: a symbol or 0
  uint16_t symbols[4096];            // by the next 16 bits, less the four ones with which codes above 8 bits begin
  uint16_t runs[1024];               // length | run << 8
  uint8_t dcLength[128], dcCode[128], dcSize[128];  // bits in all, of the code, of the difference
  uint8_t position[256];                            // of a scan index in its block; 0 from 64 on
};

// Parts of a symbol, above the length of code and sign and below the level.
constexpr uint32_t symbolEscaped = 0x20, symbolRun = 0x40;
constexpr int symbolLevel = 8;

// All that reading a row takes, for one compression ID. About 40 KB are in use at a time.
struct RowTables {
  static constexpr int scales = 8;  // encoders write the scales 1, 2, 4 to 128

  CodeTables usual;
  CodeTables careful;  // lists nothing but the end of the block: for all other scales, which have no values
  Dequantiser dequantise;
  // By place: luma and chroma for each scale. What follows is read, but not used, when a damaged block runs past its
  // end: by three look-ups with a run of 62 each.
  int16_t values[(scales * 2 * 64 + 192) * 64];

  // `prescaled`: for the 8-bit transform at full resolution.
  RowTables(const struct_vc_id &record, bool prescaled);
};

}  // namespace decoder
