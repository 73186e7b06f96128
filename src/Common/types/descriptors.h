#pragma once

#include <cstdint>

#include "kro.h"

// Index of a colour volume; the public flag is 1 << index. It stands in every picture header.
enum ColorVolume : uint32_t { CV_YCBCR_0, CV_RGB_1, CV_YCBCR_2, CV_RGB_3, CV_YCBCR_4, CV_YCBCR_5 };

// What an instance is set up for. No host asks for the last two, which need no raster.
enum CodecOperation_t : uint32_t {
  CODEC_OP_ENCODE = 1,
  CODEC_OP_DECODE = 2,
  CODEC_OP_ENCODE_METADATA = 4,
  CODEC_OP_DECODE_METADATA = 8
};

// How much chroma a raster or picture has. Configurations lead to the first three only.
enum ChromaFormat : uint32_t {
  CHROMA_FORMAT_422 = 1,
  CHROMA_FORMAT_444 = 2,
  CHROMA_FORMAT_4444 = 4,
  CHROMA_FORMAT_420_FIELDS = 8,  // the lines of each field have Cr and Cb in turn
  CHROMA_FORMAT_411 = 32,
  CHROMA_FORMAT_420 = 256,
  CHROMA_FORMAT_420_ALT = 512
};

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
  DF_ColorSpace_t colorSpace;
  ChromaFormat chromaFormat;
  uint32_t bitDepth;  // of the coded samples: 8, 10 or 12

  bool operator==(const CompInfo_t &) const = default;
};

// Whether the raster of an ID is the caller's to choose.
constexpr bool KRO_IsCompressionIDIsKroRI(uint32_t id) { return id >= 1270 && id <= 1274; }
