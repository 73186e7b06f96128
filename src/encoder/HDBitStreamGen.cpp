#include "encoder/HDBitStreamGen.h"

#include <smmintrin.h>

#include <algorithm>
#include <span>

#include "encoder/BitWriter.h"
#include "encoder/CodeTables.h"

namespace {

using namespace encoder;

// Blocks in the order in which they are coded, with the predictor of their DC coefficient.
struct CodedBlock {
  uint8_t index, component;
};
constexpr CodedBlock blocks422[] = {{0, 0}, {1, 0}, {4, 1}, {6, 2}, {2, 0}, {3, 0}, {5, 1}, {7, 2}};
constexpr CodedBlock blocks444[] = {{0, 0}, {1, 0}, {2, 1}, {3, 1}, {4, 2},  {5, 2},
                                    {6, 0}, {7, 0}, {8, 1}, {9, 1}, {10, 2}, {11, 2}};

constexpr size_t longestBlock = 192;  // bytes: 20 bits for DC, 63 times 23 and 4 for the end

// Positions of the levels that can be other than 0 when shifted by `level`.
uint64_t codedPositions(const BlockLevels &levels, int level) {
  const __m128i zero = _mm_set1_epi8(char(std::min((1 << level) - 1, 126)));
  uint64_t positions = 0;
  for (int i = 0; i < 4; ++i) {
    const __m128i stored = _mm_load_si128(reinterpret_cast<const __m128i *>(levels.value) + i);
    const int mask = _mm_movemask_epi8(_mm_cmpgt_epi8(_mm_abs_epi8(stored), zero));
    positions |= uint64_t(unsigned(mask)) << 16 * i;
  }
  return positions;
}

struct MacroblockCoder {
  const CodeTables &codes;
  const FrameArrays &arrays;
  BitWriter writer;

  // A coefficient without a short code. Returns false when it is 0 at this level.
  bool writeLong(size_t block, size_t position, size_t run, int level) {
    const int stored = arrays.levels[block].value[position];
    const int magnitude =
        (std::abs(stored) < 127 ? std::abs(stored) : arrays.magnitudes[block].value[position]) >> level;
    if (magnitude == 0) return false;
    const CodeTables::Code code = codes.levelCode(run > 0, stored < 0 ? -magnitude : magnitude);
    writer.flush();
    writer.add(code.bits, uint32_t(code.length));
    writer.add(codes.runCodes[run].bits, uint32_t(codes.runBits(int(run))));
    writer.flush();
    return true;
  }

  void writeLevels(size_t block, uint64_t positions, int level) {
    const int8_t *const stored = arrays.levels[block].value;
    const uint32_t *const shortCodes = codes.shortCodes[0].data();
    const uint16_t *const rows = codes.shortCodeRows[size_t(std::min(level, levelCount - 1))].data();
    size_t behind = ~size_t{0};  // minus the position behind the last coefficient
    while (positions) {
      for (int i = 0; i < 3 && positions; ++i, positions &= positions - 1) {
        const size_t position = size_t(__builtin_ctzll(positions)), run = position + behind;
        const uint32_t code = shortCodes[rows[uint8_t(stored[position])] + run];
        if (code) [[likely]]
          writer.add(code >> 5, code & 31);
        else if (!writeLong(block, position, run, level))
          continue;
        behind = ~position;
      }
      writer.flush();
    }
  }
};

}  // namespace

HDBitStreamGen::HDBitStreamGen(const StageResources &stageResources)
    : resources(stageResources),
      row(new uint8_t[resources.mbColumns * size_t(resources.arrays->blocksPerMacroblock) * longestBlock + 16]) {}

int HDBitStreamGen::run(const __BitStreamGenJobStruct_t_ &job, int) {
  for (uint32_t r = 0; r < job.mbRowCount; ++r) {
    const size_t bytes = EncodeMacroBlocks(job.firstMacroblock + r * resources.mbColumns);
    if (bytes != job.rowOffsets[r + 1] - job.rowOffsets[r]) return KRO_ERROR_OVERFLOW;
    std::memcpy(job.output + job.rowOffsets[r], row.get(), bytes);
  }
  return 0;
}

size_t HDBitStreamGen::EncodeMacroBlocks(uint32_t firstMacroblock) {
  const FrameArrays &arrays = *resources.arrays;
  const std::span<const CodedBlock> blocks =
      arrays.blocksPerMacroblock == 12 ? std::span<const CodedBlock>(blocks444) : blocks422;
  MacroblockCoder coder{*resources.codes, arrays, {row.get()}};
  BitWriter &writer = coder.writer;
  const catalogue::Code endOfBlock = resources.codes->acCodes.endOfBlock();

  int predictors[3] = {};
  for (uint32_t m = firstMacroblock; m < firstMacroblock + resources.mbColumns; ++m) {
    const int level = arrays.mbLevel[m];
    const size_t firstBlock = m * blocks.size();
    uint64_t positions[12];
    for (size_t b = 0; b < blocks.size(); ++b) positions[b] = codedPositions(arrays.levels[firstBlock + b], level);

    const uint32_t converted = resources.compressionType == KRO_COMPRESSION_444 && !arrays.colorTransformFlags[m];
    const uint32_t fields = resources.hasFieldModes() && arrays.fieldModeFlags[m];
    writer.add(fields << 11 | 1u << (level + 1) | converted, 12);
    for (const CodedBlock &b : blocks) {
      const int dc = arrays.dc[firstBlock + b.index];
      const uint32_t code = resources.dcDiffCodes[dc - predictors[b.component]];
      predictors[b.component] = dc;
      writer.add(code >> 8, code & 255);
      writer.flush();
      coder.writeLevels(firstBlock + b.index, positions[b.index], level);
      writer.add(endOfBlock.bits, endOfBlock.length);
    }
  }
  writer.add(0, -(8 * uint32_t(writer.out - row.get()) + writer.held) & 31);
  writer.flush();
  return size_t(writer.out - row.get());
}
