#pragma once

#include <algorithm>

namespace formatters {

// The lines of one call of a planar operation, and the chroma lines that belong to each. In 4:2:0 every second line
// has a chroma line; the others lie between two and take their mean. Unless `top` and `bottom` say otherwise, the
// caller's planes go on for one chroma line beyond those of the call.
struct Band {
  int lines = 0;
  bool odd = false;      // the chroma lines are those of the odd lines; with `perLine`, each lies below its line
  bool perLine = false;  // there are as many chroma lines as lines
  bool top = false;      // there is no chroma line above the first
  bool bottom = false;   // ... nor below the last

  // The same twice for a line that needs no mean.
  struct ChromaLines {
    int earlier, later;
  };

  static constexpr Band of422(int lines) { return {.lines = lines, .perLine = true}; }

  // Lines that share chroma lines are written in pairs.
  constexpr int count() const { return perLine ? lines : lines / 2 * 2; }

  constexpr ChromaLines chroma(int line) const {
    if (perLine) return {line - odd, line - (odd && bottom && line == lines - 1)};
    const int above = (line - odd) >> 1, below = (line - odd + 1) >> 1;
    return {top ? std::max(above, 0) : above, bottom ? std::min(below, lines / 2 - 1) : below};
  }
};

}  // namespace formatters
