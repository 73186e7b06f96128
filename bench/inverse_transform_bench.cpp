/*
 * Times the inverse DCT classes at full and reduced resolution, with a plain memory copy as the
 * yardstick. Each benchmark takes its input from coefficients(), which makes the same sparse
 * blocks each time, and transforms the whole row once per iteration. perBlock() then adds a
 * counter that turns the time of the row into that of one block.
 */
#include <benchmark/benchmark.h>

#include <cstring>
#include <memory>
#include <random>
#include <vector>

#include "Common/transforms/BlockTypes.h"
#include "Common/transforms/CoefficientOrder.h"
#include "Common/transforms/IDCT_FullRes_IEEE.h"
#include "Common/transforms/IDCT_Half_QuartRes_IEEE.h"

// One macroblock row of 1920 pixels, as an encoder leaves it: mostly a few low frequencies.
static constexpr int blocks = 960;

// Exactly 64 bytes, so a vector of them is one unbroken, 64-byte aligned array, in which two Lines
// make a block.
struct alignas(64) Line {
  int16_t values[32];
};

static std::vector<Line> coefficients() {
  std::minstd_rand random;
  // All values start at zero, and only the 1 to 16 chosen below are written.
  std::vector<Line> row(2 * blocks, Line{});
  int16_t *block = row.front().values;
  for (int i = 0; i < blocks; ++i, block += 64) {
    const int count = 1 + int(random() % 16);
    for (int k = 0; k < count; ++k) {
      // The range shrinks along the scan: -400 to 400 for k = 0, but only -25 to 25 for k = 15.
      const int range = 400 / (k + 1);
      block[IZigZag88[k]] = int16_t(int(random() % (2 * range + 1)) - range);
    }
  }
  return row;
}

// The two flags turn the count of blocks into seconds per block: an iteration of 96 microseconds
// over 960 blocks gives 100 ns.
static void perBlock(benchmark::State &state) {
  state.counters["block"] =
      benchmark::Counter(blocks, benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}

static void copy(benchmark::State &state) {
  const auto src = coefficients();
  auto dst = src;
  for (auto _ : state) {
    std::memcpy(dst.data(), src.data(), src.size() * sizeof(Line));
    benchmark::ClobberMemory();
  }
  perBlock(state);
}
BENCHMARK(copy);

template <class Transform, DF_Resolution_t resolution = DF_RES_FULL>
static void inverse(benchmark::State &state) {
  // The source is const and the result goes elsewhere, so each iteration transforms the same
  // coefficients.
  const auto src = coefficients();
  // Copying gives the destination its size and touches its memory before the timing starts.
  auto dst = src;
  const DCTInfo_t info{.bufferFieldOrder = DF_FIELDS_P_FIELD1_ONLY, .resolution = resolution};
  const IDCTStruct idct;
  Transform transform;
  transform.SetInverseDCTParameters(&info);
  for (auto _ : state) {
    transform.InverseDCT(src.front().values, dst.front().values, blocks, BlockTypes_422.data(), &idct);
    benchmark::ClobberMemory();
  }
  perBlock(state);
}
BENCHMARK(inverse<COptIDCT_8Bit_FullRes_IEEE>);
BENCHMARK(inverse<COptIDCT_10Bit_FullRes_IEEE>);
BENCHMARK(inverse<COptIDCT_12Bit_FullRes_IEEE>);
BENCHMARK(inverse<CBaseIDCT_8Bit_FullRes_IEEE>);
BENCHMARK(inverse<CBaseIDCT_10Bit_FullRes_IEEE>);
// One class serves both reduced sizes; the resolution in DCTInfo_t tells them apart.
BENCHMARK(inverse<COptIDCT_8Bit_Half_QuartRes_IEEE, DF_RES_HALF>);
BENCHMARK(inverse<COptIDCT_8Bit_Half_QuartRes_IEEE, DF_RES_QUARTER>);
BENCHMARK(inverse<COptIDCT_10Bit_Half_QuartRes_IEEE, DF_RES_HALF>);
BENCHMARK(inverse<COptIDCT_10Bit_Half_QuartRes_IEEE, DF_RES_QUARTER>);
BENCHMARK(inverse<CBaseIDCT_8Bit_Half_QuartRes_IEEE, DF_RES_HALF>);
BENCHMARK(inverse<CBaseIDCT_10Bit_Half_QuartRes_IEEE, DF_RES_HALF>);
