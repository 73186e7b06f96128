#include "Common/InputOutPutFormater/Factory.h"

#include "Common/InputOutPutFormater/InputFormatters.h"
#include "Common/InputOutPutFormater/OutputFormatters.h"
#include "Common/resampler/DraftPolyLine.h"
#include "Common/resampler/QualityPolyLine.h"
#include "Common/transforms/FDCT_FullRes_IEEE.h"
#include "Common/transforms/IDCT_FullRes_IEEE.h"
#include "Common/transforms/IDCT_Half_QuartRes_IEEE.h"

namespace {

// What reads a raster, by what is coded. Null: nothing does.
struct InputRow {
  DF_ComponentType_t type;
  bool rgbRaster;
  InputFormatterMaker *ofYCbCr, *ofRGB;
};
constexpr std::initializer_list<InputRow> inputs = {
    {DF_COMPONENT_UCHAR, false, createOptDCTInputFormatter_YUV_UCHAR, nullptr},
    {DF_COMPONENT_UCHAR, true, createOptDCTInputFormatter_RGB_UCHAR, createOptDCTRGBInputFormatter_RGB_UCHAR},
};

// What writes a raster, by where its samples come from. Null: nothing does.
struct OutputRow {
  DF_ComponentType_t type;
  bool rgbRaster;
  OutputFormatterMaker *ofYCbCr, *ofRGB;
  OutputFormatterMaker *ofLines, *ofReducedLines;  // of a resampler
};
constexpr std::initializer_list<OutputRow> outputs = {
    {DF_COMPONENT_UCHAR, false, createOptDCTOutputFormatter_YUV_UCHAR, createOptDCTRGBOutputFormatter_YUV_UCHAR,
     createOptDCTOutputFormatter_YUV_UCHAR_10BitIn, createOptDCTOutputFormatter_YUV_UCHAR},
    {DF_COMPONENT_UCHAR, true, createOptDCTOutputFormatter_RGB_UCHAR, createOptDCTRGBOutputFormatter_RGB_UCHAR,
     createOptDCTOutputFormatter_RGB_UCHAR_10BitIn, nullptr},
};

template <class Row>
const Row *findRow(std::initializer_list<Row> rows, DF_ComponentType_t type, DF_ColorSpace_t space) {
  for (const Row &row : rows)
    if (row.type == type && row.rgbRaster == (space == DF_CS_RGB)) return &row;
  return nullptr;
}

template <class Full, class Reduced>
std::unique_ptr<CInverseDCT> newInverse(DF_Resolution_t resolution) {
  if (resolution == DF_RES_FULL) return std::make_unique<Full>();
  return std::make_unique<Reduced>();
}

}  // namespace

std::unique_ptr<CForwardDCT> Factory::NewCForwardDCT8Bit() const {
  return std::make_unique<COptFDCT_8Bit_FullRes_IEEE>();
}
std::unique_ptr<CForwardDCT> Factory::NewCForwardDCT10Bit() const {
  return std::make_unique<COptFDCT_10Bit_FullRes_IEEE>();
}
std::unique_ptr<CForwardDCT> Factory::NewCForwardDCT12Bit() const {
  return std::make_unique<COptFDCT_12Bit_FullRes_IEEE>();
}

std::unique_ptr<CInverseDCT> Factory::NewCInverseDCT8Bit(DF_Resolution_t resolution) const {
  return newInverse<COptIDCT_8Bit_FullRes_IEEE, COptIDCT_8Bit_Half_QuartRes_IEEE>(resolution);
}
std::unique_ptr<CInverseDCT> Factory::NewCInverseDCT10Bit(DF_Resolution_t resolution) const {
  return newInverse<COptIDCT_10Bit_FullRes_IEEE, COptIDCT_10Bit_Half_QuartRes_IEEE>(resolution);
}
std::unique_ptr<CInverseDCT> Factory::NewCInverseDCT12Bit(DF_Resolution_t resolution) const {
  return newInverse<COptIDCT_12Bit_FullRes_IEEE, COptIDCT_12Bit_Half_QuartRes_IEEE>(resolution);
}

std::unique_ptr<CDCTInputFormatter> Factory::NewCDCTInputFormatter(DF_ComponentType_t type, DF_ColorSpace_t space,
                                                                   ColorVolume) const {
  const InputRow *row = findRow(inputs, type, space);
  if (!row) return nullptr;
  const auto make = compressedRGB ? row->ofRGB : row->ofYCbCr;
  return make ? make() : nullptr;
}

std::unique_ptr<CDCTOutputFormatter> Factory::NewCDCTOutputFormatter(DF_ComponentType_t type,
                                                                     DF_Resolution_t resolution, bool resample,
                                                                     DF_ColorSpace_t space, ColorVolume volume) const {
  const OutputRow *row = findRow(outputs, type, space);
  if (!row) return nullptr;
  const auto make = compressedRGB               ? row->ofRGB
                    : !resample                 ? row->ofYCbCr
                    : resolution == DF_RES_FULL ? row->ofLines
                                                : row->ofReducedLines;
  return make ? make(volume != CV_YCBCR_5) : nullptr;
}

std::unique_ptr<CResampler> Factory::NewResampler(DF_Resolution_t resolution) const {
  if (resolution == DF_RES_FULL) return std::make_unique<COptQualityPolyLine>();
  return std::make_unique<COptiDraftPolyLine>();
}
