#include "decoder/HDDecoder_IntelSSE2.h"

#include "Common/types/PictureHeader.h"
#include "Common/types/status.h"
#include "decoder/FieldMacroblocks.h"
#include "decoder/RowOutput.h"
#include "decoder/RowReader.h"

using decoder::Coding422;
using decoder::Coding444;

std::shared_ptr<const decoder::RowTables> HDDecoder_IntelSSE2::makeTables() const {
  return std::make_shared<decoder::RowTables>(vcid, sampleDepth == 8 && fullTransform());
}

int HDDecoder_IntelSSE2::performVLDAndIDCTAndOutputFormatting() {
  const uint32_t offset = pictureHeader::read32(picture->scanIndex + 4 * currentRow) & ~3u;
  if (offset >= size_t(picture->mbDataEnd - picture->mbData)) return KRO_ERROR_CODES;
  if (!readSamples(picture->mbData + offset)) return KRO_ERROR_CODES;
  return codecStatus(widened ? widen() : format());
}

bool HDDecoder_IntelSSE2::readSamples(const uint8_t *data) {
  const bool rgbCoded = vcid.family == KRO_COMPRESSION_444;
  if (sampleDepth == 8) return readSamples<8, Coding422>(data);
  if (sampleDepth == 10) return rgbCoded ? readSamples<10, Coding444>(data) : readSamples<10, Coding422>(data);
  return rgbCoded ? readSamples<12, Coding444>(data) : readSamples<12, Coding422>(data);
}

template <int depth, class Coding>
bool HDDecoder_IntelSSE2::readSamples(const uint8_t *data) {
  using namespace decoder;
  const MacroblockHeaders headers{macroblockFlags.data(), fieldModes};
  const auto read = [&](const auto &output) {
    return readRow<std::min(depth, 10), Coding>(*tables, data, picture->mbDataEnd, raster.mbColumns, output) >= 0;
  };
  if constexpr (depth < 12) {  // no reduced raster has 12 bits
    if (!fullTransform()) {
      const transforms::ReducedOutput output(dct, {}, Coding::types.data(), depth, true);
      // The resampler's lines consist of bytes then.
      const size_t step = widened ? 8 / raster.resolution : 64 * Coding::blocks;
      return read(ReducedBlocks<depth, Coding>{headers, output, samples.data, step, widened ? step / 2 : step});
    }
  }
  if constexpr (depth == 8) {
    if (widened) {
      const transforms::Planes planes{dct.planarWidth, dct.planarRows, 8, false, false};
      const PlanarLines place{samples.data, planarPlaces(planes, {})};
      return read(TransformedBlocks<depth, Coding, PlanarLines>{headers, place});
    }
  }
  return read(TransformedBlocks<depth, Coding, MacroblockData<Coding>>{headers, {samples.data}});
}

int HDDecoder_IntelSSE2::format() {
  if (fieldModes) {
    SwapMBRowsRevert_SSE2(samples.data, raster.mbColumns, macroblockFlags.data());
    DownSampleMBYUV(raster.resolution, raster.bufferFieldOrder, samples.data, raster.mbColumns);
  }
  const LineStart place = firstLine();
  const OutPutFormattingStruct record{lastRow(), place.lowBits};
  return formatter->ExtractInterleavedDataFromMBData2(samples.data, place.samples, raster.width, &record);
}

int HDDecoder_IntelSSE2::widen() {
  if (fieldModes) {
    SwapMBRowsRevertPlanar_SSE2(samples.data, raster.mbColumns, macroblockFlags.data());
    DownSamplePlanarYUV(raster.resolution, raster.bufferFieldOrder, samples.data,
                        reinterpret_cast<uint8_t *>(samples.data), 16 * raster.mbColumns);
  }
  const LineStart place = firstLine();
  const FilterStruct rows{0, geometry.end(lastRow()), place.samples, place.lowBits};
  return resampler->Resample(samples.data, nullptr, formatter.get(), &rows);
}
