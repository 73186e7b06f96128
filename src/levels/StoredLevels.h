// Reads the levels of a block, which are stored at scale 1, at other scales.
#pragma once
#include <smmintrin.h>

#include <cstdlib>

#include "levels/FrameArrays.h"

namespace encoder {

constexpr int storedMost = 127;  // larger magnitudes stand beside the stored levels

inline int magnitudeOf(const FrameArrays &frame, size_t block, int position) {
  const int stored = std::abs(frame.levels[block].value[position]);
  return stored < storedMost ? stored : frame.magnitudes[frame.magnitudesAt[block]].value[position];
}

// Magnitudes of a block shifted right by `level`, at most 127.
inline void shiftedMagnitudes(const FrameArrays &frame, size_t block, int level, __m128i (&out)[4]) {
  const __m128i *const stored = reinterpret_cast<const __m128i *>(frame.levels[block].value);
  const __m128i most = _mm_set1_epi8(storedMost), kept = _mm_set1_epi8(char(0xFF >> level));
  __m128i cut = _mm_setzero_si128();
  for (int i = 0; i < 4; ++i) {
    const __m128i v = _mm_abs_epi8(_mm_load_si128(stored + i));
    cut = _mm_or_si128(cut, _mm_cmpeq_epi8(v, most));
    out[i] = _mm_and_si128(_mm_srli_epi16(v, level), kept);
  }
  if (level == 0 || _mm_testz_si128(cut, cut)) return;
  const __m128i *const full = reinterpret_cast<const __m128i *>(frame.magnitudes[frame.magnitudesAt[block]].value);
  for (int i = 0; i < 4; ++i)
    out[i] = _mm_packs_epi16(_mm_srli_epi16(_mm_load_si128(full + 2 * i), level),
                             _mm_srli_epi16(_mm_load_si128(full + 2 * i + 1), level));
}

// One bit for each position whose byte has its highest bit set.
inline uint64_t positionsOf(const __m128i (&marks)[4]) {
  uint64_t positions = 0;
  for (int i = 0; i < 4; ++i) positions |= uint64_t(unsigned(_mm_movemask_epi8(marks[i]))) << 16 * i;
  return positions;
}

}  // namespace encoder
