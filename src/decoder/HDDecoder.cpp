/*
 * Decodes a picture one macroblock row at a time. readSamples turns the row's bits into
 * coefficients and these into samples, then either format writes them out directly or widen sends
 * them through the resampler, which is given the formatter. The constructor picks the parts that
 * depend on the formats, and setParameters must succeed before a row is decoded, since it sizes
 * the buffers and creates the transform. macroblockFlags carries one flag for each macroblock from
 * the bit reader to the later steps.
 */
#include "decoder/HDDecoder.h"

#include <algorithm>

#include "Common/transforms/BaseColorConversionDCT.h"
#include "Common/transforms/BlockTypes.h"
#include "Common/transforms/OptColorConversionDCT.h"
#include "Common/types/MetadataPacket.h"
#include "Common/types/status.h"
#include "decoder/FieldMacroblocks.h"
#include "decoder/RowCoefficients.h"

HDDecoder::HDDecoder(const UncompInfo_t *uncomp, const CompInfo_t *comp, const struct_vc_id *vcid, ColorVolume volume)
    : vcid(*vcid),
      sampleDepth(comp->bitDepth),
      rgbCoded(vcid->family == KRO_COMPRESSION_444),
      widened(comp->codedWidth != comp->width && uncomp->rasterMode != RASTER_MODE_CODED_WIDTH),
      fieldModes(vcid->hasFieldModes()) {
  // Comes before the formatter is requested, so the factory already knows the coding when it
  // chooses one.
  factory.SetCompressedRGB(rgbCoded);
  formatter =
      factory.NewCDCTOutputFormatter(uncomp->componentType, uncomp->resolution, widened, uncomp->colorSpace, volume);
  if (widened) resampler = factory.NewResampler(uncomp->resolution);
}

bool HDDecoder::setParameters(const DCTInfo_t &dct, const FormatterInfo_t &raster, const RasterGeometry &geometry,
                              const ICodecResampleData_t &resampling) {
  // The constructor can't return a status, so a format for which the factory had no formatter or
  // resampler is reported here.
  if (!formatter || (widened && !resampler)) return false;
  this->dct = dct;
  this->raster = raster;
  this->geometry = geometry;
  if (formatter->OutputDataFormatSetParameters(&raster) != FMT_OK) return false;
  if (widened && resampler->SetResamplerParameters(&resampling) != 0) return false;
  macroblockFlags.resize(raster.mbColumns);
  // setUpTransforms reads `dct`, `raster` and the size of `samples`, so it has to run last.
  return samples.resize(size_t{raster.mbColumns} * dct.blocksPerMB * 64) && setUpTransforms();
}

bool HDDecoder::setUpTransforms() {
  // Where the full transform is needed, the reduction is left to format and widen.
  const DF_Resolution_t resolution = fullTransform() ? DF_RES_FULL : raster.resolution;
  // Any depth other than 8 and 10 gets the 12-bit transform.
  idct = sampleDepth == 8    ? factory.NewCInverseDCT8Bit(resolution)
         : sampleDepth == 10 ? factory.NewCInverseDCT10Bit(resolution)
                             : factory.NewCInverseDCT12Bit(resolution);
  idct->SetInverseDCTParameters(&dct);
  if (rgbCoded && SimdDetector::sSIMD_supported)
    colorConversion = std::make_unique<OptColorConversionDCT>();
  else if (rgbCoded)
    colorConversion = std::make_unique<BaseColorConversionDCT>();
  return coefficients.resize(samples.size);
}

std::shared_ptr<const decoder::RowTables> HDDecoder::makeTables() const {
  return std::make_shared<decoder::RowTables>(vcid, false);
}

int HDDecoder::performVLDAndIDCTAndOutputFormatting() {
  const uint8_t *const data = picture->rowData(currentRow);
  // No data for the current row counts as a fault in the codes, and nothing is written for the
  // row.
  if (!data) return KRO_ERROR_CODES;
  if (const int status = readSamples(data)) return status;
  return codecStatus(widened ? widen() : format());
}

