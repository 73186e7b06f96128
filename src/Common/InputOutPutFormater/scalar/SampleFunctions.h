#pragma once

#include <cstdint>

#include "Common/InputOutPutFormater/Formatter.h"
#include "Common/types/ZelBool.h"

// The arithmetic of the scalar output classes for a few pixels, without a formatter. Samples have the 14-bit scale of
// macroblock data; those of the `_16Bit` forms have their 10 bits at the top of the word.

// One pair of pixels to RGB with alpha 0. `positions` are those of alpha, R, G and B in a pixel. The second pixel takes
// the mean of the chroma samples 0 and `nextChroma`.
template <class Component>
using PairToRGB = void(Component *dst, const uint16_t *positions, const uint16_t *y, const uint16_t *cb,
                       const uint16_t *cr, uint8_t nextChroma, _zelBool useBT601);
PairToRGB<uint8_t> YUVtoRGB8;
PairToRGB<uint16_t> YUVtoRGB_SHORT, YUVtoRGB_USHORT_10_6;
PairToRGB<int16_t> YUVtoRGBA_USHORT_S214;

// A 16-bit value of the video range as signed 2.14.
void Y_HW16_To_S214(uint16_t value, int16_t *dst);

// One pair of pixels to the two planes of split 10-bit. `positions` are those of Y0, Cb, Y1 and Cr in the pair, in
// one of its two orders. Returns the byte of low bits.
using PairToSplit = int(uint8_t *msb, uint8_t *lsb, const uint16_t *positions, const uint16_t *y, const uint16_t *cb,
                        const uint16_t *cr);
PairToSplit YUVtoYUV10_2_8, YUVtoYUV10_2_8_16Bit;

// An even number of pixels to V210. `words` begins with the word that `state` has left open, if it has. Returns the
// state in which the next run begins.
using RunToV210 = V210_BROKEN_LONG(const uint16_t *y, const uint16_t *cb, const uint16_t *cr, uint32_t *words,
                                   V210_BROKEN_LONG state, uint32_t pixels);
RunToV210 Pack_to_V210, Pack_to_V210_16Bit;
