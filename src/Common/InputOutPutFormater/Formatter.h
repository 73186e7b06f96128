#pragma once

#include <cstdint>

#include "kro/FormatterInfo.h"
#include "kro/status.h"

// What the operations of a formatter return.
enum FormatterStatus {
  FMT_OK = 0,
  FMT_NOT_CONFIGURED = -1,  // the set-parameter operation has not run
  FMT_NULL_BUFFER = -2,     // no source or no destination
  FMT_NOT_PROVIDED = -8,    // the class has no such operation
};

// The codec's status for it.
inline int codecStatus(int formatterStatus) {
  switch (formatterStatus) {
    case FMT_OK:
      return KRO_SUCCESS;
    case FMT_NULL_BUFFER:
      return KRO_ERROR_MEMORY;
    case FMT_NOT_CONFIGURED:
      return KRO_ERROR_NOT_INITIALIZED;
    default:
      return KRO_ERROR_DECODE_MODE;  // nothing was read or written
  }
}

// Base of all pixel formatters: the description of the caller's raster. A formatter belongs to one worker.
class Formatter {
 public:
  virtual ~Formatter() = default;

  void SetParameters(const FormatterInfo_t *description) { info = *description; }
  void SetRowBytes(uint32_t bytes) { info.inputRowBytes = info.outputRowBytes = bytes; }
  void SetInterFieldGap(uint32_t bytes) { info.interFieldGap = bytes; }

 protected:
  FormatterInfo_t info;
  bool parametersSet = false;
};
