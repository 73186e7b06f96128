// What the three stages of the encoder share about a frame: entries in raster order, the macroblocks of a second field
// picture behind those of the first.
#pragma once
#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <memory>

namespace encoder {

constexpr int levelCount = 8;  // quantiser levels; the scale of level q is 1 << q
constexpr uint32_t macroblockHeaderBits = 12;

// The AC coefficients of a block at scale 1, signed, in scan order; entry 0, the place of the DC coefficient, is 0.
// A coarser level is a right shift of the magnitude, so nothing is quantised twice. Magnitudes end at 127: a block that
// holds a 127 has its magnitudes in full beside.
struct alignas(64) BlockLevels {
  int8_t value[64];
};
struct alignas(64) BlockMagnitudes {
  uint16_t value[64];
};

struct LevelWindow {
  uint8_t low, high;  // the levels whose bits are exact
};

// Bits of a macroblock at every level, without its header.
struct alignas(16) LevelBitCosts {
  uint16_t bits[levelCount];
};

// Uninitialised, aligned for its type; keeps its memory when it is asked for no more than it has.
template <class T>
class Array {
 public:
  void resize(size_t count) {
    if (count > capacity_) {
      items_.reset(new T[count]);
      capacity_ = count;
    }
  }
  T *get() const { return items_.get(); }
  T &operator[](size_t i) const { return items_[i]; }

 private:
  std::unique_ptr<T[]> items_;
  size_t capacity_ = 0;
};

struct FrameArrays {
  int blocksPerMacroblock = 8;  // 12 in 4:4:4 coding

  // By block: macroblock * blocksPerMacroblock + block, in the order of macroblock data.
  Array<BlockLevels> levels;
  Array<uint32_t> magnitudesAt;  // only where `levels` holds a 127: the block's place in `magnitudes`
  Array<int16_t> dc;

  // Those of a macroblock row stand side by side, from its first block's place on: fewer cache lines are touched, and
  // they are read in the order of memory.
  Array<BlockMagnitudes> magnitudes;

  // By macroblock.
  Array<LevelBitCosts> levelBitCosts;  // estimates, then exact inside the window
  Array<uint16_t> mbOverheadBits;      // what every level costs: DC codes and the ends of the blocks
  Array<LevelWindow> levelLimits;
  Array<uint16_t> mbLevel;             // chosen
  Array<uint8_t> oddFactor;            // of the scale, oddFactor << mbLevel; the stored levels are divided by it
  Array<uint16_t> mbBits;              // at that level, without the header
  Array<uint8_t> colorTransformFlags;  // 1: left as RGB
  Array<uint8_t> fieldModeFlags;       // 1: lines regrouped by field

  // Of the macroblocks of a row, with their headers: rows end on a multiple of 4 bytes.
  uint32_t rowBytes(uint32_t firstMacroblock, uint32_t columns) const {
    uint32_t bits = macroblockHeaderBits * columns;
    for (uint32_t m = firstMacroblock; m < firstMacroblock + columns; ++m) bits += mbBits[m];
    return (bits + 31) / 32 * 4;
  }

  void resize(size_t macroblocks, int blocks) {
    blocksPerMacroblock = blocks;
    const size_t blockCount = macroblocks * size_t(blocks);
    levels.resize(blockCount), magnitudesAt.resize(blockCount), magnitudes.resize(blockCount), dc.resize(blockCount);
    levelBitCosts.resize(macroblocks), mbOverheadBits.resize(macroblocks), levelLimits.resize(macroblocks);
    mbLevel.resize(macroblocks), mbBits.resize(macroblocks);
    oddFactor.resize(macroblocks), std::fill_n(oddFactor.get(), macroblocks, 1);
    colorTransformFlags.resize(macroblocks), fieldModeFlags.resize(macroblocks);
  }
};

}  // namespace encoder
