/*
 * Sets up the encoder and takes a frame through its steps. A configuration fills the shared
 * resources, then handlers and jobs are made, one per thread, and for each frame every thread
 * walks through the same sequence of steps, taking pieces of each. Rows are read, levels chosen,
 * pictures laid out and rows written; each step builds on the arrays or offsets that earlier ones
 * left. Handlers refer to the resources of this object, so these must outlive them.
 */
#include "encoder/HDEncoder.h"

#include <algorithm>
#include <cstring>
#include <numeric>

#include "Common/types/FormatterInfo.h"
#include "Common/types/PictureHeader.h"
#include "encoder/DefaultFloatingPoint.h"
#include "encoder/FitPicture.h"

void HDEncoder::InitializeEncoder(const __EncoderInitialize__struct_t_ &setup) {
  DeleteResources();  // their buffers have the sizes of the configuration before
  // Replaces only the part that comes from outside; the pointers and sizes beside it are set
  // below.
  static_cast<__EncoderInitialize__struct_t_ &>(resources) = setup;
  codes.emplace(*setup.vcid);
  resources.codes = &*codes;
  bitCounter.emplace(*codes);
  resources.bitCounter = &*bitCounter;
  // Points into the middle of the table, so that negative differences can be used as an index
  // directly.
  resources.dcDiffCodes = &codes->dcCodes[encoder::CodeTables::dcRange];
  resources.arrays = &arrays;
  resources.mbRows = setup.formatterInfo->mbRows;
  resources.mbColumns = setup.formatterInfo->mbColumns;

  const uint32_t macroblocks = pictures() * resources.macroblocksPerPicture();
  arrays.resize(macroblocks, resources.getNumDCTBlocksInMB());
  rowOffsets.resize(pictures() * (resources.mbRows + 1));
  models.clear();
  // The models are given the resources, so they are made once sizes and arrays are in place.
  if (setup.rateControlType != RATE_CONTROL_LLLM) return;
  for (uint32_t picture = 0; picture < pictures(); ++picture)
    models.emplace_back(resources, firstMacroblockOf(picture));
}

// Without handlers, doEncoding returns KRO_ERROR_NOT_INITIALIZED from here on.
int HDEncoder::InitializeEncoder_MetaData(const __EncoderInitialize__struct_t_ &setup) {
  resources.vcid = setup.vcid;
  DeleteResources();
  return foreman.SetNumOfThreads(0);
}

void HDEncoder::DeleteResources() {
  // The list was given the addresses of the handlers, so it is emptied before they are destroyed.
  jobList.Clear();
  handlers.clear();
}

void HDEncoder::CreateResources(uint32_t threads) {
  // An odd number of threads can share each of two pictures. A model needs its whole picture.
  const uint32_t shares = threads % pictures() ? threads : threads / pictures();
  // For two pictures, 6 threads make 3 shares of each and 5 threads make 5 of each, 10 in all. The
  // bit budget is divided by the same number.
  resources.interleave = resources.rateControlType == RATE_CONTROL_LLLM ? 1 : shares;
  resources.targetBits = resources.vcid->bitBudget / resources.interleave;
  // The second number is the most pieces that any step has, be they rows or shares.
  steps.resize(threads, pictures() * std::max(resources.mbRows, resources.interleave));

  DeleteResources();
  // All jobs exist before the first address is taken, since a growing vector would move them.
  jobs.assign(threads, {});
  for (Job &job : jobs) {
    handlers.push_back(std::make_unique<encoder::FrameHandler>(*this, uint32_t(handlers.size()), resources));
    Job *newJob = &job;
    IJobHandler *handler = handlers.back().get();
    jobList.SetCodecJob(&newJob, 1);
    jobList.SetJobResources(&handler, 1);
  }
}

// Valid only after layOut has placed the picture. With 68 rows to a picture, row 70 is row 2 of
// the second one, and its size is the distance to the next offset.
__BitStreamGenJobStruct_t_ HDEncoder::outputOf(uint32_t row) const {
  const uint32_t picture = row / resources.mbRows;
  const uint32_t *const offset = rowOffsetsOf(picture) + row % resources.mbRows;
  uint8_t *const firstRow = pictureStart(picture) + resources.headerSize();
  return {firstRow + offset[0], offset[1] - offset[0], row * resources.mbColumns};
}

