#pragma once

#include <cstddef>

#include "kro/FormatterInfo.h"

namespace formatters {

// Which lines of a macroblock row the raster holds, and where, counted from the row's first one.
struct RowLines {
  uint32_t first = 0, end = 16, step = 1;
  uint32_t shift = 0;       // 1: every second line is in the other field, or nowhere
  size_t pitch, field = 0;  // bytes from a line to the next, and to the same line of the other field

  RowLines(const FormatterInfo_t &info, bool lastRow, size_t rowBytes) : pitch(rowBytes) {
    const uint32_t order = info.bufferFieldOrder, visible = 16 - (lastRow ? info.padRows : 0);
    if (info.resolution != DF_RES_FULL) {
      end = visible * (info.frameCoded ? 1 : 2) / info.resolution;
      return;
    }
    end = visible;
    if (order == DF_FIELDS_I_INTERLEAVED) pitch *= info.frameCoded ? 1 : 2;
    if (!info.frameCoded || order == DF_FIELDS_I_INTERLEAVED || order == DF_FIELDS_P_INTERLEAVED) return;
    shift = 1;
    if (order == DF_FIELDS_I_STACKED) {
      field = info.height / 2 * pitch + info.interFieldGap;
    } else {
      first = order == DF_FIELDS_I_FIELD2_ONLY;
      step = 2;
    }
  }

  size_t offset(uint32_t line) const { return (line >> shift) * pitch + (line & shift) * field; }
};

}  // namespace formatters
