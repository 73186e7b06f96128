/*
 * Declares the functions through which output formatters are made, so that callers depend on the
 * base class and not on the SIMD templates. They are grouped by what the formatter reads: YCbCr
 * macroblocks, 16-bit lines or RGB macroblocks. Since the alias is a function type, each line
 * below declares a function and not a variable, and its definition has to have exactly that
 * signature.
 */
#pragma once

#include <memory>

#include "Common/InputOutPutFormater/CDCTOutputFormatter.h"

// Every output formatter. `clampReserved` keeps samples off the codes that are reserved for synchronisation.
using OutputFormatterMaker = std::unique_ptr<CDCTOutputFormatter>(bool clampReserved);

// Of YCbCr-coded streams.
OutputFormatterMaker createOptDCTOutputFormatter_YUV_UCHAR;
// The decoded chroma is 4:2:2, so it is widened to one sample a pixel before the matrix is
// applied.
OutputFormatterMaker createOptDCTOutputFormatter_RGB_UCHAR;
OutputFormatterMaker createOptDCTOutputFormatterYUV_USHORT_10_6;
OutputFormatterMaker createOptDCTOutputFormatterYUV_USHORT_12_4;
OutputFormatterMaker createOptDCTOutputFormatterYUV_USHORT_2_14;
OutputFormatterMaker createOptOutputFormatter_YUV_10Bit_2_8;
OutputFormatterMaker createOptDCTOutputFormatterYUV_V210;
OutputFormatterMaker createOptDCTOutputFormatter_RGB_USHORT_10_6;
OutputFormatterMaker createOptOutputFormatter_RGB_USHORT_2_14;

// Of lines that a resampler has widened, 16 bits a sample.
OutputFormatterMaker createOptDCTOutputFormatter_YUV_UCHAR_10BitIn;
OutputFormatterMaker createOptDCTOutputFormatter_RGB_UCHAR_10BitIn;
OutputFormatterMaker createOptDCTOutputFormatterYUV_USHORT_10_6_10BitIn;
OutputFormatterMaker createOptDCTOutputFormatterYUV_USHORT_2_14_10BitIn;
OutputFormatterMaker createOptOutputFormatter_YUV_10Bit_2_8_10BitIn;
OutputFormatterMaker createOptDCTOutputFormatterYUV_V210_10BitIn;
OutputFormatterMaker createOptDCTOutputFormatter_RGB_USHORT_10_6_10BitIn;
OutputFormatterMaker createOptOutputFormatter_RGB_USHORT_2_14_10BitIn;

// Of RGB-coded streams.
OutputFormatterMaker createOptDCTRGBOutputFormatter_YUV_UCHAR;
// Needs no matrix, as both the blocks and the raster are RGB.
OutputFormatterMaker createOptDCTRGBOutputFormatter_RGB_UCHAR;
OutputFormatterMaker createOptDCTRGBOutputFormatter_YUV_USHORT_10_6;
OutputFormatterMaker createOptDCTRGBOutputFormatter_YUV_USHORT_2_14;
OutputFormatterMaker createOptDCTOutputFormatter_YUV444_USHORT_2_14;
OutputFormatterMaker createOptDCTRGBOutputFormatter_YUV_10Bit_2_8;
OutputFormatterMaker createOptDCTRGBOutputFormatter_YUV_V210;
OutputFormatterMaker createOptDCTRGBOutputFormatter_RGB_USHORT_10_6;
OutputFormatterMaker createOptDCTRGBOutputFormatter_RGB_USHORT_12_4;
OutputFormatterMaker createOptDCTRGBOutputFormatter_RGB_USHORT_2_14;
OutputFormatterMaker createOptDCTRGBOutputFormatter_RGB_SHORT;

// The scalar classes, which the Factory makes in baseline mode. They have no such choice.
using ScalarOutputFormatterMaker = std::unique_ptr<CDCTOutputFormatter>();

namespace formatters {

// Chooses between the two instantiations of a class template whose one parameter is the flag. Both
// are compiled, and the class has to be default constructible and derive from CDCTOutputFormatter.
template <template <bool clampReserved> class OutputFormatter>
std::unique_ptr<CDCTOutputFormatter> make(bool clampReserved) {
  // The flag is settled here, once per object, so the loops over pixels never test it.
  if (clampReserved) return std::make_unique<OutputFormatter<true>>();
  return std::make_unique<OutputFormatter<false>>();
}

}  // namespace formatters
