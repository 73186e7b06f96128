#pragma once

#include <cstdint>

// Flags in signatures and per-macroblock lists: 0 or 1 in 32 bits.
using _zelBool = uint32_t;
