// Thin rasters: the picture is coded with three quarters of its columns (1440 of 1920 in 1244, 1259 and 1260,
// 960 of 1280 in 1258). These functions change the width of one component of one line, luma and chroma alike.
#pragma once
#include <algorithm>
#include <span>

#include "model.h"

namespace model {
namespace thin {

// One output sample per phase and group of input samples; `first` is the window's start, counted from the group.
struct Phase {
  int first;
  std::vector<int> taps;
};

inline const std::vector<Phase> up3To4 = {{0, {2048}},
                                          {-3, {-13, 62, -182, 577, 1834, -307, 109, -32}},
                                          {-2, {-30, 117, -333, 1270, 1270, -333, 117, -30}},
                                          {-1, {-32, 109, -307, 1834, 577, -182, 62, -13}}};
inline const std::vector<Phase> draftUp3To4 = {{-3, {18, -72, 87, 1667, 478, -157, 28}},
                                               {-2, {28, -157, 478, 1667, 87, -72, 18}},
                                               {-1, {26, -203, 960, 1402, -141, -5, 9}},
                                               {-1, {9, -5, -141, 1402, 960, -203, 26}}};
inline const std::vector<Phase> down4To3 = {
    {-7, {-12, 34, -43, 0, 119, -292, 449, 1538, 449, -292, 119, 0, -43, 34, -12}},
    {-6, {-12, 19, 0, -61, 142, -170, 0, 1383, 968, -256, 0, 85, -73, 29, 0, -6}},
    {-5, {-6, 0, 29, -73, 85, 0, -256, 968, 1383, 0, -170, 142, -61, 0, 19, -12}}};

inline std::vector<int> filterLine(const std::vector<int> &line, int groupSize, const std::vector<Phase> &phases) {
  std::vector<int> sums;
  const int n = int(line.size());
  for (int group = 0; group < n; group += groupSize)
    for (const Phase &phase : phases) {
      int sum = 0;
      for (int k = 0; k < int(phase.taps.size()); ++k)
        sum += phase.taps[k] * line[std::clamp(group + phase.first + k, 0, n - 1)];  // the end samples repeat
      sums.push_back(sum);
    }
  return sums;
}

// To the nearest integer, halves away from zero.
inline int divideRounded(int value, int divisor) {
  return value < 0 ? -((-value + divisor / 2) / divisor) : (value + divisor / 2) / divisor;
}

// The full-resolution filters see 8-bit precision: multiples of 4 around 0.
inline int quantise(int sample) { return 4 * divideRounded(std::clamp(sample, -508, 507), 4); }

}  // namespace thin

// Decoding at full resolution. Samples at the 10-bit scale: 0 to 1023 in, 4 to 1016 out.
inline std::vector<int16_t> widenLine(std::span<const int16_t> in) {
  std::vector<int> line;
  for (int sample : in) line.push_back(thin::quantise(sample - 512));
  std::vector<int16_t> out;
  for (int sum : thin::filterLine(line, 3, thin::up3To4))
    out.push_back(int16_t(512 + 4 * std::clamp(thin::divideRounded(sum, 4 * 2048), -127, 126)));
  return out;
}

// Decoding at half and quarter resolution. 8-bit samples, 0 to 255, in and out.
inline std::vector<int16_t> widenLineDraft(std::span<const int16_t> in) {
  std::vector<int16_t> out;
  for (int sum : thin::filterLine({in.begin(), in.end()}, 3, thin::draftUp3To4))
    out.push_back(int16_t(std::clamp((sum + 1024) >> 11, 0, 255)));
  return out;
}

// Encoding. Signed samples at the 10-bit scale, -512 to 511 in, -508 to 507 out.
inline std::vector<int16_t> narrowLine(std::span<const int16_t> in) {
  std::vector<int> line;
  for (int sample : in) line.push_back(thin::quantise(sample));
  std::vector<int16_t> out;
  for (int sum : thin::filterLine(line, 4, thin::down4To3))
    out.push_back(int16_t(std::clamp(4 * thin::divideRounded(sum, 4 * 2048), -508, 507)));
  return out;
}

}  // namespace model
