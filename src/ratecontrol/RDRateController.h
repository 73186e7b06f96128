#pragma once
#include <cstdint>

// Shares out a budget of bits among macroblocks. Each kind has its own operation that assigns them, and its own place
// for the results.
class RDRateController {
 public:
  virtual ~RDRateController() = default;

  // Bits for all the assigned macroblocks together, without their headers.
  void SetTargetBitRate(uint64_t bits) { targetBits = bits; }
  uint64_t GetTargetBitRate() const { return targetBits; }

  // Returns 0 or a status, KRO_ERROR_NOT_INITIALIZED when nothing is assigned. `noScaling`: a controller that works on
  // a model leaves its allowances as they come out, even where they exceed the budget.
  virtual int DoRateControl(bool noScaling) = 0;

 protected:
  uint64_t targetBits = 0;
};
