#pragma once

#include "Common/InputOutPutFormater/kernels/ColorWeights.h"
#include "Common/InputOutPutFormater/kernels/ComponentOrder.h"
#include "Common/InputOutPutFormater/kernels/Pixels.h"

// How each layout stores 16 pixels. A format is a small struct:
//
//   struct Format {
//     using Pixels = Pixels422;  // or Pixels444
//     static constexpr DF_ComponentType_t type = DF_COMPONENT_UCHAR;
//     static void put(const Pixels &pixels, const ComponentOrder &order, uint8_t *dst);
//   };
namespace formatters {

// ---- Bytes

// The upper bytes of words as pairs. `clampReserved` keeps off 0 and 255, which are reserved for synchronisation.
template <bool clampReserved>
Words bytePairs(Words first, Words second) {
  const __m128i pairs = __m128i(first >> 8 | (second & 0xFF00));
  if constexpr (!clampReserved) return Words(pairs);
  return Words(_mm_max_epu8(_mm_min_epu8(pairs, _mm_set1_epi8(char(254))), _mm_set1_epi8(1)));
}

template <bool clampReserved>
void storeBytes(const Pixels422 &p, const ComponentOrder &order, uint8_t *dst) {
  const Words chroma[] = {interleaveLow(p.cb, p.cr), interleaveHigh(p.cb, p.cr)};
  for (int i = 0; i < 2; ++i)
    store(dst + 16 * i, shuffleBytes(bytePairs<clampReserved>(chroma[i], p.y[i]), order.shuffle));
}

// Four registers of pixels; without a fourth component only 12 bytes of each count.
inline void storeFour(const Words (&pixels)[4], int samplesPerPixel, uint8_t *dst) {
  if (samplesPerPixel == 4) {
    for (int i = 0; i < 4; ++i) store(dst + 16 * i, pixels[i]);
    return;
  }
  const __m128i a = __m128i(pixels[0]), b = __m128i(pixels[1]), c = __m128i(pixels[2]), d = __m128i(pixels[3]);
  store(dst, Words(a | _mm_slli_si128(b, 12)));
  store(dst + 16, Words(_mm_srli_si128(b, 4) | _mm_slli_si128(c, 8)));
  store(dst + 32, Words(_mm_srli_si128(c, 8) | _mm_slli_si128(d, 4)));
}

template <bool clampReserved>
void storeBytes(const Pixels444 &p, const ComponentOrder &order, uint8_t *dst) {
  const auto &[red, green, blue] = p.component;
  Words pixels[4];
  for (int i = 0; i < 2; ++i) {
    const Words redGreen = bytePairs<clampReserved>(red[i], green[i]);
    const Words blueAlpha = bytePairs<clampReserved>(blue[i], Words{}) | 0xFF00;
    pixels[2 * i] = shuffleBytes(interleaveLow(redGreen, blueAlpha), order.shuffle);
    pixels[2 * i + 1] = shuffleBytes(interleaveHigh(redGreen, blueAlpha), order.shuffle);
  }
  storeFour(pixels, order.samplesPerPixel, dst);
}

// 8 bits. A code keeps the upper byte after `rounding` has been added.
template <class Given, bool clampReserved, int rounding = 128>
struct StoreBytes {
  using Pixels = Given;
  static constexpr DF_ComponentType_t type = DF_COMPONENT_UCHAR;
  static void put(const Pixels &pixels, const ComponentOrder &order, uint8_t *dst) {
    const auto rounded = [](Words v) { return addSaturated(v, rounding); };
    storeBytes<clampReserved>(eachSample(pixels, rounded), order, dst);
  }
};

// ---- Words

// `clampReserved` keeps samples between the 8-bit codes 1 and 254, whatever their depth.
template <bool clampReserved, int top = 0xFE00, class Pixels>
Pixels offReservedCodes(const Pixels &pixels) {
  if constexpr (!clampReserved) return pixels;
  return eachSample(pixels, [](Words v) {
    return Words(_mm_max_epu16(_mm_min_epu16(__m128i(v), __m128i(allWords(top))), __m128i(allWords(0x100))));
  });
}

inline void storeWords(const Pixels422 &p, int /*opaque*/, const ComponentOrder &order, uint8_t *dst) {
  const Words chroma[] = {interleaveLow(p.cb, p.cr), interleaveHigh(p.cb, p.cr)};
  for (int i = 0; i < 2; ++i) {
    store(dst + 32 * i, shuffleBytes(interleaveLow(chroma[i], p.y[i]), order.wordShuffle));
    store(dst + 32 * i + 16, shuffleBytes(interleaveHigh(chroma[i], p.y[i]), order.wordShuffle));
  }
}

inline void storeWords(const Pixels444 &p, int opaque, const ComponentOrder &order, uint8_t *dst) {
  const auto &[red, green, blue] = p.component;
  const Words alpha = allWords(opaque);
  for (int i = 0; i < 2; ++i) {
    const Words redBlue[] = {interleaveLow(red[i], blue[i]), interleaveHigh(red[i], blue[i])};
    const Words greenAlpha[] = {interleaveLow(green[i], alpha), interleaveHigh(green[i], alpha)};
    Words pixels[4];
    for (int k = 0; k < 2; ++k) {
      pixels[2 * k] = shuffleBytes(interleaveLow(redBlue[k], greenAlpha[k]), order.wordShuffle);
      pixels[2 * k + 1] = shuffleBytes(interleaveHigh(redBlue[k], greenAlpha[k]), order.wordShuffle);
    }
    storeFour(pixels, order.samplesPerPixel, dst + 16 * order.samplesPerPixel * i);
  }
}

// Unsigned words, which are on the common scale already. Only a colour matrix leaves bits below the coded depth; those
// outside `kept` are cut.
template <class Given, DF_ComponentType_t wordType, bool clampReserved, uint16_t kept = 0xFFFF>
struct StoreWords {
  using Pixels = Given;
  static constexpr DF_ComponentType_t type = wordType;
  static void put(const Pixels &pixels, const ComponentOrder &order, uint8_t *dst) {
    const auto cut = [](Words v) { return v & kept; };
    storeWords(offReservedCodes<clampReserved>(eachSample(pixels, cut)), 0xFFFF, order, dst);
  }
};

// 16-bit RGB, in which the 8-bit code 255 is 65535.
template <bool clampReserved>
struct StoreStretched : StoreWords<Pixels444, DF_COMPONENT_SHORT, clampReserved> {
  static void put(const Pixels444 &pixels, const ComponentOrder &order, uint8_t *dst) {
    const auto stretched = [](Words v) { return Words(_mm_adds_epu16(__m128i(v), __m128i(v >> 8))); };
    StoreStretched::StoreWords::put(eachSample(pixels, stretched), order, dst);
  }
};

// ---- Signed 2.14

// (v / 2 * factor - offset) >> 16 in one multiplication: adding `lead` first leaves an offset of whole steps.
template <int64_t factor, int64_t offset, uint16_t lead>
Words linearMap(Words v) {
  constexpr int64_t remaining = offset + lead * factor;
  static_assert(remaining % 65536 == 0 && lead <= 32768);
  const __m128i product = _mm_mulhi_epu16(__m128i((v >> 1) + lead), __m128i(allWords(factor)));
  return Words(product) - allWords(remaining / 65536);
}

// Black becomes 0 and white 16384; the chroma codes 16 to 240 become -8192 to 8192. Luma's products are even,
// so making its offset even changes no result.
inline Words lumaTo2_14(Words v) { return linearMap<32 * Y_S214_Mul_Const, 16 * (Y_S214_Add_Const + 1), 172>(v); }
inline Words chromaTo2_14(Words v) { return linearMap<C_S214_Mul_Const, C_S214_Add_Const / 2, 30720>(v); }

// Macroblocks that have passed a colour matrix are limited one 2.14 step higher than all others.
constexpr int top2_14AfterMatrix = 0xFE02;

// `hasChroma`: the second and third component are Cb and Cr, not green and blue.
template <class Given, bool clampReserved, int top = 0xFE00, bool hasChroma = Given::pairs>
struct Store2_14 {
  using Pixels = Given;
  static constexpr DF_ComponentType_t type = DF_COMPONENT_USHORT_2_14;
  static void put(const Pixels &pixels, const ComponentOrder &order, uint8_t *dst) {
    const auto first = [](Words v) { return lumaTo2_14(v); };
    const auto others = [](Words v) { return hasChroma ? chromaTo2_14(v) : lumaTo2_14(v); };
    storeWords(eachSample(offReservedCodes<clampReserved, top>(pixels), first, others), 0x4000, order, dst);
  }
};

// ---- Split 10-bit

// The upper eight bits are stored like bytes; the other two of four such bytes share one in a plane of their own.
template <bool clampReserved>
struct StoreSplit {
  using Pixels = Pixels422;
  static constexpr DF_ComponentType_t type = DF_COMPONENT_10BIT_2_8;
  static void put(const Pixels &pixels, const ComponentOrder &order, uint8_t *dst, uint8_t *lowBits) {
    const Pixels p = offReservedCodes<clampReserved>(pixels);
    storeBytes<false>(p, order, dst);
    const Words chroma[] = {interleaveLow(p.cb, p.cr), interleaveHigh(p.cb, p.cr)};
    __m128i nibbles[2];
    for (int i = 0; i < 2; ++i) {
      const Words twoBits = shuffleBytes((chroma[i] >> 6 & 3) | (p.y[i] << 2 & 0x300), order.shuffle);
      nibbles[i] = _mm_maddubs_epi16(__m128i(twoBits), _mm_set1_epi16(4 << 8 | 1));
    }
    const __m128i bytes = _mm_maddubs_epi16(_mm_packus_epi16(nibbles[0], nibbles[1]), _mm_set1_epi16(16 << 8 | 1));
    _mm_storel_epi64(reinterpret_cast<__m128i *>(lowBits), _mm_packus_epi16(bytes, bytes));
  }
};

}  // namespace formatters
