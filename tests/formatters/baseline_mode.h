#pragma once

#include "Common/InputOutPutFormater/SimdDetector.h"

// While one of these lives, whatever is configured gets the scalar classes.
class BaselineMode {
 public:
  explicit BaselineMode(bool on = true) : before(SimdDetector::sSIMD_supported.exchange(!on)) {}
  BaselineMode(const BaselineMode &) = delete;
  ~BaselineMode() { SimdDetector::sSIMD_supported = before; }

 private:
  bool before;
};
