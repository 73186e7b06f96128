/*
 * Turns the codes of one macroblock row into samples in a single pass. readSamples picks a reader
 * by resolution, sample depth and colour coding, and readRow hands each block to a transform while
 * it goes on with later ones. `tables` must be set before a row is read, since both readers
 * dereference it.
 */
#include "decoder/HDDecoder_IntelSSE2.h"

#include "Common/types/status.h"
#include "decoder/RowOutput.h"
#include "decoder/RowReader.h"

using decoder::Coding422;
using decoder::Coding444;

// Prescaled values suit only readBlocks<8>, so this condition has to match the choice that
// readSamples makes.
std::shared_ptr<const decoder::RowTables> HDDecoder_IntelSSE2::makeTables() const {
  return std::make_shared<decoder::RowTables>(vcid, sampleDepth == 8 && fullTransform());
}

// A reduced raster with field modes counts as a full transform, so it goes to readBlocks too.
int HDDecoder_IntelSSE2::readSamples(const uint8_t *data) {
  const auto status = [](bool read) { return read ? KRO_SUCCESS : KRO_ERROR_CODES; };
  if (!fullTransform()) return status(readReducedBlocks(data));
  if (sampleDepth == 8) return status(readBlocks<8, Coding422>(data));
  if (sampleDepth == 10) return status(rgbCoded ? readBlocks<10, Coding444>(data) : readBlocks<10, Coding422>(data));
  return status(rgbCoded ? readBlocks<12, Coding444>(data) : readBlocks<12, Coding422>(data));
}

template <int depth, class Coding>
bool HDDecoder_IntelSSE2::readBlocks(const uint8_t *data) {
  using namespace decoder;
  const MacroblockHeaders headers{macroblockFlags.data(), fieldModes};
  const auto read = [&](const auto &output) {
    // 12-bit rows are read as 10-bit ones, with 7 bits to look up a DC code and 6 extra bits after
    // an escape; only the transform sees depth 12.
    return readRow<std::min(depth, 10), Coding>(*tables, data, picture->mbDataEnd, raster.mbColumns, output) >= 0;
  };
  if constexpr (depth == 8) {
    if (widened) {
      const transforms::Planes planes{dct.planarWidth, dct.planarRows, 8, false, false};
      const PlanarLines place{samples.data, planarPlaces(planes, {})};
      return read(TransformedBlocks<depth, Coding, PlanarLines>{headers, place});
    }
  }
  return read(TransformedBlocks<depth, Coding, MacroblockData<Coding>>{headers, {samples.data}});
}
