#pragma once

#include <atomic>

// Whether the processor runs the SIMD classes.
struct SimdDetector {
  // While it is false, whatever is configured gets the scalar classes. No host meets that: the library refuses to
  // start on a processor that fails the check.
  static inline std::atomic<bool> sSIMD_supported = true;

  static bool CheckForSIMDSupport() {
    if (__builtin_cpu_supports("sse4.1")) return true;
    sSIMD_supported = false;
    return false;
  }
};
