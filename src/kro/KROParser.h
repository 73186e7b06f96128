#pragma once

#include <array>
#include <cstdint>

#include "Common/types/descriptors.h"

// Reads the header of a compressed picture. Every operation reads at `cursor` and moves it on; what a parse doesn't
// reach stays as the last one left it.
class KROParser {
 public:
  // `cursor` must stand on the first byte of a picture that holds a header for a frame of `height` lines. Returns 0,
  // KRO_ERROR_BITSTREAM when the header has another size, or KRO_ERROR_PICTURE_KIND for an unknown compression ID. A
  // header without a table of row offsets is no error, and leaves `scanIndex` as it was.
  int ParsePictureHeader(unsigned height);
  // Any trailer will do for decoding: it is CheckFrameCRC that looks at it.
  int ParsePictureTrailer() const { return KRO_SUCCESS; }

  // The sections of a header.
  void ParseImageGeometry();
  void ParseImageIdentification();  // with the time code that follows it
  void ParseTimeCode();
  void ParseUserData();
  void ParseImageScanIndex();  // from the number of rows on, which it believes

  const uint8_t *cursor = nullptr;

  // As the header has them, whatever the instance is configured for.
  struct {
    uint32_t headerSize;  // the macroblock rows begin so many bytes into the picture
    uint8_t headerKind, pictureKind;
    bool mbFieldModePresent;
    uint16_t activeLines, width, activeLines2;
    uint8_t bitDepthIndex;  // 1, 2 or 3 for 8, 10 or 12 bits
    bool interlacedFlag;
    uint16_t compressionID;
    bool frameCoded;  // by the record of that ID
    bool colorTransformPresent;
    ColorVolume colorVolume;
    std::array<uint32_t, 8> identification;
    bool byte50Bit7;  // the first bit of the time code
    uint32_t scanIndexSize;
    const uint8_t *scanIndex;  // offset of each macroblock row from the end of the header: 32 bits, big-endian
  } parsed{};
};
