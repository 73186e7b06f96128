// The plain body's operations on planar and mixed planar lines.
#include <cstring>

#include "Common/InputOutPutFormater/plain/PlainOutputFormatter.h"

namespace formatters {
namespace {

// The overloads bring both sample sizes to the scale of Pixel: the byte 235 and the 10-bit word
// 940 both become 60160.
int valueOf(uint8_t sample) { return sample << 8; }
int valueOf(uint16_t sample) { return sample << 6; }  // beyond 65535 if the word has more than 10 bits

// The distance between the source pixels that are read. The number of the resolution serves
// directly as the factor by which readPixel multiplies x; sources that are not sampled are read
// pixel by pixel.
int reductionOf(const SourceRules &source, const FormatterInfo_t &info) {
  return source.reduced == Reduced::sampled ? int(info.resolution) : 1;
}

// A walk that the raster's rules name goes before the default of the operation.
LineWalk walkOf(const SourceRules &source, Walk *byDefault, const LineRequest &request) {
  return (source.walk ? source.walk : byDefault)(request);
}

}  // namespace

// Shared by the planar and the mixed operation, and run before either writes.
int PlainOutputFormatter::checkLines(const Call &call, bool sourcesGiven, bool needsFieldOrder) const {
  if (takes == Takes::rgbCoded) return FMT_UNSUPPORTED;
  if (const int status = check(call, sourcesGiven)) return status;
  if (needsFieldOrder && fieldsOf(info.bufferFieldOrder) == Fields::unknown) return FMT_BAD_FIELD_ORDER;

  const bool is420 = info.chromaFormat == CHROMA_FORMAT_420;
  // 4:2:0 needs a step of its own, which writeLines picks; a source without one takes 4:2:2 only.
  if (is420 ? !call.source.bandStep : info.chromaFormat != CHROMA_FORMAT_422) return FMT_UNSUPPORTED_CHROMA;
  const Reduced reduced = call.source.reduced;
  // Sampling serves the reduced resolutions in 4:2:2 but not in 4:2:0.
  const bool fullOnly = reduced == Reduced::refused || (reduced == Reduced::sampled && is420);
  return fullOnly && info.resolution != DF_RES_FULL ? FMT_UNSUPPORTED : FMT_OK;
}

int PlainOutputFormatter::ExtractInterleavedDataFromPlanarData(const void *y, const void *cb, const void *cr,
                                                               uint8_t *raster, uint32_t firstLine, uint32_t lineCount,
                                                               const OutPutFormattingStruct *record) {
  const bool words = takes == Takes::wordLines;
  const Call call = callOf(words ? rules.words : rules.bytes, raster, record);
  // The field order decides where several word lines go, so a single line does without a known
  // one.
  if (const int status = checkLines(call, y && cb && cr, words && lineCount > 1)) return status;

  // The argument only carries the sample type; its value is not used.
  const auto planesOf = [&]<class Sample>(Sample) {
    return Planes<Sample>{static_cast<const Sample *>(y), static_cast<const Sample *>(cb),
                          static_cast<const Sample *>(cr), 1};
  };
  const LineRequest request{info, call.record, call.layout, reductionOf(call.source, info), firstLine, int(lineCount)};
  if (words) return writeLines(call, planesOf(uint16_t{}), walkOf(call.source, walkOfWords, request));
  return writeLines(call, planesOf(uint8_t{}), walkOf(call.source, walkOfBytes, request));
}

int PlainOutputFormatter::ExtractInterleavedDataFromMixedPlanarData(const uint8_t *y, const uint8_t *chroma,
                                                                    uint8_t *raster, uint32_t lineCount,
                                                                    const OutPutFormattingStruct *record) {
  const Call call = callOf(rules.mixed, raster, record);
  if (const int status = checkLines(call, y && chroma)) return status;
  // Only rasters that don't store pairs have the index checked against the coefficient table.
  if (!rules.pairs && info.matrixIndex >= std::size(YUVToRGBCoefficientMatrix)) return FMT_UNSUPPORTED;

  const LineRequest request{info, call.record, call.layout, reductionOf(call.source, info), 0, int(lineCount)};
  // Cb and Cr alternate in one plane, so Cr starts one byte later and both advance by 2.
  return writeLines(call, Planes<uint8_t>{y, chroma, chroma + 1, 2}, walkOf(call.source, walkOfMixed, request));
}

template <class Sample>
int PlainOutputFormatter::writeLines(const Call &call, const Planes<Sample> &planes, const LineWalk &walk) const {
  // A walk can refuse the request itself, and nothing has been written by then.
  if (walk.status) return walk.status;
  const SourceRules &source = call.source;
  Step *const step = info.chromaFormat == CHROMA_FORMAT_420 ? source.bandStep : source.step;
  // The last `tail` pixels of a line go through the source's tail step instead of `step`.
  const Runs runs{walk.run, walk.pixels, walk.joinedUntil, walk.pixels - walk.tail};
  const size_t cleared = source.clears == Clears::row          ? walk.frame.pitch
                         : source.clears == Clears::packedLine ? call.layout.lineBytes(size_t(walk.pixels))
                                                               : 0;
  for (int line = 0; line < walk.count(); ++line) {
    LineTarget to = call.target;
    to.start = walk.frame.at(walk.firstLine + uint32_t(line) * walk.lineStep, to.start);
    // Clearing has to come before the line is stored, or it would wipe the pixels. As the source
    // is read only during the store, the raster must not overlap the planes.
    std::memset(to.start.samples, 0, cleared);
    const auto pixel = [&](int x) { return readPixel(source, planes, walk, line, x); };
    convertAndStore(source, step, pixel, walk.pixels, runs, to);
  }
  return FMT_OK;
}

// Builds one pixel on the 16-bit scale: luma from its own place, chroma from one or two lines,
// then the correction if it applies.
template <class Sample>
Pixel PlainOutputFormatter::readPixel(const SourceRules &source, const Planes<Sample> &planes, const LineWalk &walk,
                                      int line, int x) const {
  const Sample luma = planes.y[walk.lumaLine(line) * walk.lumaStride + x * walk.reduction];
  const Band::ChromaLines chromaLines = walk.chromaLines(line);
  const bool correct = corrects(source) && walk.corrected != Corrected::never;

  // Bytes are corrected after the mean of two lines. Words are corrected before it, their luma with the later line.
  constexpr bool bytes = sizeof(Sample) == 1;
  const auto withChromaOf = [&](int pixel) {
    const auto load = [&](int chromaLine) {
      // The division comes before the spacing, so that both pixels of a pair reach the same
      // sample: in a mixed plane at full resolution, pixels 6 and 7 give 3 * 2 = 6.
      const ptrdiff_t at = chromaLine * walk.chromaStride + pixel * walk.reduction / 2 * planes.chromaSpacing;
      const Pixel p{valueOf(luma), valueOf(planes.cb[at]), valueOf(planes.cr[at])};
      return correct && !bytes ? corrected(p, 10) : p;
    };
    const Pixel a = load(chromaLines.earlier), b = load(chromaLines.later);
    const Pixel p{b[0], source.chromaMean(a[1], b[1]), source.chromaMean(a[2], b[2])};
    return correct && bytes ? corrected(p, 8) : p;
  };

  // A reduced pair has the chroma of its left pixel; the right one had other chroma in the source.
  Pixel p = withChromaOf(x - x % 2);
  // Corrected luma can depend on chroma, so here it is computed with the chroma that the pixel had
  // before the reduction. With a factor of 2, x = 3 uses chroma sample 3 for its luma, while the
  // pair keeps sample 2.
  if (correct && walk.corrected == Corrected::beforeReduction) p[0] = withChromaOf(x)[0];
  return source.withinScale(p, clampReserved);
}

}  // namespace formatters
