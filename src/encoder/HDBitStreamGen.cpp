/*
 * Turns the quantised coefficients of a macroblock row into its final bytes. For each macroblock a
 * list of items is made, the items get code numbers, the macroblock's own codes are entered into
 * the table, and the writer looks all of them up in threes. Codes too long for the table are put
 * together on the way. The table and the row buffer change with every row, so an object can serve
 * only one thread at a time.
 */
#include "encoder/HDBitStreamGen.h"

#include <algorithm>

#include "levels/CodeTables.h"

using namespace encoder;

namespace {

constexpr size_t longestBlock = 192;  // bytes: 20 bits for DC, 63 times 23 and 4 for the end

// No packed code equals this, since a code marked as long still has its length in the low bits.
constexpr int32_t longestCode = INT32_MIN;  // has more than 25 bits and is put together when it is needed

// 25 bits and 6 for the length fill 31, which leaves the sign free to mark codes that can't be
// written three at once.
int32_t packed(uint32_t bits, int length) {
  if (length > 25) return longestCode;
  const int32_t code = int32_t(bits << 6 | uint32_t(length));
  return length > 18 ? code | INT32_MIN : code;  // three times 18 bits fit a word beside the 7 that a flush leaves
}

}  // namespace

HDBitStreamGen::HDBitStreamGen(const StageResources &stageResources)
    : resources(stageResources),
      blocks(resources.arrays->blocksPerMacroblock == 12 ? std::span<const CodedBlock>(blocks444) : blocks422),
      row(new uint8_t[resources.mbColumns * blocks.size() * longestBlock + 16]) {
  const CodeTables &tables = *resources.codes;
  for (int level = -storedMost; level <= storedMost; ++level)
    for (int run = 0; level && run <= 62; ++run) {
      const CodeTables::Code code = tables.levelCode(run > 0, level);
      const int runBits = tables.runBits(run);
      // The largest stored level also stands for greater ones, so its code can't be known before
      // the coefficient itself is looked at.
      codes[CodedList::codeNumber(level, run)] =
          std::abs(level) == storedMost
              ? longestCode
              : packed(code.bits << runBits | tables.runCodes[size_t(run)].bits, code.length + runBits);
    }
}

// The size was fixed when the rows were placed, so a row of another size is refused before any
// output is touched. The detour through the buffer matters because the writer stores eight bytes
// at a time and would reach into the next row's place.
int HDBitStreamGen::run(const __BitStreamGenJobStruct_t_ &job) {
  if (EncodeMacroBlocks(job.firstMacroblock) != job.bytes) return KRO_ERROR_OVERFLOW;
  std::memcpy(job.output, row.get(), job.bytes);
  return 0;
}

size_t HDBitStreamGen::EncodeMacroBlocks(uint32_t firstMacroblock) {
  BitWriter writer{row.get()};
  // Prediction starts anew in each row, so rows can be coded in any order and by different
  // threads.
  int predictors[3] = {};
  for (uint32_t m = firstMacroblock; m < firstMacroblock + resources.mbColumns; ++m) {
    CodedList list(*resources.arrays, m * blocks.size(), blocks, resources.arrays->mbLevel[m]);
    list.numberCodes();
    enterOwnCodes(list, m, predictors);
    write(list, m, writer);
  }
  // Zeros up to a multiple of 32 bits: after 5 bytes and 3 held bits, 43 in all, 21 are added to
  // make 64.
  writer.add(0, -(8 * uint32_t(writer.out - row.get()) + writer.held) & 31);
  writer.flush();
  return size_t(writer.out - row.get());
}

