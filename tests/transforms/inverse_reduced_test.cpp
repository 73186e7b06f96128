#include <gtest/gtest.h>

#include "Common/transforms/IDCT_Half_QuartRes_IEEE.h"
#include "transforms/inverse_helpers.h"

namespace {

struct Mode {
  int depth, resolution;
  bool fieldPicture;
  int field;

  DCTInfo_t info() const {
    return {.bufferFieldOrder = field ? DF_FIELDS_I_FIELD2_ONLY : DF_FIELDS_P_FIELD1_ONLY,
            .resolution = DF_Resolution_t(resolution),
            .frameCoded = !fieldPicture};
  }
  int rows() const { return (fieldPicture ? 16 : 8) / resolution; }
  int columns() const { return 8 / resolution; }

  // Where a reduced row begins in macroblock data: field pictures have the even rows first.
  int start(int row) const {
    const int perGroup = 8 / resolution, k = fieldPicture ? row % 2 * perGroup + row / 2 : row;
    return resolution == 2 ? 4 * k : k / 2 * 8 + k % 2 * 2;
  }
};

std::vector<Mode> modes() {
  std::vector<Mode> all;
  for (const int depth : {8, 10})
    for (const int resolution : {2, 4})
      for (const bool fieldPicture : {false, true})
        for (const int field : {0, 1}) all.push_back({depth, resolution, fieldPicture, field});
  return all;
}

std::unique_ptr<CInverseDCT> simd(int depth) {
  if (depth == 8) return std::make_unique<COptIDCT_8Bit_Half_QuartRes_IEEE>();
  return std::make_unique<COptIDCT_10Bit_Half_QuartRes_IEEE>();
}

std::unique_ptr<CInverseDCT> scalar(int depth) {
  if (depth == 8) return std::make_unique<CBaseIDCT_8Bit_Half_QuartRes_IEEE>();
  return std::make_unique<CBaseIDCT_10Bit_Half_QuartRes_IEEE>();
}

}  // namespace

TEST(InverseReduced, EqualsTheModel) {
  static RandomBlocks random;  // goes on when the test is repeated
  for (const Mode &mode : modes()) {
    const auto transform = simd(mode.depth);
    for (int i = 0; i < 10'000; ++i) {
      Macroblock data;
      model::Block expected[8];
      for (int b = 0; b < 8; ++b) {
        const model::Block coefficients = random.coefficients(mode.depth);
        put(coefficients, &data[64 * b]);
        model::inverseReduced({mode.depth, mode.resolution, mode.fieldPicture, mode.field}, b < 4, coefficients,
                              expected[b]);
      }
      const Macroblock samples = transformed(*transform, data, mode.info());
      for (int b = 0; b < 8; ++b)
        for (int y = 0; y < mode.rows(); ++y)
          for (int x = 0; x < mode.columns(); ++x)
            ASSERT_EQ(samples[64 * b + mode.start(y) + x], expected[b][8 * y + x])
                << mode.depth << " bits, resolution " << mode.resolution << ", field picture " << mode.fieldPicture
                << ", field " << mode.field << ", block " << b << ", row " << y << ", column " << x;
    }
  }
}

// Within one step at 8 bits, which round differently; only the means of frame pictures differ at 10 bits, by up to
// three steps of their additional two bits.
TEST(InverseReduced, ScalarClassesAgree) {
  RandomBlocks random;
  for (const Mode &mode : modes())
    for (int i = 0; i < 500; ++i) {
      const Macroblock data = pictureBlocks(mode.depth, random, 4).coefficients;
      const Macroblock fast = transformed(*simd(mode.depth), data, mode.info());
      const Macroblock plain = transformed(*scalar(mode.depth), data, mode.info());
      const int tolerance = mode.depth == 8 ? 64 : mode.resolution == 4 && !mode.fieldPicture ? 112 : 0;
      for (int b = 0; b < 8; ++b)
        for (int y = 0; y < mode.rows(); ++y)
          for (int x = 0; x < mode.columns(); ++x) {
            const int k = 64 * b + mode.start(y) + x;
            ASSERT_LE(std::abs(fast[k] - plain[k]), tolerance) << mode.depth << ", " << mode.resolution << ", " << b;
          }
    }
}
