/*
 * Writes 8-bit YCbCr and, alone among the rasters here, shrinks planar pictures to half or quarter
 * size. Three walk functions serve bytes, mixed planes and words; each returns the ordinary walk
 * at full resolution and otherwise adjusts the one from reducedWalk. The rules carry these walks
 * to the plain body, while the fast bodies take macroblocks and single lines.
 */
#include "Common/InputOutPutFormater/OutputFormatters.h"
#include "Common/InputOutPutFormater/simd/OutputRows.h"
#include "Common/InputOutPutFormater/simd/SimdOutputRules.h"

using namespace formatters;
using namespace formatters::simd;

namespace {

// The only classes that reduce lines. They keep every second or fourth pixel, at quarter resolution of every second
// line, and mostly take one chroma line in place of the mean of two.
LineWalk reducedWalk(Walk *fullWalk, LineRequest request, ChromaLine atHalf, ChromaLine atQuarter) {
  // Has to be set before fullWalk runs: fieldOf divides the pixels by it, and fieldOfBytes reports
  // FMT_UNSUPPORTED for 4:2:0 while it differs from the resolution. A width of 1920 at a reduction
  // of 4 gives 480 pixels.
  request.reduction = int(request.info.resolution);
  LineWalk walk = fullWalk(request);
  walk.thinning = request.reduction / 2;
  walk.chromaLine = request.reduction == 2 ? atHalf : atQuarter;
  return walk;
}

LineWalk bytesWalk(const LineRequest &request) {
  const OutPutFormattingStruct &record = request.record;
  // Bytes in 4:2:2 are not reduced here, whatever the resolution says.
  if (!request.is420() || request.info.resolution == DF_RES_FULL) {
    LineWalk walk = fieldOfBytes(request);
    if (request.lineCount == 1) walk.skipped = 0;  // a resampler's line, whatever its number
    return walk;
  }
  LineWalk walk =
      reducedWalk(fieldOfBytes, request, record.reserved36 ? ChromaLine::earlier : ChromaLine::later, ChromaLine::mean);
  walk.band.top = true;
  if (walk.reduction == 4 && record.reserved32) walk.corrected = Corrected::afterReduction;
  return walk;
}

LineWalk mixedWalk(const LineRequest &request) {
  if (request.info.resolution == DF_RES_FULL) return fieldOfMixed(request);
  LineWalk walk = reducedWalk(fieldOfMixed, request, ChromaLine::later, ChromaLine::mean);
  // Halving undoes the doubled stride of fieldOf, so rows are read one after another: for a width
  // of 1920 both strides drop from 3840 to 1920.
  if (!request.is420() && request.info.reserved104) walk.lumaStride = walk.chromaStride = walk.lumaStride / 2;
  return walk;
}

LineWalk wordsWalk(const LineRequest &request) {
  if (request.info.resolution == DF_RES_FULL) return linesOfWords(request);
  LineWalk walk = reducedWalk(linesOfWords, request, ChromaLine::earlier, ChromaLine::later);
  walk.band.top = true;
  // Replaces the value from reducedWalk, which is half as large: at a reduction of 4 the thinning
  // is 4 here, not 2.
  if (!request.is420()) walk.thinning = walk.reduction;  // these are the lines of both fields
  return walk;
}

constexpr OutputRules rules = [] {
  OutputRules r = ycbcrRules<Bytes>(DF_COMPONENT_UCHAR);
  r.bytes.walk = bytesWalk, r.mixed.walk = mixedWalk, r.words.walk = wordsWalk;
  r.words.excess = Excess::saturates;
  r.rgbMacroblocks.keptBits = 0xFF00;  // not rounded
  return r;
}();

}  // namespace

// Bytes of a resampler stay as they are.
template <bool clampReserved>
class COptDCTOutputFormatter_YUV_UCHAR
    : public MacroblockFormatter<
          MacroblockLine422, StoreBytes<Pixels422, clampReserved>,
          LineFormatter<uint8_t, StoreBytes<Pixels422, false>, YCbCrCodedOutput<rules, clampReserved>>> {};
template <bool clampReserved>
class COptDCTOutputFormatter_YUV_UCHAR_10BitIn
    : public WordLineFormatter<StoreBytes<Pixels422, clampReserved>, COptDCTOutputFormatter_YUV_UCHAR<clampReserved>> {
};
// The bias of 0 cuts instead of rounding, in step with keptBits in the rules: 0x12FF becomes 0x12,
// where a bias of 128 would give 0x13.
template <bool clampReserved>
class COptDCTRGBOutputFormatter_YUV_UCHAR
    : public MacroblockFormatter<MacroblockLine444, StoreBytes<Pixels422, clampReserved, 0>,
                                 RGBCodedOutput<rules, clampReserved>> {};

std::unique_ptr<CDCTOutputFormatter> createOptDCTOutputFormatter_YUV_UCHAR(bool clampReserved) {
  return make<COptDCTOutputFormatter_YUV_UCHAR>(clampReserved);
}
std::unique_ptr<CDCTOutputFormatter> createOptDCTOutputFormatter_YUV_UCHAR_10BitIn(bool clampReserved) {
  return make<COptDCTOutputFormatter_YUV_UCHAR_10BitIn>(clampReserved);
}
std::unique_ptr<CDCTOutputFormatter> createOptDCTRGBOutputFormatter_YUV_UCHAR(bool clampReserved) {
  return make<COptDCTRGBOutputFormatter_YUV_UCHAR>(clampReserved);
}
