/*
 * Walks through a picture header section by section and stores its values in `parsed`. Bare names
 * such as headerSize are byte offsets, while the members of `parsed` hold what was read there.
 * ParsePictureHeader places the cursor before the sections, and each section leaves it at its own
 * end.
 */
#include "kro/KROParser.h"

#include "Common/types/PictureHeader.h"
#include "kro/catalogue.h"

using namespace pictureHeader;

int KROParser::ParsePictureHeader(unsigned height) {
  const uint8_t *const header = cursor;
  parsed.headerSize = read32(header + headerSize);
  if (parsed.headerSize != catalogue::headerSizeFor(height)) return KRO_ERROR_BITSTREAM;
  parsed.headerKind = header[headerKind];
  parsed.pictureKind = header[pictureKind];
  parsed.mbFieldModePresent = header[codingFlags] & fieldModesPresent;
  cursor = header + activeLines;
  ParseImageGeometry();

  parsed.compressionID = uint16_t(read32(header + compressionID));
  const struct_vc_id *record = find_vcid_struct(parsed.compressionID);
  if (!record) return KRO_ERROR_PICTURE_KIND;
  parsed.frameCoded = record->frameCoded;
  parsed.colorTransformPresent = header[colorVolume] & colorTransform;
  parsed.colorVolume = ColorVolume(header[colorVolume] & 7);
  cursor = header + identification;
  ParseImageIdentification();
  cursor = header + userData;
  ParseUserData();

  // ParseUserData has left the cursor on the tag, and 2 announces a table of row offsets.
  if (read32(cursor) != 2) return KRO_SUCCESS;
  parsed.scanIndexSize = read32(header + scanIndexSize);
  cursor = header + scanIndexRows;
  ParseImageScanIndex();
  return KRO_SUCCESS;
}

void KROParser::ParseImageGeometry() {
  // Offsets count from the start of this section, so it can be parsed wherever the cursor stands.
  const auto at = [this](Field field) { return cursor + (field - activeLines); };
  parsed.activeLines = uint16_t(read16(at(activeLines)));
  parsed.width = uint16_t(read16(at(width)));
  parsed.activeLines2 = uint16_t(read16(at(activeLinesAgain)));
  // The index is in the top three bits: 0x40 gives 2.
  parsed.bitDepthIndex = *at(bitDepth) >> 5;
  parsed.interlacedFlag = *at(scan) & interlaced;
  cursor = at(compressionID);
}

void KROParser::ParseImageIdentification() {
  for (uint32_t &word : parsed.identification) {
    word = read32(cursor);
    cursor += 4;
  }
  ParseTimeCode();
}

void KROParser::ParseTimeCode() {
  parsed.byte50Bit7 = *cursor >> 7;
  // The time code takes 12 bytes, of which one bit is kept.
  cursor += 12;
}

void KROParser::ParseUserData() { cursor += scanIndexTag - userData; }

void KROParser::ParseImageScanIndex() {
  const uint32_t rows = read16(cursor);
  parsed.scanIndex = cursor + (scanIndex - scanIndexRows);
  // Entries have 4 bytes, so 68 rows move the cursor 272 bytes past the table's start.
  cursor = parsed.scanIndex + 4 * rows;
}
