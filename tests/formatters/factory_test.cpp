/*
 * Checks which class the factory makes for a request, by comparing the name of the object's
 * dynamic type with a table. expectedName() works out the table row for a request and nameOf()
 * gives the name of what was really made, both using an empty string for no object.
 * checkFormatters() does this for one combination of settings and the first test runs it over all
 * the combinations of its loops. The second test follows the global SIMD switch through the
 * transforms and resamplers, where the expected class is given as a type.
 */
#include <cxxabi.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <string>

#include "Common/InputOutPutFormater/Factory.h"
#include "Common/resampler/DraftPolyLine.h"
#include "Common/resampler/QualityPolyLine.h"
#include "Common/transforms/FDCT_FullRes_IEEE.h"
#include "Common/transforms/IDCT_FullRes_IEEE.h"
#include "Common/transforms/IDCT_Half_QuartRes_IEEE.h"
#include "formatters/baseline_mode.h"

namespace {

// What decides the table row besides type and colors. The three uses for output without coded RGB
// are told apart by resampling and resolution: writeRaster is output without resampling,
// writeLines resampled output at full resolution, writeReducedLines resampled output at half or
// quarter resolution.
enum Use { readRaster, readCodedRGB, writeRaster, writeLines, writeReducedLines, writeCodedRGB };
// No table row has none as its colors, so a request that ends up with it is expected to give no
// formatter.
enum Colors { ycbcr, rgb, ycbcr444, none };

// Whatever is not listed gets no formatter.
constexpr struct {
  Use use;
  Colors colors;
  DF_ComponentType_t type;
  // For output classes other than the float ones, simd is a template's name without its argument,
  // which expectedName() appends. An empty scalar name means that baseline mode has no class for
  // this row, so the factory must return null there although it has a SIMD class.
  const char *simd, *scalar;
} classes[] = {
    {readRaster, ycbcr, DF_COMPONENT_UCHAR, "COptDCTInputFormatter_YUV_UCHAR", "CBaseDCTInputFormatter_YUV_UCHAR"},
    {readRaster, ycbcr, DF_COMPONENT_USHORT_10_6, "COptDCTInputFormatter_YUV_USHORT_10_6",
     "CBaseDCTInputFormatter_YUV_USHORT_10_6"},
    {readRaster, ycbcr, DF_COMPONENT_USHORT_2_14, "COptInputFormatter_YUV_USHORT_2_14",
     "CBaseInputFormatterYUV_Short_2_14"},
    {readRaster, ycbcr, DF_COMPONENT_FLOAT, "COptDCTInputFormatter_YUV_FLOAT", "CBaseDCTInputFormatter_YUV_FLOAT"},
    {readRaster, ycbcr, DF_COMPONENT_10BIT_2_8, "COptInputFormatter_YUV_10Bit_2_8", "CBaseInputFormatterYUV_10_2_8"},
    {readRaster, ycbcr, DF_COMPONENT_V210, "COptDCTInputFormatter_YUV_V210", "CBaseInputFormatterYUV_V210"},
    {readRaster, ycbcr, DF_COMPONENT_USHORT_12_4, "COptDCTInputFormatter_YUV_USHORT_12_4", ""},
    {readRaster, rgb, DF_COMPONENT_UCHAR, "COptDCTInputFormatter_RGB_UCHAR", "CBaseDCTInputFormatter_RGB_UCHAR"},
    {readRaster, rgb, DF_COMPONENT_USHORT_10_6, "COptDCTInputFormatter_RGB_USHORT_10_6",
     "CBaseDCTInputFormatter_RGB_USHORT_10_6"},
    {readRaster, rgb, DF_COMPONENT_USHORT_2_14, "COptDCTInputFormatter_RGB_USHORT_2_14",
     "CBaseDCTInputFormatter_RGB_USHORT_2_14"},
    {readRaster, rgb, DF_COMPONENT_SHORT, "COptDCTInputFormatter_RGB_SHORT", "CBaseDCTInputFormatter_RGB_SHORT"},
    {readCodedRGB, rgb, DF_COMPONENT_UCHAR, "COptDCTRGBInputFormatter_RGB_UCHAR",
     "CBaseDCTRGBInputFormatter_RGB_UCHAR"},
    {readCodedRGB, rgb, DF_COMPONENT_USHORT_10_6, "COptDCTRGBInputFormatter_RGB_USHORT_10_6",
     "CBaseDCTRGBInputFormatter_RGB_USHORT_10_6"},
    {readCodedRGB, ycbcr444, DF_COMPONENT_USHORT_2_14, "COptDCTInputFormatter_YUV444_USHORT_2_14",
     "CBaseDCTRGBInputFormatter_RGB_USHORT_2_14"},
    {readCodedRGB, rgb, DF_COMPONENT_USHORT_2_14, "COptDCTRGBInputFormatter_RGB_USHORT_2_14",
     "CBaseDCTRGBInputFormatter_RGB_USHORT_2_14"},
    {readCodedRGB, rgb, DF_COMPONENT_SHORT, "COPtDCTRGBInputFormatter_RGB_SHORT",
     "CBaseDCTRGBInputFormatter_RGB_SHORT"},
    {readCodedRGB, rgb, DF_COMPONENT_USHORT_12_4, "COptDCTRGBInputFormatter_RGB_USHORT_12_4", ""},
    {writeRaster, ycbcr, DF_COMPONENT_UCHAR, "COptDCTOutputFormatter_YUV_UCHAR", "CBaseDCTOutputFormatter_YUV_UCHAR"},
    {writeRaster, ycbcr, DF_COMPONENT_USHORT_10_6, "COptDCTOutputFormatterYUV_USHORT_10_6",
     "CBaseDCTOutputFormatterYUV_USHORT_10_6"},
    {writeRaster, ycbcr, DF_COMPONENT_USHORT_2_14, "COptDCTOutputFormatterYUV_USHORT_2_14",
     "CBaseDCTOutputFormatterYUV_USHORT_2_14"},
    {writeRaster, ycbcr, DF_COMPONENT_FLOAT, "COptDCTOutputFormatter_YUV_FLOAT", "CBaseDCTOutputFormatterYUV_FLOAT"},
    {writeRaster, ycbcr, DF_COMPONENT_10BIT_2_8, "COptOutputFormatter_YUV_10Bit_2_8",
     "CBaseOutputFormatter_YUV_10Bit_2_8"},
    {writeRaster, ycbcr, DF_COMPONENT_V210, "COptDCTOutputFormatterYUV_V210", "CBaseDCTOutputFormatterYUV_V210"},
    {writeRaster, ycbcr, DF_COMPONENT_USHORT_12_4, "COptDCTOutputFormatterYUV_USHORT_12_4", ""},
    {writeRaster, rgb, DF_COMPONENT_UCHAR, "COptDCTOutputFormatter_RGB_UCHAR", "CBaseDCTOutputFormatter_RGB_UCHAR"},
    {writeRaster, rgb, DF_COMPONENT_USHORT_10_6, "COptDCTOutputFormatter_RGB_USHORT_10_6",
     "CBaseDCTOutputFormatter_RGB_USHORT_10_6"},
    {writeRaster, rgb, DF_COMPONENT_USHORT_2_14, "OptOutputFormatter_RGB_USHORT_2_14",
     "BaseOutputFormatter_RGB_USHORT_2_14"},
    {writeRaster, rgb, DF_COMPONENT_SHORT, "COptDCTOutputFormatter_RGB_SHORT", "CBaseDCTOutputFormatter_RGB_SHORT"},
    {writeLines, ycbcr, DF_COMPONENT_UCHAR, "COptDCTOutputFormatter_YUV_UCHAR_10BitIn",
     "CBaseDCTOutputFormatter_YUV_UCHAR_10BitIn"},
    {writeLines, ycbcr, DF_COMPONENT_USHORT_10_6, "COptDCTOutputFormatterYUV_USHORT_10_6_10BitIn",
     "CBaseDCTOutputFormatterYUV_USHORT_10_6_10BitIn"},
    {writeLines, ycbcr, DF_COMPONENT_USHORT_2_14, "COptDCTOutputFormatterYUV_USHORT_2_14_10BitIn",
     "CBaseDCTOutputFormatterYUV_USHORT_2_14_10BitIn"},
    {writeLines, ycbcr, DF_COMPONENT_FLOAT, "COptDCTOutputFormatter_YUV_FLOAT_10BitIn",
     "CBaseDCTOutputFormatterYUV_FLOAT_10BitIn"},
    {writeLines, ycbcr, DF_COMPONENT_10BIT_2_8, "COptOutputFormatter_YUV_10Bit_2_8_10BitIn",
     "CBaseOutputFormatter_YUV_10Bit_2_8_10BitIn"},
    {writeLines, ycbcr, DF_COMPONENT_V210, "COptDCTOutputFormatterYUV_V210_10BitIn",
     "CBaseDCTOutputFormatterYUV_V210_10BitIn"},
    {writeLines, rgb, DF_COMPONENT_UCHAR, "COptDCTOutputFormatter_RGB_UCHAR_10BitIn",
     "CBaseDCTOutputFormatter_RGB_UCHAR_10BitIn"},
    {writeLines, rgb, DF_COMPONENT_USHORT_10_6, "COptDCTOutputFormatter_RGB_USHORT_10_6_10BitIn",
     "CBaseDCTOutputFormatter_RGB_USHORT_10_6_10BitIn"},
    {writeLines, rgb, DF_COMPONENT_USHORT_2_14, "OptOutputFormatter_RGB_USHORT_2_14_10BitIn",
     "BaseOutputFormatter_RGB_USHORT_2_14_10BitIn"},
    {writeLines, rgb, DF_COMPONENT_SHORT, "COptDCTOutputFormatter_RGB_SHORT_10BitIn",
     "CBaseDCTOutputFormatter_RGB_SHORT_10BitIn"},
    {writeReducedLines, ycbcr, DF_COMPONENT_UCHAR, "COptDCTOutputFormatter_YUV_UCHAR",
     "CBaseDCTOutputFormatter_YUV_UCHAR"},
    {writeReducedLines, ycbcr, DF_COMPONENT_UCHAR_10BITIN, "COptDCTOutputFormatter_YUV_UCHAR_10BitIn",
     "CBaseDCTOutputFormatter_YUV_UCHAR_10BitIn"},
    {writeCodedRGB, rgb, DF_COMPONENT_UCHAR, "COptDCTRGBOutputFormatter_RGB_UCHAR",
     "CBaseDCTRGBOutputFormatter_RGB_UCHAR"},
    {writeCodedRGB, rgb, DF_COMPONENT_USHORT_10_6, "COptDCTRGBOutputFormatter_RGB_USHORT_10_6",
     "CBaseDCTRGBOutputFormatter_RGB_USHORT_10_6"},
    {writeCodedRGB, ycbcr444, DF_COMPONENT_USHORT_2_14, "COptDCTOutputFormatter_YUV444_USHORT_2_14",
     "CBaseDCTRGBOutputFormatter_RGB_USHORT_2_14"},
    {writeCodedRGB, rgb, DF_COMPONENT_USHORT_2_14, "COptDCTRGBOutputFormatter_RGB_USHORT_2_14",
     "CBaseDCTRGBOutputFormatter_RGB_USHORT_2_14"},
    {writeCodedRGB, rgb, DF_COMPONENT_SHORT, "COptDCTRGBOutputFormatter_RGB_SHORT",
     "CBaseDCTRGBOutputFormatter_RGB_SHORT"},
    {writeCodedRGB, rgb, DF_COMPONENT_USHORT_12_4, "COptDCTRGBOutputFormatter_RGB_USHORT_12_4", ""},
    {writeCodedRGB, ycbcr, DF_COMPONENT_UCHAR, "COptDCTRGBOutputFormatter_YUV_UCHAR",
     "CBaseDCTRGBOutputFormatter_YUV_UCHAR"},
    {writeCodedRGB, ycbcr, DF_COMPONENT_USHORT_10_6, "COptDCTRGBOutputFormatter_YUV_USHORT_10_6",
     "CBaseDCTRGBOutputFormatter_YUV_USHORT_10_6"},
    {writeCodedRGB, ycbcr, DF_COMPONENT_USHORT_2_14, "COptDCTRGBOutputFormatter_YUV_USHORT_2_14",
     "CBaseDCTRGBOutputFormatter_YUV_SHORT_2_14"},
    {writeCodedRGB, ycbcr, DF_COMPONENT_FLOAT, "COptDCTRGBOutputFormatter_YUV_FLOAT",
     "CBaseDCTRGBOutputFormatter_YUV_FLOAT"},
    {writeCodedRGB, ycbcr, DF_COMPONENT_10BIT_2_8, "COptDCTRGBOutputFormatter_YUV_10Bit_2_8",
     "CBaseDCTRGBOutputFormatter_YUV_10Bit_2_8"},
    {writeCodedRGB, ycbcr, DF_COMPONENT_V210, "COptDCTRGBOutputFormatter_YUV_V210",
     "CBaseDCTRGBOutputFormatter_YUV_V210"},
};

// Gives the full class name for a request, or an empty string where the factory should make
// nothing. The steps narrow the colors first, since a row must match in use, colors and type
// together.
std::string expectedName(Use use, DF_ComponentType_t type, DF_ColorSpace_t space, ColorVolume volume, bool baseline) {
  const bool codedRGB = use == readCodedRGB || use == writeCodedRGB;
  Colors colors = space == DF_CS_RGB ? rgb : ycbcr;
  // DF_CS_SINGLE passes for YCbCr in two uses, writeCodedRGB and writeReducedLines. In the others
  // it has no formatter at all.
  if (space == DF_CS_SINGLE && use != writeCodedRGB && use != writeReducedLines) colors = none;
  // Among the coded RGB uses, 2.14 samples alone depend on the volume: an even one selects the
  // YUV444 class, an odd one the RGB class. In baseline mode the choice has no effect, because
  // both rows name the same scalar class.
  if (colors == rgb && codedRGB && type == DF_COMPONENT_USHORT_2_14 && volume % 2 == 0) colors = ycbcr444;
  for (const auto &row : classes) {
    if (row.use != use || row.colors != colors || row.type != type) continue;
    // Scalar names are complete as listed, so this has to return before a template argument is
    // appended.
    if (baseline) return row.scalar;
    // Input classes and the float output classes are not templates on the volume, so their listed
    // names are complete.
    if (use == readRaster || use == readCodedRGB || type == DF_COMPONENT_FLOAT) return row.simd;
    // The template argument is false for CV_YCBCR_5 and true for the other volumes.
    // COptDCTOutputFormatter_YUV_UCHAR, for instance, is expected as
    // COptDCTOutputFormatter_YUV_UCHAR<false> with CV_YCBCR_5.
    return row.simd + std::string(volume == CV_YCBCR_5 ? "<false>" : "<true>");
  }
  return "";
}

template <class Interface>
std::string nameOf(const std::unique_ptr<Interface> &made) {
  // typeid gives the dynamic type only for a dereferenced object of a polymorphic class; applied
  // to the pointer it would name the interface. Null has to be sorted out first, because typeid
  // throws on a dereferenced null pointer.
  const Interface *const object = made.get();
  if (!object) return "";
  // __cxa_demangle returns a buffer from malloc, so the owner must release it with free and not
  // with delete. The returned string is a copy made before that happens.
  const std::unique_ptr<char, void (*)(void *)> name(
      abi::__cxa_demangle(typeid(*object).name(), nullptr, nullptr, nullptr), std::free);
  return name.get();
}

// Checks the input formatter once and the output formatter for each resolution with and without
// resampling. ASSERT_EQ leaves just this function on a mismatch, so the caller's loops go on with
// the next combination, and the trace tells which one failed.
void checkFormatters(bool baseline, bool codedRGB, DF_ComponentType_t type, DF_ColorSpace_t space, ColorVolume volume) {
  SCOPED_TRACE(testing::Message() << "type " << type << ", space " << space << ", volume " << volume);
  Factory factory;
  factory.SetBaseline(baseline);
  factory.SetCompressedRGB(codedRGB);
  ASSERT_EQ(nameOf(factory.NewCDCTInputFormatter(type, space, volume)),
            expectedName(codedRGB ? readCodedRGB : readRaster, type, space, volume, baseline));
  for (const DF_Resolution_t resolution : {DF_RES_FULL, DF_RES_HALF, DF_RES_QUARTER})
    for (const bool resample : {false, true}) {
      const Use lines = resolution == DF_RES_FULL ? writeLines : writeReducedLines;
      // Without resampling the resolution makes no difference to the class. With coded RGB neither
      // resolution nor resampling does: all six requests expect the writeCodedRGB row.
      const Use ofYCbCr = resample ? lines : writeRaster;
      ASSERT_EQ(nameOf(factory.NewCDCTOutputFormatter(type, resolution, resample, space, volume)),
                expectedName(codedRGB ? writeCodedRGB : ofYCbCr, type, space, volume, baseline));
    }
}

TEST(Factory, MakesTheFormatterOfEveryRequest) {
  // Types are single bits, hence the doubling. The loops do not skip combinations missing from the
  // table, so a formatter made for an unsupported request fails too.
  for (const bool baseline : {false, true})
    for (const bool codedRGB : {false, true})
      for (uint32_t type = 1; type <= DF_COMPONENT_USHORT_12_4; type *= 2)
        for (const DF_ColorSpace_t space : {DF_CS_SINGLE, DF_CS_RGB, DF_CS_YCBCR_601, DF_CS_YCBCR_709})
          for (uint32_t volume = CV_YCBCR_0; volume <= CV_YCBCR_5; ++volume)
            checkFormatters(baseline, codedRGB, DF_ComponentType_t(type), space, ColorVolume(volume));
}

TEST(Factory, FollowsTheSimdSwitchWithTransformsAndResamplers) {
  for (const bool baseline : {true, false}) {
    // The switch is set before the factory is built and restored after the factory is gone, as
    // locals are destroyed in reverse order. The factory therefore sees one setting for its whole
    // life, whenever it looks.
    const BaselineMode mode(baseline);
    const Factory f;
    // The last two arguments serve as type tags. Their values are ignored, and a new object of the
    // chosen type supplies the expected name, so that both names come from nameOf() and have the
    // same form.
    const auto expect = [baseline]<class Simd, class Scalar>(const auto &made, Simd, Scalar) {
      EXPECT_EQ(nameOf(made), baseline ? nameOf(std::make_unique<Scalar>()) : nameOf(std::make_unique<Simd>()));
    };
    expect(f.NewCForwardDCT8Bit(), COptFDCT_8Bit_FullRes_IEEE(), CBaseFDCT_8Bit_FullRes_IEEE());
    expect(f.NewCForwardDCT10Bit(), COptFDCT_10Bit_FullRes_IEEE(), CBaseFDCT_10Bit_FullRes_IEEE());
    // The 12-bit transforms keep their SIMD class even in baseline mode, unlike the 12-bit
    // formatters, which are not made at all there. The same goes for the inverse transforms at
    // each resolution.
    expect(f.NewCForwardDCT12Bit(), COptFDCT_12Bit_FullRes_IEEE(), COptFDCT_12Bit_FullRes_IEEE());
    expect(f.NewCInverseDCT8Bit(DF_RES_FULL), COptIDCT_8Bit_FullRes_IEEE(), CBaseIDCT_8Bit_FullRes_IEEE());
    expect(f.NewCInverseDCT10Bit(DF_RES_FULL), COptIDCT_10Bit_FullRes_IEEE(), CBaseIDCT_10Bit_FullRes_IEEE());
    expect(f.NewCInverseDCT12Bit(DF_RES_FULL), COptIDCT_12Bit_FullRes_IEEE(), COptIDCT_12Bit_FullRes_IEEE());
    // Full resolution gets the quality resampler, half and quarter resolution the draft one. The
    // switch just picks the SIMD or scalar variant of either.
    expect(f.NewResampler(DF_RES_FULL), COptQualityPolyLine(), CBaseQualityPolyLine());
    for (const DF_Resolution_t r : {DF_RES_HALF, DF_RES_QUARTER}) {
      expect(f.NewCInverseDCT8Bit(r), COptIDCT_8Bit_Half_QuartRes_IEEE(), CBaseIDCT_8Bit_Half_QuartRes_IEEE());
      expect(f.NewCInverseDCT10Bit(r), COptIDCT_10Bit_Half_QuartRes_IEEE(), CBaseIDCT_10Bit_Half_QuartRes_IEEE());
      expect(f.NewCInverseDCT12Bit(r), COptIDCT_12Bit_Half_QuartRes_IEEE(), COptIDCT_12Bit_Half_QuartRes_IEEE());
      expect(f.NewResampler(r), COptiDraftPolyLine(), CBaseDraftPolyLine());
    }
  }
}

}  // namespace
