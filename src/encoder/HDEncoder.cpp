#include "encoder/HDEncoder.h"

#include <algorithm>
#include <cstring>

#include "Common/types/FormatterInfo.h"
#include "Common/types/PictureHeader.h"
#include "encoder/FitPicture.h"

void HDEncoder::InitializeEncoder(const __EncoderInitialize__struct_t_ &setup) {
  static_cast<__EncoderInitialize__struct_t_ &>(resources) = setup;
  codes.emplace(*setup.vcid);
  resources.codes = &*codes;
  bitCounter.emplace(*codes);
  resources.bitCounter = &*bitCounter;
  resources.dcDiffCodes = &codes->dcCodes[encoder::CodeTables::dcRange];
  resources.arrays = &arrays;
  resources.interlaced = setup.vcid->interlaced;
  resources.mbRows = setup.formatterInfo->mbRows;
  resources.mbColumns = setup.formatterInfo->mbColumns;

  const uint32_t macroblocks = pictures() * macroblocksPerPicture();
  arrays.resize(macroblocks, setup.compressionType == KRO_COMPRESSION_444 ? 12 : 8);
  rowOffsets.resize(pictures() * (resources.mbRows + 1));
}

void HDEncoder::CreateResources(uint32_t threads) {
  // An odd number of threads can share each of two pictures.
  resources.interleave = threads % pictures() ? threads : threads / pictures();
  resources.targetBits = resources.vcid->bitBudget / resources.interleave;
  steps.resize(threads, pictures() * std::max(resources.mbRows, resources.interleave));

  jobList.Clear();
  handlers.clear();
  jobs.assign(threads, {});
  for (Job &job : jobs) {
    handlers.push_back(std::make_unique<encoder::FrameHandler>(*this, uint32_t(handlers.size()), resources));
    Job *newJob = &job;
    IJobHandler *handler = handlers.back().get();
    jobList.SetCodecJob(&newJob, 1);
    jobList.SetJobResources(&handler, 1);
  }
}

__InputFormattingFDCT_Job__struct_t_ HDEncoder::inputOf(uint32_t row) const {
  const uint32_t picture = row / resources.mbRows, rowOfPicture = row % resources.mbRows;
  const LineStart start = resources.geometry.row(inputFrame, picture, rowOfPicture);
  return {start.samples, start.lowBits, uint32_t(resources.geometry.rowStride()), row * resources.mbColumns,
          rowOfPicture + 1 == resources.mbRows};
}

__BitStreamGenJobStruct_t_ HDEncoder::outputOf(uint32_t row) const {
  const uint32_t picture = row / resources.mbRows;
  const uint32_t *const offset = rowOffsetsOf(picture) + row % resources.mbRows;
  uint8_t *const firstRow = pictureStart(picture) + catalogue::headerSizeFor(resources.vcid->height);
  return {firstRow + offset[0], offset[1] - offset[0], row * resources.mbColumns};
}

int HDEncoder::layOut(uint32_t picture) {
  uint8_t *const start = pictureStart(picture);
  const uint32_t headerSize = catalogue::headerSizeFor(resources.vcid->height);
  const uint32_t endMarker = __builtin_bswap32(pictureHeader::endMarker);
  const size_t space = pictureSize() - headerSize - sizeof endMarker;
  uint32_t *const offsets = rowOffsetsOf(picture);
  if (!encoder::fitPicture(resources, picture * macroblocksPerPicture(), space, offsets)) return KRO_ERROR_OVERFLOW;

  PutPictureHeader(start, picture);
  const uint32_t used = offsets[resources.mbRows];
  std::memset(start + headerSize + used, 0, space - used);
  std::memcpy(start + headerSize + space, &endMarker, sizeof endMarker);
  return 0;
}

int HDEncoder::doEncoding(const uint8_t *input, uint8_t *output) {
  inputFrame = input, outputFrame = output;
  steps.restart();
  if (handlers.size() == 1) return takePart(*handlers[0]);
  jobList.refresh();
  foreman.SetCodecJob(&jobList);
  const int result = foreman.ExecuteJob(ERROR_MODE_STOP, 0);
  return steps.status() ? steps.status() : result;
}

int HDEncoder::takePart(encoder::FrameHandler &handler) {
  const uint32_t rows = pictures() * resources.mbRows, shares = pictures() * resources.interleave;
  const auto take = [&](int step, uint32_t pieces, auto work) { steps.take(step, handler.number, pieces, work); };
  take(READ_ROWS, rows, [&](uint32_t row) { return handler.input.run(inputOf(row)); });
  take(CHOOSE_BY_ESTIMATES, shares,
       [&](uint32_t share) { return handler.rateControl.chooseByEstimates(shareOf(share)), 0; });
  take(COUNT_BITS, rows, [&](uint32_t row) { return handler.rateControl.ComputeBitCosts(row), 0; });
  take(CHOOSE_BY_BITS, shares, [&](uint32_t share) { return handler.rateControl.chooseByBits(shareOf(share)); });
  take(LAY_OUT, pictures(), [&](uint32_t picture) { return layOut(picture); });
  take(WRITE_ROWS, rows, [&](uint32_t row) { return handler.rowCoder.run(outputOf(row)); });
  return steps.status();
}
