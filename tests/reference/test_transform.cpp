// The transforms: values worked out by hand, accuracy against cosine sums, and sums over every bit of the results.
#include <cmath>
#include <numbers>
#include <random>

#include "test.h"
#include "transform.h"

using namespace model;

// ---- blocks with a single coefficient -----------------------------------------------------------------
enum Along { all, columns, rows };  // the samples are equal, or differ by column, or by row
struct Single {
  int depth, resolution, field;
  bool luma;
  int v, u, value;
  Along along;
  std::vector<int> samples;  // at the coded depth
};
// DC counts eighths of a step at 8 and 10 bits and halves at 12: 64 adds 8, 8 and 32. So 4, or 1
// at 12 bits, is exactly half a step and shows which rows round up. 2000 adds 250 steps, which
// clips at 8 bits but not at 10.
static const std::vector<Single> singles = {
    {8, 1, 0, true, 0, 0, 0, all, {128}},
    {10, 1, 0, true, 0, 0, 0, all, {512}},
    {12, 1, 0, true, 0, 0, 0, all, {2048}},
    {8, 1, 0, true, 0, 0, 64, all, {136}},
    {8, 1, 0, true, 0, 0, -64, all, {120}},
    {10, 1, 0, true, 0, 0, 64, all, {520}},
    {12, 1, 0, true, 0, 0, 64, all, {2080}},
    {8, 1, 0, true, 0, 0, 4, rows, {129, 128, 129, 128, 129, 128, 129, 128}},  // halves round by row
    {10, 1, 0, true, 0, 0, 4, rows, {512, 513, 512, 512, 513, 512, 512, 512}},
    {12, 1, 0, true, 0, 0, 1, rows, {2048, 2049, 2048, 2048, 2049, 2048, 2048, 2048}},
    {8, 1, 0, true, 0, 0, 2000, all, {255}},
    {8, 1, 0, true, 0, 0, -2000, all, {0}},
    {10, 1, 0, true, 0, 0, 2000, all, {762}},
    {12, 1, 0, true, 0, 0, -2000, all, {1048}},
    {8, 1, 0, true, 0, 1, 200, columns, {163, 157, 148, 135, 121, 108, 99, 93}},
    {10, 1, 0, true, 0, 1, 800, columns, {651, 630, 591, 540, 484, 433, 394, 373}},
    {10, 1, 0, true, 1, 0, 800, rows, {651, 630, 591, 540, 484, 433, 394, 373}},
    {12, 1, 0, true, 1, 0, 800, rows, {2603, 2518, 2362, 2158, 1938, 1734, 1578, 1493}},

    {8, 2, 0, true, 0, 0, 0, all, {128}},
    {8, 4, 0, true, 0, 0, -64, all, {120}},
    {8, 2, 0, false, 0, 0, 64, all, {136}},
    {8, 2, 0, true, 0, 0, 2000, all, {255}},
    {8, 2, 0, true, 0, 4, 300, all, {128}},  // luma drops the upper half of the horizontal frequencies
    {8, 2, 0, true, 0, 1, 200, columns, {161, 141, 115, 95}},
    {8, 2, 0, false, 0, 1, 200, columns, {163, 148, 121, 99}},
    {8, 2, 0, true, 1, 0, 200, rows, {163, 148, 121, 99}},
    {8, 2, 1, true, 1, 0, 200, rows, {157, 135, 108, 94}},
    {10, 4, 0, false, 0, 0, 64, all, {520}},
    {10, 2, 0, true, 0, 0, 4095, all, {1023}},
    {10, 2, 0, false, 0, 0, 8192, all, {512}},  // wraps to nothing
    {10, 2, 0, false, 0, 4, 300, columns, {550, 475, 550, 475}},
    {10, 2, 0, true, 0, 1, 200, columns, {544, 526, 499, 480}},
    {10, 2, 0, false, 0, 1, 200, columns, {547, 532, 505, 483}},
    {10, 2, 0, true, 1, 0, 200, rows, {546, 532, 505, 483}},
    {10, 2, 1, true, 1, 0, 200, rows, {541, 519, 493, 478}},
};

