#pragma once
#include <cstdint>
#include <optional>
#include <vector>

#include "encoder/CodeTables.h"
#include "encoder/HDBitStreamGen.h"
#include "encoder/InputFormatAndFDCTRes.h"
#include "encoder/Stage.h"
#include "ratecontrol/BitCounter.h"
#include "ratecontrol/HDEncMainBody.h"
#include "threads/ThreadForeman.h"

// The encoder core: compresses frames in three stages of parallel jobs. Between two stages no job runs.
class HDEncoder {
 public:
  // Takes a new configuration over; CreateResources must follow.
  void InitializeEncoder(const __EncoderInitialize__struct_t_ &setup);
  // Makes the jobs and their handlers for a number of threads, at least 1 and at most GetMaxResources.
  void CreateResources(uint32_t threads);
  int CreateThread(uint32_t threads) { return foreman.SetNumOfThreads(threads); }
  // Threads beyond the macroblock rows of a frame have no work.
  uint32_t GetMaxResources() const { return resources.mbRows * pictures(); }

  // Writes exactly the frame size of the compression ID, or returns a status.
  int doEncoding(const uint8_t *input, uint8_t *output);

 private:
  // Macroblock rows that are read, and later written, in one go.
  struct Band {
    uint32_t picture, firstRow, rowCount;
  };

  uint32_t pictures() const { return resources.vcid->frameCoded ? 1 : 2; }
  size_t pictureSize() const { return resources.vcid->frameSize / pictures(); }
  uint32_t macroblocksPerPicture() const { return resources.mbRows * resources.mbColumns; }
  uint32_t firstMacroblock(const Band &band) const {
    return band.picture * macroblocksPerPicture() + band.firstRow * resources.mbColumns;
  }
  uint32_t *rowOffsetsOf(uint32_t picture) { return &rowOffsets[picture * (resources.mbRows + 1)]; }
  const uint32_t *rowOffsetsOf(uint32_t picture) const { return &rowOffsets[picture * (resources.mbRows + 1)]; }

  __InputFormattingFDCT_Job__struct_t_ inputOf(const Band &band, const uint8_t *frame) const;
  // Everything of a picture but its macroblock rows: sizes those and places them.
  int layOut(uint8_t *start, uint32_t picture);
  void PutPictureHeader(uint8_t *header, uint32_t picture) const;

  encoder::StageResources resources;
  encoder::FrameArrays arrays;
  std::optional<encoder::CodeTables> codes;
  std::optional<ratecontrol::BitCounter> bitCounter;
  std::vector<Band> bands;
  std::vector<uint32_t> rowOffsets;  // of each picture: its macroblock rows and the end of the last one

  encoder::Stage<InputFormatAndFDCTRes, __InputFormattingFDCT_Job__struct_t_> inputStage;
  encoder::Stage<HDEncMainBody, __HDEncMainBodyJobStruct_t_> rateStage;
  encoder::Stage<HDBitStreamGen, __BitStreamGenJobStruct_t_> codeStage;
  ThreadForeman foreman;  // last, so that its threads end before what they work on
};
