// The plain body's operations on planar and mixed planar lines.
#include <cstring>

#include "Common/InputOutPutFormater/plain/LineWalks.h"
#include "Common/InputOutPutFormater/plain/PlainOutputFormatter.h"

namespace formatters {
namespace {

int valueOf(uint8_t sample) { return sample << 8; }
int valueOf(uint16_t sample) { return uint16_t(sample << 6); }

int reductionOf(const SourceRules &source, const FormatterInfo_t &info) {
  return source.reduced == Reduced::sampled ? int(info.resolution) : 1;
}

}  // namespace

int PlainOutputFormatter::checkLines(const Call &call, bool sourcesGiven) const {
  if (takes == Takes::rgbCoded) return FMT_UNSUPPORTED;
  if (const int status = check(call, sourcesGiven)) return status;
  if (info.width % 2) return FMT_ODD_WIDTH;

  const bool is420 = info.chromaFormat == CHROMA_FORMAT_420;
  if (is420 ? !call.source.bandStep : info.chromaFormat != CHROMA_FORMAT_422) return FMT_UNSUPPORTED_CHROMA;
  const Reduced reduced = call.source.reduced;
  const bool fullOnly = reduced == Reduced::refused || (reduced == Reduced::sampled && is420);
  return fullOnly && info.resolution != DF_RES_FULL ? FMT_UNSUPPORTED : FMT_OK;
}

int PlainOutputFormatter::ExtractInterleavedDataFromPlanarData(const void *y, const void *cb, const void *cr,
                                                               uint8_t *raster, uint32_t firstLine, uint32_t lineCount,
                                                               const OutPutFormattingStruct *record) {
  const bool words = takes == Takes::wordLines;
  const Call call = callOf(words ? rules.words : rules.bytes, raster, record);
  if (const int status = checkLines(call, y && cb && cr)) return status;
  if (words && lineCount > 1 && fieldsOf(info.bufferFieldOrder) == Fields::unknown) return FMT_BAD_FIELD_ORDER;

  const auto planesOf = [&]<class Sample>(Sample) {
    return Planes<Sample>{static_cast<const Sample *>(y), static_cast<const Sample *>(cb),
                          static_cast<const Sample *>(cr), 1};
  };
  const LineRequest request{info, call.record, call.layout, reductionOf(call.source, info), firstLine, int(lineCount)};
  if (words)
    writeLines(call, planesOf(uint16_t{}), walkOfWords(request));
  else
    writeLines(call, planesOf(uint8_t{}), walkOfBytes(request));
  return FMT_OK;
}

int PlainOutputFormatter::ExtractInterleavedDataFromMixedPlanarData(const uint8_t *y, const uint8_t *chroma,
                                                                    uint8_t *raster, uint32_t lineCount,
                                                                    const OutPutFormattingStruct *record) {
  const Call call = callOf(rules.mixed, raster, record);
  if (const int status = checkLines(call, y && chroma)) return status;
  if (!rules.pairs && info.matrixIndex >= std::size(YUVToRGBCoefficientMatrix)) return FMT_UNSUPPORTED;

  const LineRequest request{info, call.record, call.layout, reductionOf(call.source, info), 0, int(lineCount)};
  writeLines(call, Planes<uint8_t>{y, chroma, chroma + 1, 2}, walkOfMixed(request));
  return FMT_OK;
}

template <class Sample>
void PlainOutputFormatter::writeLines(const Call &call, const Planes<Sample> &planes, const LineWalk &walk) const {
  const SourceRules &source = call.source;
  Step *const step = info.chromaFormat == CHROMA_FORMAT_420 ? source.bandStep : source.step;
  const size_t cleared = source.clears == Clears::row          ? walk.frame.pitch
                         : source.clears == Clears::packedLine ? call.layout.lineBytes(size_t(walk.pixels))
                                                               : 0;
  for (int line = 0; line < walk.band.count(); ++line) {
    const auto load = [&](int x, int chromaLine) {
      const ptrdiff_t chroma = chromaLine * walk.chromaStride + x / 2 * planes.chromaSpacing;
      const Pixel p{valueOf(planes.y[line * walk.lumaStride + x]), valueOf(planes.cb[chroma]),
                    valueOf(planes.cr[chroma])};
      return corrects(source) ? corrected(p) : p;
    };
    // Luma is corrected with the later chroma line. A reduced pair has the chroma of its left pixel.
    const auto pixel = [&, chroma = walk.band.chroma(line)](int x) {
      const int left = (x - x % 2) * walk.reduction;
      const Pixel a = load(left, chroma.earlier), b = load(left, chroma.later);
      return Pixel{load(x * walk.reduction, chroma.later)[0], source.chromaMean(a[1], b[1]),
                   source.chromaMean(a[2], b[2])};
    };

    LineTarget to = call.target;
    to.start = walk.frame.at(walk.firstLine + uint32_t(line) * walk.lineStep, to.start);
    std::memset(to.start.samples, 0, cleared);
    convertAndStore(source, step, pixel, walk.pixels, walk.run, walk.pixels, to);
  }
}

}  // namespace formatters
