#pragma once

#include <cstdint>

// Reads the header of a compressed picture.
class KROParser {
 public:
  // `cursor` must stand on the first byte of a picture that holds a header for a frame of `height` lines. Returns 0,
  // KRO_ERROR_BITSTREAM when the header has another size or no table of row offsets, or KRO_ERROR_PICTURE_KIND for an
  // unknown compression ID.
  int ParsePictureHeader(unsigned height);

 protected:
  const uint8_t *cursor = nullptr;
  uint32_t headerSize = 0;             // the macroblock rows begin so many bytes into the picture
  const uint8_t *scanIndex = nullptr;  // offset of each macroblock row from there: 32 bits, big-endian
};
