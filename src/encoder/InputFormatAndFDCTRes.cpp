/*
 * Turns one macroblock row of the raster at a time into quantised levels and estimated bits. `run`
 * first fills `macroblocks` with 16-bit samples, either straight from the formatter or, when a
 * resampler exists, by way of two sets of planes. A row coder then goes through that buffer from
 * left to right, transforming each macroblock and handing it to the quantiser. The buffers, the
 * prefetch position and the quantiser's predictors belong to the row in progress, so one object
 * can't work on two rows at once.
 */
#include "encoder/InputFormatAndFDCTRes.h"

#include <algorithm>
#include <new>

#include "Common/InputOutPutFormater/Factory.h"
#include "Common/InputOutPutFormater/simd/InputRows.h"
#include "Common/transforms/ColorKernels.h"
#include "Common/transforms/ForwardKernels.h"
#include "Common/transforms/OptColorConversionDCT.h"
#include "encoder/FieldCoding.h"

using transforms::Short8;

namespace {

// 16 lines of 4:2:2 have 16 luma samples and 8 of each chroma component for a pixel of width: 16 +
// 8 + 8 = 32.
constexpr uint32_t planeSamples = 32;  // of the three planes, for each pixel of width

// Where a 4:4:4 macroblock has the blocks of its first component; those of the others are two and four behind.
constexpr int colourBlocks[] = {0, 1, 6, 7};

std::unique_ptr<CDCTInputFormatter> newFormatter(const __EncoderInitialize__struct_t_ &setup) {
  Factory factory;
  factory.SetCompressedRGB(setup.compressionType == KRO_COMPRESSION_444);
  return factory.NewCDCTInputFormatter(setup.componentType, setup.formatterInfo->colorSpace, setup.colorVolume);
}

// What the codec has no status of its own for is passed on as it is.
int inputStatus(int formatterStatus) {
  const int status = codecStatus(formatterStatus);
  return status == KRO_ERROR_DECODE_MODE ? formatterStatus : status;
}

// Throws, so a failed allocation ends construction and `run` never meets a missing buffer.
void resize(ruk::memory::buffer<short> &buffer, size_t samples) {
  if (!buffer.resize(samples)) throw std::bad_alloc();
}

// Pass by pass: both passes of a deep block are too long a chain for the processor to overlap with the next block's.
template <int Depth, int Count>
void transform(const int16_t *samples, Short8 (&blocks)[Count][8]) {
  transforms::HalfTransformed halves[Count];
  for (int b = 0; b < Count; ++b) {
    Short8 x[8];
    for (int y = 0; y < 8; ++y) x[y] = Short8::load(samples + 64 * b + 8 * y);
    transforms::forwardRows<Depth>(x, halves[b]);
  }
  for (int b = 0; b < Count; ++b) transforms::forwardColumns<Depth>(halves[b], blocks[b]);
}

// Brings coefficients of R, G and B to Y, Cb and Cr. Returns false, with nothing changed, when that would clip one.
bool convertColours(Short8 (&blocks)[12][8]) {
  // Results gather in a copy and replace the blocks only at the end, because a macroblock that
  // clips anywhere must keep all its original coefficients.
  Short8 converted[12][8], clamped(0);
  // Block 7, for example, is converted together with blocks 9 and 11.
  for (const int b : colourBlocks)
    for (int v = 0; v < 8; ++v) {
      const transforms::Colours c = transforms::toYCbCr({blocks[b][v], blocks[b + 2][v], blocks[b + 4][v]}, clamped);
      for (int i = 0; i < 3; ++i) converted[b + 2 * i][v] = c[size_t(i)];
    }
  // `clamped` has gathered marks from all 32 conversions; one bit set in it is enough to refuse
  // the macroblock.
  if (!_mm_testz_si128(clamped.v, clamped.v)) return false;
  std::copy_n(&converted[0][0], 12 * 8, &blocks[0][0]);
  return true;
}

}  // namespace

// The constructor uses its formatter without testing for null, so a setup has to pass here first.
bool InputFormatAndFDCTRes::canRead(const __EncoderInitialize__struct_t_ &setup) {
  return newFormatter(setup) != nullptr;
}

