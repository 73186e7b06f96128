#pragma once

#include <array>
#include <cstdint>

#include "Common/ZelBool.h"
#include "Common/resampler/ICodecResampleData.h"
#include "Common/transforms/DCTInfo.h"
#include "kro/FormatterInfo.h"
#include "kro/catalogue.h"
#include "kro/descriptors.h"

// What encoder and decoder instances share: the configuration, and what the codec cores take from it.
class KROBase {
 public:
  // Builds the tables that all instances share. Runs once, before the first instance.
  static void static_init();

  // Takes a new configuration over. Only a changed compressed side brings setup_from_vcid. Returns 0 or its status.
  int setup(const CompInfo_t *comp, const UncompInfo_t *uncomp, CodecOperation_t op, _zelBool chromaFilter,
            uint64_t rowBytes, uint64_t interFieldGap);
  virtual int setup_from_vcid(uint16_t id);

  ColorVolume colorVolume = CV_YCBCR_0;  // set by whoever configures the instance

 protected:
  KROBase() = default;
  ~KROBase() = default;

  // A thin picture is widened to the caller's raster, or that raster narrowed.
  bool resampled() const { return displayWidth != codedWidth; }

  uint16_t compressionID = 0;
  struct_vc_id vcid{};
  CompInfo_t compInfo{};
  UncompInfo_t uncompInfo{};
  uint32_t mbRows = 0;  // of one picture
  uint32_t mbColumns = 0;
  uint32_t height = 0;        // lines of a field, or of the frame when it has none
  uint32_t displayWidth = 0;  // of the caller's raster at full resolution
  uint32_t codedWidth = 0;
  FormatterInfo_t formatterInfo;
  ICodecResampleData_t resampleData;
  DCTInfo_t dctInfo;
};

// DC differences, by 2^size - 1 + the bits that follow the code of the size.
extern const std::array<int16_t, 16383> DCAmpVal;

// Bytes of one pixel of a raster layout (two samples in 4:2:2), 0 for an unknown one. V210 and split 10-bit count as
// 8-bit samples.
unsigned pix_pattern_lenght(DF_ComponentType_t type, DF_ColorSpace_t space, DF_ColorComponentOrder_t order);