int HDDecoder::readSamples(const uint8_t *data) {
  int16_t *const row = coefficients.data;
  if (decoder::readCoefficients(vcid, *tables, data, picture->mbDataEnd, row, macroblockFlags.data()) < 0)
    return KRO_ERROR_CODES;
  // Works in place, before the transform, so the conversion acts on coefficients and not on
  // pixels.
  if (rgbCoded) colorConversion->YCbCr2RGB_dec(row, row, raster.mbColumns, macroblockFlags.data());

  // Planar lines take one macroblock a call.
  const uint32_t perCall = widened ? 1 : raster.mbColumns;
  const uint8_t *const blockTypes = rgbCoded ? BlockTypes_444.data() : BlockTypes_422.data();
  for (uint32_t m = 0; m < raster.mbColumns; m += perCall) {
    // Gives each macroblock its place in the lines: macroblock 3 gets offset 96 at full resolution
    // and 48 at half. When the whole row goes in one call, m is 0 and so is the offset.
    const IDCTStruct place{.planarOffset = 32 * m / (fullTransform() ? DF_RES_FULL : raster.resolution)};
    const auto blocks = uint16_t(perCall * dct.blocksPerMB);
    if (const int status = idct->InverseDCT(row + 64 * dct.blocksPerMB * m, samples.data, blocks, blockTypes, &place))
      return codecStatus(status);
  }
  return KRO_SUCCESS;
}

int HDDecoder::format() {
  if (fieldModes) {
    // The lines must be in frame order before DownSampleMBYUV picks those of one field. At full
    // resolution that second call changes nothing.
    SwapMBRowsRevert_SSE2(samples.data, raster.mbColumns, macroblockFlags.data());
    DownSampleMBYUV(raster.resolution, raster.bufferFieldOrder, samples.data, raster.mbColumns);
  }
  const LineStart place = firstLine();
  const OutPutFormattingStruct record{lastRow(), place.lowBits};
  return formatter->ExtractInterleavedDataFromMBData2(samples.data, place.samples, raster.width, &record);
}

int HDDecoder::widen() {
  if (fieldModes) {
    SwapMBRowsRevertPlanar_SSE2(samples.data, raster.mbColumns, macroblockFlags.data());
    // Overwrites the samples with bytes in the same memory, so at half and quarter resolution the
    // resampler finds 8-bit lines there.
    DownSamplePlanarYUV(raster.resolution, raster.bufferFieldOrder, samples.data,
                        reinterpret_cast<uint8_t *>(samples.data), 16 * raster.mbColumns);
  }
  const LineStart place = firstLine();
  const FilterStruct rows{0, geometry.end(lastRow()), place.samples, place.lowBits};
  return resampler->Resample(samples.data, nullptr, formatter.get(), &rows);
}

// Appends the packets of the wanted field to `output` and adds their size to `*count`, which isn't
// reset here. The caller must set it before the first call, and the limit then covers the sum of
// several calls.
int HDDecoder::ExtractMetaData(const uint8_t *header, uint8_t *output, uint32_t *count, picture_header_type kind) {
  using namespace pictureHeader;
  const uint8_t length = header[metadataLength];
  if (!(header[metadataPresent] & hasMetadata) || !length) return KRO_ERROR_NO_METADATA;

  // The packets lie directly in front of the scan index tag, so the list is found by going back
  // `length` bytes from it; those bytes must belong to the header.
  metadata::Bytes list(header + scanIndexTag - length, length);
  for (metadata::Bytes packet; !(packet = metadata::takePacket(list)).empty();) {
    const picture_header_type otherField =
        metadata::inSecondField(packet) ? PICTURE_HEADER_FIELD1 : PICTURE_HEADER_FIELD2;
    // Only the opposite field is skipped, so a kind that names neither field gets the packets of
    // both.
    if (kind == otherField) continue;
    // Stops at the first packet that doesn't fit instead of cutting it; the ones copied before it
    // stay and the result is still KRO_SUCCESS.
    if (*count + packet.size() > metadata::frameLimit) break;
    output = std::ranges::copy(packet, output).out;
    *count += uint32_t(packet.size());
  }
  return KRO_SUCCESS;
}
