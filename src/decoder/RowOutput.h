#pragma once

#include <type_traits>

#include "Common/transforms/BlockTypes.h"
#include "Common/transforms/ColorKernels.h"
#include "Common/transforms/InverseKernels.h"
#include "Common/transforms/PlanarOutput.h"
#include "Common/types/ZelBool.h"
#include "decoder/RowReader.h"

// What becomes of the blocks that readRow delivers.
namespace decoder {

using transforms::Short8;

// The 12 bits with which a macroblock begins: its quantiser scale and a flag.
struct MacroblockHeaders {
  _zelBool *flags;  // of each macroblock: its lines are coded by field, or its coefficients as Y, Cb, Cr
  bool fieldModes;  // the flag comes first and the scale has a bit less

  uint32_t scaleOf(int m, uint32_t header) const {
    flags[m] = fieldModes ? header >> 11 : header & 1;
    return header >> 1 & (fieldModes ? 1023 : 2047);
  }

  // Turns Y, Cb, Cr into the colours of 4:4:4 coding, in all three blocks when the first one's turn comes. Returns
  // whether the macroblock needed it.
  template <class Coding>
  [[gnu::always_inline]] bool convertColours(int m, uint32_t i, int16_t *block) const {
    if (!std::is_same_v<Coding, Coding444> || !flags[m]) return false;
    if (Coding::components[i] == 0)
      for (int k = 0; k < 64; k += 8) transforms::convertEight(block + k, block + k, transforms::toRGB);
    return true;
  }
};

// Where the samples of a block go: into macroblock data, or into lines at the 10-bit scale for a resampler.
template <class Coding>
struct MacroblockData {
  int16_t *samples;

  auto operator()(int m, uint32_t i) const {
    int16_t *block = samples + 64 * (Coding::blocks * size_t(m) + Coding::places[i]);
    return [=](int y, Short8 row) { row.store(block + 8 * y); };
  }
};
struct PlanarLines {
  int16_t *samples;
  std::array<transforms::PlanarPlace, 8> places;  // of the first macroblock

  auto operator()(int m, uint32_t i) const {
    const transforms::PlanarPlace &place = places[Coding422::places[i]];
    int16_t *block = samples + place.upper + (Coding422::isChroma(i) ? 8 : 16) * m;
    return [block, pitch = place.pitch](int y, Short8 row) { (row >> 4).storeAnywhere(block + size_t(y) * pitch); };
  }
};

// Transforms every block as it comes, at full resolution. 8-bit coefficients arrive scaled.
template <int depth, class Coding, class Place>
struct TransformedBlocks : MacroblockHeaders {
  Place place;

  [[gnu::always_inline]] void finish(int m, uint32_t i, int16_t *block, bool flat) const {
    using namespace transforms;
    const bool converted = convertColours<Coding>(m, i, block);
    const auto store = place(m, i);
    if (flat && !converted) {
      // There are two kinds of rows, which round halves up or down.
      const Short8 first = macroblockData<depth>(Short8(flatSum<depth>(block[0], 0)));
      const Short8 second = macroblockData<depth>(Short8(flatSum<depth>(block[0], 1)));
      for (int y = 0; y < 8; ++y) store(y, Rounding<depth>::offset(y) == Rounding<depth>::offset(0) ? first : second);
      return;
    }
    Short8 rows[8];
    for (int i = 0; i < 8; ++i) rows[i] = Short8::load(block + 8 * i);
    if constexpr (depth == 8) rows[0].v = _mm_insert_epi16(rows[0].v, scaledCoefficient(block[0], 0), 0);
    for (int i = 0; i < 8; ++i) Short8(0).store(block + 8 * i);
    inverseBlock<depth>(rows);
    for (int y = 0; y < 8; ++y) store(y, macroblockData<depth>(rows[y]));
  }
};

}  // namespace decoder
