#pragma once

#include <cstdint>

#include "kro.h"

// Index of a colour volume; the public flag is 1 << index. It stands in every picture header.
enum ColorVolume : uint32_t { CV_YCBCR_0, CV_RGB_1, CV_YCBCR_2, CV_RGB_3, CV_YCBCR_4, CV_YCBCR_5 };

// What an instance is set up for.
enum CodecOperation_t : uint32_t { CODEC_OP_ENCODE = 1, CODEC_OP_DECODE = 2 };

// Components that a pixel has on average in a 4:2:2 raster or picture, or exactly in the others.
enum ChromaFormat : uint32_t { CHROMA_FORMAT_422 = 1, CHROMA_FORMAT_444 = 2, CHROMA_FORMAT_4444 = 4 };

enum CodingFormat : uint32_t { CODING_FORMAT_YCBCR422 = 0x2000, CODING_FORMAT_RGB444 = 0x10000000 };

// The caller's uncompressed buffer.
struct UncompInfo_t {
  DF_ColorSpace_t colorSpace;
  DF_ColorComponentOrder_t componentOrder;  // as packed: never one of the orders from DF_ORDER_YCBCR444 on
  ChromaFormat chromaFormat;
  DF_Resolution_t resolution;
  DF_ComponentType_t componentType;
  DF_BufferFieldOrder_t bufferFieldOrder;
  KRO_RasterMode_t rasterMode;
};

// The compressed side of a configuration: one compression ID and, where that leaves it open, the caller's raster.
struct CompInfo_t {
  uint32_t compressionID;
  uint32_t fieldCount;  // 2 for interlaced rasters
  uint32_t width;       // of the whole picture
  uint32_t codedWidth;  // narrower than `width` for the thin rasters
  uint32_t height;      // lines of a field
  CodingFormat codingFormat;
  uint32_t bitDepth;  // of the coded samples: 8, 10 or 12

  bool operator==(const CompInfo_t &) const = default;
};

// Fill the descriptors from the parameters of the public functions, which must be values of their enumerations.
// PopulateCompInfo returns KRO_ERROR_COMPRESSION_ID for an ID that it doesn't know.
int PopulateUncompInfo(UncompInfo_t *info, ColorVolume *colorVolume, uint32_t componentType, uint32_t colorVolumeFlag,
                       uint32_t componentOrder, uint32_t rasterMode, uint32_t resolution, uint32_t bufferFieldOrder);
int PopulateCompInfo(CompInfo_t *info, uint32_t compressionID, uint32_t width, uint32_t height, uint32_t componentType);

// Whether the raster of an ID is the caller's to choose.
bool KRO_IsCompressionIDIsKroRI(uint32_t compressionID);
