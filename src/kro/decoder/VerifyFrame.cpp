/*
 * Walks a frame much as decoding would, but every row's coefficients overwrite the same scratch
 * buffer, since only the codes matter. The trailers are checked before any picture is opened. Then
 * each picture's rows are read in order, and the bits a row used must lead exactly to the offset
 * of the next. The first failure ends the walk and is returned.
 */
#include "Common/types/status.h"
#include "decoder/RowCoefficients.h"
#include "kro/FrameCRC.h"
#include "kro/decoder/KRODecoder.h"

int KRODecoder::verify_frame(uint16_t id, const uint8_t *frame) {
  // Trailers are sought by the ID in the header, but the caller's buffer has the size of `id`.
  const struct_vc_id *record = find_vcid_struct(id);
  const struct_vc_id *named = find_vcid_struct(uint16_t(pictureHeader::read32(frame + pictureHeader::compressionID)));
  if (record && named && named != record) return KRO_ERROR_NOT_INITIALIZED;
  if (const int status = CheckFrameCRC(frame)) return status;
  if (!record) return KRO_ERROR_UNLISTED_ID;

  const uint32_t count = record->frameCoded ? 1 : 2, rows = catalogue::inMacroblocks(record->height / count);
  const auto tables = std::make_unique<decoder::RowTables>(*record, false);
  std::vector<_zelBool> flags(catalogue::inMacroblocks(record->width));
  std::vector<int16_t> coefficients(flags.size() * 12 * 64);
  for (uint32_t p = 0; p < count; ++p) {
    const std::optional<PicturePass> picture = findPicture(*record, frame, p);
    if (!picture) return KRO_ERROR_BITSTREAM;
    const uint8_t *const end = picture->mbDataEnd;
    for (uint32_t row = 0; row < rows; ++row) {
      const uint8_t *const data = picture->rowData(row);
      if (!data) return KRO_ERROR_CODES;
      const int64_t left = decoder::readCoefficients(*record, *tables, data, end, coefficients.data(), flags.data());
      if (left < 0) return KRO_ERROR_CODES;
      // `left` counts the bits between the row's end and the picture's. With 8000 bits in all and
      // 7000 left, 1000 are used, which round up to 32 words: the next row must start at byte 128.
      const int64_t next = (8 * (end - picture->mbData) - left + 31) / 32 * 4;
      if (row + 1 < rows && next != picture->rowOffset(row + 1)) return KRO_ERROR_MACROBLOCK_INDICES;
    }
  }
  return KRO_SUCCESS;
}
