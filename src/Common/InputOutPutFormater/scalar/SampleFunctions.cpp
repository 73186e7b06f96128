/*
 * Converts a few planar 4:2:2 samples at a time with the same stores and steps that whole pictures
 * use. The public functions wrap their three pointers in Samples, which brings 14-bit or 16-bit
 * input to one 16-bit scale, and pass it to a shared helper for RGB, split 10-bit or V210. No
 * state is kept between calls; a V210 run hands its state back to the caller, who gives it to the
 * next run.
 */
#include "Common/InputOutPutFormater/scalar/SampleFunctions.h"

#include "Common/InputOutPutFormater/plain/PlainStores.h"

using namespace formatters;

namespace {

// Planar 4:2:2 samples of `bits` bits.
struct Samples {
  const uint16_t *y, *cb, *cr;
  int bits;

  // Luma and chroma have separate indices so that a caller can pair a pixel with the chroma of a
  // neighbour.
  Pixel pixel(int luma, int chroma) const { return {valueOf(y[luma]), valueOf(cb[chroma]), valueOf(cr[chroma])}; }
  Pixel operator()(int x) const { return pixel(x, x / 2); }
  // Moves the top bit of the sample to bit 15: at 14 bits 0x3FFF becomes 0xFFFC, and at 16 bits
  // nothing moves. The cast drops what is shifted past bit 15, so a 14-bit sample must stay below
  // 0x4000.
  int valueOf(uint16_t sample) const { return uint16_t(sample << (16 - bits)); }
};

// `lowest` is a floor on the 16-bit scale, applied before Layout::code makes the stored component.
template <class Layout, class Component>
void pairToRGB(Component *dst, const uint16_t *positions, const Samples &samples, int nextChroma, bool useBT601,
               int lowest = 0) {
  const FormatterInfo_t info{.useBT601 = useBT601};
  for (int x = 0; x < 2; ++x, dst += 4) {
    // The first pixel is its own neighbour, so its chroma stays as it is. The second shares chroma
    // sample 0 and is averaged with `nextChroma`; passing 0 there turns the interpolation off, as
    // at the end of a line.
    const Pixel rgb = matrixToRGB<10>(samples(x), samples.pixel(x, x ? nextChroma : 0), info);
    dst[positions[0]] = 0;
    for (size_t c = 0; c < 3; ++c) dst[positions[1 + c]] = Layout::code(std::max(rgb[c], lowest));
  }
}

// Reads just the first position: a Y0 that is not at offset 0 means that chroma comes first. The
// returned byte is read back after the store has filled it.
int pairToSplit(uint8_t *msb, uint8_t *lsb, const uint16_t *positions, const Samples &samples) {
  const DF_ColorComponentOrder_t order = positions[0] ? DF_ORDER_CBYCRY : DF_ORDER_YCBYCR;
  storePairs<Split10>(samples, 2, {{msb, lsb}, componentOrder(order, true)});
  return *lsb;
}

}  // namespace

void YUVtoRGB8(uint8_t *dst, const uint16_t *positions, const uint16_t *y, const uint16_t *cb, const uint16_t *cr,
               uint8_t nextChroma, _zelBool useBT601) {
  // Passes Bytes::one as the floor, which the word and 2.14 forms leave at 0.
  pairToRGB<Bytes>(dst, positions, {y, cb, cr, 14}, nextChroma, useBT601, Bytes::one);
}
void YUVtoRGB_SHORT(uint16_t *dst, const uint16_t *positions, const uint16_t *y, const uint16_t *cb, const uint16_t *cr,
                    uint8_t nextChroma, _zelBool useBT601) {
  pairToRGB<Words16>(dst, positions, {y, cb, cr, 14}, nextChroma, useBT601);
}
void YUVtoRGB_USHORT_10_6(uint16_t *dst, const uint16_t *positions, const uint16_t *y, const uint16_t *cb,
                          const uint16_t *cr, uint8_t nextChroma, _zelBool useBT601) {
  YUVtoRGB_SHORT(dst, positions, y, cb, cr, nextChroma, useBT601);
}
void YUVtoRGBA_USHORT_S214(int16_t *dst, const uint16_t *positions, const uint16_t *y, const uint16_t *cb,
                           const uint16_t *cr, uint8_t nextChroma, _zelBool useBT601) {
  pairToRGB<Fixed2_14>(dst, positions, {y, cb, cr, 14}, nextChroma, useBT601);
}

void Y_HW16_To_S214(uint16_t value, int16_t *dst) { *dst = Fixed2_14::code(value); }

int YUVtoYUV10_2_8(uint8_t *msb, uint8_t *lsb, const uint16_t *positions, const uint16_t *y, const uint16_t *cb,
                   const uint16_t *cr) {
  return pairToSplit(msb, lsb, positions, {y, cb, cr, 14});
}
int YUVtoYUV10_2_8_16Bit(uint8_t *msb, uint8_t *lsb, const uint16_t *positions, const uint16_t *y, const uint16_t *cb,
                         const uint16_t *cr) {
  return pairToSplit(msb, lsb, positions, {y, cb, cr, 16});
}

V210_BROKEN_LONG Pack_to_V210(const uint16_t *y, const uint16_t *cb, const uint16_t *cr, uint32_t *words,
                              V210_BROKEN_LONG state, uint32_t pixels) {
  // Differs from the `_16Bit` form in the scale of the samples alone; the packing and the state
  // are the same.
  return storeV210Run(Samples{y, cb, cr, 14}, pixels, words, state);
}
V210_BROKEN_LONG Pack_to_V210_16Bit(const uint16_t *y, const uint16_t *cb, const uint16_t *cr, uint32_t *words,
                                    V210_BROKEN_LONG state, uint32_t pixels) {
  return storeV210Run(Samples{y, cb, cr, 16}, pixels, words, state);
}
