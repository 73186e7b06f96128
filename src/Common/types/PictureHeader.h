#pragma once

#include <cstdint>

// The header that every compressed picture begins with. All numbers are big-endian.

enum picture_header_type : uint8_t { PICTURE_HEADER_FRAME = 1, PICTURE_HEADER_FIELD1 = 2, PICTURE_HEADER_FIELD2 = 3 };

namespace pictureHeader {

// Offsets of the fields, in bytes.
enum Field : uint32_t {
  headerSize = 0x00,        // 32 bits
  headerKind = 0x04,        // 8: 1 to 3 by the coding family
  pictureKind = 0x05,       // 8: picture_header_type
  codingFlags = 0x06,       // 8
  activeLines = 0x18,       // 16: of this picture
  width = 0x1A,             // 16
  activeLinesAgain = 0x1D,  // 16
  bitDepth = 0x21,          // upper 3 bits: 1, 2 or 3 for 8, 10 or 12
  scan = 0x22,              // 8
  compressionID = 0x28,     // 32
  colorVolume = 0x2C,       // lower 3 bits: ColorVolume
  identification = 0x30,    // 8 x 32, then 12 bytes of time code
  metadataPresent = 0x5F,   // upper bit
  metadataLength = 0x60,    // 8: bytes of the packets with which the user data end
  userData = 0x64,          // 256 bytes
  scanIndexTag = 0x164,     // 32: 2 when the offsets of the macroblock rows follow
  scanIndexSize = 0x168,    // 32: bytes from the next field to the end of the offsets
  scanIndexRows = 0x16C,    // 16
  scanIndex = 0x170         // 32 for each row, from the end of the header
};

constexpr uint8_t crcPresent = 0x10;                     // of codingFlags: a CRC takes the place of the end marker
constexpr uint8_t fieldModesPresent = 0x20;              // of codingFlags: macroblocks choose field or frame coding
constexpr uint8_t colorTransform = 0x40;                 // of colorVolume: macroblocks can hold Y, Cb, Cr for R, G, B
constexpr uint8_t hasMetadata = 0x80;                    // of metadataPresent
constexpr uint8_t interlaced = 0x04;                     // of scan
constexpr uint32_t Picture_Trailer_Encode = 0x600DC0DE;  // last 4 bytes of a picture

inline uint32_t read16(const uint8_t *at) { return uint32_t(at[0] << 8 | at[1]); }
inline uint32_t read32(const uint8_t *at) { return read16(at) << 16 | read16(at + 2); }

}  // namespace pictureHeader
