/*
 * Computes CRCs over big-endian words and checks the last word of each picture in a frame. The
 * picture size comes from the catalogue record.
 */
#include "kro/FrameCRC.h"

#include <cstdio>

#include "Common/types/PictureHeader.h"
#include "Common/types/status.h"
#include "kro/catalogue.h"

using pictureHeader::read32;

uint32_t GetCRC32(uint32_t crc, uint32_t word) {
  crc ^= word;
  // Each turn shifts out the top bit and, if it was set, subtracts the polynomial by XOR.
  for (int bit = 0; bit < 32; ++bit) crc = crc << 1 ^ (crc >> 31 ? 0x04C11DB7 : 0);
  return crc;
}

uint32_t GetBufferCRC32(const uint8_t *buffer, uint32_t length, uint32_t crc) {
  if (!buffer || length == 0 || length % 4) return 0;
  for (uint32_t at = 0; at < length; at += 4) crc = GetCRC32(crc, read32(buffer + at));
  std::putchar('\n');
  return crc;
}

int CheckFrameCRC(const uint8_t *frame) {
  const uint32_t id = read32(frame + pictureHeader::compressionID);
  // Larger IDs are refused first, because the cast would cut them down to some other ID.
  const struct_vc_id *record = id > 0xFFFF ? nullptr : find_vcid_struct(uint16_t(id));
  if (!record || !record->fixedFrameSize) return KRO_ERROR_CRC;

  const uint32_t pictures = record->frameCoded ? 1 : 2, size = record->frameSize / pictures;
  for (uint32_t i = 0; i < pictures; ++i) {
    const uint8_t *picture = frame + i * size;
    const bool hasCRC = picture[pictureHeader::codingFlags] & pictureHeader::crcPresent;
    // The CRC covers all but the picture's last 4 bytes, which hold the CRC itself.
    const uint32_t expected = hasCRC ? GetBufferCRC32(picture, size - 4, 0) : pictureHeader::Picture_Trailer_Encode;
    if (read32(picture + size - 4) != expected) return KRO_ERROR_CRC;
  }
  return KRO_SUCCESS;
}
