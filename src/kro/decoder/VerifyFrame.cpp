#include "Common/types/PictureHeader.h"
#include "Common/types/status.h"
#include "decoder/RowReader.h"
#include "kro/FrameCRC.h"
#include "kro/decoder/KRODecoder.h"

using pictureHeader::read32;

namespace {

struct DroppedBlocks {
  bool fieldModes;
  uint32_t scaleOf(int, uint32_t header) const { return header >> 1 & (fieldModes ? 1023 : 2047); }
  void finish(int, uint32_t, int16_t *block, bool) const { std::memset(block, 0, 128); }
};

int64_t bitsBehindRow(const struct_vc_id &record, const decoder::RowTables &tables, const uint8_t *data,
                      const uint8_t *end) {
  using namespace decoder;
  const DroppedBlocks output{record.family == KRO_COMPRESSION_100 && record.interlaced};
  const int columns = int(catalogue::inMacroblocks(record.width));
  if (record.family == KRO_COMPRESSION_444) return readRow<10, Coding444>(tables, data, end, columns, output);
  if (record.bitDepth == 10) return readRow<10, Coding422>(tables, data, end, columns, output);
  return readRow<8, Coding422>(tables, data, end, columns, output);
}

}  // namespace

int KRODecoder::verify_frame(uint16_t id, const uint8_t *frame) {
  if (const int status = CheckFrameCRC(frame)) return status;
  const struct_vc_id *record = find_vcid_struct(id);
  if (!record) return KRO_ERROR_UNLISTED_ID;
  if (read32(frame + pictureHeader::compressionID) != id) return KRO_ERROR_NOT_INITIALIZED;

  const auto tables = std::make_unique<decoder::RowTables>(*record, false);
  const uint32_t pictures = record->frameCoded ? 1 : 2, size = record->frameSize / pictures;
  const uint32_t rows = catalogue::inMacroblocks(record->height / pictures);
  for (const uint8_t *picture = frame; picture != frame + pictures * size; picture += size) {
    cursor = picture;
    if (ParsePictureHeader(record->height)) return KRO_ERROR_BITSTREAM;
    const uint8_t *data = picture + headerSize, *end = picture + size - 4;
    const auto offset = [&](uint32_t row) { return read32(scanIndex + 4 * row) & ~3u; };
    for (uint32_t row = 0; row < rows; ++row) {
      if (offset(row) >= end - data) return KRO_ERROR_CODES;
      const int64_t left = bitsBehindRow(*record, *tables, data + offset(row), end);
      if (left < 0) return KRO_ERROR_CODES;
      const int64_t next = (8 * (end - data) - left + 31) / 32 * 4;
      if (row + 1 < rows && next != offset(row + 1)) return KRO_ERROR_MACROBLOCK_INDICES;
    }
  }
  return KRO_SUCCESS;
}
