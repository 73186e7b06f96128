#include "Common/transforms/ReducedOutput.h"

#include <cstring>

namespace transforms {

ReducedOutput::ReducedOutput(const DCTInfo_t &info, const IDCTStruct &idct, const unsigned char *blockTypes, int depth,
                             bool cutMeans)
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
  cutBits = depth == 8 ? 6 * roundUp : 6 * (cutMeans && !fullSize && (oneField || bothFields));
  if (planar) {
    const int n = half ? 2 : 4;
    const uint32_t rows = info.planarRows / n * (info.frameCoded ? 1 : 2);
    const bool crFirst = depth != 8 || (idct.planarLayout && !idct.planarLayout2);
    places = planarPlaces({info.planarWidth / n, rows, 8 / n, crFirst, depth == 8 && cutMeans}, idct, blockTypes);
  }
}

// A reduced sample: at quarter resolution the mean of two columns of both rows for luma, else the first sample.
int ReducedOutput::valueAt(const int16_t *first, const int16_t *second, bool luma) const {
  if (half || !luma) return *first;
  const auto column = [&](int x) { return ((first[x] >> cutBits) + (second[x] >> cutBits) + roundUp) >> 1; };
  return (column(0) + column(1) + 1) >> 1 << cutBits;
}

void ReducedOutput::store(const HalfWidthRows &samples, int column, bool luma, short *dst, unsigned i) const {
  const int width = half ? 4 : 2;
  for (int k = 0; k < count; ++k) {
    int16_t row[4];
    for (int x = 0; x < width; ++x) {
      const int from = column + 4 / width * x;
      row[x] = int16_t(valueAt(&samples.rows[pairs[k].first][from], &samples.rows[pairs[k].second][from], luma));
    }
    if (planar) {
      const int y = evenFirst ? k % (count / 2) * 2 + k / (count / 2) : k;
      uint8_t *line = reinterpret_cast<uint8_t *>(dst) + places[i % 8].row(y, count);
      for (int x = 0; x < width; ++x) line[x] = uint8_t(row[x] >> 6);
    } else if (half) {
      std::memcpy(dst + 64 * i + 4 * k, row, 8);
    } else {  // two rows, then four zeros
      short *group = dst + 64 * i + k / 2 * 8;
      if (k % 2 == 0) std::memset(group, 0, 16);
      std::memcpy(group + k % 2 * 2, row, 4);
    }
  }
}

void ReducedOutput::storeFullSize(const HalfWidthRows &samples, int column, bool luma, short *block) const {
  for (int k = 0; k < (luma ? count : 8); ++k) {
    const int y = luma ? pairs[k].first : k, repeated = luma && !half ? 4 : 2;
    for (int x = 0; x < 8; ++x) {
      const int from = column + x / repeated * repeated / 2;
      block[8 * y + x] = int16_t(valueAt(&samples.rows[y][from], &samples.rows[pairs[k].second][from], luma));
    }
  }
}

}  // namespace transforms
