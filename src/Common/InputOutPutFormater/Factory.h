#pragma once

#include <memory>

#include "Common/InputOutPutFormater/CDCTInputFormatter.h"
#include "Common/InputOutPutFormater/CDCTOutputFormatter.h"
#include "Common/InputOutPutFormater/SimdDetector.h"
#include "Common/resampler/CResampler.h"
#include "Common/transforms/CForwardDCT.h"
#include "Common/transforms/CInverseDCT.h"

// Builds what a worker needs for a raster and a stream. Null means that no class serves the combination.
class Factory {
 public:
  // The scalar classes in place of the SIMD ones, but for the 12-bit transforms, which exist only once.
  void SetBaseline(bool baseline) { baselineMode = baseline; }
  bool isBaseline() const { return baselineMode; }
  // The stream is RGB 4:4:4 coded.
  void SetCompressedRGB(bool rgb) { compressedRGB = rgb; }

  std::unique_ptr<CForwardDCT> NewCForwardDCT8Bit() const;
  std::unique_ptr<CForwardDCT> NewCForwardDCT10Bit() const;
  std::unique_ptr<CForwardDCT> NewCForwardDCT12Bit() const;
  std::unique_ptr<CInverseDCT> NewCInverseDCT8Bit(DF_Resolution_t resolution) const;
  std::unique_ptr<CInverseDCT> NewCInverseDCT10Bit(DF_Resolution_t resolution) const;
  std::unique_ptr<CInverseDCT> NewCInverseDCT12Bit(DF_Resolution_t resolution) const;

  std::unique_ptr<CDCTInputFormatter> NewCDCTInputFormatter(DF_ComponentType_t type, DF_ColorSpace_t space,
                                                            ColorVolume volume) const;
  // `resample`: the formatter gets lines of a resampler in place of macroblock data.
  std::unique_ptr<CDCTOutputFormatter> NewCDCTOutputFormatter(DF_ComponentType_t type, DF_Resolution_t resolution,
                                                              bool resample, DF_ColorSpace_t space,
                                                              ColorVolume volume) const;
  std::unique_ptr<CResampler> NewResampler(DF_Resolution_t resolution) const;

 private:
  bool baselineMode = !SimdDetector::sSIMD_supported;
  bool compressedRGB = false;
};
