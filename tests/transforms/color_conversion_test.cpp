/*
 * Compares both conversion classes with a reference model, on random coefficients and on chosen
 * values at the limits. Each call converts four macroblocks in both directions, and the model then
 * works on the untouched inputs. The encoder writes a flag for each macroblock that had to be
 * clamped; the decoder reads a flag for each and converts only where it is set.
 */
#include <gtest/gtest.h>

#include <random>

#include "Common/transforms/BaseColorConversionDCT.h"
#include "Common/transforms/OptColorConversionDCT.h"
#include "reference/transform.h"

namespace {

constexpr int macroblocks = 4, size = 12 * 64;

struct Data {
  alignas(16) int16_t values[macroblocks][size];
  _zelBool flags[macroblocks];
};

void fill(Data &data, int largest, std::minstd_rand &random) {
  for (auto &macroblock : data.values) {
    // About half the macroblocks stay within 2000, a quarter within 4096, and a quarter take the
    // largest range. At 32768 the values run from -32768 to 32767, which still fits.
    const int range = random() % 2 ? 2000 : random() % 2 ? 4096 : largest;  // small ones need no clamp
    for (int16_t &v : macroblock) v = int16_t(int(random() % uint32_t(2 * range)) - range);
  }
  for (_zelBool &flag : data.flags) flag = random() & 1;
}

model::Blocks blocksOf(const int16_t *macroblock) {
  model::Blocks blocks{};
  for (int i = 0; i < size; ++i) blocks[i / 64][i % 64] = macroblock[i];
  return blocks;
}

// In place as well as between buffers. `tolerance`: the scalar class rounds negative halves the other way.
void expectModel(ColorConversionDCT &conversion, int calls, int tolerance) {
  std::minstd_rand random(1);
  int clamped = 0;
  for (int n = 0; n < calls; ++n) {
    Data rgb, toYCbCr, yCbCr, toRGB;
    fill(rgb, 16384, random);
    fill(yCbCr, 32768, random);
    // Odd calls convert these copies in place, which keeps the originals intact for the model.
    toYCbCr = rgb, toRGB = yCbCr;
    conversion.RGB2YCbCr_enc((n % 2 ? toYCbCr : rgb).values[0], toYCbCr.values[0], macroblocks, toYCbCr.flags);
    conversion.YCbCr2RGB_dec((n % 2 ? toRGB : yCbCr).values[0], toRGB.values[0], macroblocks, yCbCr.flags);
    for (int m = 0; m < macroblocks; ++m) {
      model::Blocks encoded = blocksOf(rgb.values[m]), decoded = blocksOf(yCbCr.values[m]);
      ASSERT_EQ(toYCbCr.flags[m], _zelBool(model::coefficientsToYCbCr(encoded)));
      clamped += int(toYCbCr.flags[m]);
      if (yCbCr.flags[m]) model::coefficientsToRGB(decoded);
      for (int i = 0; i < size; ++i) {
        ASSERT_NEAR(toYCbCr.values[m][i], encoded[i / 64][i % 64], tolerance) << "call " << n << ", value " << i;
        ASSERT_NEAR(toRGB.values[m][i], decoded[i / 64][i % 64], tolerance) << "call " << n << ", value " << i;
      }
    }
  }
  // On average more than one macroblock per call is clamped, but not all of them, so both flag
  // values were seen.
  EXPECT_GT(clamped, calls);
  EXPECT_LT(clamped, calls * macroblocks);
}

TEST(ColorConversion, EqualsTheModel) {
  OptColorConversionDCT opt;
  BaseColorConversionDCT base;
  expectModel(opt, 20'000, 0);
  expectModel(base, 1'000, 1);
}

TEST(ColorConversion, RangeAndRounding) {
  const struct {
    // The two expected results differ in the last row only, where a negative value is rounded to
    // -219 by one class and to -220 by the other.
    int r, g, b, y, baseY;
    _zelBool clamped;
  } cases[] = {{1000, 1000, 1000, 1000, 1000, 0},      {4095, 4095, 4095, 4095, 4095, 0},
               {4096, 4096, 4096, 4095, 4095, 1},      {-4096, -4096, -4096, -4096, -4096, 0},
               {-4097, -4097, -4097, -4096, -4096, 1}, {-300, -246, 280, -219, -220, 0}};
  OptColorConversionDCT opt;
  BaseColorConversionDCT base;
  for (const auto &c : cases) {
    alignas(16) int16_t in[size] = {}, out[size];
    // These are value 5 of blocks 7, 9 and 11, with everything else 0; the result is read from
    // block 7.
    in[448 + 5] = int16_t(c.r), in[576 + 5] = int16_t(c.g), in[704 + 5] = int16_t(c.b);
    _zelBool clamped;
    opt.RGB2YCbCr_enc(in, out, 1, &clamped);
    EXPECT_EQ(out[448 + 5], c.y);
    EXPECT_EQ(clamped, c.clamped);
    base.RGB2YCbCr_enc(in, out, 1, &clamped);
    EXPECT_EQ(out[448 + 5], c.baseY);
    EXPECT_EQ(clamped, c.clamped);
  }
}

}  // namespace
