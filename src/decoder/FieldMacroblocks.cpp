/*
 * Interleaves the field lines of 4:2:2 macroblocks again and then thins the samples out for half
 * or quarter resolution. Each step has one version for blocks of 64 samples and one for planar
 * lines. The interleaving must come first, because the reduction picks the lines of one field by
 * their place in the frame.
 */
#include "decoder/FieldMacroblocks.h"

#include <algorithm>
#include <cstring>

namespace {

constexpr int lines = 16;  // of a macroblock

// `line(i)` is the place of line i, `width` its samples.
template <class Line>
void joinFields(int width, Line line) {
  int16_t first[lines / 2][16], second[lines / 2][16];
  for (int i = 0; i < lines / 2; ++i) {
    std::copy_n(line(i), width, first[i]);
    std::copy_n(line(lines / 2 + i), width, second[i]);
  }
  for (int i = 0; i < lines / 2; ++i) {
    std::copy_n(first[i], width, line(2 * i));
    std::copy_n(second[i], width, line(2 * i + 1));
  }
}

int firstLine(DF_BufferFieldOrder_t order) {
  return order == DF_FIELDS_I_FIELD1_ONLY || order == DF_FIELDS_P_FIELD1_ONLY ? 0 : 1;
}

}  // namespace

void SwapMBRowsRevert_SSE2(int16_t *macroblocks, uint16_t count, const _zelBool *fieldModes) {
  constexpr struct { int upper, lower; } pairs[] = {{0, 2}, {1, 3}, {4, 5}, {6, 7}};
  for (int m = 0; m < count; ++m) {
    if (fieldModes[m] != 1) continue;
    for (const auto &pair : pairs)
      joinFields(8, [&](int i) { return macroblocks + 512 * m + 64 * (i < 8 ? pair.upper : pair.lower) + i % 8 * 8; });
  }
}

void SwapMBRowsRevertPlanar_SSE2(int16_t *planes, uint16_t count, const _zelBool *fieldModes) {
  const int width = 16 * count;
  // Chroma has all 16 lines but half the width, so each chroma plane takes half the samples of
  // luma.
  int16_t *cb = planes + lines * width, *cr = cb + lines * width / 2;
  for (int m = 0; m < count; ++m) {
    if (fieldModes[m] != 1) continue;
    joinFields(16, [&](int i) { return planes + i * width + 16 * m; });
    joinFields(8, [&](int i) { return cb + i * width / 2 + 8 * m; });
    joinFields(8, [&](int i) { return cr + i * width / 2 + 8 * m; });
  }
}

int get_downsample_factor(DF_Resolution_t resolution) {
  return resolution == DF_RES_FULL || resolution == DF_RES_HALF || resolution == DF_RES_QUARTER ? int(resolution) : 0;
}

void DownSampleMBYUV(DF_Resolution_t resolution, DF_BufferFieldOrder_t order, int16_t *macroblocks, uint32_t count) {
  const int step = get_downsample_factor(resolution), first = firstLine(order);
  if (step < 2) return;
  // Packs each block in place: half resolution leaves 16 samples at its start, quarter resolution
  // 4. The write position never passes the read position.
  for (int16_t *block = macroblocks, *end = block + 512 * size_t{count}; block != end; block += 64)
    for (int y = first, to = 0; y < 8; y += step)
      for (int x = 0; x < 8; x += step) block[to++] = block[8 * y + x];
}

void DownSamplePlanarYUV(DF_Resolution_t resolution, DF_BufferFieldOrder_t order, const int16_t *planes,
                         uint8_t *output, uint32_t lineWidth) {
  const auto step = uint32_t(get_downsample_factor(resolution));
  if (step < 2) return;
  // Luma, then the two chroma planes. The shift turns 940 into 235. Output bytes fall behind the
  // 16-bit input, so both may start at the same address.
  for (const uint32_t width : {lineWidth, lineWidth / 2, lineWidth / 2}) {
    for (int y = firstLine(order); y < lines; y += int(step))
      for (uint32_t x = 0; x < width; x += step) *output++ = uint8_t(planes[uint32_t(y) * width + x] >> 2);
    planes += lines * width;
  }
}