// Keeps a reference to the resources, which must therefore outlive this object.
InputFormatAndFDCTRes::InputFormatAndFDCTRes(const encoder::StageResources &stageResources)
    : resources(stageResources), quantiser(resources), formatter(newFormatter(resources)) {
  // With 120 columns of 8 blocks this makes 120 * 8 * 64 = 61440 samples.
  resize(macroblocks, size_t(resources.mbColumns) * size_t(resources.arrays->blocksPerMacroblock) * 64);
  // A copy, so that the shared description keeps its own `planeLines`.
  FormatterInfo_t raster = *resources.formatterInfo;
  raster.planeLines = 16;  // the planes below hold one macroblock row
  formatter->InputDataFormatSetParameters(&raster);
  if (!resources.resample) return;
  resampler = Factory().NewResampler(DF_RES_FULL);
  resampler->SetResamplerParameters(resources.resampleData);
  resize(fullWidthPlanes, planeSamples * resources.formatterInfo->width);
  resize(codedWidthPlanes, planeSamples * 16 * resources.mbColumns);
}

// With 34 rows in a picture and 120 columns, row 40 is row 6 of picture 1, and its first
// macroblock is 40 * 120 = 4800. Macroblock numbers run on through the frame, while the last-row
// mark is set once in each picture.
__InputFormattingFDCT_Job__struct_t_ InputFormatAndFDCTRes::jobFor(const uint8_t *raster, uint32_t row) const {
  const uint32_t picture = row / resources.mbRows, rowOfPicture = row % resources.mbRows;
  const LineStart start = resources.geometry.row(raster, picture, rowOfPicture);
  return {start.samples, start.lowBits, uint32_t(resources.geometry.rowStride()), row * resources.mbColumns,
          rowOfPicture + 1 == resources.mbRows};
}

int InputFormatAndFDCTRes::run(const __InputFormattingFDCT_Job__struct_t_ &job) {
  const InPutFormattingStruct record{job.lastOfPicture, job.lsbSource};
  const int status = resampler ? readNarrowedRow(job.source, record) : readRow(job.source, record);
  // A row that couldn't be read leaves here before the quantiser has stored anything for it.
  if (status) return status;

  // After the last row of a picture there is no next row at this distance, so the prefetches go
  // over the present one again.
  ahead = job.lastOfPicture ? job.source : job.source + job.sourceMBRowBytes;
  // Rounded down, so a few bytes at the end of the next row may stay unfetched.
  aheadStep = job.sourceMBRowBytes / resources.mbColumns;
  const bool rgb = resources.compressionType == KRO_COMPRESSION_444;
  // The depth becomes a template argument here, once for the row; what is neither 8 nor 10 is
  // taken as 12.
  if (resources.bitDepth == 8)
    codeRow<8>(job.firstMacroblock);
  else if (resources.bitDepth == 10)
    rgb ? codeRGBRow<10>(job.firstMacroblock) : codeRow<10>(job.firstMacroblock);
  else
    rgb ? codeRGBRow<12>(job.firstMacroblock) : codeRow<12>(job.firstMacroblock);
  return KRO_SUCCESS;
}

// Repeats the transform in place over the samples that `run` left in `macroblocks`. A second call
// would transform coefficients instead of samples.
std::span<const int16_t> InputFormatAndFDCTRes::coefficientsOf(const __InputFormattingFDCT_Job__struct_t_ &job) {
  const Factory factory;
  const std::unique_ptr<CForwardDCT> forward = resources.bitDepth == 8    ? factory.NewCForwardDCT8Bit()
                                               : resources.bitDepth == 10 ? factory.NewCForwardDCT10Bit()
                                                                          : factory.NewCForwardDCT12Bit();
  DCTInfo_t info;
  info.blocksPerMB = uint32_t(resources.getNumDCTBlocksInMB());
  forward->SetForwardDCTParameters(&info);
  forward->SetForwardDCTFunc(1);
  forward->ForwardDCT(macroblocks.data, macroblocks.data, uint16_t(resources.mbColumns), nullptr, nullptr);

  const size_t size = 64 * info.blocksPerMB;
  for (uint32_t m = 0; resources.compressionType == KRO_COMPRESSION_444 && m < resources.mbColumns; ++m) {
    // A set flag means that `codeRGBRow` left the macroblock in RGB, so it stays unconverted here
    // too.
    if (resources.arrays->colorTransformFlags[job.firstMacroblock + m]) continue;
    _zelBool clamped;
    // The answer in `clamped` can be ignored: a clear flag says that `convertColours` has already
    // succeeded for this macroblock.
    OptColorConversionDCT().RGB2YCbCr_enc(macroblocks.data + m * size, macroblocks.data + m * size, 1, &clamped);
  }
  return {macroblocks.data, resources.mbColumns * size};
}

