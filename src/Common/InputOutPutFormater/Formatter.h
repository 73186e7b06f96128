#pragma once

#include <cstdint>

#include "Common/types/FormatterInfo.h"
#include "Common/types/status.h"

// What the operations of a formatter return.
enum FormatterStatus {
  FMT_OK = 0,
  FMT_NOT_CONFIGURED = -1,  // the set-parameter operation has not run
  FMT_NULL_BUFFER = -2,     // no source or no destination
  FMT_BAD_FIELD_ORDER = -3,
  FMT_NO_MEMORY = -4,
  FMT_ODD_WIDTH = -5,  // planar 4:2:2 lines consist of pairs
  FMT_BAD_SAMPLE_SIZE = -6,
  FMT_NOT_PROVIDED = -8,  // the class has no such operation
  FMT_UNSUPPORTED = 3,    // component order, resolution or option
  FMT_UNSUPPORTED_CHROMA = 12,
};

// Bits of its 32-bit word that are used where a run of V210 samples begins or ends.
enum V210_BROKEN_LONG : uint32_t { V210_BROKEN_0 = 0, V210_BROKEN_10 = 10, V210_BROKEN_20 = 20 };

// The codec's status for a formatter's.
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

  virtual void SetParameters(const FormatterInfo_t *description) { info = *description; }
  void SetRowBytes(uint32_t bytes) { info.inputRowBytes = info.outputRowBytes = bytes; }
  void SetInterFieldGap(uint32_t bytes) { info.interFieldGap = bytes; }

 protected:
  FormatterInfo_t info;
  bool parametersSet = false;
};
