#pragma once

#include <cstddef>

#include "Common/InputOutPutFormater/Formatter.h"

// V210 has three fields of 10 bits in every 32-bit word, from its lowest bits on.
namespace formatters {

// Of the word in which a run begins. Any other state begins a new word.
constexpr int usedFields(V210_BROKEN_LONG state) {
  return state == V210_BROKEN_10 ? 1 : state == V210_BROKEN_20 ? 2 : 0;
}

struct V210Field {
  size_t wordOffset;       // in bytes
  V210_BROKEN_LONG state;  // of a run that begins here: the bits below the field
};

// `index` counts from the lowest field of a word.
constexpr V210Field v210Field(int index) { return {size_t(index / 3) * 4, V210_BROKEN_LONG(index % 3 * 10)}; }

}  // namespace formatters
