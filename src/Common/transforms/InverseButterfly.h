#pragma once

#include "Common/transforms/Lanes.h"

// The 8-point inverse transform that every inverse transform consists of: a 4-point transform of the even frequencies,
// one of the sums of neighbouring odd frequencies, and eleven products that join them.
namespace transforms {

// A factor 1 / (2 cos t) in fixed point.
struct Factor {
  int value, fractionBits;
};

// The products in the order in which tables list them. Numbers name the frequencies that went into the operand.
enum Product { p26, p35, p1357, evenOuter, evenInner, oddOuter, oddInner, join0, join1, join2, join3, productCount };

inline constexpr Factor factors[productCount] = {
    {23170, 15}, {23170, 15}, {23170, 15},               // t = 4/16 pi
    {17734, 15}, {21407, 14}, {17734, 15}, {21407, 14},  // 2/16, 6/16 pi
    {16705, 15}, {19705, 15}, {29490, 15}, {20995, 13},  // 1/16, 3/16, 5/16, 7/16 pi
};

// Frequencies to positions, each lane by itself. times(product, v) multiplies by factors[product]. The first two
// operands arrive multiplied by 1 / sqrt(2) and only take part in sums.

// Of four frequencies 0, 2, 1, 3, or of the even ones of eight.
template <class Lanes, class Times>
[[gnu::always_inline]] inline void inverse4(Lanes x0, Lanes x2, Lanes x1, Lanes x3, Lanes (&positions)[4],
                                            Times times) {
  const Lanes m13 = times(p26, x1 + x3), outer = times(evenOuter, x1 + m13), inner = times(evenInner, x1 - m13);
  positions[0] = x0 + x2 + outer, positions[3] = x0 + x2 - outer;
  positions[1] = x0 - x2 + inner, positions[2] = x0 - x2 - inner;
}

// Of eight frequencies in the order 0, 4, 2, 6, 1, 5, 3, 7.
template <class Lanes, class Times>
[[gnu::always_inline]] inline void inverse8(Lanes (&x)[8], Times times) {
  const auto [x0, x4, x2, x6, x1, x5, x3, x7] = x;
  Lanes even[4];
  inverse4(x0, x4, x2, x6, even, times);

  const Lanes x13 = x1 + x3, m35 = times(p35, x3 + x5), m1357 = times(p1357, x5 + x7 + x13);
  const Lanes a = x1 + m35, b = x1 - m35, c = times(oddOuter, x13 + m1357), d = times(oddInner, x13 - m1357);
  const Lanes odd[4] = {times(join0, a + c), times(join1, b + d), times(join2, b - d), times(join3, a - c)};

  for (int i = 0; i < 4; ++i) {
    x[i] = even[i] + odd[i];
    x[7 - i] = even[i] - odd[i];
  }
}

}  // namespace transforms
