/*
 * Times the forward DCT, through its classes and as a bare kernel, and the colour conversions,
 * with a plain memory copy as the yardstick. Each benchmark sets up its object first and then
 * gives eachRow a lambda that handles one row of macroblocks. eachRow fills a Row with repeatable
 * random samples and runs the lambda in batches that count as many iterations as the row has
 * blocks.
 */
#include <benchmark/benchmark.h>

#include <cstring>
#include <random>
#include <vector>

#include "Common/transforms/BaseColorConversionDCT.h"
#include "Common/transforms/FDCT_FullRes_IEEE.h"
#include "Common/transforms/ForwardKernels.h"
#include "Common/transforms/OptColorConversionDCT.h"

// The time of one iteration is that of one block. A row of 120 macroblocks stays in the second-level cache.
namespace {

// At 16 pixels each they span 1920 pixels. With 8 blocks of 128 bytes per macroblock, input and
// output take 120 KiB each.
constexpr int macroblocks = 120;

// The member blocks must stay declared before the vectors: members are initialised in order of
// declaration, and both vectors take their size from it.
struct Row {
  explicit Row(int blocksPerMB) : blocks(macroblocks * blocksPerMB), in(size_t(blocks)), out(size_t(blocks)) {
    // The default seed gives the same samples in each run, from -128 to 127, so that times can be
    // compared.
    std::minstd_rand random;
    for (Block &block : in)
      for (int16_t &v : block.values) v = int16_t(int(random() % 256) - 128);
  }
  struct Block {
    // A Block has 128 bytes and no padding, so a pointer to the first one's values can walk
    // through the whole row.
    alignas(16) int16_t values[64];
  };
  int blocks;
  std::vector<Block> in, out;
};

template <class Work>
void eachRow(benchmark::State &state, int blocksPerMB, Work work) {
  Row row(blocksPerMB);
  // One pass counts as 960 iterations with 8 blocks per macroblock: 96 microseconds for the row
  // are reported as 100 ns.
  while (state.KeepRunningBatch(row.blocks)) {
    work(row.in[0].values, row.out[0].values);
    benchmark::ClobberMemory();
  }
}

void copy(benchmark::State &state) {
  // 128 is the size of a block in bytes, 64 values of 2 bytes.
  eachRow(state, 8, [](const int16_t *in, int16_t *out) { std::memcpy(out, in, macroblocks * 8 * 128); });
}
BENCHMARK(copy);

template <class Transform, int Func = 1>
void transform(benchmark::State &state) {
  Transform forward;
  DCTInfo_t info;
  forward.SetForwardDCTParameters(&info);
  forward.SetForwardDCTFunc(Func);
  eachRow(state, 8,
          [&](const int16_t *in, int16_t *out) { forward.ForwardDCT(in, out, macroblocks, nullptr, nullptr); });
}
BENCHMARK(transform<COptFDCT_8Bit_FullRes_IEEE>);
BENCHMARK(transform<COptFDCT_10Bit_FullRes_IEEE>);
BENCHMARK(transform<COptFDCT_12Bit_FullRes_IEEE>);
BENCHMARK(transform<CBaseFDCT_8Bit_FullRes_IEEE>);
BENCHMARK(transform<CBaseFDCT_10Bit_FullRes_IEEE>);
// The same class as in the first of these lines, but with 0 passed to SetForwardDCTFunc.
BENCHMARK(transform<COptFDCT_8Bit_FullRes_IEEE, 0>);

// As the encoder uses it: no scan order.
template <int Depth>
void kernel(benchmark::State &state) {
  eachRow(state, 8, [](const int16_t *in, int16_t *out) {
    // Goes block by block, loading and storing the eight rows in their natural order.
    for (int i = 0; i < macroblocks * 8; ++i, in += 64, out += 64) {
      transforms::Short8 x[8], rows[8];
      for (int y = 0; y < 8; ++y) x[y] = transforms::Short8::load(in + 8 * y);
      transforms::forwardBlock<Depth>(x, rows);
      for (int v = 0; v < 8; ++v) rows[v].store(out + 8 * v);
    }
  });
}
BENCHMARK(kernel<8>);
BENCHMARK(kernel<10>);
BENCHMARK(kernel<12>);

// Works on 12 blocks per macroblock, 4 for each of three components. Both branches are compiled
// whatever Encoder is, so a Conversion needs both methods.
template <class Conversion, bool Encoder>
void colour(benchmark::State &state) {
  Conversion conversion;
  // One flag for each macroblock, all set.
  std::vector<_zelBool> flags(macroblocks, 1);
  eachRow(state, 12, [&](const int16_t *in, int16_t *out) {
    if (Encoder)
      conversion.RGB2YCbCr_enc(in, out, macroblocks, flags.data());
    else
      conversion.YCbCr2RGB_dec(in, out, macroblocks, flags.data());
  });
}
BENCHMARK(colour<OptColorConversionDCT, true>);
BENCHMARK(colour<OptColorConversionDCT, false>);
BENCHMARK(colour<BaseColorConversionDCT, true>);
BENCHMARK(colour<BaseColorConversionDCT, false>);

}  // namespace
