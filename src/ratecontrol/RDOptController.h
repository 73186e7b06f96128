#pragma once
#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "levels/FrameArrays.h"
#include "ratecontrol/RDRateController.h"

enum RDOPT_DISTORTION_TYPE_t : uint32_t { RDOPT_DISTORTION_QSCALE_SQUARED = 1 };

inline constexpr uint16_t QuantLevels[encoder::levelCount] = {1, 2, 4, 8, 16, 32, 64, 128};

// Chooses a quantiser level for every macroblock of a job: the least distortion whose bits fit the budget. The set-up
// operations return 0 or a status, and change nothing when they fail.
class RDOptController final : public RDRateController {
 public:
  // Takes the memory for jobs of up to so many macroblocks.
  void reserve(size_t count) { open.reserve(count); }

  // The scale of each level: 1 to 8 of them, rising. They must last until SetDistortionType, which has to follow.
  int SetQuantLevels(std::span<const uint16_t> scales);
  int SetDistortionType(RDOPT_DISTORTION_TYPE_t type);
  // The limits of these macroblocks must name levels that have a scale; outside them the bit costs must hold 65535.
  int AssignBitCosts(encoder::FrameArrays *arrays, std::span<const uint32_t> list);

  // Chooses among the levels inside each macroblock's limits and writes `mbLevel` and `mbBits`. When even the fewest
  // bits are too many: KRO_ERROR_BIT_COST, with a choice next to those.
  int DoRateControl(bool noScaling) override;

 private:
  struct Totals;

  bool PreComputeDistortion();
  // Gives the open macroblocks their best levels for a lambda, and brings the totals up to date.
  Totals FindMinJLambdaFixedDis(double lambda, Totals totals);
  double findLambda();
  // Writes the choice for a lambda and returns its bits.
  uint64_t SelectQHatFixedDis(double lambda);

  std::span<const uint16_t> quantLevels;
  std::array<double, encoder::levelCount> distortion{};  // whole numbers, whose sums are exact
  bool distortionReady = false;

  encoder::FrameArrays *frame = nullptr;
  std::span<const uint32_t> macroblocks;

  // Macroblocks whose level still depends on the search.
  struct Open {
    uint32_t macroblock;
    encoder::LevelWindow range;
    uint8_t level;
  };
  std::vector<Open> open;
};
