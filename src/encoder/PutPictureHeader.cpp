/*
 * Writes the header of one picture from the catalogue record, the setup and the row offsets. The
 * offsets must be final by then, since they are copied into the scan index at the end. Bytes that
 * no field covers stay zero from the initial clearing.
 */
#include <cstring>

#include "Common/types/FormatterInfo.h"
#include "Common/types/PictureHeader.h"
#include "encoder/HDEncoder.h"

namespace {

enum HeaderKind : uint8_t { HEADER_HD = 1, HEADER_THIN_OR_444 = 2, HEADER_ANY_SIZE = 3 };

}  // namespace

void HDEncoder::PutPictureHeader(uint8_t *header, uint32_t picture) const {
  const struct_vc_id &vcid = *resources.vcid;
  const uint32_t size = resources.headerSize();
  const uint32_t *const offsets = rowOffsetsOf(picture);
  std::memset(header, 0, size);
  // Most significant byte first: 1080 in two bytes is stored as 0x04, 0x38.
  const auto put = [header](size_t at, int bytes, uint32_t value) {
    while (bytes--) header[at++] = uint8_t(value >> 8 * bytes);
  };

  const bool hd = vcid.family == KRO_COMPRESSION_HD, rgbCoded = vcid.family == KRO_COMPRESSION_444;
  const uint32_t lines = resources.formatterInfo->height / pictures();
  put(pictureHeader::headerSize, 4, size);
  put(pictureHeader::headerKind, 1, !vcid.fixedFrameSize ? HEADER_ANY_SIZE : hd ? HEADER_HD : HEADER_THIN_OR_444);
  put(pictureHeader::pictureKind, 1,
      vcid.frameCoded ? uint32_t(PICTURE_HEADER_FRAME) : PICTURE_HEADER_FIELD1 + picture);
  put(pictureHeader::codingFlags, 2, 0x80A0 | uint32_t(resources.hasFieldModes()) << 13);
  put(pictureHeader::activeLines, 2, lines);
  put(pictureHeader::width, 2, resources.formatterInfo->width);
  put(pictureHeader::activeLinesAgain, 2, lines);
  // The top three bits hold 1, 2 or 3 for 8, 10 or 12 bits, which makes the byte 0x38, 0x58 or
  // 0x78.
  put(pictureHeader::bitDepth, 1, uint32_t(resources.bitDepth / 2 - 3) << 5 | 0x18);
  put(pictureHeader::scan, 1, vcid.interlaced ? 0x88 | pictureHeader::interlaced : 0x88);
  put(pictureHeader::compressionID, 4, vcid.compressionID);
  put(pictureHeader::colorVolume, 1, uint32_t(vcid.frameCoded) << 7 | uint32_t(rgbCoded) << 6 | resources.colorVolume);
  put(pictureHeader::metadataPresent, 1, 1);  // a fixed bit; the user data hold nothing
  put(pictureHeader::scanIndexTag, 4, 2);
  // The size counts its own successor field of 4 bytes and one offset for each row: 68 rows give
  // 276.
  put(pictureHeader::scanIndexSize, 4, 4 + 4 * resources.mbRows);
  put(pictureHeader::scanIndexRows, 4, resources.mbRows << 16 | 16);
  for (uint32_t row = 0; row < resources.mbRows; ++row) put(pictureHeader::scanIndex + 4 * row, 4, offsets[row]);
}
