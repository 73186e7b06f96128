#pragma once

#include <cstring>

#include "Common/InputOutPutFormater/kernels/PixelStores.h"
#include "Common/types/RasterLayout.h"

// V210 holds Cb Y Cr Y as 10-bit codes, three in 32 bits: a group of six pixels in 16 bytes. Three runs of 16 pixels
// are the fewest that fill whole groups.
namespace formatters {

// Where the six luma or chroma codes of a group go. A code begins at bit 0, 2 or 4 of a byte and ends in the next one,
// and no two of a kind share a byte: so a product and a shuffle move them all.
struct V210Places {
  alignas(16) uint16_t factors[8] = {};
  alignas(16) uint8_t shuffle[16] = {};

  explicit constexpr V210Places(int firstSample) {
    for (uint8_t &byte : shuffle) byte = 0x80;
    for (int lane = 0; lane < 6; ++lane) {
      const int sample = firstSample + 2 * lane, bit = sample / 3 * 32 + sample % 3 * 10;
      factors[lane] = uint16_t(1 << bit % 8);
      shuffle[bit / 8] = uint8_t(2 * lane), shuffle[bit / 8 + 1] = uint8_t(2 * lane + 1);
    }
  }

  // 24 codes as their share of four groups.
  void spread(const Words *codes, Words (&groups)[4]) const {
    const __m128i a = __m128i(codes[0]), b = __m128i(codes[1]), c = __m128i(codes[2]);
    const __m128i sixes[] = {a, _mm_alignr_epi8(b, a, 12), _mm_alignr_epi8(c, b, 8), _mm_srli_si128(c, 4)};
    for (int i = 0; i < 4; ++i) groups[i] = shuffleBytes(Words(sixes[i]) * load(factors), shuffle);
  }
};

// 48 pixels of 10-bit codes into the 128 bytes from the start of a group on.
inline void Opt_Pack_to_V210_Aligned(const Pixels422 (&codes)[3], uint8_t *dst) {
  static constexpr V210Places chromaPlaces(0), lumaPlaces(1);
  Words luma[6], chroma[6];
  for (int i = 0; i < 3; ++i) {
    const Pixels422 &p = codes[i];
    luma[2 * i] = p.y[0], luma[2 * i + 1] = p.y[1];
    chroma[2 * i] = interleaveLow(p.cb, p.cr), chroma[2 * i + 1] = interleaveHigh(p.cb, p.cr);
  }
  for (int half = 0; half < 2; ++half) {
    Words ofLuma[4], ofChroma[4];
    lumaPlaces.spread(luma + 3 * half, ofLuma), chromaPlaces.spread(chroma + 3 * half, ofChroma);
    for (int i = 0; i < 4; ++i) store(dst + 64 * half + 16 * i, ofLuma[i] | ofChroma[i]);
  }
}

// The end of a line: the first `pixels` of the 48, and zeros up to the end of their last group.
inline void Pack_to_V210(const Pixels422 (&codes)[3], int pixels, uint8_t *dst) {
  uint8_t groups[128];
  Opt_Pack_to_V210_Aligned(
      {firstPixels(codes[0], pixels), firstPixels(codes[1], pixels - 16), firstPixels(codes[2], pixels - 32)}, groups);
  std::memcpy(dst, groups, RasterLayout{DF_COMPONENT_V210}.lineBytes(size_t(pixels)));
}

template <bool clampReserved>
struct StoreV210 {
  using Pixels = Pixels422;
  static constexpr DF_ComponentType_t type = DF_COMPONENT_V210;
  static Pixels codes(const Pixels &pixels) {
    return eachSample(offReservedCodes<clampReserved>(pixels), [](Words v) { return v >> 6; });
  }
};

}  // namespace formatters
