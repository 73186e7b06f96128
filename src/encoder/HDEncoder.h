#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "encoder/FrameHandler.h"
#include "encoder/SharedSteps.h"
#include "levels/CodeTables.h"
#include "ratecontrol/BitCounter.h"
#include "ratecontrol/RateModel.h"
#include "threads/Job.h"
#include "threads/JobListMgr.h"
#include "threads/ThreadForeman.h"

// The encoder core. The threads are woken once for a frame, each with a job to take part in it.
class HDEncoder {
 public:
  // Takes a new configuration over; CreateResources must follow.
  void InitializeEncoder(const __EncoderInitialize__struct_t_ &setup);
  // Keeps the record, which is all that InsertMetaData needs, and gives up handlers and threads.
  int InitializeEncoder_MetaData(const __EncoderInitialize__struct_t_ &setup);
  // Makes the jobs and their handlers for a number of threads, at least 1 and at most GetMaxResources.
  void CreateResources(uint32_t threads);
  int CreateThread(uint32_t threads) { return foreman.SetNumOfThreads(threads - 1); }  // the caller's own works along
  // Threads beyond the macroblock rows of a frame have no work.
  uint32_t GetMaxResources() const { return resources.mbRows * pictures(); }

  // Writes exactly the frame size of the compression ID, or returns a status.
  int doEncoding(const uint8_t *input, uint8_t *output);
  // For each thread of the frame at hand. Returns 0 or a status.
  int takePart(encoder::FrameHandler &handler);

  // Puts a list of ancillary packets into the headers of an encoded frame, each into the picture of its line. From the
  // first one that finds no room on they are dropped. Returns 0, KRO_ERROR_NOT_INITIALIZED before any set-up, or
  // KRO_ERROR_METADATA_INSERTION, with the frame unchanged, for an empty list or a packet that fields can't take.
  int InsertMetaData(uint8_t *frame, std::span<const uint8_t> list) const;

  // For debugging; both append to files in the current folder and return 0 or a status. What each macroblock of a
  // raster costs at each scale (ratecontrol::Statistics; KRO_ERROR_SETUP when a file can't be opened), and its
  // coefficients.
  int DumpStats(const uint8_t *input) const;
  int DumpCoefs(const uint8_t *input) const;

 private:
  enum Step { READ_ROWS, CHOOSE_BY_ESTIMATES, COUNT_BITS, CHOOSE_BY_BITS, CHOOSE_BY_MODEL, LAY_OUT, WRITE_ROWS };

  // No frame is encoded until CreateResources.
  void DeleteResources();

  uint32_t pictures() const { return resources.pictures(); }
  uint8_t *pictureStart(uint32_t picture) const { return outputFrame + picture * resources.pictureSize(); }
  uint32_t firstMacroblockOf(uint32_t picture) const { return picture * resources.macroblocksPerPicture(); }

  uint32_t *rowOffsetsOf(uint32_t picture) { return &rowOffsets[picture * (resources.mbRows + 1)]; }
  const uint32_t *rowOffsetsOf(uint32_t picture) const { return &rowOffsets[picture * (resources.mbRows + 1)]; }

  // Macroblock rows are numbered through both pictures of a frame.
  __BitStreamGenJobStruct_t_ outputOf(uint32_t row) const;
  __HDEncMainBodyJobStruct_t_ shareOf(uint32_t share) const {
    return {firstMacroblockOf(share / resources.interleave), share % resources.interleave};
  }
  // Everything of a picture but its macroblock rows: sizes those and places them.
  int layOut(uint32_t picture);
  void PutPictureHeader(uint8_t *header, uint32_t picture) const;
  // Zeros behind the `used` bytes of header and rows, then the trailer, for which they must have left room.
  void PutPictureTrailer(size_t used, uint8_t *start) const;

  encoder::StageResources resources;
  encoder::FrameArrays arrays;
  std::optional<encoder::CodeTables> codes;
  std::optional<ratecontrol::BitCounter> bitCounter;
  std::vector<ratecontrol::RateModel> models;  // one for each picture with RATE_CONTROL_LLLM, else none
  std::vector<uint32_t> rowOffsets;            // of each picture: its macroblock rows and the end of the last one

  const uint8_t *inputFrame = nullptr;
  uint8_t *outputFrame = nullptr;
  encoder::SharedSteps steps;

  std::vector<std::unique_ptr<encoder::FrameHandler>> handlers;  // one per thread
  std::vector<Job> jobs;                                         // likewise
  JobListMgr jobList;
  ThreadForeman foreman;  // last, so that its threads end before what they work on
};
