#pragma once

#include <memory>
#include <vector>

#include "Common/InputOutPutFormater/Factory.h"
#include "Common/transforms/ColorConversionDCT.h"
#include "Common/transforms/DCTInfo.h"
#include "Common/types/PictureHeader.h"
#include "Common/types/VcId.h"
#include "Common/types/ZelBool.h"
#include "Common/types/descriptors.h"
#include "ruk/memory.h"

namespace decoder {
struct RowTables;
}

// A picture that several workers decode together, and where it goes.
struct PicturePass {
  const uint8_t *scanIndex = nullptr;  // offsets of the macroblock rows in mbData: 32 bits, big-endian
  const uint8_t *mbData = nullptr;
  const uint8_t *mbDataEnd = nullptr;
  uint32_t fieldPass = 0;         // 1: the second picture of its frame
  uint8_t *outputBase = nullptr;  // of the whole raster

  uint32_t rowOffset(uint32_t row) const { return pictureHeader::read32(scanIndex + 4 * row) & ~3u; }
  // Null when the offset leads out of the picture.
  const uint8_t *rowData(uint32_t row) const {
    const uint32_t offset = rowOffset(row);
    return offset < mbDataEnd - mbData ? mbData + offset : nullptr;
  }
};

// The decoder core of one worker: the objects that its Factory made for a configuration, and the worker's buffers.
// This class takes a row through one step after the other: codes, colours, transform, formatter.
class HDDecoder {
 public:
  HDDecoder(const UncompInfo_t *uncomp, const CompInfo_t *comp, const struct_vc_id *vcid, ColorVolume volume);
  virtual ~HDDecoder() = default;

  // False when a part is missing for the configuration.
  bool setParameters(const DCTInfo_t &dct, const FormatterInfo_t &raster, const RasterGeometry &geometry,
                     const ICodecResampleData_t &resampling);

  // What all workers of an instance share. One of them makes it, after setParameters.
  virtual std::shared_ptr<const decoder::RowTables> makeTables() const;
  std::shared_ptr<const decoder::RowTables> tables;

  // Decodes macroblock row `currentRow` of `picture` into the raster. Returns KRO_SUCCESS, KRO_ERROR_CODES for a
  // damaged row, or what a formatter or resampler reported.
  int performVLDAndIDCTAndOutputFormatting();

  // Appends the ancillary packets of a picture to `output`, those of the other field left out, and adds their size to
  // `count`, which stays within 256. Returns KRO_SUCCESS, or KRO_ERROR_NO_METADATA when the picture has none.
  static int ExtractMetaData(const uint8_t *header, uint8_t *output, uint32_t *count, picture_header_type kind);

  const PicturePass *picture = nullptr;
  uint32_t currentRow = 0;

 protected:
  bool fullTransform() const { return raster.resolution == DF_RES_FULL || fieldModes; }

  const struct_vc_id &vcid;  // of the instance
  const uint32_t sampleDepth;
  const bool rgbCoded;
  const bool widened;     // a thin picture goes through the resampler
  const bool fieldModes;  // macroblocks choose field or frame coding, and the picture is reduced after the transform
  DCTInfo_t dct;
  FormatterInfo_t raster;

  // Of one macroblock row.
  ruk::memory::buffer<short> samples;  // macroblock data or planar lines
  std::vector<_zelBool> macroblockFlags;

 private:
  // Makes what readSamples needs; false when memory runs short.
  virtual bool setUpTransforms();
  // Fills `samples` and `macroblockFlags` from the codes of a row. Returns KRO_SUCCESS or why not.
  virtual int readSamples(const uint8_t *data);
  int format();
  int widen();

  LineStart<uint8_t> firstLine() const { return geometry.row(picture->outputBase, picture->fieldPass, currentRow); }
  bool lastRow() const { return currentRow + 1 == raster.mbRows; }

  Factory factory;
  RasterGeometry geometry;
  std::unique_ptr<CDCTOutputFormatter> formatter;
  std::unique_ptr<CResampler> resampler;

  // Made by this class's setUpTransforms only.
  std::unique_ptr<CInverseDCT> idct;
  std::unique_ptr<ColorConversionDCT> colorConversion;
  ruk::memory::buffer<short> coefficients;
};
