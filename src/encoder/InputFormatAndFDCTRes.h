#pragma once
#include <memory>

#include "Common/InputOutPutFormater/CDCTInputFormatter.h"
#include "encoder/Quantiser.h"
#include "encoder/StageHandler.h"
#include "encoder/StageRecords.h"
#include "ruk/memory.h"

// The first stage of the encoder: reads macroblock rows out of the raster, transforms and quantises them, and estimates
// their bits.
class InputFormatAndFDCTRes final : public encoder::StageHandler<__InputFormattingFDCT_Job__struct_t_> {
 public:
  explicit InputFormatAndFDCTRes(const encoder::StageResources &stageResources);

  int PrepareJob(Job *job) override;

 private:
  int run(const __InputFormattingFDCT_Job__struct_t_ &job, int) override;
  int readMacroblocks(const uint8_t *source, const InPutFormattingStruct &record);
  template <int Depth>
  void codeRow(uint32_t firstMacroblock);
  template <int Depth>
  void codeMacroblock(const int16_t *samples, uint32_t m);
  template <int Depth>
  void codeRGBMacroblock(const int16_t *samples, uint32_t m);

  const encoder::StageResources &resources;
  encoder::Quantiser quantiser;
  std::unique_ptr<CDCTInputFormatter> formatter;
  ruk::memory::buffer<short> macroblocks;  // of one row
};
