// The 8x8 transforms: coefficients of one block or macroblock to samples, and, for checks of an encoder,
// samples to coefficients. Coefficients stand in natural order (8 * v + u, v the vertical frequency),
// samples row by row (8 * y + x).
#pragma once
#include <cstdlib>

#include "model.h"

namespace model {

// What one decode asks of the inverse transforms.
struct TransformMode {
  int depth = 8;              // coded depth: 8, 10 or 12 bits
  int resolution = 1;         // 1 full, 2 half, 4 quarter
  bool fieldPicture = false;  // the picture holds one field
  int field = 0;              // 0 or 1: the field whose lines a reduced frame picture keeps
  bool codedRGB = false;      // 12 blocks; a macroblock's flag marks coefficients held as Y, Cb, Cr
  bool mixedFields = false;   // frame picture in which a macroblock's flag marks lines regrouped by field
};

// ---- arithmetic ---------------------------------------------------------------------------------------
namespace transform {

inline int wrap16(int64_t v) { return int16_t(v); }
inline int64_t wrap32(int64_t v) { return int32_t(v); }
inline int saturate16(int64_t v) { return int(std::clamp<int64_t>(v, -32768, 32767)); }
inline int64_t roundedShift(int64_t v, int shift) { return (v + (int64_t{1} << (shift - 1))) >> shift; }
inline int highHalf(int a, int b) { return (a * b) >> 16; }  // of a 16-bit by 16-bit product

using Eight = std::array<int64_t, 8>;

// The factors 1 / (2 cos t) of the 8-point inverse transform, one per product, as fixed-point numbers.
struct Factor {
  int value, fractionBits;
};
// clang-format off
constexpr std::array<Factor, 11> factors = {{
    {23170, 15}, {23170, 15}, {23170, 15},               // t = 4/16 pi: x2 + x6, x3 + x5, x1 + x3 + x5 + x7
    {17734, 15}, {21407, 14}, {17734, 15}, {21407, 14},  // 2/16 and 6/16 pi: even half, odd half
    {16705, 15}, {19705, 15}, {29490, 15}, {20995, 13},  // 1/16, 3/16, 5/16, 7/16 pi: odd half into the sums
}};
// clang-format on

// Inverse transform of eight frequencies to eight positions. x[0] and x[4] arrive multiplied by 1 / sqrt(2).
// keep(v) is what a sum is reduced to, product(i, v) the value of v times factor i.
template <class Keep, class Product>
inline Eight inverse8(const Eight &x, Keep keep, Product product) {
  const int64_t x13 = keep(x[1] + x[3]), x35 = keep(x[3] + x[5]), x57 = keep(x[5] + x[7]);
  const int64_t p26 = product(0, keep(x[2] + x[6]));
  const int64_t p35 = product(1, x35), p1357 = product(2, keep(x57 + x13));

  const int64_t sum04 = keep(x[0] + x[4]), difference04 = keep(x[0] - x[4]);
  const int64_t t0 = product(3, keep(x[2] + p26)), t1 = product(4, keep(x[2] - p26));
  const Eight even = {keep(sum04 + t0), keep(difference04 + t1), keep(difference04 - t1), keep(sum04 - t0)};

  const int64_t a0 = keep(x[1] + p35), a1 = keep(x[1] - p35);
  const int64_t t2 = product(5, keep(x13 + p1357)), t3 = product(6, keep(x13 - p1357));
  const Eight odd = {product(7, keep(a0 + t2)), product(8, keep(a1 + t3)), product(9, keep(a1 - t3)),
                     product(10, keep(a0 - t2))};

  Eight out{};
  for (int i = 0; i < 4; ++i) {
    out[i] = keep(even[i] + odd[i]);
    out[7 - i] = keep(even[i] - odd[i]);
  }
  return out;
}

inline bool zeroOrFour(int frequency) { return frequency % 4 == 0; }

// ---- full resolution ----------------------------------------------------------------------------------
// 8 bits: 16-bit values, sums wrap and products saturate.
inline void inverseFull8(const Block &coef, Block &samples) {
  const auto keep = [](int64_t v) -> int64_t { return wrap16(v); };
  const auto product = [](int i, int64_t v) -> int64_t {
    return saturate16(roundedShift(v * factors[i].value, factors[i].fractionBits));
  };
  std::array<Eight, 8> rows;  // [v][x]
  for (int v = 0; v < 8; ++v) {
    Eight in;
    for (int u = 0; u < 8; ++u) {
      const int normalised = zeroOrFour(u) + zeroOrFour(v);
      const int away = normalised == 2 ? 32767 : normalised == 1 ? 19200 : 8;  // 65536 * (1 - factor)
      const int twice = 2 * 16 * std::clamp<int>(coef[8 * v + u], -1024, 1023);
      in[u] = wrap16((twice - highHalf(twice, away)) >> 1);
    }
    rows[v] = inverse8(in, keep, product);
  }
  for (int x = 0; x < 8; ++x) {
    Eight in;
    for (int v = 0; v < 8; ++v) in[v] = rows[v][x];
    const Eight out = inverse8(in, keep, product);
    for (int y = 0; y < 8; ++y) {
      const int level = 128 * 64 + (y % 2 == 0 ? 32 : 31);
      samples[8 * y + x] = int16_t(std::clamp(wrap16(out[y] + level) >> 6, 0, 255) << 6);
    }
  }
}

// 10 and 12 bits: 32-bit values, saturated to 16 bits between the passes. Even factors are halved, or else a
// checkerboard of single black and white pixels would exceed 32 bits.
inline void inverseFullDeep(int depth, const Block &coef, Block &samples) {
  const auto product = [](int i, int64_t v) {
    const int halved = factors[i].value % 2 == 0, value = factors[i].value >> halved;
    const int bits = factors[i].fractionBits - halved;
    return wrap32(v * value + (1 << (bits - 1))) >> bits;
  };
  // The second pass halves the operand of some products first.
  const auto productHalved = [product](int i, int64_t v) {
    const bool halved = i == 3 || i == 5 || i == 7 || i == 8;
    return halved ? wrap32((v >> 1) * factors[i].value + (1 << 13)) >> 14 : product(i, v);
  };
  std::array<Eight, 8> rows;
  for (int v = 0; v < 8; ++v) {
    Eight in;
    for (int u = 0; u < 8; ++u) {
      const int normalised = zeroOrFour(u) + zeroOrFour(v);
      const int factor = normalised == 2 ? 16384 : normalised == 1 ? 23168 : 32767;
      in[u] = roundedShift(coef[8 * v + u] * factor, 11);
    }
    rows[v] = inverse8(in, wrap32, product);
    for (int64_t &value : rows[v]) value = saturate16(wrap32(value + 1) >> 1);
  }
  const int shift = depth == 10 ? 5 : 3;  // 12-bit coefficients hold a quarter of the scale
  for (int x = 0; x < 8; ++x) {
    Eight in;
    for (int v = 0; v < 8; ++v) in[v] = rows[v][x];
    const Eight out = inverse8(in, wrap32, productHalved);
    for (int y = 0; y < 8; ++y) {
      const int half = 1 << (shift - 1);
      const int level = (1 << (depth - 1 + shift)) + (y == 1 || y == 4 ? half : half - 1);
      const int sample = std::clamp(saturate16(wrap32(out[y] + level) >> shift), 0, (1 << depth) - 1);
      samples[8 * y + x] = int16_t(sample << (14 - depth));
    }
  }
}

// ---- half and quarter resolution ----------------------------------------------------------------------
// 16-bit values, everything wraps. A product is the high half of operand times factor, doubled as often as
// the factor's format asks. Some operands are doubled before the product, which is more exact, and the rest
// of the doublings follow it. These are the doublings before, in the order of `factors`.
using Early = std::array<int, 11>;
constexpr Early chromaAcross8 = {1, 1, 0, 1, 1, 0, 1, 0, 0, 1, 2};
constexpr Early chromaAcross10 = {1, 1, 1, 1, 1, 0, 1, 0, 0, 1, 2};
constexpr Early chromaDown = {1, 1, 0, 0, 1, 0, 1, 0, 0, 0, 1};
constexpr Early lumaDown8 = {0, 1, 0, 0, 1, 0, 1, 0, 0, 0, 1};
constexpr Early lumaDown10 = {};

inline int truncatedProduct(int v, int factor, int doublings, int early) {
  return wrap16(highHalf(wrap16(v * (1 << early)), factor) * (1 << (doublings - early)));
}

inline Eight inverse8Truncating(const Eight &x, const Early &early) {
  return inverse8(
      x, [](int64_t v) -> int64_t { return wrap16(v); },
      [&early](int i, int64_t v) -> int64_t {
        // The last factors have one fraction bit less here.
        const bool shorter = i >= 7 && factors[i].fractionBits == 15;
        return truncatedProduct(int(v), factors[i].value >> shorter, 16 - factors[i].fractionBits + shorter, early[i]);
      });
}

// Rows 0 to 7, columns 0 to 3 of the block at full height and half width, at the coded depth.
using HalfWidth = std::array<std::array<int, 4>, 8>;

inline HalfWidth inverseHalfWidth(int depth, bool luma, const Block &coef) {
  const bool eight = depth == 8;              // 12 bits take the 10-bit arithmetic, its precision included
  std::array<std::array<int, 4>, 8> columns;  // [v][reduced x]
  for (int v = 0; v < 8; ++v) {
    const auto scaled = [&](int u) { return wrap16(coef[8 * v + u] * (eight ? 16 : 8)); };
    if (luma) {
      // Only the four lowest horizontal frequencies: samples at the centres of the reduced pixels.
      std::array<int, 4> x;
      for (int u = 0; u < 4; ++u) {
        const int plain = u == 0 ? 4096 : u == 2 ? 4095 : 5792, other = u == 0 ? 5792 : u == 2 ? 5791 : 8191;
        x[u] = wrap16(highHalf(scaled(u), zeroOrFour(v) ? plain : other) * (eight ? 8 : 2));
      }
      const int sum = wrap16(x[0] + x[2]), difference = wrap16(x[0] - x[2]);
      const int p = truncatedProduct(wrap16(x[3] + x[1]), 23170, 1, eight);
      const int outer = truncatedProduct(wrap16(x[1] + p), 17734, 1, 0);
      const int inner = truncatedProduct(wrap16(x[1] - p), 21407, 2, eight);
      columns[v] = {wrap16(sum + outer), wrap16(difference + inner), wrap16(difference - inner), wrap16(sum - outer)};
    } else {
      // All frequencies, of which every second position is kept.
      Eight x;
      for (int u = 0; u < 8; ++u) {
        const int normalised = zeroOrFour(u) + zeroOrFour(v);
        const int factor = normalised == 2 ? 16384 : normalised == 1 ? 23168 : 32764;
        x[u] = wrap16(highHalf(scaled(u), factor) * (eight ? 2 : 1));
      }
      const Eight out = inverse8Truncating(x, eight ? chromaAcross8 : chromaAcross10);
      for (int i = 0; i < 4; ++i) columns[v][i] = int(out[2 * i]);
    }
  }
  const Early &early = !luma ? chromaDown : eight ? lumaDown8 : lumaDown10;
  const int shift = eight ? 6 : luma ? 3 : 4;
  const int level = (eight ? 128 : 512) * (1 << shift) + (1 << (shift - 1));
  HalfWidth samples;
  for (int x = 0; x < 4; ++x) {
    Eight in;
    for (int v = 0; v < 8; ++v) in[v] = columns[v][x];
    const Eight out = inverse8Truncating(in, early);
    for (int y = 0; y < 8; ++y) samples[y][x] = std::clamp(wrap16(out[y] + level) >> shift, 0, eight ? 255 : 1023);
  }
  return samples;
}

}  // namespace transform

// ---- one block ----------------------------------------------------------------------------------------
// Full resolution, samples at the 14-bit scale.
inline void inverseFull(int depth, const Block &coef, Block &samples) {
  if (depth == 8)
    transform::inverseFull8(coef, samples);
  else
    transform::inverseFullDeep(depth, coef, samples);
}

// Half or quarter resolution, samples at the 14-bit scale in the first rows and columns of the block. A frame picture
// keeps the rows of one field; a field picture keeps twice as many. `luma` holds for the luma blocks of 4:2:2 coding.
inline void inverseReduced(const TransformMode &mode, bool luma, const Block &coef, Block &samples) {
  const transform::HalfWidth s = transform::inverseHalfWidth(mode.depth, luma, coef);
  const bool frame = !mode.fieldPicture;
  const int scale = mode.depth == 8 ? 64 : 16;
  if (mode.resolution == 2) {
    for (int y = 0; y < (frame ? 4 : 8); ++y)
      for (int x = 0; x < 4; ++x) samples[8 * y + x] = int16_t(s[frame ? 2 * y + mode.field : y][x] * scale);
    return;
  }
  for (int y = 0; y < (frame ? 2 : 4); ++y) {
    const int row = frame ? 4 * y + mode.field : 2 * y, next = row + (frame ? 2 : 1);  // the next line of the field
    for (int x = 0; x < 2; ++x) {
      const int a = s[row][2 * x], b = s[row][2 * x + 1], c = s[next][2 * x], d = s[next][2 * x + 1];
      int16_t &sample = samples[8 * y + x];
      if (!luma)
        sample = int16_t(a * scale);
      else if (mode.depth == 8 || !frame)
        sample = int16_t((a + b + c + d) * scale / 4);
      else
        sample = int16_t(((a / 4 + c / 4) / 2 + (b / 4 + d / 4) / 2 + 1) / 2 * 64);  // cut to 8 bits first
    }
  }
}

// ---- colour transform of 4:4:4 coding, on the coefficients of a macroblock ---------------------------
namespace transform {
constexpr std::array<std::array<int, 3>, 4> colourTriples = {{{0, 2, 4}, {1, 3, 5}, {6, 8, 10}, {7, 9, 11}}};

// Applies `convert` to every three co-sited coefficients; true when a result had to be clamped.
template <class Convert>
inline bool convertColours(Blocks &blocks, Convert convert) {
  bool clamped = false;
  for (const auto &triple : colourTriples)
    for (int k = 0; k < 64; ++k) {
      const auto converted = convert(blocks[triple[0]][k], blocks[triple[1]][k], blocks[triple[2]][k]);
      for (int i = 0; i < 3; ++i) {
        const int value = std::clamp(converted[i], -4096, 4095);
        clamped |= value != converted[i];
        blocks[triple[i]][k] = int16_t(value);
      }
    }
  return clamped;
}
}  // namespace transform

// True when a value was clamped; the encoder then codes the macroblock as R, G, B.
inline bool coefficientsToYCbCr(Blocks &blocks) {
  return transform::convertColours(blocks, [](int r, int g, int b) {
    const auto row = [=](int wr, int wg, int wb) {
      return transform::saturate16(transform::roundedShift(wr * r + wg * g + wb * b, 14));
    };
    return std::array<int, 3>{row(3483, 11718, 1183), row(-1920, -6459, 8379), row(8379, -7611, -768)};
  });
}

inline void coefficientsToRGB(Blocks &blocks) {
  transform::convertColours(blocks, [](int y, int cb, int cr) {
    const auto unit = [](int sum) { return transform::saturate16(transform::roundedShift(sum, 14)); };
    return std::array<int, 3>{unit(16384 * y + 25226 * cr), transform::saturate16(y - unit(3001 * cb + 7499 * cr)),
                              unit(16384 * y + 29724 * cb)};
  });
}

// ---- macroblocks with their lines regrouped by field (4:2:2) -----------------------------------------
namespace transform {
constexpr std::array<std::array<int, 2>, 4> verticalPairs = {{{0, 2}, {1, 3}, {4, 5}, {6, 7}}};

// Line i of every 16-line column moves to line place(i).
template <class Place>
inline void moveLines(Blocks &mb, Place place) {
  const Blocks old = mb;
  for (const auto &pair : verticalPairs)
    for (int i = 0; i < 16; ++i)
      std::copy_n(&old[pair[i / 8]][i % 8 * 8], 8, &mb[pair[place(i) / 8]][place(i) % 8 * 8]);
}
}  // namespace transform

inline void splitFields(Blocks &mb) {
  transform::moveLines(mb, [](int i) { return i % 2 * 8 + i / 2; });
}
inline void joinFields(Blocks &mb) {
  transform::moveLines(mb, [](int i) { return i % 8 * 2 + i / 8; });
}

// The encoder's choice: lines differ more from their neighbours than from the next line of their own field.
inline bool codesAsFields(const Blocks &mb) {
  int toNext = 0, withinField = 0;
  for (int block = 0; block < 4; ++block)
    for (int i = 0; i < 48; ++i) {
      toNext += std::abs(mb[block][i] - mb[block][i + 8]);
      withinField += std::abs(mb[block][i] - mb[block][i + 16]);
    }
  return 10 * toNext > 11 * withinField;
}

// ---- one macroblock -----------------------------------------------------------------------------------
// Dequantised coefficients to samples at the 14-bit scale.
inline Blocks inverseMacroblock(const TransformMode &mode, Blocks coef, bool flag) {
  if (mode.codedRGB && flag) coefficientsToRGB(coef);
  Blocks samples{};
  for (int i = 0; i < (mode.codedRGB ? 12 : 8); ++i) {
    if (mode.resolution == 1 || mode.mixedFields)
      inverseFull(mode.depth, coef[i], samples[i]);
    else
      inverseReduced(mode, !mode.codedRGB && i < 4, coef[i], samples[i]);
  }
  if (!mode.mixedFields) return samples;
  if (flag) joinFields(samples);
  const int step = mode.resolution;  // a reduced picture takes single points of the full one
  if (step > 1)
    for (Block &block : samples)
      for (int y = 0; y < 8 / step; ++y)
        for (int x = 0; x < 8 / step; ++x) block[8 * y + x] = block[8 * (y * step + mode.field) + x * step];
  return samples;
}

// ---- forward transform --------------------------------------------------------------------------------
// Samples are signed: the coded depth less half its range. 12-bit coefficients hold a quarter of the scale.
namespace transform {
constexpr int cos1 = 32138, sin1 = 6393, cos3 = 27246, sin3 = 18205, cos6 = 30274, sin6 = 12540, cos4 = 23170;

// One row of samples to eight horizontal frequencies, 15 fraction bits.
inline Eight forwardRow(const int16_t *x) {
  std::array<int, 4> s, d;
  for (int i = 0; i < 4; ++i) {
    s[i] = wrap16(x[i] + x[7 - i]);
    d[i] = wrap16(x[i] - x[7 - i]);
  }
  const int e0 = wrap16(s[0] + s[3]), e1 = wrap16(s[1] + s[2]);
  const int e2 = wrap16(s[0] - s[3]), e3 = wrap16(s[1] - s[2]);
  const int64_t a = cos3 * d[0] - sin3 * d[3], b = sin1 * d[1] + cos1 * d[2];
  const int64_t c = sin3 * d[0] + cos3 * d[3], e = cos1 * d[1] - sin1 * d[2];
  return {wrap16(e0 + e1) * 32768LL, a + b + c + e, cos6 * e2 + sin6 * e3, a - b,
          wrap16(e0 - e1) * 32768LL, c - e,         sin6 * e2 - cos6 * e3, a + b - c - e};
}

// One column of row results to eight vertical frequencies. `root2` holds for the horizontal frequencies 0, 1,
// 4 and 7, whose row results are sqrt(2) too large.
inline Eight forwardColumn8(const Eight &v, bool root2) {
  const auto round13 = [](int64_t t) -> int64_t { return saturate16(roundedShift(t, 13)); };
  const auto round15 = [](int64_t t) { return saturate16(roundedShift(t, 15)); };
  const auto round19 = [](int64_t t) -> int64_t { return saturate16(roundedShift(t, 19)); };
  const auto scaled = [](int64_t t, int factor) -> int64_t { return wrap16(highHalf(int(t), factor) + 4) >> 3; };
  const int64_t s07 = v[0] + v[7], s34 = v[3] + v[4], s16 = v[1] + v[6], s25 = v[2] + v[5];
  const int64_t e0 = s07 + s34, e1 = s16 + s25, g2 = round13(s07 - s34), g3 = round13(s16 - s25);
  const int64_t d07 = round13(v[0] - v[7]), d34 = round13(v[3] - v[4]);
  const int64_t d16 = round13(v[1] - v[6]), d25 = round13(v[2] - v[5]);
  const int64_t a = cos3 * d07 - sin3 * d34, b = sin1 * d16 + cos1 * d25;
  const int64_t c = sin3 * d07 + cos3 * d34, d = cos1 * d16 - sin1 * d25;
  const int k0 = root2 ? 16383 : 23170, k2 = root2 ? 23170 : 32767;
  Eight f;
  f[0] = scaled(round13(e0 + e1), k0);
  f[4] = scaled(round13(e0 - e1), k0);
  f[2] = scaled(round15(cos6 * g2 + sin6 * g3), k2);
  f[6] = scaled(round15(sin6 * g2 - cos6 * g3), k2);
  if (root2) {
    const int64_t p = (a + b) >> 1, q = (c + d) >> 1;
    f[1] = round19(p + q);
    f[7] = round19(p - q);
    f[3] = scaled(round15(a - b), cos4);
    f[5] = round19(cos4 * int64_t{wrap16(roundedShift(c - d, 15))});
  } else {
    const int64_t p = saturate16(roundedShift((a + b) >> 1, 14));
    const int64_t q = saturate16(roundedShift((c + d) >> 1, 14));
    f[1] = round19(cos4 * p + cos4 * q);
    f[7] = round19(cos4 * p - cos4 * q);
    f[3] = scaled(round15(a - b), 32767);
    f[5] = round19(c - d);
  }
  return f;
}

inline Eight forwardColumnDeep(const Eight &v, bool root2, int depth) {
  const int first = depth == 10 ? 1 : 3, odd = depth == 10 ? 14 : 16;
  const auto round14 = [](int64_t t) -> int64_t { return saturate16(roundedShift(t, 14)); };
  const auto roundOdd = [odd](int64_t t) -> int64_t { return saturate16(roundedShift(t, odd)); };
  const auto final17 = [](int64_t t) -> int64_t { return saturate16(roundedShift(t, 17)); };
  const auto scaled = [](int64_t t, int factor) { return wrap32(t * factor) >> 2; };
  const int64_t s07 = roundedShift(v[0] + v[7], first), s34 = roundedShift(v[3] + v[4], first);
  const int64_t s16 = roundedShift(v[1] + v[6], first), s25 = roundedShift(v[2] + v[5], first);
  const int64_t e0 = roundedShift(s07 + s34, 1), e1 = roundedShift(s16 + s25, 1);
  const int64_t g2 = round14(s07 - s34), g3 = round14(s16 - s25);
  const int64_t d07 = roundOdd(v[0] - v[7]), d34 = roundOdd(v[3] - v[4]);
  const int64_t d16 = roundOdd(v[1] - v[6]), d25 = roundOdd(v[2] - v[5]);
  const int64_t a = roundedShift(cos3 * d07 - sin3 * d34, 1), b = roundedShift(sin1 * d16 + cos1 * d25, 1);
  const int64_t c = roundedShift(sin3 * d07 + cos3 * d34, 1), d = roundedShift(cos1 * d16 - sin1 * d25, 1);
  const int k0 = root2 ? 16383 : 23170, k2 = root2 ? 23170 : 32767;
  Eight f;
  f[0] = final17(scaled(roundedShift(e0 + e1, 11), k0));
  f[4] = final17(scaled(roundedShift(e0 - e1, 11), k0));
  f[2] = final17(scaled(roundedShift(cos6 * g2 + sin6 * g3, 13), k2));
  f[6] = final17(scaled(roundedShift(sin6 * g2 - cos6 * g3, 13), k2));
  int64_t p = (a + b) >> 1, q = (c + d) >> 1;
  if (!root2) {
    p = wrap32(roundedShift(p, 13) * cos4) >> 1;
    q = wrap32(roundedShift(q, 13) * cos4) >> 1;
  }
  f[1] = final17(p + q);
  f[7] = final17(p - q);
  f[3] = final17(scaled(roundedShift(a - b, 13), root2 ? cos4 : 32767));
  f[5] = final17(root2 ? scaled(roundedShift(c - d, 13), cos4) : c - d);
  return f;
}
}  // namespace transform

inline void forward(int depth, const Block &samples, Block &coef) {
  std::array<transform::Eight, 8> rows;
  for (int y = 0; y < 8; ++y) rows[y] = transform::forwardRow(&samples[8 * y]);
  for (int u = 0; u < 8; ++u) {
    transform::Eight column;
    for (int y = 0; y < 8; ++y) column[y] = rows[y][u];
    const bool root2 = u == 0 || u == 1 || u == 4 || u == 7;
    const transform::Eight out =
        depth == 8 ? transform::forwardColumn8(column, root2) : transform::forwardColumnDeep(column, root2, depth);
    for (int v = 0; v < 8; ++v) coef[8 * v + u] = int16_t(out[v]);
  }
}

}  // namespace model
