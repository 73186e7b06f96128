#include "encoder/FieldCoding.h"

#include <initializer_list>

#include "Common/transforms/Lanes.h"

namespace encoder {
namespace {

using transforms::Short8;

Short8 distance(Short8 a, Short8 b) { return max(a, b) - min(a, b); }

uint32_t sumOf(Short8 lanes) {
  const __m128i even = _mm_and_si128(lanes.v, _mm_set1_epi32(0xFFFF)), odd = _mm_srli_epi32(lanes.v, 16);
  __m128i sum = _mm_add_epi32(even, odd);
  sum = _mm_add_epi32(sum, _mm_srli_si128(sum, 8));
  return uint32_t(_mm_cvtsi128_si32(sum) + _mm_extract_epi32(sum, 1));
}

// Luma lines differ less from the next line of their field than from their neighbours.
bool fieldsAreSmoother(const int16_t *macroblock) {
  Short8 betweenNeighbours(0), withinField(0);  // at most 24 * 255 in a lane
  for (int block = 0; block < 4; ++block) {
    Short8 rows[8];
    for (int y = 0; y < 8; ++y) rows[y] = Short8::load(macroblock + 64 * block + 8 * y);
    for (int y = 0; y < 6; ++y) {
      betweenNeighbours = betweenNeighbours + distance(rows[y], rows[y + 1]);
      withinField = withinField + distance(rows[y], rows[y + 2]);
    }
  }
  return 10 * sumOf(betweenNeighbours) > 11 * sumOf(withinField);
}

void groupByField(int16_t *upper, int16_t *lower) {
  Short8 lines[16];
  for (int y = 0; y < 8; ++y) lines[y] = Short8::load(upper + 8 * y), lines[y + 8] = Short8::load(lower + 8 * y);
  for (int y = 0; y < 8; ++y) lines[2 * y].store(upper + 8 * y), lines[2 * y + 1].store(lower + 8 * y);
}

}  // namespace

bool codeByField(int16_t *macroblock) {
  if (!fieldsAreSmoother(macroblock)) return false;
  for (const int upper : {0, 64}) groupByField(macroblock + upper, macroblock + upper + 128);
  for (const int upper : {256, 384}) groupByField(macroblock + upper, macroblock + upper + 64);
  return true;
}

}  // namespace encoder
