#pragma once
#include "ratecontrol/RDRateController.h"
#include "ratecontrol/RateModel.h"

// Allows every macroblock of a picture a scale and bits by its log-linear model: the least sum of squared scales whose
// modelled bits meet the budget.
class LLLMController final : public RDRateController {
 public:
  // Returns 0, or KRO_ERROR_NOT_INITIALIZED for a model without macroblocks.
  int AssignModelParams(const __LLMVariablesStruct_t_ &variables);

  // Writes `qOut` and `bitsOut` of the macroblocks that aren't skipped.
  int DoRateControl(bool noScaling) override;

 private:
  void LambdaConsRDOpt(bool noScaling);

  __LLMVariablesStruct_t_ model;
};
