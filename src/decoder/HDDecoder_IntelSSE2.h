#pragma once

#include "decoder/HDDecoder.h"

// The core that runs at video rate: it transforms each block while it reads the next ones, with the kernels of the
// SIMD transform classes in place of the classes.
class HDDecoder_IntelSSE2 final : public HDDecoder {
 public:
  using HDDecoder::HDDecoder;

  std::shared_ptr<const decoder::RowTables> makeTables() const override;

 private:
  bool setUpTransforms() override { return true; }
  int readSamples(const uint8_t *data) override;
  // False when the row is damaged.
  template <int depth, class Coding>
  bool readBlocks(const uint8_t *data);
  // ReducedRow.cpp
  bool readReducedBlocks(const uint8_t *data);
  template <int depth, class Coding>
  bool readReducedBlocks(const uint8_t *data);
};
