#include "Common/InputOutPutFormater/Factory.h"

#include "Common/InputOutPutFormater/OutputFormatters.h"

namespace {

// What writes a raster, by where its samples come from. Null: nothing does.
struct OutputRow {
  DF_ComponentType_t type;
  bool rgbRaster;
  OutputFormatterMaker *ofYCbCr, *ofRGB, *ofWidenedLines;
};
constexpr OutputRow outputs[] = {
    {DF_COMPONENT_UCHAR, false, createOptDCTOutputFormatter_YUV_UCHAR, createOptDCTRGBOutputFormatter_YUV_UCHAR,
     nullptr},
    {DF_COMPONENT_UCHAR, true, createOptDCTOutputFormatter_RGB_UCHAR, createOptDCTRGBOutputFormatter_RGB_UCHAR,
     nullptr},
};

}  // namespace

std::unique_ptr<CDCTOutputFormatter> Factory::NewCDCTOutputFormatter(DF_ComponentType_t type, DF_Resolution_t,
                                                                     bool resample, DF_ColorSpace_t space,
                                                                     ColorVolume volume) const {
  for (const OutputRow &row : outputs) {
    if (row.type != type || row.rgbRaster != (space == DF_CS_RGB)) continue;
    OutputFormatterMaker *make = compressedRGB ? row.ofRGB : resample ? row.ofWidenedLines : row.ofYCbCr;
    return make ? make(volume != CV_YCBCR_5) : nullptr;
  }
  return nullptr;
}
