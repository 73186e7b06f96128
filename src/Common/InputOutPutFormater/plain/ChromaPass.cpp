#include "Common/InputOutPutFormater/plain/ChromaPass.h"

#include <algorithm>
#include <array>
#include <utility>

#include "Common/InputOutPutFormater/kernels/BlockOrder.h"

namespace formatters {
namespace {

using Lines = std::array<std::array<int, 8>, 8>;

Lines linesOf(const int16_t *block, ChromaBlock arrangement) {
  Lines lines;
  for (int j = 0; j < 8; ++j)
    for (int i = 0; i < 8; ++i) {
      const int foldedRow = (j < 4 ? j : 7 - j) + i / 4 * 4, foldedColumn = j / 4 * 4 + i % 4;
      lines[j][i] = block[arrangement == ChromaBlock::folded ? 8 * foldedRow + foldedColumn : 8 * j + i];
    }
  return lines;
}

// The lines of the two fields alternate. In each field Cr is sited on the even lines and Cb on the odd ones.
std::pair<int, int> verticalNeighbours(const Lines &lines, int row, int x, bool isCb) {
  const int field = row % 2, line = row / 2 - isCb;
  const int above = std::max(line, 0) / 2, below = std::min((line + 1) / 2, 3);
  return {lines[2 * above + field][x], lines[2 * below + field][x]};
}

// The first four samples of a line belong to a row of the upper block, the others to that row of the lower one.
std::pair<int, int> horizontalNeighbours(const Lines &lines, int row, int x, int run) {
  const int left = row / 8 * 4 + x / 2;
  const bool between = x % 2 && (left + 1) % run;
  return {lines[row % 8][left], lines[row % 8][left + between]};
}

}  // namespace

void widenChromaTo422(int16_t *macroblock, ChromaFormat format, ChromaBlock arrangement, bool splitChromaRuns) {
  const int rounding = arrangement == ChromaBlock::folded;
  for (const bool isCb : {true, false}) {
    int16_t *const blocks = macroblock + (isCb ? usualBlocks.half[0].cb : usualBlocks.half[0].cr);
    const Lines lines = linesOf(blocks, arrangement);
    for (int row = 0; row < 16; ++row)
      for (int x = 0; x < 8; ++x) {
        const auto [a, b] = format == CHROMA_FORMAT_411 ? horizontalNeighbours(lines, row, x, splitChromaRuns ? 4 : 8)
                                                        : verticalNeighbours(lines, row, x, isCb);
        blocks[8 * row + x] = int16_t((a + b + rounding) >> 7 << 6);
      }
  }
}

}  // namespace formatters
