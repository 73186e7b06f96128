#include "Common/InputOutPutFormater/COutputFormatter.h"

namespace {

uint32_t reductionOf(DF_Resolution_t resolution) {
  return resolution == DF_RES_HALF ? 2 : resolution == DF_RES_QUARTER ? 4 : 1;
}

// The field that a reduced raster gets. The orders of progressive pictures name the other one.
Fields reducedField(DF_BufferFieldOrder_t order) {
  if (order == DF_FIELDS_I_FIELD1_ONLY || order == DF_FIELDS_P_FIELD2_ONLY) return Fields::firstOnly;
  if (order == DF_FIELDS_I_FIELD2_ONLY || order == DF_FIELDS_P_FIELD1_ONLY) return Fields::secondOnly;
  return Fields::unknown;
}

FormatterInfo_t describe(const UncompInfo_t &raster, const CompInfo_t &stream, uint32_t width, uint32_t lines) {
  FormatterInfo_t info;
  info.bufferFieldOrder = raster.bufferFieldOrder;
  info.componentOrder = raster.componentOrder;
  info.resolution = raster.resolution;
  info.colorSpace = raster.colorSpace;
  info.bitDepth = uint8_t(stream.bitDepth);
  info.width = uint16_t(width);
  info.height = uint16_t(lines);
  info.mbRows = uint16_t((lines + 15) / 16);
  info.mbColumns = uint16_t((width + 15) / 16);
  info.padRows = uint16_t(16 * info.mbRows - lines);
  info.frameCoded = stream.fieldCount == 1;
  info.chromaFormat = stream.chromaFormat;
  info.matrixIndex = stream.colorSpace == DF_CS_YCBCR_709 ? 1 : 8;
  info.useBT601 = stream.colorSpace == DF_CS_YCBCR_601;
  info.matrixConversion = raster.colorSpace != stream.colorSpace;
  return info;
}

}  // namespace

int COutputFormatter::SetFormattingParams(const UncompInfo_t *raster, const CompInfo_t *stream, ColorVolume volume) {
  if (!factory) return FMT_NOT_CONFIGURED;
  if (!raster || !stream) return FMT_NULL_BUFFER;
  const bool codedWidth =
      KRO_IsCompressionIDIsKroRI(stream->compressionID) || raster->rasterMode == RASTER_MODE_CODED_WIDTH;
  if (!codedWidth && raster->rasterMode != RASTER_MODE_FULL_WIDTH) return FMT_NOT_PROVIDED;
  if (stream->bitDepth != 8 && stream->bitDepth != 10 && stream->bitDepth != 12) return FMT_BAD_SAMPLE_SIZE;

  const bool deep = stream->bitDepth > 8;
  formatter =
      factory->NewCDCTOutputFormatter(raster->componentType, raster->resolution, deep, raster->colorSpace, volume);
  if (!formatter) return FMT_NULL_BUFFER;

  lineWidth = codedWidth ? stream->codedWidth : stream->width;
  frameLines = stream->height * stream->fieldCount;
  formatterInfo = describe(*raster, *stream, lineWidth, frameLines);
  // This type names a raster of bytes that is fed with words.
  const bool tenBitsIn = raster->componentType == DF_COMPONENT_UCHAR_10BITIN;
  layout = layoutOf(tenBitsIn ? DF_COMPONENT_UCHAR : raster->componentType,
                    raster->colorSpace == DF_CS_RGB ? DF_CS_RGB : DF_CS_YCBCR_709, raster->componentOrder);
  sampleBytes = deep && (!reduced() || tenBitsIn) ? 2 : 1;
  if (sampleBytes == 1 && stream->chromaFormat == CHROMA_FORMAT_422) {
    formatterInfo.width = uint16_t(lineWidth / reductionOf(raster->resolution));
    formatterInfo.height = uint16_t(frameLines / reductionOf(raster->resolution));
  }
  wholeRunsOnly = sampleBytes == 1 && !factory->isBaseline() &&
                  (stream->chromaFormat == CHROMA_FORMAT_420 || layout.type == DF_COMPONENT_V210);

  // Streams of these widths fill a raster for one field with both.
  const bool oneField = reducedField(raster->bufferFieldOrder) != Fields::unknown;
  const uint32_t width = stream->codedWidth;
  const bool both = oneField && (width == 320 || width == 352 || width == 480 || width == 960);
  effectiveFieldOrder = both ? DF_FIELDS_I_INTERLEAVED : raster->bufferFieldOrder;
  planarStruct = {.reserved36 = both && width == 480};

  return formatter->OutputDataFormatSetParameters(&formatterInfo) ? FMT_NOT_CONFIGURED : FMT_OK;
}

