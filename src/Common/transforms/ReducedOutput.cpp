#include "Common/transforms/ReducedOutput.h"

#include <cstring>

namespace transforms {

ReducedOutput::ReducedOutput(const DCTInfo_t &info, const IDCTStruct &idct, const unsigned char *blockTypes, int depth,
                             bool simd)
    : half(info.resolution == DF_RES_HALF), planar(info.planarOutput) {
  const bool fullSize = info.altScaling, bothFields = idct.planarLayout2 && !planar && !fullSize;
  const bool oneField = (info.frameCoded || fullSize) && !bothFields;
  const auto order = info.bufferFieldOrder;
  const bool second = oneField && (order == DF_FIELDS_I_FIELD2_ONLY || order == DF_FIELDS_P_FIELD2_ONLY);
  const uint8_t f = second && (info.frameCoded || depth != 8);

  count = (oneField ? 4 : 8) / (half ? 1 : 2);
  evenFirst = !oneField;
  if (half)
    pairs = {{{0, 0}, {2, 0}, {4, 0}, {6, 0}, {1, 0}, {3, 0}, {5, 0}, {7, 0}}};
  else if (oneField)
    pairs = {{{0, 2}, {4, 6}}};
  else if (!bothFields)
    pairs = {{{0, 1}, {4, 5}, {2, 3}, {6, 7}}};
  else if (depth == 8)
    pairs = {{{0, 2}, {1, 3}, {4, 6}, {5, 7}}};
  else
    pairs = {{{0, 1}, {2, 3}, {4, 5}, {6, 7}}};
  for (RowPair &pair : pairs) pair = {uint8_t(pair.first + f), uint8_t(pair.second + f)};

  roundUp = bothFields || fullSize;
  cutBits = depth == 8 ? 6 * roundUp : 6 * (simd && !fullSize && (oneField || bothFields));
  if (planar) {
    const int n = half ? 2 : 4;
    const uint32_t rows = info.planarRows / n * (info.frameCoded ? 1 : 2);
    const bool crFirst = depth != 8 || (idct.planarLayout && !idct.planarLayout2);
    const bool inTurn = depth == 8 && simd && (isCbThenCr(blockTypes + 4) || isCbThenCr(blockTypes + 6));
    places = planarPlaces({info.planarWidth / n, rows, 8 / n, crFirst, inTurn}, idct);
  }
}

// At quarter resolution every second lane holds a sample: for luma the mean of two columns of both rows.
Short8 ReducedOutput::reducedRow(const HalfWidthRows &samples, int k, bool luma) const {
  const Short8 first = Short8::load(samples.rows[pairs[k].first]), second = Short8::load(samples.rows[pairs[k].second]);
  if (half || !luma) return first;
  const Short8 column = ((first >> cutBits) + (second >> cutBits) + Short8(roundUp)) >> 1;
  return (column + nextLane(column) + Short8(1)) >> 1 << cutBits;
}

void ReducedOutput::store(const HalfWidthRows &samples, bool luma, short *dst, unsigned i, unsigned blocks,
                          unsigned apart) const {
  const int width = half ? 4 : 2;
  for (int k = 0; k < count; ++k) {
    alignas(16) int16_t rows[8];
    const Short8 row = reducedRow(samples, k, luma);
    (half ? row : evenLanes(row)).store(rows);
    for (unsigned b = 0; b < blocks; ++b) {
      const int16_t *from = rows + b * width;
      const unsigned block = i + b * apart;
      if (planar) {
        const int y = evenFirst ? k % (count / 2) * 2 + k / (count / 2) : k;
        uint8_t *line = reinterpret_cast<uint8_t *>(dst) + places[block % 8].row(y, count);
        for (int x = 0; x < width; ++x) line[x] = uint8_t(from[x] >> 6);
      } else if (half) {
        std::memcpy(dst + 64 * block + 4 * k, from, 8);
      } else {  // two rows, then four zeros
        short *group = dst + 64 * block + k / 2 * 8;
        if (k % 2 == 0) std::memset(group, 0, 16);
        std::memcpy(group + k % 2 * 2, from, 4);
      }
    }
  }
}

void ReducedOutput::storeFullSize(const HalfWidthRows &samples, bool luma, short *dst, unsigned blocks) const {
  for (int k = 0; k < (luma ? count : 8); ++k) {
    const int y = luma ? pairs[k].first : k, repeated = luma && !half ? 4 : 2;
    alignas(16) int16_t row[8];
    (luma ? reducedRow(samples, k, luma) : Short8::load(samples.rows[y])).store(row);
    for (unsigned b = 0; b < blocks; ++b)
      for (int x = 0; x < 8; ++x) dst[64 * b + 8 * y + x] = row[4 * b + x / repeated * repeated / 2];
  }
}

}  // namespace transforms
