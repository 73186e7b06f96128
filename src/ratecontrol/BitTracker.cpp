/*
 * Chooses a scale for each macroblock of a picture, in order, so that the real bits follow those
 * the model allows. Each choice depends on the running sums of spent and allowed bits, so a
 * macroblock must be booked before the next is chosen. Depending on how the allowances spread, the
 * difference is made up for over one class or over two. If the rows still don't fit, up to two
 * passes coarsen the scales, and only a picture that fits has them applied.
 */
#include "ratecontrol/BitTracker.h"

#include <algorithm>
#include <cmath>

#include "Common/types/status.h"

namespace ratecontrol {
namespace {

constexpr double mostAboveAllowed = 4;  // how far a scale goes beyond the allowed one to catch up

int64_t allowedBits(const MacroblockModel &mb) { return int64_t(mb.bitsOut); }

int scaleFor(const MacroblockModel &mb, double targetBits) {
  if (targetBits > 0) return AdjustQHatWhileTracking(mb.modelA, mb.modelB, targetBits);
  // No scale gets there: halfway to the ceiling.
  const int allowed = FindClosestQuantLevel(mb.qOut);
  // With 6 allowed, a ceiling of 10 gives 8, but a ceiling of 20 gives 10, as the step ends at 4.
  return FindClosestQuantLevel(allowed + std::min((double(mb.scaleCeiling) - allowed) / 2, mostAboveAllowed));
}

}  // namespace

int AdjustQHatWhileTracking(double modelA, double modelB, double targetBits) {
  // Solves the model ln(bits) = modelA + modelB * ln(scale) for the scale, so `targetBits` must be
  // above 0; scaleFor sees to that.
  const double logScale = (std::log(targetBits) - modelA) / modelB;
  const auto above = std::ranges::find_if(Quant_Levels_RD, [=](int scale) { return logScale <= std::log(scale); });
  if (above == Quant_Levels_RD.begin()) return 1;
  if (above >= Quant_Levels_RD.end() - 1) return coarsestScale;
  const auto miss = [=](int scale) {
    return std::abs(std::trunc(targetBits - std::exp(modelA + modelB * std::log(scale))));
  };
  // With e^modelA = 1000, modelB = -1 and a target of 300, the exact scale is 3.33. Were 3 and 4
  // its neighbours, they would give 333 and 250 bits, and 3 would win with a miss of 33 against
  // 50. A tie goes to the coarser.
  return miss(above[-1]) < miss(*above) ? above[-1] : *above;
}

BitClasses::BitClasses(std::span<const MacroblockModel> macroblocks, double averageBits) : average(averageBits) {
  double sumLow = 0, sumHigh = 0;
  for (const MacroblockModel &mb : macroblocks) {
    if (mb.skipped) continue;
    ++(isHigh(mb) ? countHigh : countLow);
    (isHigh(mb) ? sumHigh : sumLow) += double(allowedBits(mb));
  }
  const double meanLow = countLow ? sumLow / double(countLow) : 0;
  const double meanHigh = countHigh ? sumHigh / double(countHigh) : 0;
  double spread = 0;
  for (const MacroblockModel &mb : macroblocks)
    if (!mb.skipped) spread += std::pow(double(allowedBits(mb)) - (isHigh(mb) ? meanHigh : meanLow), 2);
  // `spread` is a sum, not a mean: 100 macroblocks that are each 50 bits off their class mean give
  // 250000, and means 100 bits apart then reach 0.04. Twice as many would reach only 0.02 and stay
  // one class.
  twoClass = spread > 0 && std::pow(meanHigh - meanLow, 2) / spread >= 0.03;
  if (!twoClass) return;
  const double liftTo = average - 300;
  // With an average of 1000, a low mean of 500 reserves 200 bits for each low macroblock, and one
  // of 800 reserves 40.
  reserve = double(countLow) * (meanLow <= liftTo ? liftTo - meanLow : 0.05 * meanLow);
}

bool BitClasses::isHigh(const MacroblockModel &mb) const { return double(allowedBits(mb)) > average; }

BitTracker::BitTracker(RateModel &rateModel)
    : model(rateModel),
      frame(*model.resources.arrays),
      picture(model.GetModelParam()),
      classes(picture.macroblocks, double(model.resources.vcid->bitBudget / picture.macroblocks.size())) {}

int BitTracker::TrackBitsAndEncode() {
  for (uint32_t m = 0; m < picture.macroblocks.size(); ++m) {
    const MacroblockModel &mb = picture.macroblocks[m];
    const int scale = picture.simpleFrame || mb.skipped ? FindClosestQuantLevel(mb.qOut)
                      : classes.twoClass                ? scaleInTwoClasses(mb)
                                                        : scaleInOneClass(mb);
    book(mb, setScale(m, scale));
  }
  bool fitting = fits();
  for (int pass = 0; pass < 2 && !fitting; ++pass) fitting = EmergencyBitReduction();
  if (!fitting) return KRO_ERROR_OVERFLOW;

  // Reached only when the picture fits; after an overflow no scale has been applied, though
  // `mbBits` and `codedScale` have changed.
  for (uint32_t m = 0; m < picture.macroblocks.size(); ++m)
    applyScale(frame, model.firstMacroblock + m, picture.macroblocks[m].codedScale);
  return 0;
}

// The allowances have left 0.4 % of the budget to spare.
int64_t BitTracker::bitsAhead() const { return int64_t(double(spentBits) - 1.004 * double(modelledBits)); }

// Makes up for a tenth of the difference, with at most 15 % of the allowance once that is far exceeded.
int BitTracker::scaleInOneClass(const MacroblockModel &mb) const {
  const int64_t ahead = bitsAhead(), allowed = allowedBits(mb);
  if (ahead == 0) return FindClosestQuantLevel(mb.qOut);
  // For 1000 allowed bits, being 200 ahead gives a target of 980, 600 ahead gives 850, and 400
  // behind gives 1040.
  const double target = ahead < allowed / 2 ? double(allowed) - 0.1 * double(ahead) : 0.85 * double(allowed);
  const int scale = scaleFor(mb, target);
  const bool tooCoarse = ahead > 0 && target > 0 && scale - mb.qOut > mostAboveAllowed;
  return tooCoarse ? FindClosestQuantLevel(mb.qOut + mostAboveAllowed) : scale;
}

// Spreads what a class has to gain or to give over its macroblocks that are still to come, this one among them.
int BitTracker::scaleInTwoClasses(const MacroblockModel &mb) const {
  double change;
  if (classes.isHigh(mb)) {
    // High macroblocks pay the reserve: with 2000 to save, 500 saved and 10 to come, each gives up
    // 150 bits. Once it is paid, they get bits back only while the picture is behind by more than
    // the reserve. The class counts still include this macroblock, so neither division is by 0.
    const double owed = classes.reserve - double(balanceHigh);
    const auto ahead = int64_t(double(spentBits - modelledBits) + classes.reserve);
    change = owed >= 0 ? -owed / double(classes.countHigh) : double(std::max<int64_t>(-ahead, 0) / classes.countHigh);
  } else {
    const double due = classes.reserve - double(balanceLow);
    change = due > 0 ? due / double(classes.countLow) : double(-bitsAhead() / classes.countLow);
  }
  return scaleFor(mb, double(allowedBits(mb)) + change);
}

void BitTracker::book(const MacroblockModel &mb, int64_t bits) {
  spentBits += bits, modelledBits += allowedBits(mb);
  // Skipped macroblocks aren't in the class counts, so they may only move the common sums.
  if (mb.skipped) return;
  if (classes.isHigh(mb))
    --classes.countHigh, balanceHigh += allowedBits(mb) - bits;
  else
    --classes.countLow, balanceLow += bits - allowedBits(mb);
}

bool BitTracker::EmergencyBitReduction() {
  int64_t fixedBits = 0;
  for (const MacroblockModel &mb : picture.macroblocks) fixedBits += mb.skipped ? mb.dcBits : 0;
  const auto goal = int64_t(0.95 * double(model.pictureBudgetBits));
  // Neither sum changes between passes, so a second pass applies the same ratio to bits that the
  // first has already cut.
  const double ratio = double(goal - fixedBits) / double(spentBits - fixedBits);

  for (uint32_t m = 0; m < picture.macroblocks.size(); ++m) {
    const MacroblockModel &mb = picture.macroblocks[m];
    if (mb.skipped) continue;
    const auto share = int64_t(frame.mbBits[model.firstMacroblock + m] * ratio - 1);
    setScale(m, GetBestQscaleForMB(m, mb.codedScale, std::max<int64_t>(share, mb.dcBits)));
  }
  return fits();
}

int BitTracker::GetBestQscaleForMB(uint32_t m, int scale, int64_t limit) {
  while (scale < coarsestScale) {
    // Steps before it tests, so a macroblock gets coarser even if it is within the limit already.
    // The loop condition keeps the next index inside the list.
    scale = Quant_Levels_RD[QScaleToIndexMap[size_t(scale)] + 1u];
    if (model.bitsAt(m, scale) <= limit) break;
  }
  return scale;
}

uint16_t BitTracker::setScale(uint32_t m, int scale) {
  picture.macroblocks[m].codedScale = scale;
  return frame.mbBits[model.firstMacroblock + m] = model.bitsAt(m, scale);
}

bool BitTracker::fits() const {
  const encoder::StageResources &resources = model.resources;
  // Rows are summed one by one because each is padded: 1001 bits take 128 bytes.
  size_t bytes = 0;
  for (uint32_t row = 0; row < resources.mbRows; ++row)
    bytes += frame.rowBytes(model.firstMacroblock + row * resources.mbColumns, resources.mbColumns);
  return bytes <= resources.spaceForRows();
}

}  // namespace ratecontrol
