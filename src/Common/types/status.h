#pragma once

#include "kro.h"

// Codes of operations that no host calls, or that no accepted configuration can cause. The others stand in kro.h.
enum : int {
  KRO_ERROR_DECODE_MODE = -16,
  KRO_ERROR_ENCODE_MODE = -18,
  KRO_ERROR_UNLISTED_ID = -26,
  KRO_ERROR_MACROBLOCK_INDICES = -27,
  KRO_ERROR_CRC = -28,
  KRO_ERROR_RASTER_DESCRIPTION = -36,
  KRO_ERROR_QUANT_LEVEL = -29,
  KRO_ERROR_DISTORTION_TYPE = -31,
  KRO_ERROR_OPERATION = -37,
  KRO_ERROR_METADATA_INSERTION = -39,
  KRO_ERROR_NO_METADATA = -41
};

inline constexpr int codecCodes = 44;  // 0 to -43
inline constexpr int statusTextBytes = 60;

// Text of each codec code by its negated value.
extern const char ErrorString[codecCodes][statusTextBytes];

// Text of any code that the library returns.
const char *textOf(int status);
