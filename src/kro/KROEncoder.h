#pragma once

#include "kro/KROBase.h"

// One encoder instance: turns rasters of one layout into frames of one compression ID.
class KROEncoder : public KROBase {
 public:
  int set_io_types(const CompInfo_t *comp, const UncompInfo_t *uncomp, CodecOperation_t op);
  int set_threads(unsigned long count);

  // `written` becomes the bytes of the frame, or 0 after a failure.
  int encode_frame(const void *input, void *output, unsigned inputSize, unsigned outputSize, unsigned *written);

  uint32_t skipColorTransform = 0;  // 4:4:4 coding of a raster that holds YCbCr already; set before set_io_types
};
