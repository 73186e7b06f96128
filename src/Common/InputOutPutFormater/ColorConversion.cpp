/*
 * Corrects YCbCr samples from one of the matrices BT.601 and BT.709 to the other, in coded
 * macroblocks and in planar lines. Both paths gather up to sixteen pixels and their eight pairs of
 * chroma into a `Pixels422` of plain codes, hand it to the `correct` of the step class and write
 * the result back to the same positions. One step class works pair by pair, the other on whole
 * vectors, so their arithmetic has to stay in step. Calls share no state but the description in
 * `info`.
 */
#include "Common/InputOutPutFormater/ColorConversion.h"

#include "Common/InputOutPutFormater/kernels/BlockOrder.h"
#include "Common/InputOutPutFormater/kernels/ColorMatrix.h"

namespace formatters {

// A step corrects eight pairs. Their words are codes as `correctPair` takes them.
struct PlainCorrection {
  static Pixels422 correct(Pixels422 p, DF_ColorSpace_t raster, int bits) {
    for (int k = 0; k < 8; ++k) {
      // Chroma lane k serves two of the sixteen luma samples, 2k and 2k + 1: for k = 5 these are
      // lanes 2 and 3 of `p.y[1]`.
      Words &y = p.y[k / 4];
      const int left = k % 4 * 2;
      const PixelPair pair = correctPair({y[left], y[left + 1], p.cb[k], p.cr[k]}, raster, bits);
      y[left] = uint16_t(pair.y0), y[left + 1] = uint16_t(pair.y1);
      p.cb[k] = uint16_t(pair.cb), p.cr[k] = uint16_t(pair.cr);
    }
    return p;
  }
};

struct SimdCorrection {
  static Pixels422 correct(const Pixels422 &p, DF_ColorSpace_t raster, int bits) {
    const CorrectionWeights &w = correctionTo(raster);
    const Words cb = p.cb - allWords(1 << (bits - 1)), cr = p.cr - allWords(1 << (bits - 1));
    const auto change = [&](CorrectionWeights::Terms terms, int shift) {
      const auto rounded = [&](Words pairs) {
        const __m128i sums = pairSums(__m128i(pairs), terms.cb, terms.cr);
        return _mm_srai_epi32(_mm_add_epi32(sums, _mm_set1_epi32(1 << (shift - 1))), shift);
      };
      // The sign comes after the rounding, as in `correctPair`, because halves are rounded up: a
      // sum worth 1.5 gives 2 and then -2, while negating first would give -1, and the two step
      // classes would differ.
      return allWords(w.sign) * Words(_mm_packs_epi32(rounded(interleaveLow(cb, cr)), rounded(interleaveHigh(cb, cr))));
    };
    const Words luma = change(w.y, 17);
    const Pixels422 sums{{p.y[0] - interleaveLow(luma, luma), p.y[1] - interleaveHigh(luma, luma)},
                         p.cb + change(w.cb, 18),
                         p.cr + change(w.cr, 18)};
    // The comparisons must be signed: a code that fell to -3 is the word 65533, which would
    // otherwise be limited to the maximum and not to 0.
    return eachSample(sums, [&](Words codes) {
      return Words(_mm_min_epi16(_mm_max_epi16(__m128i(codes), __m128i()), __m128i(allWords((1 << bits) - 1))));
    });
  }
};

namespace {

// Eight samples of a reduced block are two or four rows, and so are those of its chroma, each row of which serves the
// left block of luma first and then the right one. These shuffles bring the left block's chroma to the front, and back.
struct ChromaShuffles {
  uint8_t toPairs[16], back[16];
};

ChromaShuffles chromaShuffles(int reduction) {
  const int run = 8 / reduction;  // bytes of a row of chroma that serve one block
  ChromaShuffles shuffles;
  for (int i = 0; i < 16; ++i) {
    // At half resolution `run` is 4: bytes 4 to 7, the left block's second row, come from 8 to 11,
    // and byte 8, the right block's first, from 4. At full resolution nothing moves. Each position
    // occurs once, so `back` is filled completely.
    const int block = i / 8, row = i % 8 / run, stored = (2 * row + block) * run + i % run;
    shuffles.toPairs[i] = uint8_t(stored);
    shuffles.back[stored] = uint8_t(i);
  }
  return shuffles;
}

// The first `count` samples at most, and 0 for the others.
template <class Sample>
Words loadUpTo(const Sample *samples, int count) {
  uint16_t words[8] = {};
  std::copy_n(samples, std::min(count, 8), words);
  return load(words) & 0x0FFF;
}

template <class Sample>
void storeUpTo(Sample *samples, int count, Words codes) {
  for (int i = 0; i < std::min(count, 8); ++i) samples[i] = Sample(codes[i]);
}

template <class Step, class Sample>
int convertLine(const FormatterInfo_t &info, const Sample *y, const Sample *cb, const Sample *cr, Sample *toY,
                Sample *toCb, Sample *toCr) {
  if (!y || !cb || !cr || !toY || !toCb || !toCr) return 1;
  const auto group = [&](int first, int pairs) {
    const int x = 2 * first, left = std::min(2 * pairs, 8), right = 2 * pairs - left;
    const Pixels422 given{{loadUpTo(y + x, left), loadUpTo(y + x + left, right)},
                          loadUpTo(cb + first, pairs),
                          loadUpTo(cr + first, pairs)};
    const Pixels422 p = Step::correct(given, info.colorSpace, sizeof(Sample) == 1 ? 8 : 10);
    storeUpTo(toY + x, left, p.y[0]), storeUpTo(toY + x + left, right, p.y[1]);
    storeUpTo(toCb + first, pairs, p.cb), storeUpTo(toCr + first, pairs, p.cr);
  };
  const int pairs = info.width / 2;
  int first = 0;
  for (; first + 8 <= pairs; first += 8) group(first, 8);
  // The remaining 0 to 7 pairs. A width of 38 has 19 pairs: two full groups, then 3 pairs from
  // luma sample 32 on. With no pairs left, this call reads and writes nothing.
  group(first, pairs - first);
  return 0;
}

}  // namespace

template <class Step>
void ColorConversion<Step>::PerformColorConversion(const int16_t *source, int16_t *destination,
                                                   uint32_t mbCount) const {
  if (!source || !destination) return;
  const int reduction = info.resolution == DF_RES_FULL ? 1 : info.resolution == DF_RES_HALF ? 2 : 4;
  const ChromaShuffles shuffles = chromaShuffles(reduction);
  // A stored sample is the 10-bit code times 16, so 15047 is read as 940 and goes back as 15040.
  const auto get = [&](size_t at) { return load(source + at) >> 4; };
  const auto put = [&](size_t at, Words codes) { store(destination + at, codes << 4); };
  const auto convertEight = [&](size_t y, size_t cb, size_t cr) {
    const Pixels422 given{
        {get(y), get(y + 64)}, shuffleBytes(get(cb), shuffles.toPairs), shuffleBytes(get(cr), shuffles.toPairs)};
    const Pixels422 p = Step::correct(given, info.colorSpace, 10);
    put(y, p.y[0]), put(y + 64, p.y[1]);
    put(cb, shuffleBytes(p.cb, shuffles.back)), put(cr, shuffleBytes(p.cr, shuffles.back));
  };

  const BlockOffsets blocks = blockOffsets(info.mbLayout);
  for (size_t start = 0; start < size_t(512) * mbCount; start += 512)
    for (int half = 0; half < blocks.halves; ++half) {
      const auto [y, cb, cr] = blocks.half[half];
      // A step takes eight samples from each of two luma blocks and of both chroma blocks. A block
      // thus needs 8 steps at full resolution, 4 at half and 2 at quarter.
      for (size_t i = start; i < start + 64 / reduction; i += 8) convertEight(y + i, cb + i, cr + i);
    }
}

template <class Step>
int ColorConversion<Step>::PerformPlanarColorConversion_10Bit(const uint16_t *y, const uint16_t *cb, const uint16_t *cr,
                                                              uint16_t *toY, uint16_t *toCb, uint16_t *toCr) const {
  return convertLine<Step>(info, y, cb, cr, toY, toCb, toCr);
}

template <class Step>
int ColorConversion<Step>::PerformPlanarColorConversion_8Bit(const uint8_t *y, const uint8_t *cb, const uint8_t *cr,
                                                             uint8_t *toY, uint8_t *toCb, uint8_t *toCr) const {
  return convertLine<Step>(info, y, cb, cr, toY, toCb, toCr);
}

// The member templates are defined in this source file, so another step class needs an
// instantiation here as well.
template class ColorConversion<PlainCorrection>;
template class ColorConversion<SimdCorrection>;

}  // namespace formatters
