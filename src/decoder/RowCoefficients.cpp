/*
 * Reads a row with readRow but stops before the transform, so that dequantised coefficients come
 * out instead of samples. The record chooses the coding and depth, and scaleOf stores the flags on
 * the way.
 */
#include "decoder/RowCoefficients.h"

#include "decoder/RowOutput.h"
#include "decoder/RowReader.h"

namespace decoder {
namespace {

template <class Coding>
struct CopiedBlocks : MacroblockHeaders {
  int16_t *coefficients;

  // Blocks move from stream order to their places: in 4:2:2, block 2 of macroblock 1 goes to 64 *
  // (8 * 1 + 4) = 768.
  void finish(int m, uint32_t i, int16_t *block, bool) const {
    std::copy_n(block, 64, coefficients + 64 * (Coding::blocks * size_t(m) + Coding::places[i]));
    // readAC stores only the coefficients it finds, so leftovers would show up in the next
    // macroblock.
    std::fill_n(block, 64, int16_t{0});
  }
};

}  // namespace

int64_t readCoefficients(const struct_vc_id &record, const RowTables &tables, const uint8_t *data, const uint8_t *end,
                         int16_t *coefficients, _zelBool *flags) {
  const MacroblockHeaders headers{flags, record.hasFieldModes()};
  const int columns = int(catalogue::inMacroblocks(record.width));
  if (record.family == KRO_COMPRESSION_444)
    return readRow<10, Coding444>(tables, data, end, columns, CopiedBlocks<Coding444>{headers, coefficients});
  const CopiedBlocks<Coding422> output{headers, coefficients};
  return record.bitDepth == 10 ? readRow<10, Coding422>(tables, data, end, columns, output)
                               : readRow<8, Coding422>(tables, data, end, columns, output);
}

}  // namespace decoder
