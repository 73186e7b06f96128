#pragma once

#include <array>
#include <cstdint>

#include "Common/resampler/ICodecResampleData.h"

// A polyphase filter. It turns every group of input samples into a group of output samples, one per phase.
struct FILTERBANK {
  struct Phase {
    int first;  // sample under the first tap, counted from the first one of the group
    alignas(16) std::array<int16_t, 16> taps;
  };
  int outputsPerGroup, inputsPerGroup;
  int window;  // taps that are applied: 8 or 16
  int shift;   // the taps of a phase add up to 2^shift, or one more or less
  std::array<Phase, 4> phases;
};

// clang-format off
struct FilterBanks {
  // Thin pictures at full resolution: 3 samples to 4, 2 to 3, 1 to 4, and back.
  static constexpr FILTERBANK m_PostFilter720P{4, 3, 8, 11, {{
      { 0, {2048}},
      {-3, {-13,  62, -182,  577, 1834, -307, 109, -32}},
      {-2, {-30, 117, -333, 1270, 1270, -333, 117, -30}},
      {-1, {-32, 109, -307, 1834,  577, -182,  62, -13}}}}};
  static constexpr FILTERBANK m_PreFilter720P{3, 4, 16, 11, {{
      {-7, {-12,  34, -43,   0, 119, -292,  449, 1538,  449, -292,  119,   0, -43,  34, -12}},
      {-6, {-12,  19,   0, -61, 142, -170,    0, 1383,  968, -256,    0,  85, -73,  29,   0,  -6}},
      {-5, { -6,   0,  29, -73,  85,    0, -256,  968, 1383,    0, -170, 142, -61,   0,  19, -12}}}}};
  static constexpr FILTERBANK m_PostFilter1080I{3, 2, 16, 11, {{
      { 0, {2048}},
      {-7, { -6,  16, -33,  59, -100, 170, -312,  836, 1691, -402, 205, -119,  71, -40,  21, -9}},
      {-6, { -9,  21, -40,  71, -119, 205, -402, 1691,  836, -312, 170, -100,  59, -33,  16, -6}}}}};
  static constexpr FILTERBANK m_PreFilter1080I{2, 3, 16, 11, {{
      {-7, { 11,   0, -47,  82,    0, -248, 546, 1360,  546, -248,    0,   82, -47,   0,  11}},
      {-6, {  0,  17, -34,   0,  107, -184,   0, 1118, 1118,    0, -184,  107,   0, -34,  17}}}}};
  static constexpr FILTERBANK m_PostFilter320_1280P{4, 1, 8, 9, {{
      {-1, { 23, 466,  23}},
      {-1, {-23, 413, 131,  -9}},
      {-1, {-23, 279, 279, -23}},
      {-1, { -9, 131, 413, -23}}}}};
  static constexpr FILTERBANK m_PreFilter1280_320P{1, 4, 16, 11, {{
      {-7, {-38, -5, 48, 116, 189, 255, 300, 318, 300, 255, 189, 116, 48, -5, -38}}}}};

  // Reduced resolutions: 3 samples to 4, 2 to 3. These lie an eighth of a sample to the right.
  static constexpr FILTERBANK preCompFilter720UpTo960{4, 3, 8, 11, {{
      {-3, { 18,  -72,   87, 1667,  478, -157,  28}},
      {-2, { 28, -157,  478, 1667,   87,  -72,  18}},
      {-1, { 26, -203,  960, 1402, -141,   -5,   9}},
      {-1, {  9,   -5, -141, 1402,  960, -203,  26}}}}};
  static constexpr FILTERBANK preCompFilter640UpTo960{3, 2, 8, 11, {{
      {-3, { 26, -198,  876, 1460, -114,  -13,  10}},
      {-3, { 10,  -13, -114, 1460,  876, -198,  26}},
      {-2, { 22, -112,  263, 1702,  263, -112,  22}}}}};

  // Short filters: 3 samples to 2, 2 to 1, 1 to 2.
  static constexpr FILTERBANK fourTaps3To2{2, 3, 8, 11, {{
      { 0, {498, 1499,  51}},
      { 1, { 51, 1499, 498}}}}};
  static constexpr FILTERBANK sevenTaps2To1{1, 2, 8, 11, {{
      {-3, {  8, 160, 503, 706, 503, 160, 8}}}}};
  static constexpr FILTERBANK fourTaps1To2{2, 1, 8, 10, {{
      {-1, { 90, 844,  90}},
      {-1, {-15, 527, 527, -15}}}}};
};
// clang-format on

namespace resampler {

template <const FILTERBANK &upBank, const FILTERBANK &downBank, const FILTERBANK &draftBank>
struct FilterSet {
  static constexpr const FILTERBANK &up = upBank, &down = downBank, &draft = draftBank;
};

// Calls f with the banks of a filter set.
template <class Function>
void withFilterSet(DF_FilterType_t type, Function f) {
  using Banks = FilterBanks;
  switch (type) {
    case DF_FILTER_1440_1920:
    case DF_FILTER_960_1280:
      return f(FilterSet<Banks::m_PostFilter720P, Banks::m_PreFilter720P, Banks::preCompFilter720UpTo960>());
    case DF_FILTER_1280_1920:
      return f(FilterSet<Banks::m_PostFilter1080I, Banks::m_PreFilter1080I, Banks::preCompFilter640UpTo960>());
    case DF_FILTER_320_1280:
      return f(FilterSet<Banks::m_PostFilter320_1280P, Banks::m_PreFilter1280_320P, Banks::m_PostFilter320_1280P>());
  }
}

}  // namespace resampler
