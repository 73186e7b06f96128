#pragma once

#include "Common/types/descriptors.h"

// Fill the descriptors from the parameters of the public functions, which must be values of their enumerations.
// PopulateCompInfo returns KRO_ERROR_COMPRESSION_ID for an ID that it doesn't know.
int PopulateUncompInfo(UncompInfo_t *info, ColorVolume *colorVolume, uint32_t componentType, uint32_t colorVolumeFlag,
                       uint32_t componentOrder, uint32_t rasterMode, uint32_t resolution, uint32_t bufferFieldOrder);
int PopulateCompInfo(CompInfo_t *info, uint32_t compressionID, uint32_t width, uint32_t height, uint32_t componentType);
