#include "kro/KROParser.h"

#include "Common/types/PictureHeader.h"
#include "Common/types/status.h"
#include "kro/catalogue.h"

using pictureHeader::read32;

int KROParser::ParsePictureHeader(unsigned height) {
  headerSize = read32(cursor + pictureHeader::headerSize);
  if (headerSize != catalogue::headerSizeFor(height)) return KRO_ERROR_BITSTREAM;
  if (!find_vcid_struct(uint16_t(read32(cursor + pictureHeader::compressionID)))) return KRO_ERROR_PICTURE_KIND;
  // Without a table of its own the picture must not be read by the one of an earlier picture.
  if (read32(cursor + pictureHeader::scanIndexTag) != 2) return KRO_ERROR_BITSTREAM;
  scanIndex = cursor + pictureHeader::scanIndex;
  return KRO_SUCCESS;
}
