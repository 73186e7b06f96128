/*
 * Reads 4:2:2 pairs of floats by turning each run of 16 pixels into interleaved 10-bit words and
 * leaving the rest to the word load.
 */
#include "Common/InputOutPutFormater/InputFormatters.h"
#include "Common/InputOutPutFormater/simd/InputRows.h"

using namespace formatters;

namespace {

struct LoadFloats {
  using Pixels = Pixels422;
  static Pixels get(SourceLine line, int x, const ComponentOrder &order) {
    const auto inTurn = [chromaFirst = order.order == DF_ORDER_CBYCRY](float luma, float chroma) {
      return chromaFirst ? _mm_setr_ps(chroma, luma, chroma, luma) : _mm_setr_ps(luma, chroma, luma, chroma);
    };
    // Luma 1 becomes 60160, the 10-bit code 940, and chroma 0 becomes 32768, the code 512.
    const __m128 factor = inTurn(219 * 256, 224 * 256), offset = inTurn(4096.5f, 32768.5f);
    const auto pair = [&](int index) {
      // The limits must come before the conversion: a float beyond the range of int converts to
      // 0x80000000, which the pack would turn into 0 instead of 65535.
      const __m128 scaled = __m128(load(line.samples + 8 * x + 16 * index)) * factor + offset;
      // In this order of operands, what is not a number becomes 0.
      return _mm_cvtps_epi32(_mm_min_ps(_mm_max_ps(scaled, _mm_setzero_ps()), _mm_set1_ps(65535)));
    };
    uint8_t words[64];
    // Sixteen pixels are 32 floats, so eight vectors of four fill the 64 bytes.
    for (int i = 0; i < 4; ++i) store(words + 16 * i, tenBitsOf(Words(_mm_packus_epi32(pair(2 * i), pair(2 * i + 1)))));
    return loadWords<Pixels422>(words, order);
  }
};

constexpr InputRules rules{.type = DF_COMPONENT_FLOAT,
                           .reading = Reading::pairs,
                           .sample = roundedFloatSample,
                           .blockBits = 0xFFC0,
                           .planeBits = 0xFFC0,
                           .alwaysShiftsBlocks = true};

}  // namespace

class COptDCTInputFormatter_YUV_FLOAT final : public InputFormatter<LoadFloats, rules> {};

std::unique_ptr<CDCTInputFormatter> createOptDCTInputFormatter_YUV_FLOAT() {
  return std::make_unique<COptDCTInputFormatter_YUV_FLOAT>();
}
