#pragma once

namespace formatters {

// Where samples are rounded to the coded depth; elsewhere their low bits are dropped. It differs by layout and by use,
// and frames that hosts have stored depend on it.
enum class InputRounding { never, always, exceptInPlanes, exceptInPartialMacroblock, onlyInPartialMacroblock };

constexpr bool rounds(InputRounding rounding, bool partialMacroblock, bool planes) {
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

}  // namespace formatters
