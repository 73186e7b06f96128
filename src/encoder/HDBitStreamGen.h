#pragma once
#include <array>
#include <memory>

#include "encoder/BitWriter.h"
#include "encoder/CodedList.h"
#include "levels/CodeTables.h"
#include "levels/StageRecords.h"

// The last stage: writes the codes of macroblock rows.
class HDBitStreamGen {
 public:
  explicit HDBitStreamGen(const encoder::StageResources &stageResources);

  // Returns 0 or a status.
  int run(const __BitStreamGenJobStruct_t_ &job);

 private:
  // Codes the row that begins with this macroblock into `row` and returns its bytes, a multiple of 4.
  size_t EncodeMacroBlocks(uint32_t firstMacroblock);
  void enterOwnCodes(encoder::CodedList &list, uint32_t macroblock, int (&predictors)[3]);
  void write(const encoder::CodedList &list, uint32_t macroblock, encoder::BitWriter &out) const;

  struct LongestCode {
    encoder::CodeTables::Code level;
    catalogue::Code run;
  };
  LongestCode putTogether(const encoder::CodedList &list, size_t item, uint32_t macroblock) const;

  const encoder::StageResources &resources;
  const std::span<const encoder::CodedBlock> blocks;
  std::unique_ptr<uint8_t[]> row;  // takes the longest possible row, so that nothing is written beyond a row's place

  // Every code of a macroblock, bits << 6 | length: first those of coefficients by their number, then the current
  // macroblock's own ones: header, DC differences, and nothing. Three that aren't negative can be written at once.
  static constexpr size_t headerCode = encoder::CodedList::codeNumbers, dcCode = headerCode + 1, noCode = dcCode + 12;
  std::array<int32_t, noCode + 1> codes{};
};
