/*
 * Turns the two descriptors of a configuration into the settings that codec cores are given. Setup
 * checks the operation, copies the record of the compression ID, works out the macroblock grid,
 * and then derives the formatter, transform, geometry and resampling settings. The order matters,
 * since the later steps read members that the earlier ones fill. Requested row bytes and gap are
 * read in the last step, so a change to them needs another describeRaster.
 */
#include "kro/KROBase.h"

#include <stdexcept>

#include "Common/InputOutPutFormater/SimdDetector.h"
#include "Common/types/status.h"

using catalogue::inMacroblocks;

void KROBase::static_init() {
  if (!SimdDetector::CheckForSIMDSupport()) throw std::runtime_error("SSE4.1 is missing");
}

int KROBase::setup(const CompInfo_t *comp, const UncompInfo_t *uncomp, CodecOperation_t op) {
  if (!comp || (op != metadataOnly && (op != coding || !uncomp))) return KRO_ERROR_OPERATION;
  hasRaster = false;
  // The ID is compared as well because setup_from_vcid can be called on its own and leave another
  // record in place. compInfo is assigned first, since a record of any size takes its width and
  // height from it.
  if (compInfo != *comp || compressionID != comp->compressionID) {
    compInfo = *comp;
    if (const int status = setup_from_vcid(uint16_t(comp->compressionID))) {
      compInfo = {};  // so that the next attempt doesn't take the record for complete
      return status;
    }
  }
  hasRaster = op == coding;
  if (!hasRaster) return KRO_SUCCESS;
  uncompInfo = *uncomp;
  describeRaster();
  return KRO_SUCCESS;
}

void KROBase::describeRaster() {
  codedWidth = compInfo.codedWidth;
  // Coded width mode makes both widths equal, which turns resampling off. Both must be set before
  // resampled() is asked below.
  displayWidth = uncompInfo.rasterMode == RASTER_MODE_CODED_WIDTH ? compInfo.codedWidth : compInfo.width;
  height = compInfo.height;

  // Fields count their own lines: 540 lines in 34 rows of 16 leave 544 - 540 = 4 for padRows. A
  // frame of 1080 lines in 68 rows leaves 8.
  const uint32_t pictureLines = vcid.frameCoded ? vcid.height : height;
  const int reduction = uncompInfo.resolution == DF_RES_FULL ? 0 : uncompInfo.resolution == DF_RES_HALF ? 1 : 2;
  const bool rgbCoded = compInfo.codingFormat == CODING_FORMAT_RGB444;
  const bool decoding = coding == CODEC_OP_DECODE;

  dctInfo.bufferFieldOrder = uncompInfo.bufferFieldOrder;
  dctInfo.resolution = uncompInfo.resolution;
  dctInfo.frameCoded = vcid.frameCoded;
  dctInfo.planarOutput = resampled();
  dctInfo.planarWidth = codedWidth;
  dctInfo.blocksPerMB = rgbCoded ? 12 : 8;

  formatterInfo.bufferFieldOrder = uncompInfo.bufferFieldOrder;
  formatterInfo.componentOrder = uncompInfo.componentOrder;
  formatterInfo.resolution = uncompInfo.resolution;
  formatterInfo.colorSpace = uncompInfo.colorSpace;
  formatterInfo.bitDepth = uint8_t(resampled() ? 10 : compInfo.bitDepth);
  formatterInfo.inputRowBytes = decoding ? 0 : requestedRowBytes;
  formatterInfo.outputRowBytes = decoding ? requestedRowBytes : 0;
  formatterInfo.interFieldGap = requestedInterFieldGap;
  formatterInfo.width = uint16_t(resampled() ? compInfo.width >> reduction : codedWidth);
  formatterInfo.height = uint16_t(resampled() ? vcid.height >> reduction : vcid.height);
  formatterInfo.mbRows = uint16_t(mbRows);
  formatterInfo.mbColumns = uint16_t(mbColumns);
  formatterInfo.padRows = uint16_t(16 * mbRows - pictureLines);
  formatterInfo.frameCoded = vcid.frameCoded;
  formatterInfo.chromaFormat = rgbCoded ? uncompInfo.chromaFormat : compInfo.chromaFormat;
  formatterInfo.matrixConversion = uncompInfo.colorSpace == DF_CS_YCBCR_601;  // pictures are coded as BT.709

  const RasterLayout layout = layoutOf(uncompInfo.componentType, uncompInfo.colorSpace, uncompInfo.componentOrder);
  geometry = RasterGeometry(formatterInfo, layout, requestedRowBytes, displayWidth >> reduction);

  if (!resampled()) return;
  // Field pictures keep twice as many of their lines as frame pictures.
  const int rowReduction = vcid.frameCoded ? reduction : reduction / 2;
  resampleData.direction = decoding;
  resampleData.inputWidth = int32_t(decoding ? codedWidth >> reduction : compInfo.width);
  resampleData.outputWidth = int32_t(decoding ? compInfo.width >> reduction : codedWidth);
  // Half resolution leaves 8 of 16 lines in a frame picture but all 16 in a field picture; quarter
  // resolution leaves 4 and 8.
  resampleData.inputRows = decoding ? 16 >> rowReduction : 16;
  resampleData.filterSet = decoding && compInfo.width == 1280 ? DF_FILTER_960_1280 : DF_FILTER_1440_1920;
  resampleData.raster = formatterInfo;
  resampleData.layout = layout;
}

int KROBase::setup_from_vcid(uint16_t id) {
  const struct_vc_id *record = find_vcid_struct(id);
  if (!record) return KRO_ERROR_PICTURE_KIND;
  // A copy, because an ID of any size gets its dimensions filled in below. An unknown ID has
  // returned by now with the former record intact.
  vcid = *record;
  compressionID = id;
  if (!vcid.fixedFrameSize) {
    vcid.displayWidth = vcid.width = uint16_t(compInfo.codedWidth);
    vcid.height = uint16_t(compInfo.height);
  }
  mbColumns = inMacroblocks(vcid.width);
  mbRows = inMacroblocks(vcid.frameCoded ? vcid.height : vcid.height / 2);
  if (vcid.fixedFrameSize) return KRO_SUCCESS;

  // Relies on every ID without a fixed frame size having an entry in riinfos.
  vcid.frameSize = uint32_t(catalogue::frameSizeFor(*find_riinfo_struct(id), mbColumns, mbRows));
  // 13.4 bits a macroblock for its header and its share of the padding of rows, and the trailer.
  const uint64_t headers = uint64_t(mbColumns) * mbRows * 134 / 10 + 32;
  // A grid of 120 by 68 sets aside 8160 * 134 / 10 + 32 = 109376 bits.
  vcid.bitBudget = 8 * uint64_t(vcid.frameSize - catalogue::headerSizeFor(vcid.height)) - headers;
  return KRO_SUCCESS;
}

unsigned pix_pattern_lenght(DF_ComponentType_t type, DF_ColorSpace_t space, DF_ColorComponentOrder_t order) {
  const RasterLayout layout = layoutOf(type, space, order);
  return unsigned(layout.sampleBytes() * layout.samplesPerPixel);
}
