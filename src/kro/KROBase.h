#pragma once

#include <cstdint>

#include "Common/resampler/ICodecResampleData.h"
#include "Common/transforms/DCTInfo.h"
#include "Common/types/FormatterInfo.h"
#include "Common/types/RasterGeometry.h"
#include "Common/types/descriptors.h"
#include "kro/catalogue.h"

// What encoder and decoder instances share: the configuration, and what the codec cores take from it.
class KROBase {
 public:
  // Runs once, before the first instance. Throws on a processor that lacks the instructions of the SIMD classes.
  static void static_init();

  // Takes a new configuration over. Only a changed compressed side brings setup_from_vcid. Returns 0, its status,
  // or KRO_ERROR_OPERATION, which changes nothing: for an operation of the other kind of instance or a missing
  // descriptor. `uncomp` isn't read for metadata.
  int setup(const CompInfo_t *comp, const UncompInfo_t *uncomp, CodecOperation_t op);
  // Takes the record of an ID. One of any size keeps the size of the last configuration. Returns 0, or
  // KRO_ERROR_PICTURE_KIND for an unknown ID.
  virtual int setup_from_vcid(uint16_t id);

  // Set by the public functions: these before set_io_types, ...
  ColorVolume colorVolume = CV_YCBCR_0;
  uint32_t requestedRowBytes = 0;
  uint32_t requestedInterFieldGap = 0;
  // ... and these after a complete configuration. They are 0 until then, and no frame is taken.
  uint32_t compressedSize = 0;
  uint32_t uncompressedSize = 0;

 protected:
  KROBase(CodecOperation_t coding, CodecOperation_t metadataOnly) : coding(coding), metadataOnly(metadataOnly) {}
  ~KROBase() = default;

  // There is a raster, and the record is still the one that it was described for.
  bool codesFrames() const { return hasRaster && compressionID == compInfo.compressionID; }
  // A thin picture is widened to the caller's raster, or that raster narrowed.
  bool resampled() const { return displayWidth != codedWidth; }
  // Fills what the codec cores take, from the descriptors and the requested row bytes and gap.
  void describeRaster();

  bool hasRaster = false;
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
  RasterGeometry geometry;
  ICodecResampleData_t resampleData;
  DCTInfo_t dctInfo;

 private:
  const CodecOperation_t coding, metadataOnly;
};

// Bytes of one pixel of a raster layout (two samples in 4:2:2), 0 for an unknown one. V210 and split 10-bit count as
// 8-bit samples.
unsigned pix_pattern_lenght(DF_ComponentType_t type, DF_ColorSpace_t space, DF_ColorComponentOrder_t order);