static void checkSingles() {
  for (size_t i = 0; i < singles.size(); ++i) {
    const Single &s = singles[i];
    Block coef{}, samples{};
    coef[8 * s.v + s.u] = int16_t(s.value);
    if (s.resolution == 1)
      inverseFull(s.depth, coef, samples);
    else
      inverseReduced({s.depth, s.resolution, false, s.field}, s.luma, coef, samples);
    std::vector<int> got, want;
    // Reduced results sit in the top left corner of the block, still with 8 samples from one line
    // to the next.
    for (int y = 0; y < 8 / s.resolution; ++y)
      for (int x = 0; x < 8 / s.resolution; ++x) {
        got.push_back(samples[8 * y + x]);
        // Samples are left-aligned in 14 bits, so 128 at 8 bits is 8192. Comparing them whole also
        // requires that the bits below the coded depth are 0.
        want.push_back(s.samples[s.along == columns ? x : s.along == rows ? y : 0] << (14 - s.depth));
      }
    expect("single coefficient, entry " + std::to_string(i), got, want);
  }
}

// Quarter-resolution luma is the mean of four samples, here two of one value and two of the next. Frame pictures deeper
// than 8 bits cut them to 8 bits first.
static void checkMeans() {
  // At 10 bits the four samples are 601, 601, 602, 602. A field picture takes their mean, 601.5 *
  // 16 = 9624; a frame picture first cuts all of them to 150, and 150 * 64 = 9600. At 8 bits
  // nothing is cut, so both give 150.5 * 64 = 9632.
  const struct {
    int depth;
    std::array<int16_t, 3> row;
    int frame, field;
  } cases[] = {{8, {168, 10, -8}, 9632, 9632}, {10, {704, 12, -10}, 9600, 9624}};
  for (const auto &c : cases)
    for (bool field : {false, true}) {
      Block coef{}, samples{};
      std::copy(c.row.begin(), c.row.end(), coef.begin());
      inverseReduced({c.depth, 4, field}, true, coef, samples);
      expect("mean at " + std::to_string(c.depth) + " bits", int(samples[0]), field ? c.field : c.frame);
    }
}

// ---- colours and fields -------------------------------------------------------------------------------
static void checkColours() {
  const struct {
    std::array<int, 3> rgb, ycc;
    // Results are held between -4096 and 4095: grey 4096 loses 1 and is reported, while -4096 just
    // fits.
    bool clamped;
  } cases[] = {
      {{1000, 1000, 1000}, {1000, 0, 0}, false},
      {{-4096, -4096, -4096}, {-4096, 0, 0}, false},
      {{4096, 4096, 4096}, {4095, 0, 0}, true},
      {{-300, -246, 280}, {-219, 275, -52}, false},  // Y is -219.5 before rounding
  };
  for (const auto &c : cases) {
    Blocks blocks;
    for (int i = 0; i < 12; ++i) blocks[i].fill(int16_t(c.rgb[blockPlace(true, i).component]));
    expect("clamped", coefficientsToYCbCr(blocks), c.clamped);
    for (int i = 0; i < 12; ++i) expect("to YCbCr", int(blocks[i][63]), c.ycc[blockPlace(true, i).component]);
    coefficientsToRGB(blocks);
    // Rounding to whole numbers and the clamp both lose a little, so a difference of 1 has to be
    // allowed.
    for (int i = 0; i < 12; ++i)
      expect("and back", std::abs(blocks[i][0] - c.rgb[blockPlace(true, i).component]) <= 1, true);
  }
}

