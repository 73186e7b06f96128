#pragma once

#include <cstdint>

#include "Common/types/descriptors.h"

// The rules that say which uncompressed buffers go with which compression IDs, and the sizes of both sides.

// Return KRO_SUCCESS or KRO_ERROR_COMBINATION. `componentOrder` is the caller's, not the packed one of the descriptor.
int BaseCheckCompAndUncompInfos(const CompInfo_t *comp, const UncompInfo_t *uncomp, uint32_t colorVolumeFlag,
                                uint32_t componentOrder);
int CheckCompAndUncompInfos(const CompInfo_t *comp, const UncompInfo_t *uncomp, uint32_t colorVolumeFlag,
                            uint32_t componentOrder, bool encoder);

// Width in pixels and rows of the uncompressed buffer, and the bytes of a row without gaps.
void CalcRasterSize(const CompInfo_t *comp, const UncompInfo_t *uncomp, int *width, int *lines);
int CalcRowBytes(const CompInfo_t *comp, const UncompInfo_t *uncomp);

namespace api {

// The parameters of the public functions.
struct Parameters {
  uint32_t compressionID, componentType, colorVolumeFlag, componentOrder, rasterMode, resolution, bufferFieldOrder,
      rowBytes, interFieldGap, width, height;
};

// An accepted configuration.
struct Configuration {
  CompInfo_t comp;
  UncompInfo_t uncomp;
  ColorVolume colorVolume;
  uint32_t rowBytes;
  uint32_t compressedSize, uncompressedSize;
};

bool accepts(uint32_t compressionID);

// Bytes, or 0 when there is no such buffer.
uint32_t compressedSize(uint32_t compressionID, uint32_t width, uint32_t height);
uint32_t uncompressedSize(const Parameters &parameters);

// Returns 0 and fills the configuration, or says what is wrong with the parameters.
int check(const Parameters &parameters, bool encoder, Configuration *configuration);

}  // namespace api
