/*
 * Tests the inverse transforms that deliver half or quarter resolution. modes lists the
 * combinations of depth, resolution, picture kind and field; a Mode turns itself into parameters
 * and knows where its reduced rows lie in a macroblock. The first two tests compare samples with
 * the reference model and with the scalar classes. Later tests take one run as the measure for
 * another: a field picture at half resolution has all lines and so checks the options that keep
 * both fields or fill blocks of full size, and coefficients prepared by hand check order and
 * weights.
 */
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
    // Half resolution, field picture, row 5: perGroup is 4, k = 4 + 2 = 6, and the row begins at
    // word 24. At quarter resolution row 1 of a frame picture follows row 0 in the same line of
    // eight words, at word 2.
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
    for (int i = 0; i < 7'000; ++i) {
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
    for (int i = 0; i < 200; ++i) {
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

// Half resolution is that of a field picture. At quarter resolution the depths keep different lines of chroma.
TEST(InverseReduced, KeepsBothFieldsWhenAsked) {
  COptIDCT_8Bit_Half_QuartRes_IEEE bits8;
  COptIDCT_12Bit_Half_QuartRes_IEEE bits12;
  const struct {
    CInverseDCT &transform;
    int depth, lines[4];
  } cases[] = {{bits8, 8, {0, 1, 4, 5}}, {bits12, 10, {0, 2, 4, 6}}};
  RandomBlocks random;
  for (const auto &c : cases) {
    // The 12-bit class is given 10-bit coefficients and has to match the 10-bit class.
    const Mode allLines{c.depth, 2, true, 0}, quarter{c.depth, 4, false, 1};
    const Macroblock data = pictureBlocks(c.depth, random, 2).coefficients;
    const Macroblock lines = transformed(*simd(c.depth), data, allLines.info());
    const IDCTStruct both{.planarLayout2 = 1};
    // planarLayout2 overrides the choice of a field: the frame picture asks for field 1 and still
    // gets what a field picture gets, words and their places included.
    EXPECT_EQ(transformed(c.transform, data, Mode{c.depth, 2, false, 1}.info(), both), lines);
    const Macroblock samples = transformed(c.transform, data, quarter.info(), both);
    for (int i = 0; i < 8; ++i)
      EXPECT_EQ(samples[256 + quarter.start(i / 2) + i % 2], lines[256 + allLines.start(c.lines[i / 2]) + i % 2 * 2]);
  }
}

// In places of full size, each sample twice. Luma has the lines of the field, chroma all lines.
TEST(InverseReduced, FillsBlocksOfFullSizeWhenAsked) {
  RandomBlocks random;
  for (const int depth : {8, 10})
    for (const int field : {0, 1}) {
      const Mode allLines{depth, 2, true, 0};
      const Macroblock data = pictureBlocks(depth, random, 2).coefficients;
      const Macroblock samples = transformed(*simd(depth), data, allLines.info());
      DCTInfo_t info = Mode{depth, 2, false, field}.info();
      info.altScaling = 1;
      const Macroblock repeated = transformed(*simd(depth), data, info);
      for (int i = 0; i < 512; ++i) {
        // Line y of the full block corresponds to row y at half resolution, and columns 2x and 2x
        // + 1 share sample x: i = 13 is y = 1, x = 2, read from word 16 + 2 = 18.
        const int block = i / 64, y = i / 8 % 8, sample = samples[64 * block + allLines.start(y) + i % 8 / 2];
        // The transform works in place, so lines it does not write keep their coefficients. 8-bit
        // samples stay 14-bit words; at 10 bits 8352 becomes 8352 / 16 - 512 = 10, and luma may
        // differ by one.
        if (block < 4 && y % 2 != field)
          EXPECT_EQ(repeated[i], data[i]) << "line of the other field";
        else
          EXPECT_NEAR(repeated[i], depth == 8 ? sample : sample / 16 - 512, depth != 8 && block < 4)
              << depth << " bits";
      }
    }
}

// Quarter resolution: each mean of luma fills half a line, in the first of the two lines that it stands for.
TEST(InverseReduced, FillsBlocksOfFullSizeWithMeans) {
  for (const int depth : {8, 10}) {
    Macroblock data{};
    data[BitReversal[1]] = 200;  // 161, 141, 115, 95 at 8 bits; 544, 526, 499, 480 at 10
    DCTInfo_t info = Mode{depth, 4, false, 1}.info();
    info.altScaling = 1;
    Macroblock expected = data;
    for (const int y : {1, 5}) {
      // At 8 bits the left mean is (161 + 141) / 2 = 151, a word of 9664; at 10 bits the result is
      // signed, without the level of 512.
      std::fill_n(&expected[8 * y], 4, depth == 8 ? 151 * 64 : 24);
      std::fill_n(&expected[8 * y + 4], 4, depth == 8 ? 105 * 64 : -22);
    }
    const Macroblock samples = transformed(*simd(depth), data, info);
    EXPECT_TRUE(std::equal(&samples[0], &samples[64], &expected[0])) << depth << " bits";
  }
}

TEST(InverseReduced, TakesNaturalOrderAndWeights) {
  const struct {
    int depth;
    DCTInfo_t options;
    bool scanOrder;
    int unit;  // the weight that changes nothing: where no limit follows, weights replace a multiplication
  } cases[] = {{8, {.transposedInput = 1}, false, 0},
               {10, {.transposedInput = 1}, false, 0},
               {8, {.weightingMode = 1}, false, 1},
               {8, {.weightingMode = 1, .clampInput = 0}, false, 16},
               {8, {.weightingMode = 1, .reorderInput = 1}, true, 16},
               {10, {.weightingMode = 1}, true, 8}};
  RandomBlocks random;
  for (const auto &c : cases) {
    const Macroblock data = pictureBlocks(c.depth, random, 2).coefficients;
    std::array<int16_t, 64> weights[2];  // of luma and of chroma
    Macroblock given, plain;
    for (int i = 0; i < 512; ++i) {
      // The factor runs through 1, 2 and 3, one step ahead for chroma, so that swapped tables
      // show. With a unit of 16, k = 4 of luma has factor 2 and weight 32, and plain gets twice
      // the value. A unit of 0 stands for no weighting: the factor is then 1 and the tables hold
      // zeros.
      const int k = i % 64, chroma = i / 256, factor = c.unit ? 1 + (k + chroma) % 3 : 1;
      const int place = i - k + (c.scanOrder ? IZigZag88[k] : c.options.transposedInput ? BitReversal[k] : k);
      weights[chroma][k] = int16_t(c.unit * factor);
      given[i] = data[place], plain[place] = int16_t(data[place] * factor);
    }
    const DCTInfo_t usual = Mode{c.depth, 4, false, 0}.info();
    DCTInfo_t info = c.options;
    info.resolution = usual.resolution, info.bufferFieldOrder = usual.bufferFieldOrder;
    info.lumaWeightTable = weights[0].data(), info.chromaWeightTable = weights[1].data();
    const Macroblock samples = transformed(*simd(c.depth), given, info),
                     expected = transformed(*simd(c.depth), plain, usual);
    // Only words that carry samples are the same: the rest of a block keeps its coefficients.
    for (int i = 0; i < 512; i += 64)
      EXPECT_TRUE(std::equal(&samples[i], &samples[i + 8], &expected[i]))
          << "case " << &c - cases << ", block " << i / 64;
  }
}
