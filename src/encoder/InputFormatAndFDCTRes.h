#pragma once
#include <memory>
#include <span>

#include "Common/InputOutPutFormater/CDCTInputFormatter.h"
#include "Common/resampler/CResampler.h"
#include "encoder/Quantiser.h"
#include "levels/StageRecords.h"
#include "ruk/memory.h"

// The first stage of the encoder: reads macroblock rows out of the raster, transforms and quantises them, and estimates
// their bits.
class InputFormatAndFDCTRes {
 public:
  explicit InputFormatAndFDCTRes(const encoder::StageResources &stageResources);

  // False when there is no formatter for the raster.
  static bool canRead(const __EncoderInitialize__struct_t_ &setup);

  // Macroblock rows are numbered through both pictures of a frame.
  __InputFormattingFDCT_Job__struct_t_ jobFor(const uint8_t *raster, uint32_t row) const;
  // Returns 0 or a status.
  int run(const __InputFormattingFDCT_Job__struct_t_ &job);
  // For debugging: the coefficients, in scan order, that `run` has just made this job's levels of and hasn't kept.
  // They take the place of the row's samples, so there is one call for each run.
  std::span<const int16_t> coefficientsOf(const __InputFormattingFDCT_Job__struct_t_ &job);

 private:
  int readRow(const uint8_t *source, const InPutFormattingStruct &record);
  int readNarrowedRow(const uint8_t *source, const InPutFormattingStruct &record);
  void GetMBDataFromPlannarData();
  // Fetches a share of the next row's raster with every macroblock, so that it is near when it is read.
  void fetchAhead();
  template <int Depth>
  void codeRow(uint32_t firstMacroblock);
  template <int Depth>
  void codeRGBRow(uint32_t firstMacroblock);

  const encoder::StageResources &resources;
  encoder::Quantiser quantiser;
  std::unique_ptr<CDCTInputFormatter> formatter;
  std::unique_ptr<CResampler> resampler;

  const uint8_t *ahead = nullptr;
  uint32_t aheadStep = 0;

  // Of one macroblock row.
  ruk::memory::buffer<short> macroblocks;
  ruk::memory::buffer<short> fullWidthPlanes, codedWidthPlanes;  // only to narrow the raster
};
