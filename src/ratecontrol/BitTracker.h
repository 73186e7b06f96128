#pragma once
#include "ratecontrol/RateModel.h"

namespace ratecontrol {

// The scale whose modelled bits come nearest to a positive target, the coarser one of two.
int AdjustQHatWhileTracking(double modelA, double modelB, double targetBits);

// The modelled macroblocks of a picture in two classes, by whether they are allowed more bits than the average.
struct BitClasses {
  BitClasses(std::span<const MacroblockModel> macroblocks, double averageBits);
  bool isHigh(const MacroblockModel &mb) const;

  double average;
  int64_t countLow = 0, countHigh = 0;
  bool twoClass = false;  // they lie so far apart that each keeps its own account
  double reserve = 0;     // bits that go from the high class to the low one
};

// Goes through a picture once and gives each macroblock a real scale near the allowed one: coarser while the bits that
// are spent run ahead of the allowances, finer while they lag. Serves one picture of one frame.
class BitTracker {
 public:
  explicit BitTracker(RateModel &rateModel);

  // Leaves levels, scales and bits for the row coder. Returns 0, or KRO_ERROR_OVERFLOW when the picture doesn't fit.
  int TrackBitsAndEncode();
  // The first scale beyond `scale` at which a macroblock takes at most `limit` bits, or the coarsest.
  int GetBestQscaleForMB(uint32_t m, int scale, int64_t limit);

 private:
  int64_t bitsAhead() const;
  int scaleInOneClass(const MacroblockModel &mb) const;
  int scaleInTwoClasses(const MacroblockModel &mb) const;
  void book(const MacroblockModel &mb, int64_t bits);
  // Coarsens every macroblock by the share that the picture was too large. Returns whether it fits now.
  bool EmergencyBitReduction();

  // Returns the bits.
  uint16_t setScale(uint32_t m, int scale);
  bool fits() const;

  RateModel &model;
  encoder::FrameArrays &frame;
  const __LLMVariablesStruct_t_ picture;
  BitClasses classes;  // count the macroblocks that are still to come

  int64_t spentBits = 0, modelledBits = 0;
  int64_t balanceLow = 0;   // what the low class has spent beyond its allowances
  int64_t balanceHigh = 0;  // what the high class has left of them
};

}  // namespace ratecontrol
