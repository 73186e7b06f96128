#pragma once
#include <xmmintrin.h>

namespace encoder {

// While it lives, its thread rounds to nearest and traps nothing, so that frames don't depend on what the host has set
// (workers inherit that, too). Afterwards the thread has its mode and its exception flags back.
class DefaultFloatingPoint {
 public:
  DefaultFloatingPoint() { _mm_setcsr(_MM_MASK_MASK); }
  ~DefaultFloatingPoint() { _mm_setcsr(before); }
  DefaultFloatingPoint(const DefaultFloatingPoint &) = delete;
  DefaultFloatingPoint &operator=(const DefaultFloatingPoint &) = delete;

 private:
  const unsigned before = _mm_getcsr();
};

}  // namespace encoder
