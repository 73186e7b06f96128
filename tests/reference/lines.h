// Lines of the caller's raster: writes decoded ones and reads those to encode, in every layout.
//
// Colours are converted on one 16-bit scale, on which an 8-bit code counts 256: black is 16 * 256, white 235 * 256,
// neutral chroma 128 * 256.
#pragma once
#include "raster.h"

namespace model {

// ---- colours ------------------------------------------------------------------------------------------
using Values = std::array<std::vector<int>, 3>;

inline int in16Bits(int v) { return std::clamp(v, 0, 65535); }
inline int divide14(int sum) { return (sum + 8192) >> 14; }

// RGB to 4:2:2, BT.709 in 1/16384. A pair takes the chroma of its left pixel.
inline Values toYCbCr(const Values &rgb) {
  Values out;
  for (size_t x = 0; x < rgb[0].size(); ++x) {
    const int r = rgb[0][x], g = rgb[1][x], b = rgb[2][x];
    out[0].push_back(in16Bits(divide14(3483 * r + 11718 * g + 1183 * b)));
    if (x % 2) continue;
    out[1].push_back(in16Bits(divide14(-1920 * r - 6459 * g + 8379 * b) + 32768));
    out[2].push_back(in16Bits(divide14(8379 * r - 7611 * g - 768 * b) + 32768));
  }
  return out;
}

// 4:2:2 to RGB, BT.709 in 1/16384; RGB keeps the video range of luma. Even pixels have chroma of their own, odd ones
// take the mean of their neighbours' weighted chroma, rounded down. Runs of `run` pixels (one macroblock) keep to
// themselves: the last pixel repeats the chroma before it.
inline Values toRGB(const Values &ycc, size_t run) {
  const auto &[y, cb, cr] = ycc;
  Values out;
  for (size_t x = 0; x < y.size(); ++x) {
    const size_t left = x / 2, right = (x + 1) % run && x + 1 < y.size() ? (x + 1) / 2 : left;
    const int u = cb[left] + cb[right] - 65536, v = cr[left] + cr[right] - 65536;
    const int added[] = {(25226 * v) >> 1, -((3001 * u + 7499 * v) >> 1), (29724 * u) >> 1};
    for (int c = 0; c < 3; ++c) out[c].push_back(in16Bits(divide14(16384 * y[x] + added[c])));
  }
  return out;
}

// Whether the raster's second and third component are chroma.
inline bool holdsYCbCr(const LineFormat &f) { return is422(f.componentOrder) || f.colorVolume % 2 == 0; }

// ---- writing ------------------------------------------------------------------------------------------

// Signed 2.14: black 0, white 16384, chroma from -8192 to 8192. Rounds towards minus infinity.
inline int to2_14(int v, bool chroma) {
  v &= ~1;
  return chroma ? int((v * int64_t{37449} - 1227067392) >> 17) : (v * 1197 - 4900743) >> 12;
}

// What a raster stores for one sample: a byte, a word, or the 10-bit code of the packed formats. `converted` tells
// that a colour matrix made the sample.
inline int storedValue(const LineFormat &f, int v, bool chroma, bool converted) {
  // Keeps off the 8-bit codes 0 and 255.
  const bool limited = f.colorVolume != 5 && !(f.resampled && f.resolution > 1);
  if (f.componentType == type2_14 && converted && !f.resampled) {  // limits the result, one step higher at the top
    v = to2_14(v, chroma);
    return !limited ? v : chroma ? std::clamp(v, -9289, 9217) : std::clamp(v, -1122, 17806);
  }
  if (f.componentType == type16) v = std::min(v, 0xFF00) * 257 / 256;  // 255 becomes 65535
  if (limited) v = std::clamp(v, 0x0100, 0xFE00);
  const bool truncated = f.codedRGB && converted;
  switch (f.componentType) {
    case type8:
      if (f.codedRGB && !converted) v = (v + 32) / 64 * 64;  // rounded to 10 bits first
      return truncated ? v >> 8 : std::min((v + 128) >> 8, 255);
    case type10In16:
      return truncated ? v : v & 0xFFC0;
    case type2_14:
      return to2_14(v, chroma);
    case type12In16:
    case type16:
      return v;
    default:
      return v >> 6;
  }
}

// `line` holds samples at the 14-bit scale, `dst` is the line's first byte, `lowBits` its first byte in the plane of
// low bits (split 10-bit only). Nothing past the last pixel changes, except in V210: the last group of six pixels is
// filled up with zeros, and in a resampled line zeros follow up to `rowBytes`.
inline void writeLine(const LineFormat &f, const Components &line, uint8_t *dst, uint8_t *lowBits, size_t rowBytes) {
  Values values;
  for (int c = 0; c < 3; ++c)
    for (int sample : line[c]) values[c].push_back(4 * sample);
  const bool pairs = is422(f.componentOrder), converted = pairs == f.codedRGB;
  if (converted) values = pairs ? toYCbCr(values) : toRGB(values, size_t(16 / f.resolution));

  const int opaque = f.componentType == type8 ? 0xFF : f.componentType == type2_14 ? 0x4000 : 0xFFFF;
  const std::string_view order = memoryOrder(f.componentOrder);
  const size_t pixels = values[0].size(), samples = pixels * (pairs ? 2 : order.size());
  std::array<size_t, 3> next{};
  for (size_t i = 0; i < samples;)
    for (char digit : order) {
      const size_t c = size_t(digit - '0');
      const int v = c == 3 ? opaque : storedValue(f, values[c][next[c]++], c && holdsYCbCr(f), converted);
      putSample(f.componentType, dst, lowBits, i++, v);
    }
  if (f.componentType == typeV210)
    std::fill(dst + (samples + 2) / 3 * 4, dst + (f.resampled ? rowBytes : (pixels + 5) / 6 * 16), uint8_t{0});
}

// ---- reading ------------------------------------------------------------------------------------------

// Signed 2.14 to the 16-bit scale.
inline int from2_14(int v, bool chroma) { return in16Bits(chroma ? (v * 7 + 65537) >> 1 : (v * 219 + 262176) >> 6); }

// `bits` fewer bits. Rounding can reach one past the largest value; readLine clips.
inline int dropBits(int v, int bits, bool round) { return (v + (round && bits ? 1 << (bits - 1) : 0)) >> bits; }

// A stored sample at the coded depth.
inline int codedValue(const LineFormat &f, int depth, int v, bool chroma, bool cutMacroblock) {
  const int excess = 16 - depth;
  if (f.codedRGB) switch (f.componentType) {
      case type8:
        return v * 4;
      case type16:
        return (v * 255 + 8192) >> 14;
      // The last, incomplete macroblock rounds the other way.
      case type2_14:
        return dropBits(from2_14(v, chroma), excess, cutMacroblock);
      default:
        return dropBits(v, excess, !cutMacroblock);
    }
  switch (f.componentType) {
    case type8:
      return v << (depth - 8);
    case type2_14:
      return dropBits(from2_14(v, chroma), excess, !f.resampled);
    case type12In16:
      return v >> 4;
    case type10In16:
      return dropBits(v >> 6, 10 - depth, true);
    default:
      return dropBits(v, 10 - depth, true);
  }
}

// Samples ready for the forward transform: at the coded depth, half the range subtracted. A line that will be
// narrowed is read at a depth of 10.
inline Components readLine(const LineFormat &f, int depth, int pixels, const uint8_t *line, const uint8_t *lowBits) {
  const std::string_view order = memoryOrder(f.componentOrder);
  const bool pairs = is422(f.componentOrder);
  std::array<std::vector<int>, 4> stored;
  for (size_t i = 0; i < size_t(pixels) * (pairs ? 2 : order.size());)
    for (char digit : order) stored[size_t(digit - '0')].push_back(getSample(f.componentType, line, lowBits, i++));

  Values values{stored[0], stored[1], stored[2]};
  if (!pairs && !f.codedRGB) {
    for (auto &component : values)
      for (int &v : component) {
        if (f.componentType == type8) v *= 256;
        if (f.componentType == type2_14) v = from2_14(v, false);
      }
    values = toYCbCr(values);
    for (auto &component : values)
      for (int &v : component) v = dropBits(v, 16 - depth, true);
  } else {
    for (int c = 0; c < 3; ++c)
      for (int x = 0; int &v : values[c]) v = codedValue(f, depth, v, c && holdsYCbCr(f), x++ >= pixels / 16 * 16);
  }
  Components out;
  const int half = 1 << (depth - 1);
  for (int c = 0; c < 3; ++c)
    for (int v : values[c]) out[c].push_back(int16_t(std::clamp(v, 0, 2 * half - 1) - half));
  return out;
}

}  // namespace model
