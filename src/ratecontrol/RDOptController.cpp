#include "ratecontrol/RDOptController.h"

#include <smmintrin.h>

#include <algorithm>
#include <cmath>

#include "Common/types/status.h"

namespace {

using namespace encoder;

constexpr double distortions[levelCount] = {1, 4, 16, 64, 256, 1024, 4096, 16384};

// The level with the least distortion + lambda * bits, the lowest of equals. It never falls when lambda grows.
uint8_t bestLevel(const LevelBitCosts &costs, LevelWindow range, double lambda) {
  double least = 1e27;
  int best = range.low;
  for (int level = range.low; level <= range.high; ++level) {
    const double cost = distortions[level] + double(costs.bits[level]) * lambda;
    best = cost < least ? level : best;
    least = std::min(cost, least);
  }
  return uint8_t(best);
}

uint8_t cheapestLevel(const LevelBitCosts &costs) {
  const __m128i bits = _mm_load_si128(reinterpret_cast<const __m128i *>(costs.bits));
  return uint8_t(_mm_extract_epi16(_mm_minpos_epu16(bits), 1));
}

struct Totals {
  uint64_t bits = 0, distortion = 0;
  void add(const LevelBitCosts &costs, int level) {
    bits += costs.bits[level];
    distortion += 1u << 2 * level;
  }
};

}  // namespace

// Follows the slope of the chord between the totals at both ends of an interval of lambda.
double RDOptController::findLambda(const FrameArrays &frame, std::span<const uint32_t> macroblocks,
                                   uint64_t targetBits) {
  const LevelBitCosts *const costs = frame.levelBitCosts.get();
  double lambdaLow = 0, lambdaHigh = 1e8;
  Totals low, high, settled;
  open.clear();
  for (const uint32_t m : macroblocks) {
    const LevelWindow range{frame.levelLimits[m].low, cheapestLevel(costs[m])};
    low.add(costs[m], range.low), high.add(costs[m], range.high);
    open.push_back({m, range, range.low});
  }
  if (low.bits < targetBits) return lambdaLow;

  double lambda = 0, previous = 0;
  Totals now;
  for (int i = 0; i < 30; ++i) {
    if (low.bits == high.bits) return lambdaHigh;
    previous = lambda;
    lambda = std::abs((double(low.distortion) - double(high.distortion)) / (double(low.bits) - double(high.bits)));
    if (lambda == previous) return low.bits < targetBits ? lambdaLow : lambdaHigh;

    now = settled;
    for (Open &o : open) now.add(costs[o.macroblock], o.level = bestLevel(costs[o.macroblock], o.range, lambda));
    if (now.bits == high.bits) return lambdaHigh;
    const double spare = double(targetBits) - double(now.bits);
    if (0 < spare && spare < double(targetBits) * 0.0001) return lambda;

    const bool over = now.bits > targetBits;
    (over ? lambdaLow : lambdaHigh) = lambda;
    (over ? low : high) = now;
    size_t left = 0;
    for (Open &o : open) {
      (over ? o.range.low : o.range.high) = o.level;
      if (o.range.low < o.range.high)
        open[left++] = o;
      else
        settled.add(costs[o.macroblock], o.level);
    }
    open.resize(left);
  }
  return now.bits > targetBits ? previous : lambda;
}

int RDOptController::DoRateControl(FrameArrays &frame, std::span<const uint32_t> macroblocks, uint64_t targetBits) {
  const double lambda = findLambda(frame, macroblocks, targetBits);
  uint64_t total = 0;
  for (const uint32_t m : macroblocks) {
    const LevelBitCosts &costs = frame.levelBitCosts[m];
    frame.mbLevel[m] = bestLevel(costs, frame.levelLimits[m], lambda);
    total += frame.mbBits[m] = costs.bits[frame.mbLevel[m]];
  }
  return total > targetBits ? KRO_ERROR_BIT_COST : 0;
}
