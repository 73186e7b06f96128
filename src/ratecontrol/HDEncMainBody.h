#pragma once
#include <vector>

#include "encoder/StageHandler.h"
#include "encoder/StageRecords.h"
#include "ratecontrol/RDOptController.h"

// The second stage of the encoder: chooses the quantiser levels of a job's macroblocks so that they fit its budget.
class HDEncMainBody final : public encoder::StageHandler<__HDEncMainBodyJobStruct_t_> {
 public:
  explicit HDEncMainBody(const encoder::StageResources &stageResources) : resources(stageResources) {}

 private:
  int run(const __HDEncMainBodyJobStruct_t_ &job) override;

  int choose();
  void ComputeBitCosts();
  int widenWindows();
  int raiseAll();
  int countAllLevels();
  int raiseCoarsest();

  const encoder::StageResources &resources;
  RDOptController rateController;
  std::vector<uint32_t> macroblocks;  // of the job
};