int HDEncoder::layOut(uint32_t picture) {
  const uint32_t first = firstMacroblockOf(picture);
  uint32_t *const offsets = rowOffsetsOf(picture);
  if (!encoder::fitPicture(resources, first, resources.spaceForRows(), offsets)) {
    const uint16_t *const bits = &arrays.mbBits[first];
    const uint64_t fewestBits = std::accumulate(bits, bits + resources.macroblocksPerPicture(), uint64_t{0});
    // Either the macroblocks' bits alone exceed the budget, or they keep to it and just the placed
    // rows are too large for their space.
    return fewestBits > resources.vcid->bitBudget ? KRO_ERROR_BIT_COST : KRO_ERROR_OVERFLOW;
  }
  PutPictureHeader(pictureStart(picture), picture);
  PutPictureTrailer(resources.headerSize() + offsets[resources.mbRows], pictureStart(picture));
  return 0;
}

void HDEncoder::PutPictureTrailer(size_t used, uint8_t *start) const {
  const uint32_t trailer = __builtin_bswap32(pictureHeader::Picture_Trailer_Encode);
  const size_t end = resources.pictureSize() - sizeof trailer;
  // The length is unsigned, so `used` beyond `end` would wrap around to a huge one.
  std::memset(start + used, 0, end - used);
  std::memcpy(start + end, &trailer, sizeof trailer);
}

int HDEncoder::doEncoding(const uint8_t *input, uint8_t *output) {
  if (handlers.empty()) return KRO_ERROR_NOT_INITIALIZED;
  inputFrame = input, outputFrame = output;
  steps.restart();
  // A single thread needs neither job list nor foreman.
  if (handlers.size() == 1) return takePart(*handlers[0]);
  jobList.refresh();
  foreman.SetCodecJob(&jobList);
  const int result = foreman.ExecuteJob(ERROR_MODE_STOP, 0);
  // A status from the steps takes precedence over the foreman's result.
  return steps.status() ? steps.status() : result;
}

// Run by every thread of a frame at once, with its own handler. The pieces are numbered through
// both pictures: with an interleave of 3, share 4 is share 1 of the second picture.
int HDEncoder::takePart(encoder::FrameHandler &handler) {
  const encoder::DefaultFloatingPoint mode;
  const uint32_t rows = pictures() * resources.mbRows, shares = pictures() * resources.interleave;
  const auto take = [&](int step, uint32_t pieces, auto work) { steps.take(step, handler.number, pieces, work); };
  take(READ_ROWS, rows, [&](uint32_t row) { return handler.input.run(handler.input.jobFor(inputFrame, row)); });
  if (resources.rateControlType == RATE_CONTROL_LLLM) {
    take(CHOOSE_BY_MODEL, pictures(),
         [&](uint32_t picture) { return handler.rateControl.chooseByModel(models[picture]); });
  } else {
    // The comma drops the call's result and reports 0, so this step can't fail the frame.
    take(CHOOSE_BY_ESTIMATES, shares,
         [&](uint32_t share) { return handler.rateControl.chooseByEstimates(shareOf(share)), 0; });
    take(COUNT_BITS, rows, [&](uint32_t row) { return handler.rateControl.ComputeBitCosts(row), 0; });
    // A share beyond its budget fails nothing: the picture as a whole has to fit.
    take(CHOOSE_BY_BITS, shares, [&](uint32_t share) { return handler.rateControl.chooseByBits(shareOf(share)), 0; });
  }
  // Needs the final levels and bits of the whole picture, and has to come before the rows are
  // written, because outputOf reads the offsets it leaves.
  take(LAY_OUT, pictures(), [&](uint32_t picture) { return layOut(picture); });
  take(WRITE_ROWS, rows, [&](uint32_t row) { return handler.rowCoder.run(outputOf(row)); });
  return steps.status();
}