void InputFormatAndFDCTRes::fetchAhead() {
  // One prefetch for every 64 bytes, the size of a cache line. A row of 81920 bytes in 120 columns
  // gives steps of 682 bytes, hence 11 prefetches.
  for (uint32_t i = 0; i < aheadStep; i += 64) _mm_prefetch(ahead + i, _MM_HINT_T1);
  ahead += aheadStep;
}

int InputFormatAndFDCTRes::readRow(const uint8_t *source, const InPutFormattingStruct &record) {
  const FormatterInfo_t &info = *resources.formatterInfo;
  // The first call takes the width in pixels, for pictures that don't fill their macroblocks; the
  // second takes a number of whole macroblocks, such as 1920 / 16 = 120.
  if (info.width % 16 || info.height % 2)
    return inputStatus(formatter->ExtractMBDataFromInterleavedData2(source, macroblocks.data, info.width, &record));
  return inputStatus(formatter->ExtractMBDataFromInterleavedData(source, macroblocks.data, info.width / 16, &record));
}

int InputFormatAndFDCTRes::readNarrowedRow(const uint8_t *source, const InPutFormattingStruct &record) {
  // Unpacks 16 lines at full width, which the resampler then narrows to the coded width. Only the
  // formatter's status needs translating; the resampler's is returned unchanged.
  if (const int status = formatter->ExtractPlanarDataFromInterleavedData(source, fullWidthPlanes.data, 0, 16, &record))
    return inputStatus(status);
  const FilterStruct lines;
  if (const int status = resampler->Resample(fullWidthPlanes.data, codedWidthPlanes.data, nullptr, &lines))
    return status;
  GetMBDataFromPlannarData();
  return KRO_SUCCESS;
}

void InputFormatAndFDCTRes::GetMBDataFromPlannarData() {
  // The planes have 10-bit samples, whatever the coded depth.
  const __m128i excess = _mm_cvtsi32_si128(resources.bitDepth == 8 ? 2 : 0);
  const auto load = [excess](const short *p) {
    // For 8-bit coding, 940 becomes 235. The shift is arithmetic, so negative samples keep their
    // sign.
    return formatters::Words(_mm_sra_epi16(__m128i(formatters::load(p)), excess));
  };
  const size_t columns = resources.mbColumns;
  // The three planes lie one behind the other: 16 lines of 16 luma samples for each column, then
  // 16 lines of 8 for Cb and as many for Cr.
  const short *const luma = codedWidthPlanes.data, *const cb = luma + 256 * columns, *const cr = cb + 128 * columns;
  for (size_t line = 0; line < 16; ++line)
    for (size_t m = 0; m < columns; ++m) {
      const size_t at = 8 * (line * columns + m);
      formatters::storeRow({{load(luma + 2 * at), load(luma + 2 * at + 8)}, load(cb + at), load(cr + at)},
                           macroblocks.data, int(m), int(line));
    }
}

template <int Depth>
void InputFormatAndFDCTRes::codeRow(uint32_t firstMacroblock) {
  // Clears the DC predictors, so that a row depends on no other row.
  quantiser.beginRow(firstMacroblock);
  int16_t *samples = macroblocks.data;
  for (uint32_t m = firstMacroblock; m < firstMacroblock + resources.mbColumns; ++m, samples += 8 * 64) {
    fetchAhead();
    // Has to come before the transform, since it works on samples and receives them writable.
    if (resources.hasFieldModes())
      encoder::IdentifyMBCodingModeYUV422_SSE2(samples, 1, &resources.arrays->fieldModeFlags[m]);
    Short8 blocks[8][8];
    transform<Depth>(samples, blocks);
    quantiser.quantise(blocks, m);
  }
}

template <int Depth>
void InputFormatAndFDCTRes::codeRGBRow(uint32_t firstMacroblock) {
  quantiser.beginRow(firstMacroblock);
  const int16_t *samples = macroblocks.data;
  for (uint32_t m = firstMacroblock; m < firstMacroblock + resources.mbColumns; ++m, samples += 12 * 64) {
    fetchAhead();
    Short8 blocks[12][8];
    transform<Depth>(samples, blocks);
    // The conversion happens inside this condition and changes `blocks` before they are quantised.
    // The flag is 1 when they stay RGB, either by request or because converting would clip.
    resources.arrays->colorTransformFlags[m] = resources.skipColorTransform || !convertColours(blocks);
    quantiser.quantise(blocks, m);
  }
}