// Must run after numberCodes, which works in groups of eight and also puts meaningless numbers at
// the DC items and behind the end of the list.
void HDBitStreamGen::enterOwnCodes(CodedList &list, uint32_t macroblock, int (&predictors)[3]) {
  const FrameArrays &arrays = *resources.arrays;
  const uint32_t converted =
      resources.compressionType == KRO_COMPRESSION_444 && !arrays.colorTransformFlags[macroblock];
  const uint32_t fields = resources.hasFieldModes() && arrays.fieldModeFlags[macroblock];
  // Factor 3 at level 2 gives scale 12. With the field flag set and the lowest bit clear, the
  // header is then 2048 + 24 = 2072.
  const uint32_t scale = uint32_t(arrays.oddFactor[macroblock]) << arrays.mbLevel[macroblock];
  codes[headerCode] = packed(fields << 11 | scale << 1 | converted, macroblockHeaderBits);
  list.code[0] = headerCode;

  const catalogue::Code &endOfBlock = resources.codes->acCodes.endOfBlock();
  for (size_t b = 0; b < blocks.size(); ++b) {
    const int dc = arrays.dc[macroblock * blocks.size() + blocks[b].index];
    int &predictor = predictors[blocks[b].component];
    const uint32_t code = resources.dcDiffCodes[dc - predictor], length = code & 255;
    predictor = dc;
    // The end of the block before comes first.
    codes[dcCode + b] = b ? packed(uint32_t(endOfBlock.bits) << length | code >> 8, int(length) + endOfBlock.length)
                          : packed(code >> 8, int(length));
    list.code[list.dcItem[b]] = uint16_t(dcCode + b);
  }
  // The writer takes three items at a time and may read two beyond the end. This entry stays 0, so
  // it adds no bits.
  list.code[list.count] = list.code[list.count + 1] = noCode;
}

void HDBitStreamGen::write(const CodedList &list, uint32_t macroblock, BitWriter &out) const {
  BitWriter writer = out;  // stays in registers
  for (size_t i = 0; i < list.count; i += 3) {
    const int32_t group[] = {codes[list.code[i]], codes[list.code[i + 1]], codes[list.code[i + 2]]};
    // The result is negative if any of the three is, so one test covers them all.
    if ((group[0] | group[1] | group[2]) >= 0) [[likely]] {
      for (const int32_t code : group) writer.add(uint32_t(code));
      writer.flush();
      continue;
    }
    for (size_t k = 0; k < 3; ++k) {
      if (group[k] != longestCode) {
        writer.add(uint32_t(group[k] & INT32_MAX));
      } else {
        const LongestCode code = putTogether(list, i + k, macroblock);
        writer.add(code.level.bits, uint32_t(code.level.length));
        writer.add(code.run.bits, code.run.length);
      }
      // Flushing after each code keeps long ones within what the word can take between two
      // flushes.
      writer.flush();
    }
  }
  // The other blocks' ends went out with the DC code of the block after them; the last block has
  // none after it.
  const catalogue::Code &endOfBlock = resources.codes->acCodes.endOfBlock();
  writer.add(endOfBlock.bits, endOfBlock.length);
  writer.flush();
  out = writer;
}

// Finds the block as the last one whose DC item isn't behind this item: with DC items 1, 5 and 9,
// item 7 is in the second block. The item before it belongs to the same block, as the DC
// coefficient is always listed, so positions 5 and 9 give a run of 3.
HDBitStreamGen::LongestCode HDBitStreamGen::putTogether(const CodedList &list, size_t item, uint32_t macroblock) const {
  const FrameArrays &arrays = *resources.arrays;
  const int position = list.position[item], run = position - list.position[item - 1] - 1;
  const size_t b = size_t(std::upper_bound(list.dcItem, list.dcItem + blocks.size(), item) - list.dcItem) - 1;
  // The list holds at most 127, so the full magnitude is fetched from the frame and quantised
  // again; only the sign comes from the list.
  const int magnitude =
      magnitudeOf(arrays, macroblock * blocks.size() + blocks[b].index, position) >> arrays.mbLevel[macroblock];
  const int level = list.level[item] < 0 ? -magnitude : magnitude;
  return {resources.codes->levelCode(run > 0, level), resources.codes->runCodes[size_t(run)]};
}
