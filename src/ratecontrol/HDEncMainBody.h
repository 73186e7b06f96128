#pragma once
#include <vector>

#include "levels/StageRecords.h"
#include "ratecontrol/LLLMController.h"
#include "ratecontrol/RDOptController.h"

// The second stage of the encoder: chooses the quantiser levels of a job's macroblocks so that they fit its budget. It
// takes three steps, each on all macroblocks of a picture before the next.
class HDEncMainBody {
 public:
  explicit HDEncMainBody(const encoder::StageResources &stageResources);

  // Estimates only place the windows: whether a picture fits, exact bits decide.
  void chooseByEstimates(const __HDEncMainBodyJobStruct_t_ &job);
  // Exact bits for the chosen levels and their neighbours, in a macroblock row of the frame.
  void ComputeBitCosts(uint32_t row);
  // Returns 0, or KRO_ERROR_BIT_COST when the job has run out of levels: it then keeps its coarsest choice, with exact
  // bits, and the other jobs of the picture may still make room for it.
  int chooseByBits(const __HDEncMainBodyJobStruct_t_ &job);

  // With RATE_CONTROL_LLLM, in place of those three steps: the scales of a whole picture. Returns 0 or a status.
  int chooseByModel(ratecontrol::RateModel &model);

  // For debugging: appends the levels of a job's macroblocks and their bits to two files in the current folder, whose
  // names say whether the bits are `estimated`. Writes nothing unless both can be opened.
  void DumpRDOptResults(bool estimated, const __HDEncMainBodyJobStruct_t_ &job);

 private:
  // Fits the model and has the controller allow scales and bits.
  int SetUpTrackBits(ratecontrol::RateModel &model);
  void listMacroblocks(const __HDEncMainBodyJobStruct_t_ &job);
  int DoRDOpt();
  // Coarser levels than the windows hold, by ever stronger means. Returns whether the job fits now.
  bool EmergencyComputeBitCosts();
  int widenWindows();
  int raiseAll();
  int countAllLevels();
  int raiseCoarsest();

  const encoder::StageResources &resources;
  RDOptController rateController;
  LLLMController modelController;
  std::vector<uint32_t> macroblocks;  // of the job
};
