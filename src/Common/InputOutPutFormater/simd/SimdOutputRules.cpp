/*
 * Works out where the lines of planar pictures lie and how YCbCr pixels become RGB. The walks for
 * bytes and mixed planes refine one result of fieldOf, the one for words adapts walkOfWords, and a
 * refusal travels in the walk's status. Rasters use these walks directly or wrap them, so a change
 * here reaches several of them.
 */
#include "Common/InputOutPutFormater/simd/SimdOutputRules.h"

namespace formatters::simd {
namespace {

// 4:2:2 needs two samples per pixel, so a higher count is taken for RGB.
bool isRGB(const LineRequest &request) { return request.layout.samplesPerPixel > 2; }

// Every second row of planes of bytes, but every row of chroma where each line of 4:2:0 has one.
LineWalk fieldOf(const LineRequest &request, int chromaPerPair) {
  const OutPutFormattingStruct &record = request.record;
  // Cuts the width to whole runs of 16: 1000 gives a luma row of 992, and a chroma row of 496 for
  // bytes or 992 for mixed planes.
  const int lumaRow = request.info.width / 16 * 16, chromaRow = lumaRow / 2 * chromaPerPair;
  const Band of420{request.lineCount, record.reserved32, record.reserved36, record.reserved44, record.reserved48};
  const LineWalk walk{.band = request.is420() ? of420 : Band::of422(request.lineCount),
                      .lumaStride = 2 * lumaRow,
                      .chromaStride = request.is420() && of420.perLine ? chromaRow : 2 * chromaRow,
                      .pixels = lumaRow / request.reduction,
                      .run = 16,
                      .reduction = request.reduction,
                      .frame = frameOf(request),
                      .lineStep = record.reserved40};
  return isRGB(request) ? withLoneTopLine(walk) : walk;
}

// Weights have `shift` bits of fraction. No sum leaves 32 bits: products stay below 2^30.
Pixel byProducts(const Pixel &p, const Pixel &next, const ChromaWeights &w, int shift, Rounding rounding) {
  const auto term = [&](int ofCb, int ofCr) {
    const auto product = [&](const Pixel &of) { return ofCb * (of[1] - 32768) + ofCr * (of[2] - 32768); };
    // Averages the chroma of both pixels: a sum of 7 gives 4 when rounding up and 3 otherwise.
    return (product(p) + product(next) + (rounding == Rounding::up)) >> 1;
  };
  const auto lumaPlus = [&](int sum) { return limitedValueOf(p[0] + ((sum + (1 << (shift - 1))) >> shift), 16); };
  // Green is negated after the halving; negating first would turn a sum of 7, rounded down, into
  // -4 instead of -3.
  return {lumaPlus(term(0, w.redCr)), lumaPlus(-term(w.greenCb, w.greenCr)), lumaPlus(term(w.blueCb, 0))};
}

}  // namespace

LineWalk withLoneTopLine(LineWalk walk) {
  const Band &band = walk.band;
  if (band.lines == 1 && !band.perLine && band.odd && band.top) walk.band = Band::of422(1);
  return walk;
}

LineWalk fieldOfBytes(const LineRequest &request) {
  LineWalk walk = fieldOf(request, 1);
  if (request.is420()) {
    // A band has the full width at any resolution: unless it is reduced here, the raster has no room for it.
    if (request.reduction != int(request.info.resolution)) walk.status = FMT_UNSUPPORTED;
    return walk;
  }
  // Only 4:2:2 gets here, and it regains the full width that fieldOf had cut.
  walk.skipped = int(request.firstLine);
  walk.pixels = request.info.width;
  // RGB leaves the rest to the tail, 8 pixels for a width of 1000. YCbCr shares chroma in pairs,
  // so an odd width is refused unless there are no lines.
  if (isRGB(request))
    walk.tail = walk.pixels % 32;
  else if (walk.pixels % 2 && request.lineCount)
    walk.status = FMT_ODD_WIDTH;
  return walk;
}

LineWalk fieldOfMixed(const LineRequest &request) {
  LineWalk walk = fieldOf(request, 2);
  walk.run = walk.pixels;
  return walk;
}

LineWalk linesOfWords(const LineRequest &request) {
  LineRequest full = request;
  full.reduction = 1;
  LineWalk walk = walkOfWords(full);
  walk.run = 16;
  if (request.reduction > 1) {
    walk.reduction = request.reduction;
    // Stays even to keep chroma pairs whole: 1926 / 4 is 481 and becomes 480.
    walk.pixels = walk.pixels / request.reduction / 2 * 2;
    walk.frame = frameOf(request);
    walk.firstLine = 0;
  }
  return isRGB(request) ? withLoneTopLine(walk) : walk;
}

Pixel Convert_YCbCr_to_RGB_for_full_res_SHORT(const Pixel &p, const Pixel &next, const FormatterInfo_t &info) {
  return byProducts(p, next, info.useBT601 ? toRGB601 : toRGB709, 14, Rounding::down);
}

Pixel tableProductsToRGB(const Pixel &p, const Pixel &next, const FormatterInfo_t &info) {
  // Luma stays unstretched here. Stretching that of next does no harm, as byProducts reads only
  // its chroma.
  const Pixel own{p[0], stretch(p[1]), stretch(p[2])};
  return byProducts(own, stretch(next), YUVToRGBCoefficientMatrix_splat[info.matrixIndex], 13, Rounding::up);
}

}  // namespace formatters::simd
