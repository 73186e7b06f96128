#pragma once

#include <array>

#include "encoder/HDEncoder.h"
#include "kro/KROBase.h"

// One encoder instance: turns rasters of one layout into frames of one compression ID.
class KROEncoder : public KROBase {
 public:
  int set_io_types(const CompInfo_t *comp, const UncompInfo_t *uncomp, CodecOperation_t op);
  int setup_from_vcid(uint16_t id) override;
  // Follows set_io_types. 0 counts as 1.
  int set_threads(unsigned long count);

  // `written` becomes the bytes of the frame, or 0 after a failure.
  int encode_frame(const void *input, void *output, unsigned inputSize, unsigned outputSize, unsigned *written);

  uint32_t skipColorTransform = 0;  // 4:4:4 coding of a raster that holds YCbCr already; set before set_io_types

 private:
  // In scan order: what the quantiser multiplies by in place of a division by the weight.
  alignas(16) std::array<int32_t, 64> lumaReciprocalWeights{};
  alignas(16) std::array<int32_t, 64> chromaReciprocalWeights{};
  HDEncoder hdEncoder;
};
