#pragma once

#include <algorithm>

#include "Common/InputOutPutFormater/Formatter.h"
#include "Common/InputOutPutFormater/kernels/ColorWeights.h"

// The correction of YCbCr samples for a raster that has the other of the matrices BT.601 and BT.709.
namespace formatters {

constexpr const CorrectionWeights &correctionTo(DF_ColorSpace_t raster) {
  return raster == DF_CS_YCBCR_709 ? from601To709 : raster == DF_CS_YCBCR_601 ? from709To601 : noCorrection;
}

// Two pixels and the chroma that they share.
struct PixelPair {
  int y0, y1, cb, cr;
  bool operator==(const PixelPair &) const = default;
};

// Samples are codes of `bits` bits, 8 or 10. They may come with up to 12, and leave within the range.
constexpr PixelPair correctPair(const PixelPair &p, DF_ColorSpace_t raster, int bits) {
  const CorrectionWeights &w = correctionTo(raster);
  const int offset = 1 << (bits - 1);
  const auto change = [&](CorrectionWeights::Terms terms, int shift) {
    return w.sign * ((terms.cb * (p.cb - offset) + terms.cr * (p.cr - offset) + (1 << (shift - 1))) >> shift);
  };
  const auto limited = [&](int code) { return std::clamp(code, 0, 2 * offset - 1); };
  return {limited(p.y0 - change(w.y, 17)), limited(p.y1 - change(w.y, 17)), limited(p.cb + change(w.cb, 18)),
          limited(p.cr + change(w.cr, 18))};
}

struct PlainCorrection;
struct SimdCorrection;

// Converts to the description's colour space, whatever `matrixConversion` says. Sources and destinations may be the
// same, and have any address.
template <class Step>
class ColorConversion : public Formatter {
 public:
  // Until it has a description it corrects nothing.
  ColorConversion() { info.colorSpace = {}; }

  // 4:2:2 macroblocks, 512 samples apart. Samples are cut to 10 bits. At reduced resolution the share of each block
  // that a field picture fills is converted, and the rest is not touched. Does nothing for a null buffer.
  void PerformColorConversion(const int16_t *source, int16_t *destination, uint32_t mbCount) const;

  // One line of the description's width. Of a word, the low 12 bits count. Return 0, or 1 for a null line.
  int PerformPlanarColorConversion_10Bit(const uint16_t *y, const uint16_t *cb, const uint16_t *cr, uint16_t *toY,
                                         uint16_t *toCb, uint16_t *toCr) const;
  int PerformPlanarColorConversion_8Bit(const uint8_t *y, const uint8_t *cb, const uint8_t *cr, uint8_t *toY,
                                        uint8_t *toCb, uint8_t *toCr) const;
};

}  // namespace formatters

// Both give the same samples.
class BaseColorConversion final : public formatters::ColorConversion<formatters::PlainCorrection> {};
class OptColorConversion final : public formatters::ColorConversion<formatters::SimdCorrection> {};
