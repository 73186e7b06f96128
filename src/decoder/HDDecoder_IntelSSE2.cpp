#include "decoder/HDDecoder_IntelSSE2.h"

#include "decoder/FieldMacroblocks.h"
#include "decoder/RowOutput.h"
#include "decoder/RowReader.h"
#include "kro/PictureHeader.h"
#include "kro/status.h"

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
      const transforms::Planes planes{dct.planarWidth, dct.planarRows, 8, false, true};
      const PlanarLines place{samples.data, planarPlaces(planes, {}, Coding::types.data())};
      return read(TransformedBlocks<depth, Coding, PlanarLines>{headers, place});
    }
  }
  return read(TransformedBlocks<depth, Coding, MacroblockData<Coding>>{headers, {samples.data}});
}

uint32_t HDDecoder_IntelSSE2::visibleLines() const {
  const uint32_t lines = vcid.frameCoded ? vcid.height : vcid.height / 2;
  return std::min(16u, lines - 16 * currentRow);
}

HDDecoder_IntelSSE2::RasterLine HDDecoder_IntelSSE2::firstLine() const {
  const DF_BufferFieldOrder_t order = raster.bufferFieldOrder;
  const bool interleaved = order == DF_FIELDS_I_INTERLEAVED || order == DF_FIELDS_P_INTERLEAVED;
  // Lines of a macroblock row. Elsewhere a frame's row covers half of them in each field.
  const size_t lines =
      (interleaved ? 16 : 8) * (vcid.frameCoded ? 1 : 2) / (raster.resolution == DF_RES_QUARTER ? 2 : 1);
  const size_t pitch = raster.outputRowBytes, offset = currentRow * lines * pitch;
  uint8_t *line = picture->outputBase + offset;
  if (splitPlanes) {
    // Lines of low bits are a quarter as long. Those of the whole frame, or of the field, come first.
    line += (interleaved ? vcid.height : vcid.height / 2) * pitch / 4;
    if (interleaved && picture->secondField) line += pitch - pitch / 4;
  }
  return {line, picture->outputBase + offset / 4};
}

int HDDecoder_IntelSSE2::format() {
  if (fieldModes) {
    SwapMBRowsRevert_SSE2(samples.data, raster.mbColumns, macroblockFlags.data());
    DownSampleMBYUV(raster.resolution, raster.bufferFieldOrder, samples.data, raster.mbColumns);
  }
  const RasterLine place = firstLine();
  const OutPutFormattingStruct record{visibleLines() < 16, place.lsbPlane};
  return formatter->ExtractInterleavedDataFromMBData2(samples.data, place.line, raster.width, &record);
}

int HDDecoder_IntelSSE2::widen() {
  if (fieldModes) {
    SwapMBRowsRevertPlanar_SSE2(samples.data, raster.mbColumns, macroblockFlags.data());
    DownSamplePlanarYUV(raster.resolution, raster.bufferFieldOrder, samples.data,
                        reinterpret_cast<uint8_t *>(samples.data), 16 * raster.mbColumns);
  }
  // A field picture keeps all its lines at half resolution, and half of them at a quarter.
  const uint32_t reduction = vcid.frameCoded ? raster.resolution : (raster.resolution + 1) / 2;
  const RasterLine place = firstLine();
  const FilterStruct rows{0, visibleLines() / reduction, place.line, place.lsbPlane};
  return resampler->Resample(samples.data, nullptr, formatter.get(), &rows);
}
