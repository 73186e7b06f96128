/*
 * Turns the loose parameters of the public functions into descriptors. One function describes the
 * caller's raster: it folds orders that differ only in colour volume into one packing and keeps
 * the difference in the volume. The other looks up the record of a compression ID and takes the
 * sizes from it or, where the frame size isn't fixed, from the caller. Enumeration values are cast
 * without a check.
 */
#include "kro/populate.h"

#include "kro/catalogue.h"

namespace {

// How the orders that only colour volumes tell apart are packed.
DF_ColorComponentOrder_t packedOrder(uint32_t order) {
  return order == DF_ORDER_YCBCR444 || order == DF_ORDER_YCBCR444_ALT ? DF_ORDER_RGB
         : order == DF_ORDER_YCBYCR_ALT                               ? DF_ORDER_YCBYCR
         : order == DF_ORDER_CBYCRY_ALT                               ? DF_ORDER_CBYCRY
                                                                      : DF_ColorComponentOrder_t(order);
}

// Flags that a raster can't have count as the most general volume of its kind.
ColorVolume volumeOf(uint32_t componentOrder, uint32_t flag, bool is422) {
  if (componentOrder == DF_ORDER_YCBCR444_ALT) return CV_YCBCR_5;
  if (!is422 && componentOrder != DF_ORDER_YCBCR444) return flag == 1u << CV_RGB_1 ? CV_RGB_1 : CV_RGB_3;
  for (const ColorVolume volume : {CV_YCBCR_0, CV_YCBCR_2, CV_YCBCR_4})
    if (flag == 1u << volume) return volume;
  // A flag with several bits set, or that of an RGB volume, equals none of the three above and
  // ends here too.
  return is422 ? CV_YCBCR_5 : CV_YCBCR_4;
}

}  // namespace

int PopulateUncompInfo(UncompInfo_t *info, ColorVolume *colorVolume, uint32_t componentType, uint32_t colorVolumeFlag,
                       uint32_t componentOrder, uint32_t rasterMode, uint32_t resolution, uint32_t bufferFieldOrder) {
  // Only the packing goes on from here; volumeOf still needs the order as it came, because a
  // packed DF_ORDER_YCBCR444 is DF_ORDER_RGB and would get an RGB volume.
  const DF_ColorComponentOrder_t order = packedOrder(componentOrder);
  const bool is422 = order & (DF_ORDER_YCBYCR | DF_ORDER_CBYCRY), three = order & (DF_ORDER_RGB | DF_ORDER_BGR);
  info->colorSpace = is422 ? DF_CS_YCBCR_709 : DF_CS_RGB;
  info->componentOrder = order;
  info->chromaFormat = is422 ? CHROMA_FORMAT_422 : three ? CHROMA_FORMAT_444 : CHROMA_FORMAT_4444;
  info->resolution = DF_Resolution_t(resolution);
  info->componentType = DF_ComponentType_t(componentType);
  info->bufferFieldOrder = DF_BufferFieldOrder_t(bufferFieldOrder);
  info->rasterMode = rasterMode == RASTER_MODE_CODED_WIDTH ? RASTER_MODE_CODED_WIDTH : RASTER_MODE_FULL_WIDTH;
  *colorVolume = volumeOf(componentOrder, colorVolumeFlag, is422);
  return KRO_SUCCESS;
}

int PopulateCompInfo(CompInfo_t *info, uint32_t compressionID, uint32_t width, uint32_t height,
                     uint32_t componentType) {
  const struct_vc_id *record = find_vcid_struct(uint16_t(compressionID));
  // A fixed frame size without a display width is refused like an unknown ID; otherwise `width`
  // would become 0 below.
  if (!record || (record->fixedFrameSize && !record->displayWidth)) return KRO_ERROR_COMPRESSION_ID;

  const bool deep = componentType == DF_COMPONENT_USHORT_2_14 || componentType == DF_COMPONENT_USHORT_12_4;
  info->compressionID = record->compressionID;
  info->fieldCount = record->interlaced ? 2 : 1;
  info->width = record->fixedFrameSize ? record->displayWidth : width;
  info->codedWidth = record->fixedFrameSize ? record->width : width;
  // The record's height covers both fields, so 1080 interlaced lines become 540 here, while the
  // caller's height is taken as it stands.
  info->height = record->fixedFrameSize ? record->height / info->fieldCount : height;
  info->codingFormat = record->family == KRO_COMPRESSION_444 ? CODING_FORMAT_RGB444 : CODING_FORMAT_YCBCR422;
  info->colorSpace = record->family == KRO_COMPRESSION_444 ? DF_CS_RGB : DF_CS_YCBCR_709;
  info->chromaFormat = record->family == KRO_COMPRESSION_444 ? CHROMA_FORMAT_444 : CHROMA_FORMAT_422;
  // The 10-bit IDs of any size keep the depth of deeper samples.
  info->bitDepth = !record->fixedFrameSize && record->bitDepth == 10 && deep ? 12 : record->bitDepth;
  return KRO_SUCCESS;
}
