#pragma once

#include <array>
#include <span>

#include "encoder/HDEncoder.h"
#include "kro/KROBase.h"

// One encoder instance: turns rasters of one layout into frames of one compression ID.
class KROEncoder : public KROBase {
 public:
  KROEncoder() : KROBase(CODEC_OP_ENCODE, CODEC_OP_ENCODE_METADATA) {}

  // After CODEC_OP_ENCODE_METADATA, set_threads and encode_frame answer KRO_ERROR_NOT_INITIALIZED.
  int set_io_types(const CompInfo_t *comp, const UncompInfo_t *uncomp, CodecOperation_t op);
  int setup_from_vcid(uint16_t id) override;
  // Changes the record that metadata go by. No frames are encoded while it isn't the configured one.
  int set_vcid(uint16_t id) { return setup_from_vcid(id); }
  // Fills the record that the core is set up with. Returns 1 for 4:4:4 coding, else 0.
  uint32_t setup_encoder_data();
  // Follows set_io_types. 0 counts as 1.
  int set_threads(unsigned long count);

  // `written` becomes the bytes of the frame, or 0 after a failure.
  int encode_frame(const void *input, void *output, unsigned inputSize, unsigned outputSize, unsigned *written);

  int insert_metadata(uint8_t *frame, std::span<const uint8_t> packets) const {
    return hdEncoder.InsertMetaData(frame, packets);
  }

  uint32_t skipColorTransform = 0;  // 4:4:4 coding of a raster that holds YCbCr already; set before set_io_types
  _RateControlType rateControlType = RATE_CONTROL_RDOPT;  // likewise

 protected:
  // In scan order: what the quantiser multiplies by in place of a division by the weight.
  alignas(16) std::array<int32_t, 64> lumaReciprocalWeights{};
  alignas(16) std::array<int32_t, 64> chromaReciprocalWeights{};
  __EncoderInitialize__struct_t_ encoderInit;
  HDEncoder hdEncoder;

 private:
  int initializeCore();
};