static void checkFields() {
  Blocks ramp{}, comb{}, tie{};  // line i holds i; lines alternate; eleven steps to the next line, ten within the field
  for (int b = 0; b < 8; ++b)
    for (int i = 0; i < 64; ++i) {
      ramp[b][i] = int16_t(i / 8 + blockPlace(false, b).top);
      comb[b][i] = i & 8;
    }
  for (int i : {8, 10, 12, 14}) tie[0][i] = 1;
  for (int i : {1, 3, 5}) tie[1][i] = 1;
  for (int i : {56, 57, 58}) tie[2][i] = 1;
  Blocks fields = ramp;
  splitFields(fields);
  expect("first line of the second field", int(fields[2][0]), 1);
  expect("last line of the first field", int(fields[4][56]), 14);
  joinFields(fields);
  expect("joined lines", fields == ramp, true);
  expect("a ramp stays a frame", codesAsFields(ramp), false);
  expect("alternating lines become fields", codesAsFields(comb), true);
  expect("a tie stays a frame", codesAsFields(tie), false);
  tie[3][8] = 1;
  expect("more than a tie becomes fields", codesAsFields(tie), true);
}

// ---- accuracy -----------------------------------------------------------------------------------------
// Frequency k at a position counted in half samples.
static const auto wave = [] {
  // Even x is sample n = x / 2 and gives the usual cos((2n + 1) k pi / 16); odd x lies halfway to
  // the next sample, where reduced luma is measured. The root makes the transform orthonormal.
  std::array<std::array<double, 16>, 8> w;
  for (int k = 0; k < 8; ++k)
    for (int x = 0; x < 16; ++x)
      w[k][x] = std::sqrt(k == 0 ? 0.125 : 0.25) * std::cos((x + 1) * k * std::numbers::pi / 16);
  return w;
}();

// Gives -range to range - 1. Keep the plain remainder: the standard fixes the output of mt19937
// but not that of its distributions, and the sums in checkBits need the same blocks everywhere.
static Block noise(std::mt19937 &random, int range) {
  Block block;
  for (int16_t &value : block) value = int16_t(int(random() % uint32_t(2 * range)) - range);
  return block;
}

static void checkAccuracy() {
  // Limits in steps of the coded depth: the largest distance from the exact value, and the mean square of the
  // difference. Truncated products make the first sample of reduced blocks darker.
  const struct {
    int depth, resolution;
    bool luma;
    double worst, meanSquare;
  } cases[] = {{8, 1, true, 0.75, 0.02}, {10, 1, true, 2, 0.03},  {12, 1, true, 7, 0.2},   {8, 2, true, 2.5, 0.25},
               {8, 2, false, 1.8, 0.1},  {10, 2, true, 6.5, 1.1}, {10, 2, false, 4.5, 0.5}};
  // One generator runs through all cases, so adding or reordering them changes the blocks of the
  // later ones, and with them the measured errors.
  std::mt19937 random(1);
  for (const auto &c : cases) {
    // At 12 bits coefficients are a quarter of the size, hence the factor 4: DC 64 is 32 steps
    // there and 8 at the other depths.
    const int half = 1 << (c.depth - 1), scale = c.depth == 12 ? 4 : 1, width = 8 / c.resolution, blocks = 5000;
    const bool centred = c.resolution == 2 && c.luma;  // between two samples, from four frequencies
    double worst = 0, forwardWorst = 0, square = 0;
    for (int n = 0; n < blocks; ++n) {
      Block in = noise(random, n % 2 == 0 ? half : 5), coef, own, out{};
      if (c.resolution == 1 && n % 4 == 3)  // black and white: noise, and a checkerboard
        for (int i = 0; i < 64; ++i) in[i] = int16_t((n % 8 == 3 ? in[i] < 0 : (i + i / 8) % 2) ? -half : half - 1);
      forward(c.depth, in, own);
      for (int k = 0; k < 64; ++k) {
        double f = 0;
        for (int i = 0; i < 64; ++i) f += in[i] * wave[k / 8][i / 8 * 2] * wave[k % 8][i % 8 * 2] / scale;
        // The inverse gets the rounded exact sums, not the output of forward, so errors of the one
        // can't hide or add to errors of the other.
        coef[k] = int16_t(std::lrint(f));
        forwardWorst = std::max(forwardWorst, std::abs(own[k] - f));
      }
      if (c.resolution == 1)
        inverseFull(c.depth, coef, out);
      else
        inverseReduced({c.depth, c.resolution, true}, c.luma, coef, out);
      // All eight lines count even at half resolution: the reduced blocks are decoded as field
      // pictures, which only lose width.
      for (int y = 0; y < 8; ++y)
        for (int x = 0; x < width; ++x) {
          double exact = half;
          // When centred, x = 1 reads wave at 2 * 1 * 2 + 1 = 5, halfway between samples 2 and 3.
          for (int k = 0; k < 64; ++k)
            if (!centred || k % 8 < 4)
              exact += coef[k] * scale * wave[k / 8][2 * y] * wave[k % 8][2 * x * c.resolution + centred];
          exact = std::clamp<double>(exact, 0, 2 * half - 1);
          const int sample = out[8 * y + x] >> (14 - c.depth);
          worst = std::max(worst, std::abs(sample - exact));
          // Measured against the nearest whole step, so an ideal result scores 0; the worst case
          // above is measured against the unrounded value.
          square += std::pow(sample - std::floor(exact + 0.5), 2) / (blocks * 8 * width);
        }
    }
    const std::string name = std::to_string(c.depth) + " bits, 1/" + std::to_string(c.resolution) + ": ";
    expect(name + "worst " + std::to_string(worst), worst <= c.worst, true);
    expect(name + "mean square " + std::to_string(square), square <= c.meanSquare, true);
    expect(name + "forward " + std::to_string(forwardWorst), forwardWorst < 1, true);
  }
}