int COutputFormatter::Format(const void *y, const void *cb, const void *cr, uint8_t *dst, bool lsbPlaneIncluded,
                             bool auxFlag, uint32_t lineCount, uint32_t rowBytes, uint32_t interFieldGap,
                             bool chromaFilter) {
  if (!formatter) return FMT_NOT_CONFIGURED;
  if (!y || !cb || !cr || !dst) return FMT_NOT_PROVIDED;
  if (layout.hasLowBits() && !lsbPlaneIncluded) return FMT_NOT_PROVIDED;
  if (rowBytes != formatterInfo.outputRowBytes || chromaFilter != formatterInfo.chromaFilter) {
    formatterInfo.outputRowBytes = rowBytes;
    formatterInfo.chromaFilter = chromaFilter;
    if (formatter->OutputDataFormatSetParameters(&formatterInfo)) return FMT_NOT_CONFIGURED;
  }
  planarStruct.reserved44 = lsbPlaneIncluded;
  planarStruct.reserved48 = auxFlag;

  const Planes source{static_cast<const uint8_t *>(y), static_cast<const uint8_t *>(cb),
                      static_cast<const uint8_t *>(cr)};
  const RasterGeometry places = geometry(interFieldGap);
  const LineStart<uint8_t> start = places.row(dst, 0, 0);
  if (lineCount == 1) return write(source, 0, 1, start);
  return lineCount % 2 ? FMT_NOT_PROVIDED : writeFields(source, lineCount, places, start);
}

// The raster as that of one frame picture. A reduced one is a small frame.
RasterGeometry COutputFormatter::geometry(uint32_t interFieldGap) const {
  const uint32_t reduction = reductionOf(formatterInfo.resolution);
  const FormatterInfo_t frame{.bufferFieldOrder = reduced() ? DF_FIELDS_P_INTERLEAVED : effectiveFieldOrder,
                              .interFieldGap = formatterInfo.chromaFormat == CHROMA_FORMAT_422 ? interFieldGap : 0,
                              .height = uint16_t(frameLines / reduction)};
  return {frame, layout, formatterInfo.outputRowBytes, lineWidth / reduction};
}

int COutputFormatter::writeFields(Planes source, uint32_t lineCount, const RasterGeometry &places,
                                  LineStart<uint8_t> start) {
  const Fields fields = reduced() ? reducedField(formatterInfo.bufferFieldOrder) : fieldsOf(effectiveFieldOrder);
  if (fields == Fields::unknown) return reduced() ? FMT_NULL_BUFFER : FMT_BAD_FIELD_ORDER;
  const uint32_t firstField = fields == Fields::secondOnly, lastField = fields != Fields::firstOnly;
  const auto placeOf = [&](uint32_t line) { return places.at(reduced() ? line / 2 : line, start); };

  // Chroma lines of these formats serve several lines of a field, so the formatter needs each field whole.
  if (formatterInfo.chromaFormat != CHROMA_FORMAT_422) {
    planarStruct.reserved40 = fields == Fields::interleaved ? 2 : 1;
    for (uint32_t field = firstField; field <= lastField; ++field) {
      planarStruct.reserved32 = field != (fields == Fields::stacked);
      if (const int status = write(source, field, lineCount / 2, placeOf(field))) return status;
    }
    return FMT_OK;
  }

  // Of words, the formatter itself keeps every second or fourth line. The raster has no line for those left over.
  const uint32_t reduction = reductionOf(formatterInfo.resolution);
  if (reduced() && sampleBytes == 2) return write(source, firstField, lineCount / reduction * reduction, start);

  // Line by line, since the classes differ in where they look for a second one.
  for (uint32_t line = firstField; line < lineCount; line += firstField == lastField ? 2 : 1)
    if (const int status = write(source, line, 1, placeOf(line))) return status;
  return FMT_OK;
}

int COutputFormatter::write(Planes source, uint32_t sourceLine, uint32_t lineCount, LineStart<uint8_t> place) {
  // The last pixel would have no chroma, and some classes would read it from beyond the line.
  if (formatterInfo.width % 2) return FMT_ODD_WIDTH;
  if (wholeRunsOnly && formatterInfo.width % 16) return FMT_UNSUPPORTED;
  // Lines that share chroma are written in pairs. Only a raster of quarter size has no use for one that is left over.
  const bool inPairs =
      formatterInfo.chromaFormat == CHROMA_FORMAT_420 && (sampleBytes == 2 || !planarStruct.reserved36);
  if (inPairs && lineCount % 2 && formatterInfo.resolution != DF_RES_QUARTER) return FMT_UNSUPPORTED;
  const size_t luma = size_t(sourceLine) * sampleBytes * formatterInfo.width;
  const size_t chroma = size_t(sourceLine) * sampleBytes * (formatterInfo.width / 2);
  planarStruct.lsbPlane = place.lowBits;
  return formatter->ExtractInterleavedDataFromPlanarData(source.y + luma, source.cb + chroma, source.cr + chroma,
                                                         place.samples, 0, lineCount, &planarStruct);
}
