#pragma once

#include <atomic>
#include <memory>
#include <optional>
#include <vector>

#include "decoder/HDDecoder.h"
#include "kro/KROBase.h"
#include "kro/KROParser.h"
#include "ruk/thread_pool.h"

// One decoder instance: turns frames of one compression ID into rasters of one layout.
class KRODecoder : public KROBase, public KROParser {
 public:
  KRODecoder() : KROBase(CODEC_OP_DECODE, CODEC_OP_DECODE_METADATA) {}

  // After CODEC_OP_DECODE_METADATA, set_num_resources and decode_frame answer KRO_ERROR_NOT_INITIALIZED.
  int set_io_types(const CompInfo_t *comp, const UncompInfo_t *uncomp, CodecOperation_t op);
  // Changes the record that metadata go by; 1 for an unknown ID. No frames are decoded while it isn't the configured
  // one.
  int set_vcid(uint16_t id) { return setup_from_vcid(id) != KRO_SUCCESS; }

  // Has frames decoded on `count` threads, the caller's among them. Returns KRO_SUCCESS, or KRO_ERROR_SETUP when a
  // class is missing for the configuration.
  int set_num_resources(unsigned long count);
  // Brings row bytes and a gap that were requested after set_io_types to the workers. False when memory runs short,
  // or while the record isn't the configured one.
  bool configure_existing_resources();

  int decode_frame(const void *input, void *output);

  // The ancillary packets of a frame, zeros behind them, into 256 bytes. Returns KRO_SUCCESS, KRO_ERROR_PICTURE_KIND,
  // or KRO_ERROR_NOT_INITIALIZED without a record.
  int extract_metadata(const uint8_t *frame, uint8_t *output) const;

  // Checks a frame of a compression ID with a fixed size without decoding it: trailers, headers, codes, and that the
  // rows follow each other without gaps. Returns KRO_SUCCESS or what is wrong.
  int verify_frame(uint16_t id, const uint8_t *frame);

 protected:
  virtual std::unique_ptr<HDDecoder> newCore() const;

 private:
  // One worker and what its last row returned.
  struct decoder_thread_params {
    std::unique_ptr<HDDecoder> decoder;
    KRODecoder *instance;
    int status;
  };

  // Gives a core to every thread that has none.
  bool configure_invalid_resources();
  // Picture 0 or 1 of a frame. Nothing when its header is refused or has no offsets of rows.
  std::optional<PicturePass> findPicture(const struct_vc_id &record, const uint8_t *frame, uint32_t number);
  int decodeRows();
  static void *decoder_worker_func(void *slot);

  std::vector<decoder_thread_params> threadParams;
  std::vector<std::shared_ptr<ruk::thread_task>> tasks;
  ruk::thread_pool threadPool;  // serves all slots but the first

  std::vector<PicturePass> pictures;          // of the frame, as far as the raster holds them
  alignas(64) std::atomic<uint32_t> nextRow;  // of all pictures, that no slot has claimed
};
