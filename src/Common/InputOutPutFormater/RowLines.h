#pragma once

#include <cstddef>

#include "kro/FormatterInfo.h"

namespace formatters {

// Where a line begins, and where in the plane of low bits. That may be null when the raster has none.
template <class Byte>
struct LineStart {
  Byte *samples, *lowBits;
};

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

  // `row` is where the first line begins. Lines of low bits are a quarter as long; fields are equally far apart.
  template <class Byte>
  LineStart<Byte> at(uint32_t line, LineStart<Byte> row) const {
    const size_t down = (line >> shift) * pitch, across = (line & shift) * field;
    return {row.samples + down + across, row.lowBits ? row.lowBits + down / 4 + across : nullptr};
  }
};

}  // namespace formatters
