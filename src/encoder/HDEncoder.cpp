#include "encoder/HDEncoder.h"

#include <algorithm>
#include <cstring>

#include "encoder/FitPicture.h"
#include "kro/FormatterInfo.h"
#include "kro/PictureHeader.h"

void HDEncoder::InitializeEncoder(const __EncoderInitialize__struct_t_ &setup) {
  static_cast<__EncoderInitialize__struct_t_ &>(resources) = setup;
  codes.emplace(*setup.vcid);
  resources.codes = &*codes;
  bitCounter.emplace(*codes);
  resources.bitCounter = &*bitCounter;
  resources.dcDiffCodes = &codes->dcCodes[encoder::CodeTables::dcRange];
  resources.arrays = &arrays;
  resources.interlaced = setup.vcid->interlaced;
  resources.mbRows = setup.formatterInfo->mbRows;
  resources.mbColumns = setup.formatterInfo->mbColumns;

  const uint32_t macroblocks = pictures() * macroblocksPerPicture();
  arrays.resize(macroblocks, setup.compressionType == KRO_COMPRESSION_444 ? 12 : 8);
  rowOffsets.resize(pictures() * (resources.mbRows + 1));
}

void HDEncoder::CreateResources(uint32_t threads) {
  // Four bands for each thread keep all of them busy to the end.
  const uint32_t bandsPerPicture = threads == 1 ? 1 : std::min(resources.mbRows, 4 * threads / pictures());
  bands.clear();
  for (uint32_t picture = 0; picture < pictures(); ++picture)
    for (uint32_t i = 0; i < bandsPerPicture; ++i) {
      const uint32_t first = resources.mbRows * i / bandsPerPicture;
      bands.push_back({picture, first, resources.mbRows * (i + 1) / bandsPerPicture - first});
    }

  // An odd number of threads can share each of two pictures.
  resources.interleave = threads % pictures() ? threads : threads / pictures();
  resources.targetBits = resources.vcid->bitBudget / resources.interleave;
  rateStage.work.pieces.clear();
  for (uint32_t picture = 0; picture < pictures(); ++picture)
    for (uint32_t i = 0; i < resources.interleave; ++i)
      rateStage.work.pieces.push_back({picture * macroblocksPerPicture(), i});

  inputStage.create(resources, threads);
  rateStage.create(resources, threads);
  codeStage.create(resources, threads);
}

__InputFormattingFDCT_Job__struct_t_ HDEncoder::inputOf(const Band &band, const uint8_t *frame) const {
  const FormatterInfo_t &raster = *resources.formatterInfo;
  const size_t rowBytes = raster.inputRowBytes, rasterBytes = rowBytes * raster.height;
  const bool split = resources.componentType == DF_COMPONENT_10BIT_2_8;
  const bool secondFieldFirst = raster.bufferFieldOrder == DF_FIELDS_I_STACKED_F2_FIRST ||
                                raster.bufferFieldOrder == DF_FIELDS_P_STACKED_F2_FIRST;
  const bool stacked = secondFieldFirst || raster.bufferFieldOrder == DF_FIELDS_I_STACKED ||
                       raster.bufferFieldOrder == DF_FIELDS_P_STACKED;

  // A split raster, or each field of a stacked one, begins with its plane of low parts, a quarter of the other's size.
  const size_t lowBytes = split ? rasterBytes / (stacked ? 8 : 4) : 0;
  const uint8_t *lines = frame + lowBytes, *lowBits = frame;
  if (stacked && pictures() == 2 && band.picture != secondFieldFirst) {
    const size_t fieldBytes = rasterBytes / 2 + raster.interFieldGap;
    lines += fieldBytes, lowBits += fieldBytes;
  } else if (!stacked) {
    lines += band.picture * rowBytes, lowBits += band.picture * rowBytes / 4;
  }

  const size_t mbRowBytes = (stacked ? 8 : 16) * pictures() * rowBytes;
  return {lines + band.firstRow * mbRowBytes,
          lowBits + band.firstRow * mbRowBytes / 4,
          uint32_t(mbRowBytes),
          firstMacroblock(band),
          band.rowCount,
          band.firstRow + band.rowCount == resources.mbRows};
}

int HDEncoder::layOut(uint8_t *start, uint32_t picture) {
  const uint32_t headerSize = catalogue::headerSizeFor(resources.vcid->height);
  const uint32_t endMarker = __builtin_bswap32(pictureHeader::endMarker);
  const size_t space = pictureSize() - headerSize - sizeof endMarker;
  uint32_t *const offsets = rowOffsetsOf(picture);
  if (!encoder::fitPicture(resources, picture * macroblocksPerPicture(), space, offsets)) return KRO_ERROR_OVERFLOW;

  PutPictureHeader(start, picture);
  const uint32_t used = offsets[resources.mbRows];
  std::memset(start + headerSize + used, 0, space - used);
  std::memcpy(start + headerSize + space, &endMarker, sizeof endMarker);
  return 0;
}

int HDEncoder::doEncoding(const uint8_t *input, uint8_t *output) {
  inputStage.work.pieces.clear();
  for (const Band &band : bands) inputStage.work.pieces.push_back(inputOf(band, input));
  if (const int status = inputStage.run(foreman)) return status;
  if (const int status = rateStage.run(foreman)) return status;

  for (uint32_t picture = 0; picture < pictures(); ++picture)
    if (const int status = layOut(output + picture * pictureSize(), picture)) return status;

  uint8_t *const firstRow = output + catalogue::headerSizeFor(resources.vcid->height);
  codeStage.work.pieces.clear();
  for (const Band &band : bands)
    codeStage.work.pieces.push_back({firstRow + band.picture * pictureSize(),
                                     rowOffsetsOf(band.picture) + band.firstRow, firstMacroblock(band), band.rowCount});
  return codeStage.run(foreman);
}
