/*
 * Decides between field and frame coding by comparing how much neighbouring lines differ with how
 * much lines of the same field do. The first four blocks of a macroblock decide for all eight.
 * Where neighbours differ clearly more, the flag is set and the lines are regrouped in place, so
 * the samples afterwards must be read according to that flag.
 */
#include "encoder/FieldCoding.h"

#include <initializer_list>

#include "Common/transforms/Lanes.h"

namespace encoder {
namespace {

using transforms::Short8;

Short8 distance(Short8 a, Short8 b) { return max(a, b) - min(a, b); }

// Adds in 32 bits, since eight lanes of up to 7140 make 57120, too much for a signed 16-bit lane.
uint32_t sumOf(Short8 lanes) {
  const __m128i even = _mm_and_si128(lanes.v, _mm_set1_epi32(0xFFFF)), odd = _mm_srli_epi32(lanes.v, 16);
  __m128i sum = _mm_add_epi32(even, odd);
  sum = _mm_add_epi32(sum, _mm_srli_si128(sum, 8));
  return uint32_t(_mm_cvtsi128_si32(sum) + _mm_extract_epi32(sum, 1));
}

// Six lines of a block are compared with the next one of their field, and so many with their neighbour.
struct Measure {
  int neighbourLines;
  uint32_t neighbourWeight, fieldWeight;
};
// The second one's weights even out the line counts: 7 lines of 8 samples times 6 and 6 lines
// times 7 are both 336.
constexpr Measure sixLines{6, 1, 1}, normalised{7, 6, 7};

struct Differences {
  uint32_t betweenNeighbours, withinField;
};

template <Measure M>
Differences differencesOf(const int16_t *samples, int blocks) {
  Short8 betweenNeighbours(0), withinField(0);  // at most 28 * 255 in a lane
  for (int block = 0; block < blocks; ++block) {
    Short8 rows[8];
    for (int y = 0; y < 8; ++y) rows[y] = Short8::load(samples + 64 * block + 8 * y);
    for (int y = 0; y < M.neighbourLines; ++y) betweenNeighbours = betweenNeighbours + distance(rows[y], rows[y + 1]);
    for (int y = 0; y < 6; ++y) withinField = withinField + distance(rows[y], rows[y + 2]);
  }
  return {M.neighbourWeight * sumOf(betweenNeighbours), M.fieldWeight * sumOf(withinField)};
}

template <Measure M>
void chooseModes(int16_t *macroblock, int count, uint8_t *fieldModeFlags) {
  for (int m = 0; m < count; ++m, macroblock += 8 * 64) {
    const Differences luma = differencesOf<M>(macroblock, 4);
    // Neighbours must differ by more than a tenth more: 110 against 100 stays frame coded, 111
    // doesn't. A flat macroblock, 0 against 0, stays frame coded too.
    fieldModeFlags[m] = 10 * luma.betweenNeighbours > 11 * luma.withinField;
    if (fieldModeFlags[m]) SwapMBRowsForward_SSE2(macroblock);
  }
}

void groupByField(int16_t *upper, int16_t *lower) {
  Short8 lines[16];
  // All 16 lines are loaded before any is stored, because the result overwrites its source.
  for (int y = 0; y < 8; ++y) lines[y] = Short8::load(upper + 8 * y), lines[y + 8] = Short8::load(lower + 8 * y);
  for (int y = 0; y < 8; ++y) lines[2 * y].store(upper + 8 * y), lines[2 * y + 1].store(lower + 8 * y);
}

}  // namespace

void IdentifyMBCodingModeYUV422_SSE2(int16_t *macroblocks, int count, uint8_t *fieldModeFlags) {
  chooseModes<sixLines>(macroblocks, count, fieldModeFlags);
}

void IdentifyMBCodingModeYUV422(int16_t *macroblocks, int count, uint8_t *fieldModeFlags) {
  chooseModes<normalised>(macroblocks, count, fieldModeFlags);
}

uint32_t FindNormalizedSumAbsDiff8x8(const int16_t *block, uint32_t *betweenNeighbours, uint32_t *withinField) {
  const Differences sums = differencesOf<normalised>(block, 1);
  *betweenNeighbours = sums.betweenNeighbours;
  return *withinField = sums.withinField;
}

void SwapMBRowsForward_SSE2(int16_t *macroblock) {
  // Blocks 0 and 1 lie above 2 and 3, but in the second half block 4 lies above 5 and 6 above 7,
  // hence the different distances.
  for (const int upper : {0, 64}) groupByField(macroblock + upper, macroblock + upper + 128);
  for (const int upper : {256, 384}) groupByField(macroblock + upper, macroblock + upper + 64);
}

}  // namespace encoder
