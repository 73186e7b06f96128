#pragma once

// Whether the processor runs the SIMD classes.
struct SimdDetector {
  static bool CheckForSIMDSupport() { return __builtin_cpu_supports("sse4.1") != 0; }
};
