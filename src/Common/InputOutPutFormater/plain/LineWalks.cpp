#include "Common/InputOutPutFormater/plain/LineWalks.h"

namespace formatters {
namespace {

int wholePairsOnly(const LineRequest &request) { return request.info.width % 2 ? FMT_ODD_WIDTH : FMT_OK; }

// 4:2:2 lines without gaps, to rows that follow each other.
LineWalk consecutiveLines(const LineRequest &request) {
  const int width = request.info.width, n = request.reduction;
  // Half of the lines are kept, and of those every second one at quarter resolution.
  const int lines = n == 1 ? request.lineCount : n == 2 ? request.lineCount / 2 : (request.lineCount / 2 + 1) / 2;
  return {.status = wholePairsOnly(request),
          .band = Band::of422(lines),
          .lumaStride = n * width,
          .chromaStride = n * width / 2,
          .pixels = width / n / 2 * 2,
          .run = 16,
          .reduction = n,
          .frame = frameOf(request)};
}

// The lines of one field of a 4:2:0 picture: every second line of each plane.
LineWalk bandOfWords(const LineRequest &request) {
  const OutPutFormattingStruct &record = request.record;
  const int width = request.info.width;
  return {.status = wholePairsOnly(request),
          .band = {request.lineCount, record.reserved32, false, record.reserved44, record.reserved48},
          .lumaStride = 2 * width,
          .chromaStride = width,
          .pixels = width,
          .run = width,
          .frame = frameOf(request),
          .lineStep = record.reserved40};
}

}  // namespace

Band::ChromaLines LineWalk::chromaLines(int k) const {
  if (lastHasOwnChroma && k == count() - 1) return {lumaLine(k), lumaLine(k)};
  const auto [earlier, later] = band.chroma(k * thinning);
  return {skipped + (chromaLine == ChromaLine::later ? later : earlier),
          skipped + (chromaLine == ChromaLine::earlier ? earlier : later)};
}

RasterGeometry frameOf(const LineRequest &request, DF_BufferFieldOrder_t order) {
  FormatterInfo_t frame = request.info;
  frame.bufferFieldOrder = order;
  frame.frameCoded = true;
  return {frame, request.layout, frame.outputRowBytes, size_t(frame.width / request.reduction)};
}

LineWalk walkOfBytes(const LineRequest &request) { return consecutiveLines(request); }

LineWalk walkOfWords(const LineRequest &request) {
  if (request.is420()) return bandOfWords(request);
  LineWalk walk = consecutiveLines(request);
  if (request.reduction > 1) return walk;

  // A single line has been placed by its caller. Several alternate between stacked fields, beginning with the first.
  const RasterGeometry described = frameOf(request, request.info.bufferFieldOrder);
  const bool alternate = request.lineCount > 1 && described.stacked();
  if (alternate) walk.frame = described;
  walk.firstLine = alternate ? request.firstLine / 2 * 2 : request.firstLine;
  return walk;
}

// The planes are as wide as a row of the raster, its padding included, and a call takes the lines of one field.
LineWalk walkOfMixed(const LineRequest &request) {
  const OutPutFormattingStruct &record = request.record;
  const RasterLayout layout = request.layout;
  const RasterGeometry frame = frameOf(request);
  const int n = request.reduction;
  const int pixels = layout.type == DF_COMPONENT_V210
                         ? request.info.width
                         : int(frame.pitch / size_t(layout.samplesPerPixel * layout.sampleBytes()));
  const int stride = pixels * (n == 1 ? 2 : request.info.reserved104 ? n * n / 2 : n * n);

  const bool is420 = request.is420();
  return {.status = wholePairsOnly(request),
          .band = is420 ? Band{request.lineCount, record.reserved32, record.reserved36, true, true}
                        : Band::of422(n == 4 ? request.lineCount / 2 : request.lineCount),
          .lumaStride = stride,
          .chromaStride = is420 && record.reserved36 ? pixels : stride,
          .pixels = pixels / 2 * 2,
          .run = pixels,
          .reduction = n,
          .frame = frame,
          .lineStep = record.reserved40};
}

}  // namespace formatters
