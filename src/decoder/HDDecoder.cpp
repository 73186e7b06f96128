#include "decoder/HDDecoder.h"

#include <algorithm>

#include "Common/InputOutPutFormater/Factory.h"
#include "Common/types/status.h"

HDDecoder::HDDecoder(const UncompInfo_t *uncomp, const CompInfo_t *comp, const struct_vc_id *vcid, ColorVolume volume)
    : vcid(*vcid),
      sampleDepth(comp->bitDepth),
      widened(comp->codedWidth != comp->width && uncomp->rasterMode != RASTER_MODE_CODED_WIDTH),
      fieldModes(vcid->family == KRO_COMPRESSION_100 && vcid->interlaced) {
  const bool rgbCoded = vcid->family == KRO_COMPRESSION_444;
  Factory factory;
  factory.SetCompressedRGB(rgbCoded);
  formatter =
      factory.NewCDCTOutputFormatter(uncomp->componentType, uncomp->resolution, widened, uncomp->colorSpace, volume);
  if (widened) resampler = factory.NewResampler(uncomp->resolution);
}

bool HDDecoder::setParameters(const DCTInfo_t &dct, const FormatterInfo_t &raster, const RasterGeometry &geometry,
                              const ICodecResampleData_t &resampling) {
  if (!formatter || (widened && !resampler)) return false;
  this->dct = dct;
  this->raster = raster;
  this->geometry = geometry;
  if (formatter->OutputDataFormatSetParameters(&raster) != FMT_OK) return false;
  if (widened && resampler->SetResamplerParameters(&resampling) != 0) return false;
  macroblockFlags.resize(raster.mbColumns);
  return samples.resize(size_t{raster.mbColumns} * dct.blocksPerMB * 64);
}

int HDDecoder::ExtractMetaData(const uint8_t *header, uint8_t *output, uint32_t *count, picture_header_type kind) {
  constexpr uint32_t limit = 256;
  constexpr uint8_t packetMarker = 0xFF;
  const uint8_t length = header[pictureHeader::metadataLength];
  if (!(header[pictureHeader::metadataPresent] & 0x80) || !length) return KRO_ERROR_NO_METADATA;

  const uint8_t *end = header + pictureHeader::scanIndexTag;
  for (const uint8_t *packet = end - length; packet < end && *packet == packetMarker;) {
    const uint32_t size = packet[5] + 7, line = (packet[1] & 0x7F) | (packet[2] & 0x0F) << 7;
    const bool inSecondField = line > 563;
    if (kind == PICTURE_HEADER_FRAME || inSecondField == (kind == PICTURE_HEADER_FIELD2)) {
      if (*count + size > limit) break;
      output = std::copy_n(packet, size, output);
      *count += size;
    }
    packet += size;
  }
  return KRO_SUCCESS;
}
