// The SIMD core at half and quarter resolution.
#include "Common/transforms/ReducedOutput.h"
#include "decoder/HDDecoder_IntelSSE2.h"
#include "decoder/RowOutput.h"

namespace {

using namespace decoder;
using namespace transforms;

// Where a pair of blocks goes. A frame picture costs as many codes as at full resolution, so only with its rows known
// at compile time is it decoded faster than that.
template <int depth, class Coding, DF_Resolution_t resolution>
struct FieldOfFrame {
  static constexpr ReducedRows rowsOf(DF_BufferFieldOrder_t field) {
    return {{.bufferFieldOrder = field, .resolution = resolution}, {}, depth, true};
  }
  int16_t *samples;
  bool secondField;

  template <bool luma>
  [[gnu::always_inline]] void put(Short8 (&sums)[8], int m, uint32_t first, uint32_t second) const {
    int16_t *const macroblock = samples + 64 * Coding::blocks * size_t(m);
    const auto store = [&](const ReducedRows &kept) __attribute__((always_inline)) {
      const HalfWidthRows rows = reducedSamples<depth, luma>(sums);
      kept.store(rows, luma, 0, macroblock + 64 * first);
      kept.store(rows, luma, 1, macroblock + 64 * second);
    };
    static constexpr ReducedRows even = rowsOf(DF_FIELDS_P_FIELD1_ONLY), odd = rowsOf(DF_FIELDS_P_FIELD2_ONLY);
    secondField ? store(odd) : store(even);
  }
};

// Field pictures, and the planes of a resampler.
template <int depth>
struct AnyRows {
  const ReducedOutput &output;
  int16_t *samples;
  size_t lumaStep, chromaStep;  // from a macroblock to the next

  template <bool luma>
  [[gnu::always_inline]] void put(Short8 (&sums)[8], int m, uint32_t first, uint32_t second) const {
    const HalfWidthRows rows = reducedSamples<depth, luma>(sums);
    int16_t *const macroblock = samples + (luma ? lumaStep : chromaStep) * size_t(m);
    output.store(rows, luma, 0, macroblock, first);
    output.store(rows, luma, 1, macroblock, second);
  }
};

// Transforms the blocks in pairs, as they come.
template <int depth, class Coding, class Place>
struct ReducedBlocks : MacroblockHeaders {
  Place place;

  [[gnu::always_inline]] void finish(int m, uint32_t i, int16_t *block, bool /*flat*/) const {
    convertColours<Coding>(m, i, block);
    if (i % 2 == 0) return;
    Coding::types[Coding::places[i]] == 1 ? reduce<true>(m, i - 1, block - 64) : reduce<false>(m, i - 1, block - 64);
  }

  template <bool luma>
  [[gnu::always_inline]] void reduce(int m, uint32_t i, int16_t *pair) const {
    Short8 sums[8];
    constexpr int bits = reducedPasses<depth, luma>.coefficientBits;
    reducedSums<depth, luma>({{pair, bits}, {pair + 64, bits}}, sums);
    for (int k = 0; k < 16; ++k) Short8(0).store(pair + 8 * k);
    place.template put<luma>(sums, m, Coding::places[i], Coding::places[i + 1]);
  }
};

}  // namespace

template <int depth, class Coding>
bool HDDecoder_IntelSSE2::readReducedBlocks(const uint8_t *data) {
  const auto read = [&]<class Place>(Place place) {
    const MacroblockHeaders headers{macroblockFlags.data(), fieldModes};
    return readRow<depth, Coding>(*tables, data, picture->mbDataEnd, raster.mbColumns,
                                  ReducedBlocks<depth, Coding, Place>{headers, place}) >= 0;
  };
  if constexpr (std::is_same_v<Coding, Coding422>) {  // 4:4:4 pictures are neither fields nor thin
    if (widened || !raster.frameCoded) {
      const ReducedOutput output(dct, {}, Coding::types.data(), depth, true);
      const size_t step = widened ? 8 / raster.resolution : 64 * Coding::blocks;  // the planes consist of bytes
      return read(AnyRows<depth>{output, samples.data, step, widened ? step / 2 : step});
    }
  }
  const bool second = fieldsOf(raster.bufferFieldOrder) == Fields::secondOnly;
  if (raster.resolution == DF_RES_HALF) return read(FieldOfFrame<depth, Coding, DF_RES_HALF>{samples.data, second});
  return read(FieldOfFrame<depth, Coding, DF_RES_QUARTER>{samples.data, second});
}

// No reduced raster has 12 bits.
bool HDDecoder_IntelSSE2::readReducedBlocks(const uint8_t *data) {
  if (sampleDepth == 8) return readReducedBlocks<8, Coding422>(data);
  return rgbCoded ? readReducedBlocks<10, Coding444>(data) : readReducedBlocks<10, Coding422>(data);
}
