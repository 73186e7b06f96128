#include "ratecontrol/LLLMController.h"

#include <cmath>
#include <numbers>

#include "Common/types/status.h"

namespace {

using ratecontrol::MacroblockModel;

constexpr double probe = -5;      // ln lambda; the other probe is 0
constexpr double margin = 1.004;  // the allowances stay so far below the budget

// ln of the scale at which scale^2 + lambda * bits is least.
double bestLogScale(const MacroblockModel &mb, double logLambda) {
  return (mb.modelA - std::numbers::ln2 + std::log(-mb.modelB) + logLambda) / (2 - mb.modelB);
}

// Writes the allowances for a lambda and returns the sum of their bits.
double allow(std::span<MacroblockModel> macroblocks, double logLambda) {
  double total = 0;
  for (MacroblockModel &mb : macroblocks) {
    if (mb.skipped) continue;
    const double logScale = bestLogScale(mb, logLambda);
    mb.qOut = std::exp(logScale);
    total += mb.bitsOut = std::exp(mb.modelA + mb.modelB * logScale);
  }
  return total;
}

}  // namespace

int LLLMController::AssignModelParams(const __LLMVariablesStruct_t_ &variables) {
  if (variables.macroblocks.empty()) return KRO_ERROR_NOT_INITIALIZED;
  model = variables;
  return 0;
}

int LLLMController::DoRateControl(bool noScaling) {
  if (model.macroblocks.empty()) return KRO_ERROR_NOT_INITIALIZED;
  LambdaConsRDOpt(noScaling);
  return 0;
}

// ln of the total bits is nearly a straight line over ln lambda, so two probes take the place of a search.
void LLLMController::LambdaConsRDOpt(bool noScaling) {
  const double atProbe = allow(model.macroblocks, probe), atZero = allow(model.macroblocks, 0);
  if (atZero == 0) return;  // all are skipped
  const double slope = (std::log(atProbe) - std::log(atZero)) / probe;
  const double budget = targetBits > model.overheadBits ? double(targetBits - model.overheadBits) : 1;
  const double total = allow(model.macroblocks, probe + (std::log(budget) - std::log(atProbe)) / slope);
  if (noScaling || margin * total <= budget) return;
  for (MacroblockModel &mb : model.macroblocks)
    if (!mb.skipped) mb.bitsOut *= budget / (margin * total);
}
