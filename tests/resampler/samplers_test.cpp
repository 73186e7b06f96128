// Every sampler, plain and SIMD, with random lines.
#include <gtest/gtest.h>

#include <random>

#include "Common/resampler/DraftPolyLine.h"
#include "Common/resampler/QualityPolyLine.h"
#include "reference/resample.h"

namespace {

using namespace model::thin;
using Phases = std::vector<Phase>;

// The taps of each phase here add up to 2048, and the last two rows mirror each other. The up1To4
// rows add up to 512 and the up1To2 rows to 1024, so an output rule divides by the sum of its own
// table.
const Phases up2To3 = {{0, {2048}},
                       {-7, {-6, 16, -33, 59, -100, 170, -312, 836, 1691, -402, 205, -119, 71, -40, 21, -9}},
                       {-6, {-9, 21, -40, 71, -119, 205, -402, 1691, 836, -312, 170, -100, 59, -33, 16, -6}}};
const Phases down3To2 = {{-7, {11, 0, -47, 82, 0, -248, 546, 1360, 546, -248, 0, 82, -47, 0, 11}},
                         {-6, {0, 17, -34, 0, 107, -184, 0, 1118, 1118, 0, -184, 107, 0, -34, 17, 0}}};
const Phases up1To4 = {
    {-1, {23, 466, 23}}, {-1, {-23, 413, 131, -9}}, {-1, {-23, 279, 279, -23}}, {-1, {-9, 131, 413, -23}}};
const Phases down4To1 = {{-7, {-38, -5, 48, 116, 189, 255, 300, 318, 300, 255, 189, 116, 48, -5, -38}}};
const Phases up1To2 = {{-1, {90, 844, 90}}, {-1, {-15, 527, 527, -15}}};
const Phases down2To1 = {{-3, {8, 160, 503, 706, 503, 160, 8}}};
// How samples enter and leave a filter.
int widenIn(int x) { return quantise(x - 512); }
template <int tapSum>
int widenOut(int sum) {
  // The result is a multiple of 4 from 4 to 1016. With taps adding up to 2048, a flat line of 100
  // sums to 204800; divided by 8192 that is 25, which gives 612.
  return 512 + 4 * std::clamp(divideRounded(sum, 4 * tapSum), -127, 126);
}
// Clamping after the multiplication makes the upper end 507, which is no multiple of 4: a rounded
// quotient of 128 gives 512 and is cut to 507.
int narrowOut(int sum) { return std::clamp(4 * divideRounded(sum, 8192), -508, 507); }
int widenByteIn(int x) { return 4 * x - 512; }
// Unlike widenByteIn, this cuts both ends: 0 enters as -508 instead of -512, and 255 as 507
// instead of 508.
int narrowByteIn(int x) { return std::clamp(4 * x - 512, -508, 507); }
template <int tapSum>
int widenByteOut(int sum) {
  return widenOut<tapSum>(sum) / 4;
}
int narrowByteOut(int sum) { return 128 + std::clamp(divideRounded(sum, 8192), -128, 127); }
int byteIn(int x) { return x; }
template <int divisor>
int byteOut(int sum) {
  // Adding half the divisor rounds halves up: with 512, a sum of 768 gives 2. For negative sums
  // the division truncates towards zero, which does not show because they end at 0 anyway.
  return std::clamp((sum + divisor / 2) / divisor, 0, 255);
}

// Describes one sampler for the model: groupSize input samples yield one output per phase. The
// table is held by reference and has to outlive the rule.
struct Rule {
  const char *name;
  int groupSize;
  const Phases &phases;
  int (*enter)(int), (*leave)(int);
};

template <class Sample>
std::vector<Sample> expected(const Rule &rule, const std::vector<Sample> &line) {
  std::vector<int> entered;
  for (int x : line) entered.push_back(rule.enter(x));
  std::vector<Sample> out;
  for (int sum : filterLine(entered, rule.groupSize, rule.phases)) out.push_back(Sample(rule.leave(sum)));
  // Words drop what a trailing partial group produced: 101 samples in groups of 2 with 3 phases
  // leave 50 * 3 = 150, and a single sample leaves none. Bytes keep all that filterLine returns.
  if (sizeof(Sample) == 2) out.resize(line.size() / size_t(rule.groupSize) * rule.phases.size());  // whole groups
  return out;
}

template <class Sample>
std::vector<Sample> randomLine(size_t n, int low, int high) {
  static std::mt19937 random(1);
  std::vector<Sample> line(n);
  for (Sample &sample : line) {
    const uint32_t value = random();
    // A quarter of the samples sit at each limit, which drives sums into the clamps. For -512 to
    // 511, a random 4102 leaves remainder 2, and 1025 % 1024 = 1 then gives -511.
    sample = Sample(value % 4 == 0 ? low : value % 4 == 1 ? high : low + int(value / 4 % uint32_t(high - low + 1)));
  }
  return line;
}

// Widths of real lines and odd ones, down to a single sample.
template <class Sample, class Sampler>
void check(const Rule &rule, int low, int high, Sampler sample) {
  for (const size_t n : {1u, 2u, 7u, 64u, 101u, 480u, 960u, 1440u, 1920u}) {
    const std::vector<Sample> line = randomLine<Sample>(n, low, high), want = expected(rule, line);
    // The eight extra samples of 99 are a fence: they must survive the call, and are compared
    // before got is cut to the expected length.
    std::vector<Sample> got(want.size() + 8, 99);
    sample(line.data(), int(n), got.data());
    EXPECT_EQ(std::vector<Sample>(got.end() - 8, got.end()), std::vector<Sample>(8, 99)) << rule.name << ", " << n;
    got.resize(want.size());
    EXPECT_EQ(got, want) << rule.name << ", " << n;
  }
}

ICodecResampleData_t withSet(DF_FilterType_t set) {
  ICodecResampleData_t data;
  data.inputWidth = data.outputWidth = 1440;  // some lines are longer
  data.filterSet = set;
  return data;
}

template <class Resampler>
class QualitySamplers : public testing::Test {};
using QualityClasses = testing::Types<CBaseQualityPolyLine, COptQualityPolyLine>;
TYPED_TEST_SUITE(QualitySamplers, QualityClasses);

TYPED_TEST(QualitySamplers, FollowTheirRules) {
  TypeParam resampler;
  const auto checkWords = [&](const Rule &rule, int low, int high, auto sampler) {
    check<int16_t>(rule, low, high, [&](auto... line) { (resampler.*sampler)(line...); });
  };
  const auto checkBytes = [&](const Rule &rule, auto sampler) {
    check<uint8_t>(rule, 0, 255, [&](auto... line) { (resampler.*sampler)(line...); });
  };
  const struct {
    DF_FilterType_t type;
    const Phases &up, &down;
    int upGroup, downGroup;
    int (*wideWord)(int), (*wideByte)(int);
  } sets[] = {{DF_FILTER_960_1280, up3To4, down4To3, 3, 4, widenOut<2048>, widenByteOut<2048>},
              {DF_FILTER_1280_1920, up2To3, down3To2, 2, 3, widenOut<2048>, widenByteOut<2048>},
              {DF_FILTER_320_1280, up1To4, down4To1, 1, 4, widenOut<512>, widenByteOut<512>}};
  for (const auto &[type, up, down, upGroup, downGroup, wideWord, wideByte] : sets) {
    SCOPED_TRACE(type);
    ICodecResampleData_t data = withSet(type);
    ASSERT_EQ(resampler.SetResamplerParameters(&data), 0);
    checkWords({"widen", upGroup, up, widenIn, wideWord}, 0, 1023, &TypeParam::PolyPhaseUpSampler);
    checkWords({"narrow", downGroup, down, quantise, narrowOut}, -512, 511, &TypeParam::PolyPhaseDownSampler);
    checkBytes({"widen bytes", upGroup, up, widenByteIn, wideByte}, &TypeParam::PolyPhaseUcharUpSampler);
    checkBytes({"narrow bytes", downGroup, down, narrowByteIn, narrowByteOut}, &TypeParam::PolyPhaseUcharDownSampler);
    // Words now arrive centred on 0, so the model enters them with quantise alone, while the
    // output stays centred on 512.
    data.offsetInput = false;
    ASSERT_EQ(resampler.SetResamplerParameters(&data), 0);
    checkWords({"widen around 0", upGroup, up, quantise, wideWord}, -512, 511, &TypeParam::PolyPhaseUpSampler);
  }
  // Bytes enter these four unshifted, so the divisor is just the tap sum. The down4To1 table
  // serves here and in the third set above, with different rules around it.
  checkBytes({"1 to 4", 1, up1To4, byteIn, byteOut<512>}, &TypeParam::PolyPhaseUcharUpSampler4_1);
  checkBytes({"4 to 1", 4, down4To1, byteIn, byteOut<2048>}, &TypeParam::PolyPhaseUcharDownSampler4_1);
  checkBytes({"1 to 2", 1, up1To2, byteIn, byteOut<1024>}, &TypeParam::PolyPhaseUcharUpSampler2_1);
  checkBytes({"2 to 1", 2, down2To1, byteIn, byteOut<2048>}, &TypeParam::PolyPhaseUcharDownSampler2_1);
}

// The second phase starts one sample into its group and spans three, so the last group of 1440
// reads sample 1440, one beyond the width. That is why each line carries an extra sample.
TEST(DraftSamplers, NarrowWithFourTaps) {
  const Phases phases = {{0, {498, 1499, 51}}, {1, {51, 1499, 498}}};
  COptiDraftPolyLine resampler;
  const ICodecResampleData_t data = withSet(DF_FILTER_1280_1920);
  for (const bool chroma : {true, false}) {
    if (!chroma) resampler.SetResamplerParameters(&data);  // the sampler needs none
    const int n = chroma ? 720 : 1440, step = chroma ? 2 : 1;
    const auto line = randomLine<uint8_t>(size_t(n * step + 1), 0, 255);
    std::vector<uint8_t> samples, got(size_t(n / 3 * 2));
    for (int i = 0; i <= n; ++i) samples.push_back(line[size_t(i * step)]);
    std::vector<uint8_t> want = expected({"", 3, phases, byteIn, byteOut<2048>}, samples);
    want.resize(got.size());  // the last sample begins no group
    resampler.PolyPhaseDownSampler_3To2_FourTap(line.data(), n, chroma, got.data());
    EXPECT_EQ(got, want) << (chroma ? "chroma" : "luma");
  }
}

}  // namespace
