/*
 * Maps the format of a raster to the functions that create its formatters, in one table for each
 * direction and family. The factory picks a table by its baseline mode, searches it for the
 * component type and colours, and then calls the maker in the column that fits the source or the
 * coding. The search stops at the first match, so a second row with the same two keys would never
 * be used; otherwise the order of rows has no effect. The families differ in coverage:
 * `DF_COMPONENT_USHORT_12_4`, for one, has rows only in the SIMD tables.
 */
#pragma once

#include <initializer_list>

#include "Common/InputOutPutFormater/InputFormatters.h"
#include "Common/InputOutPutFormater/OutputFormatters.h"

// Which class serves which raster, in both families. A null maker or a missing row means that none does.
namespace formatters::tables {

// What the pixels of a raster are. YCbCr444 is a raster that is described as RGB but has a YCbCr colour volume, beside
// an RGB-coded stream; a type without such a row is served by its RGB row.
enum Colors { YCbCr, RGB, YCbCr444 };

// What reads a raster, by what is coded.
struct InputRow {
  // First half of the key. Some types occur with one kind of colours only: `DF_COMPONENT_SHORT`
  // has just RGB rows, while V210, 10BIT_2_8 and FLOAT have just YCbCr rows. A raster outside
  // these pairs finds no row, and the factory returns null.
  DF_ComponentType_t type;
  // Second half of the key. BT.601 and BT.709 both arrive as YCbCr, so a row cannot tell them
  // apart; the formatter learns the colour space from its description. The only input row for
  // YCbCr444 is the SIMD one for 2_14 words.
  Colors colors;
  // Rows are filled by position and both makers have the same type, so swapped entries would
  // compile and quietly select the wrong class. In YCbCr rows `ofRGB` is null. RGB rows have both
  // makers, except for 12_4 words, which can be read only for an RGB-coded stream.
  InputFormatterMaker *ofYCbCr, *ofRGB;
};

// What writes a raster, by where its samples come from.
template <class Maker>
struct OutputRow {
  // `DF_COMPONENT_UCHAR_10BITIN` exists for output alone, and its rows fill a single cell,
  // `ofReducedLines`. Asking for this type without a resampler, or at full resolution, therefore
  // gives null.
  DF_ComponentType_t type;
  // Unlike input, output can cross over from an RGB-coded stream to a YCbCr raster, so most YCbCr
  // rows have an `ofRGB` maker. The 12_4 row has none: such words are written in the colours in
  // which the stream is coded.
  Colors colors;
  // `Maker` differs between the families because the factory passes one argument to SIMD makers
  // and none to scalar ones. `ofYCbCr` takes macroblock data at any resolution. `ofRGB` is used
  // whenever the stream is RGB coded, even if a resampler was asked for.
  Maker *ofYCbCr, *ofRGB;
  // `ofLines` is for full resolution. Reduced lines can be written only to 8-bit YCbCr rasters,
  // and there the type tells the depth of the lines: UCHAR reuses the maker of its `ofYCbCr` cell,
  // while UCHAR_10BITIN takes the one that UCHAR has under `ofLines`. All other rows leave
  // `ofReducedLines` null.
  Maker *ofLines, *ofReducedLines;  // of a resampler
};

// SIMD input.
constexpr std::initializer_list<InputRow> simdInputs = {
    {DF_COMPONENT_UCHAR, YCbCr, createOptDCTInputFormatter_YUV_UCHAR, nullptr},
    {DF_COMPONENT_USHORT_10_6, YCbCr, createOptDCTInputFormatter_YUV_USHORT_10_6, nullptr},
    {DF_COMPONENT_USHORT_12_4, YCbCr, createOptDCTInputFormatter_YUV_USHORT_12_4, nullptr},
    {DF_COMPONENT_USHORT_2_14, YCbCr, createOptInputFormatter_YUV_USHORT_2_14, nullptr},
    {DF_COMPONENT_10BIT_2_8, YCbCr, createOptInputFormatter_YUV_10Bit_2_8, nullptr},
    {DF_COMPONENT_V210, YCbCr, createOptDCTInputFormatter_YUV_V210, nullptr},
    {DF_COMPONENT_FLOAT, YCbCr, createOptDCTInputFormatter_YUV_FLOAT, nullptr},
    {DF_COMPONENT_UCHAR, RGB, createOptDCTInputFormatter_RGB_UCHAR, createOptDCTRGBInputFormatter_RGB_UCHAR},
    {DF_COMPONENT_SHORT, RGB, createOptDCTInputFormatter_RGB_SHORT, createOptDCTRGBInputFormatter_RGB_SHORT},
    {DF_COMPONENT_USHORT_10_6, RGB, createOptDCTInputFormatter_RGB_USHORT_10_6,
     createOptDCTRGBInputFormatter_RGB_USHORT_10_6},
    {DF_COMPONENT_USHORT_12_4, RGB, nullptr, createOptDCTRGBInputFormatter_RGB_USHORT_12_4},
    {DF_COMPONENT_USHORT_2_14, RGB, createOptDCTInputFormatter_RGB_USHORT_2_14,
     createOptDCTRGBInputFormatter_RGB_USHORT_2_14},
    {DF_COMPONENT_USHORT_2_14, YCbCr444, nullptr, createOptDCTInputFormatter_YUV444_USHORT_2_14},
};

// Scalar input.
constexpr std::initializer_list<InputRow> scalarInputs = {
    {DF_COMPONENT_UCHAR, YCbCr, createBaseDCTInputFormatter_YUV_UCHAR, nullptr},
    {DF_COMPONENT_USHORT_10_6, YCbCr, createBaseDCTInputFormatter_YUV_USHORT_10_6, nullptr},
    {DF_COMPONENT_USHORT_2_14, YCbCr, createBaseInputFormatterYUV_Short_2_14, nullptr},
    {DF_COMPONENT_V210, YCbCr, createBaseInputFormatterYUV_V210, nullptr},
    {DF_COMPONENT_10BIT_2_8, YCbCr, createBaseInputFormatterYUV_10_2_8, nullptr},
    {DF_COMPONENT_FLOAT, YCbCr, createBaseDCTInputFormatter_YUV_FLOAT, nullptr},
    {DF_COMPONENT_UCHAR, RGB, createBaseDCTInputFormatter_RGB_UCHAR, createBaseDCTRGBInputFormatter_RGB_UCHAR},
    {DF_COMPONENT_SHORT, RGB, createBaseDCTInputFormatter_RGB_SHORT, createBaseDCTRGBInputFormatter_RGB_SHORT},
    {DF_COMPONENT_USHORT_10_6, RGB, createBaseDCTInputFormatter_RGB_USHORT_10_6,
     createBaseDCTRGBInputFormatter_RGB_USHORT_10_6},
    {DF_COMPONENT_USHORT_2_14, RGB, createBaseDCTInputFormatter_RGB_USHORT_2_14,
     createBaseDCTRGBInputFormatter_RGB_USHORT_2_14},
};

// SIMD output.
constexpr std::initializer_list<OutputRow<OutputFormatterMaker>> simdOutputs = {
    {DF_COMPONENT_UCHAR, YCbCr, createOptDCTOutputFormatter_YUV_UCHAR, createOptDCTRGBOutputFormatter_YUV_UCHAR,
     createOptDCTOutputFormatter_YUV_UCHAR_10BitIn, createOptDCTOutputFormatter_YUV_UCHAR},
    {DF_COMPONENT_UCHAR, RGB, createOptDCTOutputFormatter_RGB_UCHAR, createOptDCTRGBOutputFormatter_RGB_UCHAR,
     createOptDCTOutputFormatter_RGB_UCHAR_10BitIn, nullptr},
    {DF_COMPONENT_UCHAR_10BITIN, YCbCr, nullptr, nullptr, nullptr, createOptDCTOutputFormatter_YUV_UCHAR_10BitIn},
    {DF_COMPONENT_USHORT_10_6, YCbCr, createOptDCTOutputFormatterYUV_USHORT_10_6,
     createOptDCTRGBOutputFormatter_YUV_USHORT_10_6, createOptDCTOutputFormatterYUV_USHORT_10_6_10BitIn, nullptr},
    {DF_COMPONENT_USHORT_10_6, RGB, createOptDCTOutputFormatter_RGB_USHORT_10_6,
     createOptDCTRGBOutputFormatter_RGB_USHORT_10_6, createOptDCTOutputFormatter_RGB_USHORT_10_6_10BitIn, nullptr},
    {DF_COMPONENT_USHORT_12_4, YCbCr, createOptDCTOutputFormatterYUV_USHORT_12_4, nullptr, nullptr, nullptr},
    {DF_COMPONENT_USHORT_12_4, RGB, nullptr, createOptDCTRGBOutputFormatter_RGB_USHORT_12_4, nullptr, nullptr},
    {DF_COMPONENT_USHORT_2_14, YCbCr, createOptDCTOutputFormatterYUV_USHORT_2_14,
     createOptDCTRGBOutputFormatter_YUV_USHORT_2_14, createOptDCTOutputFormatterYUV_USHORT_2_14_10BitIn, nullptr},
    {DF_COMPONENT_USHORT_2_14, RGB, createOptOutputFormatter_RGB_USHORT_2_14,
     createOptDCTRGBOutputFormatter_RGB_USHORT_2_14, createOptOutputFormatter_RGB_USHORT_2_14_10BitIn, nullptr},
    {DF_COMPONENT_USHORT_2_14, YCbCr444, nullptr, createOptDCTOutputFormatter_YUV444_USHORT_2_14, nullptr, nullptr},
    {DF_COMPONENT_SHORT, RGB, createOptDCTOutputFormatter_RGB_SHORT, createOptDCTRGBOutputFormatter_RGB_SHORT,
     createOptDCTOutputFormatter_RGB_SHORT_10BitIn, nullptr},
    {DF_COMPONENT_FLOAT, YCbCr, createOptDCTOutputFormatter_YUV_FLOAT, createOptDCTRGBOutputFormatter_YUV_FLOAT,
     createOptDCTOutputFormatter_YUV_FLOAT_10BitIn, nullptr},
    {DF_COMPONENT_10BIT_2_8, YCbCr, createOptOutputFormatter_YUV_10Bit_2_8,
     createOptDCTRGBOutputFormatter_YUV_10Bit_2_8, createOptOutputFormatter_YUV_10Bit_2_8_10BitIn, nullptr},
    {DF_COMPONENT_V210, YCbCr, createOptDCTOutputFormatterYUV_V210, createOptDCTRGBOutputFormatter_YUV_V210,
     createOptDCTOutputFormatterYUV_V210_10BitIn, nullptr},
};

// Scalar output.
constexpr std::initializer_list<OutputRow<ScalarOutputFormatterMaker>> scalarOutputs = {
    {DF_COMPONENT_UCHAR, YCbCr, createBaseDCTOutputFormatter_YUV_UCHAR, createBaseDCTRGBOutputFormatter_YUV_UCHAR,
     createBaseDCTOutputFormatter_YUV_UCHAR_10BitIn, createBaseDCTOutputFormatter_YUV_UCHAR},
    {DF_COMPONENT_UCHAR_10BITIN, YCbCr, nullptr, nullptr, nullptr, createBaseDCTOutputFormatter_YUV_UCHAR_10BitIn},
    {DF_COMPONENT_10BIT_2_8, YCbCr, createBaseOutputFormatter_YUV_10Bit_2_8,
     createBaseDCTRGBOutputFormatter_YUV_10Bit_2_8, createBaseOutputFormatter_YUV_10Bit_2_8_10BitIn, nullptr},
    {DF_COMPONENT_V210, YCbCr, createBaseDCTOutputFormatterYUV_V210, createBaseDCTRGBOutputFormatter_YUV_V210,
     createBaseDCTOutputFormatterYUV_V210_10BitIn, nullptr},
    {DF_COMPONENT_USHORT_10_6, YCbCr, createBaseDCTOutputFormatterYUV_USHORT_10_6,
     createBaseDCTRGBOutputFormatter_YUV_USHORT_10_6, createBaseDCTOutputFormatterYUV_USHORT_10_6_10BitIn, nullptr},
    {DF_COMPONENT_USHORT_2_14, YCbCr, createBaseDCTOutputFormatterYUV_USHORT_2_14,
     createBaseDCTRGBOutputFormatter_YUV_SHORT_2_14, createBaseDCTOutputFormatterYUV_USHORT_2_14_10BitIn, nullptr},
    {DF_COMPONENT_FLOAT, YCbCr, createBaseDCTOutputFormatterYUV_FLOAT, createBaseDCTRGBOutputFormatter_YUV_FLOAT,
     createBaseDCTOutputFormatterYUV_FLOAT_10BitIn, nullptr},
    {DF_COMPONENT_UCHAR, RGB, createBaseDCTOutputFormatter_RGB_UCHAR, createBaseDCTRGBOutputFormatter_RGB_UCHAR,
     createBaseDCTOutputFormatter_RGB_UCHAR_10BitIn, nullptr},
    {DF_COMPONENT_SHORT, RGB, createBaseDCTOutputFormatter_RGB_SHORT, createBaseDCTRGBOutputFormatter_RGB_SHORT,
     createBaseDCTOutputFormatter_RGB_SHORT_10BitIn, nullptr},
    {DF_COMPONENT_USHORT_10_6, RGB, createBaseDCTOutputFormatter_RGB_USHORT_10_6,
     createBaseDCTRGBOutputFormatter_RGB_USHORT_10_6, createBaseDCTOutputFormatter_RGB_USHORT_10_6_10BitIn, nullptr},
    {DF_COMPONENT_USHORT_2_14, RGB, createBaseOutputFormatter_RGB_USHORT_2_14,
     createBaseDCTRGBOutputFormatter_RGB_USHORT_2_14, createBaseOutputFormatter_RGB_USHORT_2_14_10BitIn, nullptr},
};

}  // namespace formatters::tables
