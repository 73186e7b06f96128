/*
 * Finds one lambda for a whole job, so that taking the least distortion + lambda * bits in each
 * macroblock brings the sum of bits just under the budget. Scales and then the distortion type are
 * set once; costs and budget must be in place before each run. The search narrows an interval of
 * lambda while it keeps running totals, and a final pass over the full limits writes the levels
 * and decides whether they fit.
 */
#include "ratecontrol/RDOptController.h"

#include <smmintrin.h>

#include <algorithm>
#include <cmath>
#include <functional>

#include "Common/types/status.h"

namespace {

using namespace encoder;

using Distortions = std::array<double, levelCount>;

// The level with the least distortion + lambda * bits, the lowest of equals. It never falls when lambda grows.
uint8_t bestLevel(const LevelBitCosts &costs, const Distortions &distortion, LevelWindow range, double lambda) {
  // Even 65535 bits at lambda 1e8 cost only about 6.6e12, so the first level of the range always
  // replaces this start value.
  double least = 1e27;
  int best = range.low;
  for (int level = range.low; level <= range.high; ++level) {
    const double cost = distortion[size_t(level)] + double(costs.bits[level]) * lambda;
    best = cost < least ? level : best;
    least = std::min(cost, least);
  }
  return uint8_t(best);
}

// Compares eight 16-bit costs at once, which needs them aligned to 16 bytes, and takes the lowest
// index of equals. It ignores the limits and relies on the 65535 outside them. Coarser levels than
// this one add distortion without saving bits, so the search can stop there.
uint8_t cheapestLevel(const LevelBitCosts &costs) {
  const __m128i bits = _mm_load_si128(reinterpret_cast<const __m128i *>(costs.bits));
  return uint8_t(_mm_extract_epi16(_mm_minpos_epu16(bits), 1));
}

}  // namespace

struct RDOptController::Totals {
  uint64_t bits = 0;
  double distortion = 0;
  void add(const LevelBitCosts &costs, const Distortions &ofLevel, size_t level) {
    bits += costs.bits[level];
    distortion += ofLevel[level];
  }
  void remove(const LevelBitCosts &costs, const Distortions &ofLevel, size_t level) {
    bits -= costs.bits[level];
    distortion -= ofLevel[level];
  }
};

int RDOptController::SetQuantLevels(std::span<const uint16_t> scales) {
  if (!scales.data()) return KRO_ERROR_NOT_INITIALIZED;
  // The search relies on a distortion that grows with the level.
  const bool rising = std::ranges::adjacent_find(scales, std::greater_equal()) == scales.end();
  if (scales.empty() || scales.size() > levelCount || !rising) return KRO_ERROR_QUANT_LEVEL;
  quantLevels = scales;
  return 0;
}

int RDOptController::SetDistortionType(RDOPT_DISTORTION_TYPE_t type) {
  if (type != RDOPT_DISTORTION_QSCALE_SQUARED) return KRO_ERROR_DISTORTION_TYPE;
  distortionReady = PreComputeDistortion();
  return distortionReady ? 0 : KRO_ERROR_SETUP;
}

bool RDOptController::PreComputeDistortion() {
  std::ranges::transform(quantLevels, distortion.begin(), [](double scale) { return scale * scale; });
  return !quantLevels.empty();
}

// Only a view of the list is kept: it must stay alive and unchanged until DoRateControl is done.
int RDOptController::AssignBitCosts(FrameArrays *arrays, std::span<const uint32_t> list) {
  if (!arrays) return KRO_ERROR_NOT_INITIALIZED;
  frame = arrays, macroblocks = list;
  return 0;
}

RDOptController::Totals RDOptController::FindMinJLambdaFixedDis(double lambda, Totals totals) {
  const LevelBitCosts *const costs = frame->levelBitCosts.get();
  for (Open &o : open) {
    // Macroblocks that are no longer open keep their share in the totals, so only the open ones
    // are taken out and added again.
    totals.remove(costs[o.macroblock], distortion, o.level);
    o.level = bestLevel(costs[o.macroblock], distortion, o.range, lambda);
    totals.add(costs[o.macroblock], distortion, o.level);
  }
  return totals;
}

// Follows the slope of the chord between the totals at both ends of an interval of lambda.
double RDOptController::findLambda() {
  const LevelBitCosts *const costs = frame->levelBitCosts.get();
  double lambdaLow = 0, lambdaHigh = 1e8;
  Totals low, high;
  open.clear();
  for (const uint32_t m : macroblocks) {
    const LevelWindow range{frame->levelLimits[m].low, cheapestLevel(costs[m])};
    low.add(costs[m], distortion, range.low), high.add(costs[m], distortion, range.high);
    open.push_back({m, range, range.low});
  }
  if (low.bits < targetBits) return lambdaLow;

  double lambda = 0, previous = 0;
  Totals now = low;  // at the levels of the last step
  for (int i = 0; i < 30; ++i) {
    // Equal bits at both ends would make the chord's divisor zero.
    if (low.bits == high.bits) return lambdaHigh;
    previous = lambda;
    // With 1000 bits and distortion 100 at one end, 600 bits and 900 at the other, lambda becomes
    // 800 / 400 = 2.
    lambda = std::abs((low.distortion - high.distortion) / (double(low.bits) - double(high.bits)));
    if (lambda == previous) return low.bits < targetBits ? lambdaLow : lambdaHigh;

    now = FindMinJLambdaFixedDis(lambda, now);
    if (now.bits == high.bits) return lambdaHigh;
    const double spare = double(targetBits) - double(now.bits);
    if (0 < spare && spare < double(targetBits) * 0.0001) return lambda;

    const bool over = now.bits > targetBits;
    (over ? lambdaLow : lambdaHigh) = lambda;
    (over ? low : high) = now;
    // Levels don't fall as lambda grows, so the level just found bounds the rest of the search:
    // over budget it becomes the lower end, otherwise the upper one. A range 2 to 5 at level 4
    // shrinks to 4 to 5 or 2 to 4. Macroblocks with one level left drop out, and the list closes
    // up in place.
    size_t left = 0;
    for (Open o : open) {
      (over ? o.range.low : o.range.high) = o.level;
      open[left] = o;
      left += o.range.low < o.range.high;
    }
    open.resize(left);
  }
  return now.bits > targetBits ? previous : lambda;
}

uint64_t RDOptController::SelectQHatFixedDis(double lambda) {
  uint64_t total = 0;
  for (const uint32_t m : macroblocks) {
    const LevelBitCosts &costs = frame->levelBitCosts[m];
    frame->mbLevel[m] = bestLevel(costs, distortion, frame->levelLimits[m], lambda);
    total += frame->mbBits[m] = costs.bits[frame->mbLevel[m]];
  }
  return total;
}

int RDOptController::DoRateControl(bool) {
  if (!frame || !distortionReady) return KRO_ERROR_NOT_INITIALIZED;
  // The choice is written even when it is too large, so the caller still has levels to work from.
  // A sum equal to the budget fits.
  return SelectQHatFixedDis(findLambda()) > targetBits ? KRO_ERROR_BIT_COST : 0;
}
