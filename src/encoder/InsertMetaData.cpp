/*
 * Copies a list of metadata packets into the headers of a finished frame. The packets are first
 * sorted by picture into local buffers, so an error returns before the frame is touched. Writing
 * them invalidates a picture's CRC, which then gives way to the plain trailer.
 */
#include <algorithm>
#include <cstring>

#include "Common/types/MetadataPacket.h"
#include "Common/types/PictureHeader.h"
#include "Common/types/status.h"
#include "encoder/HDEncoder.h"

namespace {

// Of one picture.
struct Packets {
  uint8_t bytes[metadata::pictureLimit];
  size_t size = 0;
};

}  // namespace

int HDEncoder::InsertMetaData(uint8_t *frame, std::span<const uint8_t> list) const {
  if (!resources.vcid) return KRO_ERROR_NOT_INITIALIZED;
  const bool fields = !resources.vcid->frameCoded;
  metadata::Bytes packet = metadata::takePacket(list);
  if (packet.empty()) return KRO_ERROR_METADATA_INSERTION;

  Packets kept[2];
  for (; !packet.empty(); packet = metadata::takePacket(list)) {
    Packets &to = kept[fields && metadata::inSecondField(packet)];
    // The first packet over a limit ends the collection: later ones are dropped even if they would
    // fit, and those already kept are still written.
    if (to.size + packet.size() > metadata::pictureLimit) break;
    if (kept[0].size + kept[1].size + packet.size() > metadata::frameLimit) break;
    if (fields && !metadata::hasFlag(packet)) return KRO_ERROR_METADATA_INSERTION;
    std::ranges::copy(packet, to.bytes + to.size);
    to.size += packet.size();
  }

  for (uint32_t p = 0; p < pictures(); ++p) {
    using namespace pictureHeader;
    if (fields && !kept[p].size) continue;
    uint8_t *const picture = frame + p * resources.pictureSize();
    picture[metadataPresent] |= hasMetadata;
    picture[metadataLength] = uint8_t(kept[p].size);
    // The packets end right where the scan index tag begins, so a longer set starts earlier in the
    // header.
    std::memcpy(picture + scanIndexTag - kept[p].size, kept[p].bytes, kept[p].size);
    if (picture[codingFlags] & crcPresent) {  // it no longer holds
      picture[codingFlags] &= uint8_t(~crcPresent);
      PutPictureTrailer(resources.pictureSize() - sizeof Picture_Trailer_Encode, picture);
    }
  }
  return KRO_SUCCESS;
}
