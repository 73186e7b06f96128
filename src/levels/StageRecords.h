// What the encoder core hands to its three stages: once per configuration, and with every job.
#pragma once
#include <cstdint>

#include "Common/types/PictureHeader.h"
#include "Common/types/RasterGeometry.h"
#include "Common/types/VcId.h"
#include "Common/types/descriptors.h"
#include "levels/FrameArrays.h"

struct ICodecResampleData_t;

// How quantiser scales are chosen: among sixteen, by a model of each macroblock's bits, or among the powers of 2, by
// counted bits. The public functions always take the latter. The former knows only 4:2:2 coding.
enum _RateControlType : uint32_t { RATE_CONTROL_LLLM = 0, RATE_CONTROL_RDOPT = 1 };

// What an encoder instance tells its core. The core and its stages read the records behind the pointers as long as they
// work.
struct __EncoderInitialize__struct_t_ {
  const struct_vc_id *vcid = nullptr;
  const int32_t *lumaReciprocalWeights = nullptr;  // in scan order
  const int32_t *chromaReciprocalWeights = nullptr;
  const FormatterInfo_t *formatterInfo = nullptr;
  const ICodecResampleData_t *resampleData = nullptr;
  RasterGeometry geometry;

  DF_ComponentType_t componentType = DF_COMPONENT_UCHAR;
  ColorVolume colorVolume = CV_YCBCR_0;
  Kro_Compression_Type compressionType = KRO_COMPRESSION_HD;
  _RateControlType rateControlType = RATE_CONTROL_RDOPT;
  int bitDepth = 8;                 // coded: 8, 10 or 12
  bool resample = false;            // the raster is wider than the coded picture
  bool skipColorTransform = false;  // 4:4:4 coding: leave every macroblock as it comes
};

namespace ratecontrol {
class BitCounter;
}

namespace encoder {

struct CodeTables;

// Read by all handlers of all stages while a frame is encoded; belongs to the encoder core.
struct StageResources : __EncoderInitialize__struct_t_ {
  const CodeTables *codes = nullptr;
  const ratecontrol::BitCounter *bitCounter = nullptr;
  const uint32_t *dcDiffCodes = nullptr;  // code << 8 | length, by the signed DC difference
  FrameArrays *arrays = nullptr;
  uint32_t mbRows = 0, mbColumns = 0;  // of one picture

  uint32_t interleave = 1;  // stage-2 jobs that share a picture
  uint64_t targetBits = 0;  // of one of them

  uint32_t pictures() const { return vcid->frameCoded ? 1 : 2; }
  uint32_t macroblocksPerPicture() const { return mbRows * mbColumns; }
  size_t pictureSize() const { return vcid->frameSize / pictures(); }
  uint32_t headerSize() const { return catalogue::headerSizeFor(vcid->height); }
  // Bytes between the header of a picture and its trailer.
  size_t spaceForRows() const { return pictureSize() - headerSize() - sizeof pictureHeader::Picture_Trailer_Encode; }

  int getNumDCTBlocksInMB() const { return compressionType == KRO_COMPRESSION_444 ? 12 : 8; }
  bool hasFieldModes() const { return vcid->hasFieldModes(); }
  // The last level whose scale fits the macroblock header. Beyond level 7 only pictures that fit no other way go.
  int coarsestLevel() const { return hasFieldModes() ? 9 : 10; }
};

}  // namespace encoder

// A macroblock row on its way from the raster to levels and estimated bits.
struct __InputFormattingFDCT_Job__struct_t_ {
  const uint8_t *source;
  const uint8_t *lsbSource;   // the same in the plane of 2-bit low parts, where the layout has one
  uint32_t sourceMBRowBytes;  // to the next row
  uint32_t firstMacroblock;
  bool lastOfPicture;
};

// The share of a picture's macroblocks that one job chooses levels for.
struct __HDEncMainBodyJobStruct_t_ {
  uint32_t firstMacroblock;  // of the picture
  uint32_t identifier;       // which of its `interleave` shares
};

// A macroblock row on its way from levels to codes.
struct __BitStreamGenJobStruct_t_ {
  uint8_t *output;
  uint32_t bytes;  // that it must fill
  uint32_t firstMacroblock;
};
