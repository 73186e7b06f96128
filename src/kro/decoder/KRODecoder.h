#pragma once

#include "kro/KROBase.h"
#include "kro/KROParser.h"
#include "ruk/thread_pool.h"

// One decoder instance: turns frames of one compression ID into rasters of one layout.
class KRODecoder : public KROBase, public KROParser {
 public:
  int set_io_types(const CompInfo_t *comp, const UncompInfo_t *uncomp, CodecOperation_t op);

  // Worker slots: apply the requested row bytes and gap to those in use, release those from `count` on, fill those that
  // the pool's threads lack.
  bool configure_existing_resources();
  void set_num_resources(unsigned long count);
  bool configure_invalid_resources();

  int decode_frame(const void *input, void *output, unsigned inputSize, unsigned outputSize);

  ruk::thread_pool threadPool;
};
