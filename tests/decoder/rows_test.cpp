/*
 * Checks the row reader against the reference model. Random macroblocks are written as a row by
 * the model, read back by readRow into Blocks, and compared with the model's own dequantised
 * values in coded order. A second test cuts rows short and expects the reader to report damage.
 */
#include <gtest/gtest.h>

#include <random>

#include "decoder/RowReader.h"
#include "kro/catalogue.h"
#include "reference/stream.h"

namespace {

using decoder::Coding422;
using decoder::Coding444;

// Keeps the blocks as they come.
struct Blocks {
  bool fieldModes = false;
  std::vector<model::Block> blocks = {};
  std::vector<bool> flat = {};
  // The shift drops the lowest bit. With field modes only ten bits of the rest are the scale: a
  // header of 2053 gives 1026, and & 1023 leaves 2.
  uint32_t scaleOf(int, uint32_t header) const { return fieldModes ? header >> 1 & 1023 : header >> 1; }
  void finish(int, uint32_t, int16_t *block, bool isFlat) {
    std::copy_n(block, 64, blocks.emplace_back().begin());
    // Comes after the copy, as it wipes the caller's block except for index 0.
    std::fill_n(block + 1, 63, int16_t{0});
    flat.push_back(isFlat);
  }
};

// Depth and coding are template arguments, so each combination needs its own call. RGB is asked
// first and takes the 10-bit reader whatever r.depth is. A negative result means a damaged row.
bool read(const model::Record &r, const std::vector<uint8_t> &row, int columns, Blocks &out) {
  const decoder::RowTables tables(*find_vcid_struct(uint16_t(r.id)), false);
  const uint8_t *end = row.data() + row.size();
  if (r.codedRGB) return decoder::readRow<10, Coding444, Blocks &>(tables, row.data(), end, columns, out) >= 0;
  if (r.depth == 8) return decoder::readRow<8, Coding422, Blocks &>(tables, row.data(), end, columns, out) >= 0;
  return decoder::readRow<10, Coding422, Blocks &>(tables, row.data(), end, columns, out) >= 0;
}

// Blocks from empty to full, with levels from 1 to the largest; scales that encoders write and others.
std::vector<model::Macroblock> randomRow(const model::Record &r, int columns, std::mt19937 &random) {
  const auto below = [&random](int limit) { return int(random() % unsigned(limit)); };
  std::vector<model::Macroblock> row(columns);
  for (model::Macroblock &mb : row) {
    // Three in four scales are powers of two from 1 to 128. The others span all ten or eleven bits
    // that scaleOf can return.
    mb.scale = below(4) ? 1 << below(8) : below(model::hasFieldModes(r) ? 1024 : 2048);
    for (int b = 0; b < model::blockCount(r); ++b) {
      // Density runs from 0 to 128. At 0 the block has nothing past index 0, and from 64 on every
      // position is filled. With a depth of 8, bits goes up to 10 and levels up to 1024.
      const int density = below(3) * below(65), bits = 1 + below(r.depth + 2);
      mb.block[b][0] = int16_t(below(model::codedRange(r)) - model::codedRange(r) / 2);
      for (int i = 1; i < 64; ++i) {
        const int level = 1 + below(1 << bits);
        if (below(64) < density) mb.block[b][i] = int16_t(below(2) ? -level : level);
      }
    }
  }
  return row;
}

TEST(Rows, ReadWhatTheModelWrites) {
  std::mt19937 random(1);
  for (const model::Record &listed : model::records()) {
    const model::Record r = model::findRecord(listed.id, 256, 120);
    for (int columns : {1, 2, 30}) {
      const std::vector<model::Macroblock> row = randomRow(r, columns, random);
      const std::vector<uint8_t> bytes = model::writeRow(r, row.data(), columns, columns == 2);
      Blocks got{model::hasFieldModes(r)};
      ASSERT_TRUE(read(r, bytes, columns, got)) << r.id;
      size_t at = 0;
      for (const model::Macroblock &mb : row) {
        const model::Blocks expected = model::dequantise(r, mb);
        for (int b : model::codedOrder(r)) {
          const model::Block &block = got.blocks.at(at);
          // Each side is indexed through its own scan table, so the two have to agree by scan
          // index, not in how they store a block.
          for (int k = 0; k < 64; ++k)
            ASSERT_EQ(block[IZigZag88[k]], expected[b][model::zigzag()[k]])
                << r.id << ", block " << at << ", scan index " << k << ", scale " << mb.scale;
          // Index 0 is left out: a block with nothing but its first value is flat.
          const bool flat = std::all_of(&mb.block[b][1], mb.block[b].end(), [](int level) { return level == 0; });
          ASSERT_EQ(got.flat[at++], flat);
        }
      }
    }
  }
}

// Rows cut anywhere are damaged, and nothing behind their end is read.
TEST(Rows, EndAsDamagedWhereTheirBytesEnd) {
  std::mt19937 random(2);
  for (uint32_t id : {1238, 1235, 1256}) {
    const model::Record r = model::findRecord(id);
    const std::vector<uint8_t> whole = model::writeRow(r, randomRow(r, 4, random).data(), 4);
    // Tries every size up to 50, then takes growing steps, such as 3 bytes at 100, to keep long
    // rows quick. Each cut removes more than four bytes.
    for (size_t size = 1; size + 4 < whole.size(); size += 1 + size / 50) {
      Blocks got;
      // The copy has exactly the cut size, so the rest of the row doesn't lie behind its end.
      EXPECT_FALSE(read(r, std::vector<uint8_t>(whole.begin(), whole.begin() + long(size)), 4, got)) << size;
    }
  }
}

}  // namespace
