/*
 * Runs the inverse kernels directly, without the classes around them: random coefficients are laid
 * out, loaded as eight rows, transformed and turned into macroblock samples, which have to equal
 * the reference model bit for bit.
 */
#include "Common/transforms/InverseKernels.h"

#include <gtest/gtest.h>

#include "Common/transforms/CoefficientOrder.h"
#include "reference/transform.h"
#include "transforms/random_blocks.h"

using namespace transforms;

template <int depth>
static model::Block transformed(const model::Block &coefficients) {
  alignas(16) int16_t layout[64];
  for (int n = 0; n < 64; ++n) layout[BitReversal[n]] = coefficients[n];
  Short8 rows[8];
  for (int i = 0; i < 8; ++i) rows[i] = Short8::load(layout + 8 * i);
  // Scaling comes before the transform and at 8 bits only; the 10- and 12-bit kernels take the
  // coefficients as they are.
  if (depth == 8) scaleBlock(rows);
  inverseBlock<depth>(rows);
  for (int i = 0; i < 8; ++i) macroblockData<depth>(rows[i]).store(layout + 8 * i);
  return std::to_array(layout);
}

template <int depth>
static void compareWithModel() {
  RandomBlocks random;
  for (int i = 0; i < 300'000; ++i) {
    const model::Block coefficients = random.coefficients(depth);
    model::Block expected;
    model::inverseFull(depth, coefficients, expected);
    ASSERT_EQ(transformed<depth>(coefficients), expected) << depth << " bits, block " << i;
  }
}

TEST(InverseKernels, EqualTheModel) {
  compareWithModel<8>();
  compareWithModel<10>();
  compareWithModel<12>();
}
