/*
 * Checks the forward transforms in four ways: bit for bit against a reference model, within one
 * unit of the cosine formula, in output orders other than scan order, and in calls with several
 * blocks or unusable arguments. Samples produces the test blocks and ready a configured transform;
 * the templates and lambdas run them and compare. The model counts coefficients in natural order,
 * so comparisons go through ZigZagShort to find them in scan order. The random seed is fixed, so a
 * failing block number can be reproduced.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <optional>
#include <random>

#include "Common/transforms/CoefficientOrder.h"
#include "Common/transforms/FDCT_FullRes_IEEE.h"
#include "reference/transform.h"

namespace {

struct alignas(16) Block : model::Block {};

// Random blocks, some of them of extremes only, flat, or with few values that differ.
class Samples {
 public:
  // A depth of 8 gives low_ = -128 and high_ = 127. low_ has to be declared before high_, since
  // members are initialized in the order of their declaration and high_ is derived from low_.
  explicit Samples(int depth) : low_(-(1 << (depth - 1))), high_(-low_ - 1) {}

  void fill(Block &block) {
    const int kind = int(random_() % 4), flat = value();
    for (int i = 0; i < 64; ++i) {
      const bool coin = random_() & 1;
      block[i] = int16_t(kind == 0 ? (coin ? low_ : high_) : kind == 1 && random_() % 8 ? flat : value());
    }
    if (kind == 2) {  // separable patterns reach the largest coefficients
      const auto rows = random_(), columns = random_();
      // The shifts bind tighter than ^, so bit y of rows is combined with bit x of columns: equal
      // bits give high_, different bits give low_.
      for (int i = 0; i < 64; ++i) block[i] = int16_t((rows >> i / 8 ^ columns >> i % 8) & 1 ? low_ : high_);
    }
  }

 private:
  int value() { return low_ + int(random_() % uint32_t(high_ - low_ + 1)); }
  int low_, high_;
  std::minstd_rand random_{1};
};

template <class Transform>
Transform ready(bool scanOrder = true, bool rotationForm = true) {
  DCTInfo_t info;
  info.scanOrderOutput = scanOrder;
  info.blocksPerMB = 1;
  Transform transform;
  transform.SetForwardDCTParameters(&info);
  transform.SetForwardDCTFunc(rotationForm);
  return transform;
}

template <class Transform>
void expectModel(int depth, int blocks) {
  Transform scan = ready<Transform>();
  Samples samples(depth);
  for (int n = 0; n < blocks; ++n) {
    Block in, out;
    model::Block expected;
    samples.fill(in);
    model::forward(depth, in, expected);
    ASSERT_EQ(scan.ForwardDCT(in.data(), out.data(), 1, nullptr, nullptr), 0);
    for (int i = 0; i < 64; ++i) ASSERT_EQ(out[ZigZagShort[i]], expected[i]) << "block " << n << ", position " << i;
  }
}

TEST(ForwardTransform, EqualsTheModel) {
  expectModel<COptFDCT_8Bit_FullRes_IEEE>(8, 1'000'000);
  expectModel<COptFDCT_10Bit_FullRes_IEEE>(10, 1'000'000);
  expectModel<COptFDCT_12Bit_FullRes_IEEE>(12, 1'000'000);
  expectModel<CBaseFDCT_8Bit_FullRes_IEEE>(8, 10'000);
  expectModel<CBaseFDCT_10Bit_FullRes_IEEE>(10, 10'000);
}

// The textbook formula, so that an error shared with the model shows.
TEST(ForwardTransform, StaysWithinOneUnitOfTheExactTransform) {
  const auto basis = [](int u, int x) {
    return std::cos((2 * x + 1) * u * std::numbers::pi / 16) * (u ? 0.5 : std::sqrt(0.125));
  };
  const auto check = [&](auto transform, int depth, double scale) {
    Samples samples(depth);
    for (int n = 0; n < 2000; ++n) {
      Block in, out;
      samples.fill(in);
      transform.ForwardDCT(in.data(), out.data(), 1, nullptr, nullptr);
      // The transform is separable: rows[y][u] holds row y transformed horizontally, and the loop
      // below transforms the columns. A flat 8-bit block of -128 gives 8 * -128 = -1024 at
      // position 0.
      double rows[8][8] = {};
      for (int i = 0; i < 64; ++i)
        for (int u = 0; u < 8; ++u) rows[i / 8][u] += in[i] * basis(u, i % 8);
      for (int i = 0; i < 64; ++i) {
        double exact = 0;
        for (int y = 0; y < 8; ++y) exact += rows[y][i % 8] * basis(i / 8, y);
        ASSERT_NEAR(out[ZigZagShort[i]], exact * scale, 1) << depth << " bits, block " << n << ", position " << i;
      }
    }
  };
  check(ready<COptFDCT_8Bit_FullRes_IEEE>(), 8, 1);
  check(ready<COptFDCT_8Bit_FullRes_IEEE>(true, false), 8, 1);
  check(ready<COptFDCT_10Bit_FullRes_IEEE>(), 10, 1);
  // 12-bit coefficients are delivered at a quarter of their size: a flat block of -2048 gives
  // -4096 and not -16384.
  check(ready<COptFDCT_12Bit_FullRes_IEEE>(), 12, 0.25);
}

// What each class delivers when scan order is off, against the same class's scan order.
TEST(ForwardTransform, OtherOrders) {
  const auto natural = [](int i) { return i; };
  const auto scan = [](int i) { return int(ZigZagShort[i]); };
  // The coefficient in row v, column u goes to row u, at the place that entry 8 * v of BitReversal
  // gives: i = 17 (v = 2, u = 1) goes to 8 + BitReversal[16].
  const auto columns = [](int i) { return 8 * (i % 8) + BitReversal[i / 8 * 8]; };
  const auto check = [](auto inScan, auto other, auto place, auto value) {
    Samples samples(8);
    for (int n = 0; n < 100; ++n) {
      Block in, a, b;
      samples.fill(in);
      inScan.ForwardDCT(in.data(), a.data(), 1, nullptr, nullptr);
      // Type 1 selects the first table. The ones in the second would show if it were used instead,
      // and the tiny divisors push quotients past 16 bits: 400 / 0.01 is limited to 32767.
      const float divisors[2][64] = {{3, 2, 0.01f, 8, 5, 1e-10f}, {1, 1, 1, 1, 1}};
      const FDCTStruct fdct{divisors[0], divisors[1]};
      const uint8_t type = 1;
      ASSERT_EQ(other.ForwardDCT(in.data(), b.data(), 1, &type, &fdct), 0);
      for (int i = 0; i < 64; ++i) {
        const int k = ZigZagShort[i];
        const std::optional<int> expected = value(a[k], divisors[0][k]);
        // Tests whether a value is present, not whether it is nonzero: an expected 0 is compared
        // too, while places with a zero divisor are left out.
        if (expected) {
          ASSERT_EQ(b[place(i)], *expected) << i;
        }
      }
    }
  };
  using Value = std::optional<int>;
  const auto same = [](int v, float) { return Value(v); };
  const auto timesEight = [](int v, float) { return Value(int16_t(v * 8)); };
  const auto divided = [](int v, float by) {
    return by ? Value(int(std::clamp(std::nearbyint(float(v) / by), -32768.f, 32767.f))) : Value();
  };
  using Base8 = CBaseFDCT_8Bit_FullRes_IEEE;
  using Opt8 = COptFDCT_8Bit_FullRes_IEEE;
  using Base10 = CBaseFDCT_10Bit_FullRes_IEEE;
  using Opt10 = COptFDCT_10Bit_FullRes_IEEE;
  check(ready<Base8>(), ready<Base8>(false), natural, same);
  check(ready<Opt8>(), ready<Opt8>(false), scan, same);
  check(ready<Base8>(true, false), ready<Base8>(false, false), columns, same);
  check(ready<Opt8>(true, false), ready<Opt8>(false, false), scan, divided);
  check(ready<Base10>(), ready<Base10>(false), natural, same);
  check(ready<Opt10>(), ready<Opt10>(false), natural, timesEight);
}

TEST(ForwardTransform, CallsOfManyBlocksAndStatuses) {
  COptFDCT_8Bit_FullRes_IEEE transform;
  transform.SetForwardDCTFunc(1);
  alignas(16) int16_t data[25 * 64];
  for (int i = 0; i < 25 * 64; ++i) data[i] = int16_t(i / 64 - 12);
  EXPECT_EQ(transform.ForwardDCT(data, data, 3, nullptr, nullptr), -1);
  DCTInfo_t info;
  transform.SetForwardDCTParameters(&info);
  EXPECT_EQ(transform.ForwardDCT(nullptr, data, 3, nullptr, nullptr), -2);
  EXPECT_EQ(transform.ForwardDCT(data, data, 0, nullptr, nullptr), 0);
  EXPECT_EQ(data[0], -12);
  EXPECT_EQ(transform.ForwardDCT(data, data, 3, nullptr, nullptr), 0);
  // Three macroblocks of the default eight blocks are 24 transformed blocks, so the 25th keeps its
  // samples of 24 - 12 = 12. A flat block leaves only its first coefficient: -12 in block 0
  // becomes -96.
  for (int i = 0; i < 24 * 64; ++i) ASSERT_EQ(data[i], i % 64 ? 0 : 8 * (i / 64 - 12)) << i;
  EXPECT_EQ(data[24 * 64], 12);
}

}  // namespace
