#pragma once

#include "decoder/HDDecoder.h"
#include "decoder/RowTables.h"

class HDDecoder_IntelSSE2 : public HDDecoder {
 public:
  using HDDecoder::HDDecoder;

  // What all workers of an instance share.
  std::shared_ptr<const decoder::RowTables> makeTables() const;
  std::shared_ptr<const decoder::RowTables> tables;

  int performVLDAndIDCTAndOutputFormatting() override;

 private:
  // Fills `samples`; false when the row is damaged.
  bool readSamples(const uint8_t *data);
  template <int depth, class Coding>
  bool readSamples(const uint8_t *data);
  int format();
  int widen();

  LineStart<uint8_t> firstLine() const { return geometry.row(picture->outputBase, picture->fieldPass, currentRow); }
  bool lastRow() const { return currentRow + 1 == raster.mbRows; }
};
