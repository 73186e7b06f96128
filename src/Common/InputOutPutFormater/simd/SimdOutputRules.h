#pragma once

#include "Common/InputOutPutFormater/plain/OutputRules.h"
#include "Common/InputOutPutFormater/plain/PlainStores.h"

// What the SIMD output classes have in common where the plain body does their work. A raster's file amends these
// rules. Where a fast body can take a call too, both write the same bytes.
namespace formatters::simd {

// ---- Walks

// Bytes are the lines of one field of their planes, whose rows hold whole runs of 16 pixels.
Walk fieldOfBytes, fieldOfMixed;
// Words lie as for the scalar classes.
Walk linesOfWords;

// Writes the only line of a band of pairs if it has its chroma without a neighbour. The walks do so for RGB.
LineWalk withLoneTopLine(LineWalk walk);

// ---- Steps from YCbCr to RGB, at 16 bits. What is interpolated is the products of chroma, not the chroma.

// By `useBT601`; means are rounded down.
Step Convert_YCbCr_to_RGB_for_full_res_SHORT;
// By `matrixIndex`; means are rounded up. Chroma is stretched, so the code 128 is not quite neutral.
Step tableProductsToRGB;

// ---- Stores

// A pair takes the chroma of its left pixel.
template <class Layout>
struct Cosited : Layout {
  static auto chroma(int left, int /*right*/) { return Layout::chroma(left, left); }
};

// An even number of pixels of macroblock data to V210. `words` begins with the word that `state` has left open, if it
// has. Returns the state in which the next run begins.
template <bool clampReserved>
V210_BROKEN_LONG Pack_to_V210_MB(const uint16_t *y, const uint16_t *cb, const uint16_t *cr, uint32_t *words,
                                 V210_BROKEN_LONG state, uint32_t count) {
  const auto valueOf = [](int sample) { return (clampReserved ? std::clamp(sample >> 4, 4, 1016) : sample >> 4) << 6; };
  const auto pixel = [&](int x) { return Pixel{valueOf(y[x]), valueOf(cb[x / 2]), valueOf(cr[x / 2])}; };
  return storeV210Run(pixel, count, words, state);
}

// ---- Rules

constexpr int highestUnreserved = 254 * 256;
constexpr int bitsOf2_14 = 0xFFFE;  // the vector form of the 2.14 map begins by halving

// `keptBits`: of what a colour matrix gives.
template <class Layout>
constexpr OutputRules ycbcrRules(DF_ComponentType_t type, int keptBits = 0xFFFF) {
  const SourceRules blocks{.step = unchanged, .corrects = true, .highestUnreserved = highestUnreserved};
  const auto lines = [](Walk *walk, Mean *chromaMean, int highest) {
    return SourceRules{.step = unchanged,
                       .corrects = true,
                       .highestUnreserved = highest,
                       .bandStep = unchanged,
                       .chromaMean = chromaMean,
                       .walk = walk};
  };
  return {.type = type,
          .pairs = true,
          .store = storePairs<Cosited<Layout>>,
          .macroblocks = blocks,
          .bytes = lines(fieldOfBytes, mean<8>, 0),
          .words = lines(linesOfWords, mean<10>, highestUnreserved),
          .mixed = lines(fieldOfMixed, mean<8>, 0),
          .rgbMacroblocks = {.step = matrixToYCbCr<16>, .keptBits = keptBits, .highestUnreserved = highestUnreserved},
          .chromaBlock = ChromaBlock::folded,
          .checksRasterChroma = false};
}

template <class Layout>
constexpr OutputRules rgbRules(DF_ComponentType_t type, int keptBits = 0xFFFF) {
  const auto source = [&](Step *step, int highest, Walk *walk = nullptr, Mean *chromaMean = mean<16>) {
    return SourceRules{.step = step,
                       .keptBits = keptBits,
                       .highestUnreserved = highest,
                       .opaque = true,
                       .bandStep = step,
                       .chromaMean = chromaMean,
                       .walk = walk};
  };
  OutputRules rules{.type = type,
                    .pairs = false,
                    .store = storeColors<Layout>,
                    .macroblocks = source(Convert_YCbCr_to_RGB_for_full_res_SHORT, highestUnreserved),
                    .bytes = source(Convert_YCbCr_to_RGB_for_full_res_SHORT, 0, fieldOfBytes, mean<8>),
                    .words = source(Convert_YCbCr_to_RGB_for_full_res_SHORT, highestUnreserved, linesOfWords, mean<10>),
                    .mixed = source(tableProductsToRGB, 0, fieldOfMixed, mean<8>),
                    .rgbMacroblocks = source(unchanged, highestUnreserved),
                    .chromaBlock = ChromaBlock::folded,
                    .checksRasterChroma = false};
  rules.bytes.tailStep = matrixToRGB<8>;
  rules.rgbMacroblocks.reduced = Reduced::refused;
  return rules;
}

}  // namespace formatters::simd
