// A second, deliberately plain implementation of the codec, written apart from the library and used to check it:
// one value at a time, no SIMD, no threads, no virtual classes. Clarity beats speed everywhere.
#pragma once
#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <vector>

namespace model {

// The parameters of the create functions, in their order. Encoders have resolution 1.
struct Config {
  uint32_t id, componentType, colorVolumeFlag, componentOrder, rasterMode, resolution, fieldOrder;
  uint32_t rowBytes, interFieldGap, width, height;
};

enum : uint32_t {  // component types
  type8 = 1,
  type10In16 = 4,
  type2_14 = 8,
  type16 = 16,
  typeSplit10 = 64,
  typeV210 = 1024,
  type12In16 = 0x20000
};
enum : uint32_t {  // component orders; those named "open" go with colour volume flag 32
  orderYCbYCr = 1,
  orderCbYCrY = 2,
  orderARGB = 4,
  orderBGRA = 8,
  orderRGB = 64,
  orderBGR = 128,
  orderRGBA = 2048,
  orderABGR = 4096,
  orderYCbCr = 8192,
  orderYCbCrOpen = 16384,
  orderYCbYCrOpen = 32768,
  orderCbYCrYOpen = 65536
};
enum : uint32_t {         // arrangements of lines: the whole frame, or one field of it
  fieldsInterleaved = 1,  // interlaced IDs
  fieldsStacked = 4,
  firstField = 16,
  secondField = 32,
  wholeFrame = 64,  // the others
  firstFieldProgressive = 512,
  secondFieldProgressive = 1024
};

// What the functions of the library return.
enum Status : int {
  done = 0,
  badHeader = -3,
  wrongKind = -4,
  badCodes = -5,
  otherID = -8,
  badAddress = -20,
  badEncoderRowBytes = -22,
  badDecoderRowBytes = -23,
  notOffered = -32,
  unknownID = -1001,
  badCombination = -1002,
  notConfigured = -1004,
  badValue = -1005
};

using Block = std::array<int16_t, 64>;  // 8 x 8, row after row; coefficients: 8 * v + u, v the vertical frequency
// A macroblock: Y0 Y1 Y2 Y3 Cb0 Cb1 Cr0 Cr1, or in 4:4:4 coding R0 R1 G0 G1 B0 B1 R2 R3 G2 G3 B2 B3.
using Blocks = std::array<Block, 12>;

// Where a block lies in its macroblock, in samples of the component.
struct BlockPlace {
  int component, left, top;
};
inline BlockPlace blockPlace(bool codedRGB, int block) {
  if (codedRGB) return {block % 6 / 2, block % 2 * 8, block / 6 * 8};
  if (block < 4) return {0, block % 2 * 8, block / 2 * 8};
  return {block / 2 - 1, 0, block % 2 * 8};
}

// One line: Y, Cb and Cr (chroma half as long in 4:2:2), or R, G and B.
using Components = std::array<std::vector<int16_t>, 3>;
using Lines = std::vector<Components>;

}  // namespace model
