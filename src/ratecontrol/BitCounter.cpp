/*
 * Counts the bits of a macroblock at up to three neighbouring quantiser levels in one visit. The
 * constructor turns the code tables into small lookup tables, which counting only reads. Each
 * block's magnitudes are shifted to the lowest level asked for, and countBlock looks up sixteen at
 * a time as if all were below 16. Larger values are then corrected one by one from their full
 * magnitudes. Own codes, run codes, corrections and the macroblock's fixed overhead add up to the
 * result.
 */
#include "ratecontrol/BitCounter.h"

#include <algorithm>

#include "levels/CodeTables.h"
#include "levels/StoredLevels.h"

namespace ratecontrol {
namespace {

using namespace encoder;

__m128i load(const void *from) { return _mm_load_si128(static_cast<const __m128i *>(from)); }

}  // namespace

BitCounter::BitCounter(const encoder::CodeTables &codes) {
  const auto bitsOf = [&codes](bool run, int level) { return level ? codes.levelBits(run, level) : 0; };
  for (int k = 0; k < mostLevels; ++k)
    for (int value = 0; value < 16; ++value) {
      plainBits_[k][value] = uint8_t(bitsOf(false, value >> k));
      runExtra_[k][value] = uint8_t(bitsOf(true, value >> k) - plainBits_[k][value]);
    }
  for (int codedBefore = 0; codedBefore <= mostLevels; ++codedBefore) {
    corrections_[codedBefore].resize(size_t(codes.maxLevel) + 1);
    for (int value = 0; value <= codes.maxLevel; ++value)
      for (int k = 0; k < mostLevels; ++k) {
        // The position before is coded at the first `codedBefore` levels of the visit, so a run
        // precedes this one at the others: with 2, only at k = 2.
        const bool run = codedBefore <= k;
        // Repeats what the byte lookup sees: 20 is looked up as 4, and 300, stored as 127, as 15.
        // The correction takes out exactly what was added for that.
        const int counted = std::min(value, storedMost) % 16;
        corrections_[codedBefore][size_t(value)].bits[k] =
            int16_t(bitsOf(run, value >> k) - plainBits_[k][counted] - (run ? runExtra_[k][counted] : 0));
      }
  }
  for (int before = 0; before < 64; ++before)
    for (int coded = 0; coded < 256; ++coded) {
      // Example: 2 zeros open and only bit 2 of the mask set. The run reaches 4, its code is
      // added, and the five positions behind leave 5 zeros open. The cap at 63 keeps the result a
      // valid row of the table.
      int run = before, bits = 0;
      for (int i = 0; i < 8; ++i) {
        if (coded >> i & 1)
          bits += run < 63 ? codes.runBits(run) : 0, run = 0;
        else
          run = std::min(run + 1, 63);
      }
      runSteps_[before][coded] = uint16_t(run << 8 | bits);
    }
}

template <int levels, int vectors>
[[gnu::always_inline]] inline void BitCounter::countBlock(const __m128i (&values)[4], __m128i (&sums)[levels],
                                                          uint32_t (&runs)[levels]) const {
  // The DC place counts as coded, so that zeros are counted from position 1 on.
  const __m128i none = _mm_setzero_si128(), dcPlace = _mm_setr_epi32(255, 0, 0, 0);
#pragma GCC unroll 3
  for (int k = 0; k < levels; ++k) {
    // A value is coded at level k if value >> k isn't 0, which is value > (1 << k) - 1: from 4 on
    // for k = 2.
    const __m128i zero = _mm_set1_epi8(char((1 << k) - 1));
    __m128i before = none, codes = none;
    uint32_t step = 0;
#pragma GCC unroll 4
    for (int i = 0; i < vectors; ++i) {
      __m128i coded = _mm_cmpgt_epi8(values[i], zero);
      if (i == 0) coded = _mm_or_si128(coded, dcPlace);  // no run begins before position 1
      // Moves the marks up by one position; the last mark of the previous vector comes in at the
      // bottom, so runs are seen across vectors.
      const __m128i codedBefore = _mm_alignr_epi8(coded, before, 15);
      const __m128i extra = _mm_shuffle_epi8(load(runExtra_[k]), values[i]);
      codes = _mm_add_epi8(codes, _mm_shuffle_epi8(load(plainBits_[k]), values[i]));
      codes = _mm_add_epi8(codes, _mm_andnot_si128(codedBefore, extra));
      const auto positions = uint32_t(_mm_movemask_epi8(coded));
      for (const uint32_t eight : {positions & 255, positions >> 8}) {
        step = runSteps_[step >> 8][eight];
        runs[k] += step & 255;
      }
      before = coded;
    }
    // The byte sums can't overflow before this: four vectors add at most 4 * 23 = 92 bits to each.
    sums[k] = _mm_add_epi64(sums[k], _mm_sad_epu8(codes, none));
  }
}

template <int levels>
void BitCounter::countLevels(const FrameArrays &frame, uint32_t m, int low, uint16_t *bits) const {
  __m128i sums[levels] = {}, corrections = _mm_setzero_si128();
  uint32_t runs[levels] = {};
  const size_t first = size_t(m) * size_t(frame.blocksPerMacroblock);
  for (size_t block = first; block < first + size_t(frame.blocksPerMacroblock); ++block) {
    __m128i values[4];
    shiftedMagnitudes(frame, block, low, values);
    const __m128i late = _mm_or_si128(values[2], values[3]);  // at low rates, nearly always empty
    // Zeros behind the last coded value cost nothing here, as the overhead holds the ends of the
    // blocks; an empty upper half can be left out.
    if (_mm_testz_si128(late, late))
      countBlock<levels, 2>(values, sums, runs);
    else
      countBlock<levels, 4>(values, sums, runs);
    // 15 + 112 = 127 leaves the highest bit clear, 16 + 112 = 128 sets it.
    const __m128i from16 = _mm_set1_epi8(0x70);  // carries values from 16 on into the highest bit
    for (__m128i &v : values) v = _mm_adds_epu8(v, from16);
    for (uint64_t rest = positionsOf(values); rest; rest &= rest - 1) {
      const int position = __builtin_ctzll(rest);
      // Position 0 is stored as 0 but counts as coded; 4 makes it so at all three levels.
      const int before = position == 1 ? 4 : magnitudeOf(frame, block, position - 1) >> low;
      const int codedBefore = (before > 0) + (before > 1) + (before > 3);
      const size_t value = size_t(magnitudeOf(frame, block, position) >> low);
      const Correction &correction = corrections_[codedBefore][value];
      corrections = _mm_add_epi16(corrections, _mm_loadl_epi64(reinterpret_cast<const __m128i *>(&correction)));
    }
  }
  alignas(16) int16_t corrected[8];
  _mm_store_si128(reinterpret_cast<__m128i *>(corrected), corrections);
  for (int k = 0; k < levels; ++k)
    bits[k] = uint16_t(frame.mbOverheadBits[m] + runs[k] + uint32_t(corrected[k]) +
                       uint32_t(_mm_cvtsi128_si32(sums[k]) + _mm_extract_epi32(sums[k], 2)));
}

void BitCounter::count(const FrameArrays &frame, uint32_t m, int low, int levels, uint16_t *bits) const {
  if (levels == 1) return countLevels<1>(frame, m, low, bits);
  if (levels == 2) return countLevels<2>(frame, m, low, bits);
  countLevels<3>(frame, m, low, bits);
}

}  // namespace ratecontrol
