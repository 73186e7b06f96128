// The encoder's files for debugging. No exported function gets here.
#include "Common/CoefficientFiles.h"
#include "encoder/HDEncoder.h"
#include "ratecontrol/Statistics.h"

namespace {

// A first stage with arrays of its own for one macroblock row, so that a dump leaves those of the encoder alone.
struct RowAnalysis {
  explicit RowAnalysis(const encoder::StageResources &original) : resources(original) {
    arrays.resize(resources.mbColumns, resources.getNumDCTBlocksInMB());
    resources.arrays = &arrays;
  }

  // Calls use(coefficients) for each row of a frame. Returns 0 or a status.
  template <class Use>
  int run(const uint8_t *input, Use use) {
    InputFormatAndFDCTRes stage(resources);
    for (uint32_t row = 0; row < resources.pictures() * resources.mbRows; ++row) {
      __InputFormattingFDCT_Job__struct_t_ job = stage.jobFor(input, row);
      job.firstMacroblock = 0;
      if (const int status = stage.run(job)) return status;
      use(stage.coefficientsOf(job));
    }
    return 0;
  }

  encoder::StageResources resources;
  encoder::FrameArrays arrays;
};

}  // namespace

int HDEncoder::DumpStats(const uint8_t *input) const {
  if (handlers.empty()) return KRO_ERROR_NOT_INITIALIZED;
  RowAnalysis analysis(resources);
  ratecontrol::Statistics statistics(analysis.resources);
  if (!statistics.isOpen()) return KRO_ERROR_SETUP;
  return analysis.run(input, [&](std::span<const int16_t> row) {
    const size_t size = row.size() / resources.mbColumns;
    for (uint32_t m = 0; m < resources.mbColumns; ++m) statistics.GetMBStats(m, row.subspan(m * size, size));
  });
}

int HDEncoder::DumpCoefs(const uint8_t *input) const {
  if (handlers.empty()) return KRO_ERROR_NOT_INITIALIZED;
  return RowAnalysis(resources).run(input, [](std::span<const int16_t> row) { ::DumpCoefs(encoderCoefsDumped, row); });
}
