// Decoder instances that are configured behind the public functions, and so take every field order.
#pragma once

#include <gtest/gtest.h>

#include "kro/decoder/KRODecoder.h"
#include "kro/populate.h"
#include "reference/decode.h"
#include "reference/pictures.h"

using Bytes = std::vector<uint8_t>;

inline model::Record recordOf(const model::Config &c) { return model::findRecord(c.id, int(c.width), int(c.height)); }

inline Bytes randomFrame(const model::Config &c) {
  const model::Record r = recordOf(c);
  return model::writeFrame(r, {}, model::randomPictures(1, r, false));
}

// A raster, or the status that came in its place.
struct Decoded {
  int status;
  Bytes raster;

  // After a failure only the status counts, so two decoders may leave different bytes behind and
  // still compare equal.
  bool operator==(const Decoded &other) const { return status == other.status && (status || raster == other.raster); }
  friend void PrintTo(const Decoded &decoded, std::ostream *out) { *out << "a raster with status " << decoded.status; }
};

// The fill makes stray writes visible: bytes between rows or fields must still be 0xA5 wherever
// the model leaves them alone.
inline Bytes blankRaster(const model::Config &c) { return Bytes(model::rasterOf(c, recordOf(c)).size, 0xA5); }

// Without a third argument a temporary KRODecoder does the work. A caller's own decoder is taken
// by reference, so it stays configured and can be changed and used again afterwards.
template <class Decoder = KRODecoder>
Decoded decodedByInstance(const model::Config &c, const Bytes &frame, Decoder &&decoder = {}) {
  CompInfo_t comp;
  UncompInfo_t uncomp;
  PopulateCompInfo(&comp, c.id, c.width, c.height, c.componentType);
  PopulateUncompInfo(&uncomp, &decoder.colorVolume, c.componentType, c.colorVolumeFlag, c.componentOrder, c.rasterMode,
                     c.resolution, c.fieldOrder);
  decoder.requestedRowBytes = c.rowBytes;
  decoder.requestedInterFieldGap = c.interFieldGap;
  // The steps run in this order, and the first status other than 0 skips the rest and is returned
  // beside the raster.
  Decoded result{decoder.set_io_types(&comp, &uncomp, CODEC_OP_DECODE), blankRaster(c)};
  if (!result.status) result.status = decoder.set_num_resources(2);
  if (!result.status) result.status = decoder.decode_frame(frame.data(), result.raster.data());
  return result;
}

inline Decoded decodedByModel(const model::Config &c, const Bytes &frame) {
  Decoded result{0, blankRaster(c)};
  result.status = model::decodeFrame(c, frame.data(), frame.size(), result.raster);
  return result;
}
