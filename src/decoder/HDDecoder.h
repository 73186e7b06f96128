#pragma once

#include <memory>
#include <vector>

#include "Common/InputOutPutFormater/CDCTOutputFormatter.h"
#include "Common/resampler/CResampler.h"
#include "Common/transforms/DCTInfo.h"
#include "Common/types/PictureHeader.h"
#include "Common/types/VcId.h"
#include "Common/types/ZelBool.h"
#include "Common/types/descriptors.h"
#include "ruk/memory.h"

// A picture that several workers decode together, and where it goes.
struct PicturePass {
  const uint8_t *scanIndex = nullptr;  // offsets of the macroblock rows in mbData: 32 bits, big-endian
  const uint8_t *mbData = nullptr;
  const uint8_t *mbDataEnd = nullptr;
  uint8_t *outputBase = nullptr;  // of the whole raster
  uint32_t fieldPass = 0;         // 1: the second picture of its frame
};

// The decoder core of one worker: the objects that its Factory made for a configuration, and the worker's buffers.
class HDDecoder {
 public:
  HDDecoder(const UncompInfo_t *uncomp, const CompInfo_t *comp, const struct_vc_id *vcid, ColorVolume volume);
  virtual ~HDDecoder() = default;

  // False when a part is missing for the configuration.
  bool setParameters(const DCTInfo_t &dct, const FormatterInfo_t &raster, const RasterGeometry &geometry,
                     const ICodecResampleData_t &resampling);

  // Decodes macroblock row `currentRow` of `picture` into the raster. Returns KRO_SUCCESS, KRO_ERROR_CODES for a
  // damaged row, or what a formatter or resampler reported.
  virtual int performVLDAndIDCTAndOutputFormatting() = 0;

  // Appends the ancillary packets of a picture to `output`, those of the other field left out, and adds their size to
  // `count`, which stays within 256. Returns KRO_SUCCESS, or KRO_ERROR_NO_METADATA when the picture has none.
  static int ExtractMetaData(const uint8_t *header, uint8_t *output, uint32_t *count, picture_header_type kind);

  const PicturePass *picture = nullptr;
  uint32_t currentRow = 0;

 protected:
  bool fullTransform() const { return raster.resolution == DF_RES_FULL || fieldModes; }

  const struct_vc_id &vcid;  // of the instance
  const uint32_t sampleDepth;
  const bool widened;     // a thin picture goes through the resampler
  const bool fieldModes;  // macroblocks choose field or frame coding, and the picture is reduced after the transform
  DCTInfo_t dct;
  FormatterInfo_t raster;
  RasterGeometry geometry;
  std::unique_ptr<CDCTOutputFormatter> formatter;
  std::unique_ptr<CResampler> resampler;

  // Of one macroblock row.
  ruk::memory::buffer<short> samples;  // macroblock data or planar lines
  std::vector<_zelBool> macroblockFlags;
};
