/*
 * Chooses concrete classes for transforms, pixel formatters and resamplers, and hands each new
 * object to the caller. Transforms and resamplers are a choice between two classes, by family and
 * by whether the resolution is full. Formatters are looked up: the raster's type and colours
 * select a row of a table, the kind of source selects a column, and an empty cell gives null. The
 * two flags of the factory are read at each call, so they have to be set before it and do not
 * affect objects already made.
 */
#include "Common/InputOutPutFormater/Factory.h"

#include "Common/InputOutPutFormater/FormatterTables.h"
#include "Common/resampler/DraftPolyLine.h"
#include "Common/resampler/QualityPolyLine.h"
#include "Common/transforms/FDCT_FullRes_IEEE.h"
#include "Common/transforms/IDCT_FullRes_IEEE.h"
#include "Common/transforms/IDCT_Half_QuartRes_IEEE.h"

using namespace formatters::tables;

namespace {

template <class Row>
const Row *findRow(std::initializer_list<Row> rows, DF_ComponentType_t type, Colors colors) {
  // The list is passed by value, but its elements are not copied, so the pointer stays valid as
  // long as the table itself.
  for (const Row &row : rows)
    if (row.type == type && row.colors == colors) return &row;
  // The second search ends the recursion, since it asks for RGB. The scalar tables, for example,
  // have no YCbCr444 row, so there `DF_COMPONENT_USHORT_2_14` gets its RGB row.
  return colors == YCbCr444 ? findRow(rows, type, RGB) : nullptr;
}

template <class Row, class Maker, class... Options>
auto makeFrom(const Row *row, Maker *Row::*column, Options... options) {
  return row && row->*column ? (row->*column)(options...) : nullptr;
}

bool isColor(DF_ColorSpace_t space) {
  return space == DF_CS_RGB || space == DF_CS_YCBCR_601 || space == DF_CS_YCBCR_709;
}

Colors colorsOf(DF_ColorSpace_t space, ColorVolume volume, bool compressedRGB) {
  // Unknown colour spaces count as YCbCr here, too. Callers that must refuse them have to ask
  // `isColor` first.
  if (space != DF_CS_RGB) return YCbCr;
  return compressedRGB && (volume == CV_YCBCR_0 || volume == CV_YCBCR_2 || volume == CV_YCBCR_4) ? YCbCr444 : RGB;
}

template <class Interface, class First, class Second>
std::unique_ptr<Interface> either(bool first) {
  if (first) return std::make_unique<First>();
  return std::make_unique<Second>();
}

}  // namespace

std::unique_ptr<CForwardDCT> Factory::NewCForwardDCT8Bit() const {
  return either<CForwardDCT, CBaseFDCT_8Bit_FullRes_IEEE, COptFDCT_8Bit_FullRes_IEEE>(baselineMode);
}
std::unique_ptr<CForwardDCT> Factory::NewCForwardDCT10Bit() const {
  return either<CForwardDCT, CBaseFDCT_10Bit_FullRes_IEEE, COptFDCT_10Bit_FullRes_IEEE>(baselineMode);
}
std::unique_ptr<CForwardDCT> Factory::NewCForwardDCT12Bit() const {
  return std::make_unique<COptFDCT_12Bit_FullRes_IEEE>();
}

std::unique_ptr<CInverseDCT> Factory::NewCInverseDCT8Bit(DF_Resolution_t resolution) const {
  const bool full = resolution == DF_RES_FULL;
  // The outer choice is the family, the inner one the resolution. Half and quarter share a class,
  // which is not told here which of them it will serve.
  return baselineMode ? either<CInverseDCT, CBaseIDCT_8Bit_FullRes_IEEE, CBaseIDCT_8Bit_Half_QuartRes_IEEE>(full)
                      : either<CInverseDCT, COptIDCT_8Bit_FullRes_IEEE, COptIDCT_8Bit_Half_QuartRes_IEEE>(full);
}
std::unique_ptr<CInverseDCT> Factory::NewCInverseDCT10Bit(DF_Resolution_t resolution) const {
  const bool full = resolution == DF_RES_FULL;
  return baselineMode ? either<CInverseDCT, CBaseIDCT_10Bit_FullRes_IEEE, CBaseIDCT_10Bit_Half_QuartRes_IEEE>(full)
                      : either<CInverseDCT, COptIDCT_10Bit_FullRes_IEEE, COptIDCT_10Bit_Half_QuartRes_IEEE>(full);
}
std::unique_ptr<CInverseDCT> Factory::NewCInverseDCT12Bit(DF_Resolution_t resolution) const {
  return either<CInverseDCT, COptIDCT_12Bit_FullRes_IEEE, COptIDCT_12Bit_Half_QuartRes_IEEE>(resolution == DF_RES_FULL);
}

std::unique_ptr<CDCTInputFormatter> Factory::NewCDCTInputFormatter(DF_ComponentType_t type, DF_ColorSpace_t space,
                                                                   ColorVolume volume) const {
  if (!isColor(space)) return nullptr;
  const InputRow *row = findRow(baselineMode ? scalarInputs : simdInputs, type, colorsOf(space, volume, compressedRGB));
  // An RGB-coded stream cannot be fed from a YCbCr raster: those rows have no `ofRGB` maker, so
  // the result is null.
  return makeFrom(row, compressedRGB ? &InputRow::ofRGB : &InputRow::ofYCbCr);
}

std::unique_ptr<CDCTOutputFormatter> Factory::NewCDCTOutputFormatter(DF_ComponentType_t type,
                                                                     DF_Resolution_t resolution, bool resample,
                                                                     DF_ColorSpace_t space, ColorVolume volume) const {
  // From RGB-coded streams and from reduced lines, whatever is not RGB is written as YCbCr.
  const bool reducedLines = resample && resolution != DF_RES_FULL;
  if (!isColor(space) && !compressedRGB && !reducedLines) return nullptr;

  const auto choose = [&]<class Row>(std::initializer_list<Row> rows, auto... options) {
    // The order of the tests matters. RGB coding comes before resampling, so `resample` has no
    // effect on such streams. Without a resampler, `ofYCbCr` serves reduced resolutions as well.
    const auto column = compressedRGB  ? &Row::ofRGB
                        : reducedLines ? &Row::ofReducedLines
                        : resample     ? &Row::ofLines
                                       : &Row::ofYCbCr;
    return makeFrom(findRow(rows, type, colorsOf(space, volume, compressedRGB)), column, options...);
  };
  // False for `CV_YCBCR_5` alone. Only the SIMD makers take this argument, which is why `choose`
  // accepts both row types and a varying number of options.
  const bool clampReserved = volume != CV_YCBCR_5;
  return baselineMode ? choose(scalarOutputs) : choose(simdOutputs, clampReserved);
}

std::unique_ptr<CResampler> Factory::NewResampler(DF_Resolution_t resolution) const {
  const bool full = resolution == DF_RES_FULL;
  return baselineMode ? either<CResampler, CBaseQualityPolyLine, CBaseDraftPolyLine>(full)
                      : either<CResampler, COptQualityPolyLine, COptiDraftPolyLine>(full);
}
