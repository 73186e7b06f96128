#pragma once

#include "Common/transforms/InverseArithmetic.h"

// The inverse transform of one block of 10 or 12 bits, in 32-bit lanes or, for all but a few in a hundred blocks of a
// photograph, with the same result in 16-bit lanes.
namespace transforms {

// Any coefficients. Results are saturated to 16 bits after each pass; `finish` rounds those of the second.
template <class Finish>
[[gnu::always_inline]] inline void inverseWide(Short8 (&block)[8], Finish finish) {
  const auto pass = [&block](auto widen, auto times, auto narrow) __attribute__((always_inline)) {
    Int4 low[8], high[8];
    for (int i = 0; i < 8; ++i) {
      low[i] = widen(lowLanes(block[i]), lowLanes(factors15.row(i)));
      high[i] = widen(highLanes(block[i]), highLanes(factors15.row(i)));
    }
    inverse8(low, times);
    inverse8(high, times);
    for (int i = 0; i < 8; ++i) block[i] = saturated(narrow(low[i], i), narrow(high[i], i));
  };
  pass([](Int4 v, Int4 factor) { return (v * factor + Int4(1024)) >> 11; }, wideTimes<false, Int4>,
       [](Int4 v, int) { return (v + Int4(1)) >> 1; });
  transpose(block);
  pass([](Int4 v, Int4) { return v; }, wideTimes<true, Int4>, finish);
}

template <int depth>
[[gnu::noinline, gnu::cold]] inline void inverseLarge(Short8 (&block)[8]) {
  inverseWide(block, [](Int4 v, int row) { return v + Int4(Rounding<depth>::offset(row)); });
}

// Whether inverseSmall can take a block without its DC coefficient. Operands of products stem from frequencies that are
// all even or all odd, and are at most 1.93 times the sum of their magnitudes: in the first pass 16 times the
// coefficients of one lane, in the second 8 times those of all lanes of a parity. Sums of both stay below 32768 too.
[[gnu::always_inline]] inline bool isSmall(const Short8 (&block)[8]) {
  const auto sum = [&block](int i) __attribute__((always_inline)) {
    return addUnsigned(addUnsigned(magnitude(block[i]), magnitude(block[i + 1])),
                       addUnsigned(magnitude(block[i + 2]), magnitude(block[i + 3])));
  };
  const Short8 even = sum(0), odd = sum(4);
  const Int4 pairs = pairProducts(addUnsigned(even, odd), Short8(1));
  const Int4 parities = pairs + swapPairs(pairs);
  return allZero(excess(even, 1060) | excess(odd, 1060) | excess(parities.v, 2040));
}

template <int depth>
[[gnu::always_inline]] inline void inverseSmall(Short8 (&block)[8], Short8 dc) {
  for (int i = 0; i < 8; ++i) block[i] = roundedProduct15(block[i] << 4, factors15.row(i));
  block[0] = block[0] + Short8(1);  // all results of the pass become one larger, to be halved
  inverse8(block, roundedTimes);
  for (Short8 &row : block) row = row >> 1;
  transpose(block);
  inverse8(block, [](Product p, Short8 v) { return roundedTimes(p, dropsBit(p) ? v & Short8(-2) : v); });
  for (int i = 0; i < 8; ++i) block[i] = addSaturated(block[i], (dc << 2) + Short8(Rounding<depth>::offset(i)));
}

// The DC coefficient only adds to the sums, so it may be as large as the level leaves room.
template <int depth>
[[gnu::always_inline]] inline void inverseDeep(Short8 (&block)[8]) {
  const Short8 first = block[0], dc = firstInAll(first);
  block[0] = withoutFirst(first);
  if (isSmall(block) && allZero(excess(magnitude(dc), 4090))) [[likely]] {
    inverseSmall<depth>(block, dc);
  } else {  // in a copy, so that the block can stay in registers
    Short8 large[8] = {first};
    std::copy(block + 1, block + 8, large + 1);
    inverseLarge<depth>(large);
    std::copy(large, large + 8, block);
  }
}

}  // namespace transforms
