#pragma once
#include <memory>

#include "encoder/StageHandler.h"
#include "encoder/StageRecords.h"

// The last stage: writes the codes of macroblock rows.
class HDBitStreamGen : public encoder::StageHandler<__BitStreamGenJobStruct_t_> {
 public:
  explicit HDBitStreamGen(const encoder::StageResources &resources);

 protected:
  int run(const __BitStreamGenJobStruct_t_ &job, int identifier) override;

 private:
  // Codes the row that begins with this macroblock into `row` and returns its bytes, a multiple of 4.
  size_t EncodeMacroBlocks(uint32_t firstMacroblock);

  const encoder::StageResources &resources;
  std::unique_ptr<uint8_t[]> row;  // takes the longest possible row, so that nothing is written beyond a row's place
};