// Sums over random blocks on which two separate writings of the arithmetic agreed.
static void checkBits() {
  // clang-format off
  const struct { int depth, resolution; bool luma; uint32_t sum; } cases[] = {  // resolution 0: the forward transform
      {8, 1, true, 0x80928880},  {10, 1, true, 0xd31575b0}, {12, 1, true, 0x29d1c0dc},  {8, 2, true, 0xf5d43380},
      {8, 2, false, 0xb66c5ec0}, {10, 2, true, 0x3dc5ba80}, {10, 2, false, 0xc6915a40}, {10, 4, true, 0x35e7c3c0},
      {8, 0, true, 0x5ebb1bd0},  {10, 0, true, 0xf58cc3be}, {12, 0, true, 0x382408b5}};
  // clang-format on
  for (const auto &c : cases) {
    // Seeded anew for each case, so a sum doesn't depend on the order of the cases.
    std::mt19937 random(5);
    uint32_t sum = 0;
    for (int n = 0; n < 2000; ++n) {
      // The forward transform gets samples over the full range of the depth; the inverses get
      // coefficients whose range doubles from 16 to 2048 over eight blocks, then starts again.
      const Block in = noise(random, c.resolution == 0 ? 1 << (c.depth - 1) : 16 << n % 8);
      // Cleared for each block, so places that a reduced transform doesn't write add the same to
      // the sum every time.
      Block out{};
      if (c.resolution == 0)
        forward(c.depth, in, out);
      else if (c.resolution == 1)
        inverseFull(c.depth, in, out);
      else
        inverseReduced({c.depth, c.resolution, c.resolution == 2}, c.luma, in, out);
      // Multiplying by 31 makes the sum depend on the order of the values, so swapped samples
      // show. It wraps at 32 bits, which is well defined for unsigned numbers.
      for (int value : out) sum = sum * 31 + uint32_t(value);
    }
    expect("bits at depth " + std::to_string(c.depth) + ", 1/" + std::to_string(c.resolution), sum, c.sum);
  }
}

int main() {
  checkSingles();
  checkMeans();
  checkColours();
  checkFields();
  checkAccuracy();
  checkBits();
  return failures != 0;
}
