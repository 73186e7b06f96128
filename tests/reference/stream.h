// Compressed frames: reads them as a decoder must, writes them with any content, and checks those of an encoder.
// Macroblocks hold quantised levels here; dequantise() makes them coefficients.
#pragma once
#include <cstdlib>

#include "tables.h"

namespace model {

struct Macroblock {
  int scale = 0;      // quantiser scale
  bool flag = false;  // coefficients held as Y, Cb, Cr (4:4:4 coding), or lines regrouped by field (1260)
  Blocks block{};     // levels in natural order, and the DC coefficient
};
struct Picture {
  int columns, rows;  // macroblocks
  std::vector<Macroblock> mbs;
};
using Pictures = std::vector<Picture>;  // of one frame: one, or one for each field

// What a picture header says beyond the record.
struct HeaderChoice {
  int width = 0;  // 0: the coded width; an encoder that narrows a thin raster writes the full width
  int depth = 0;  // 0: the record's
  int colorVolume = 0;
};

// ---- layout -------------------------------------------------------------------------------------------

inline bool hasFieldModes(const Record &r) { return r.id == 1260; }
inline int pictureCount(const Record &r) { return r.fieldPictures ? 2 : 1; }
inline size_t pictureSize(const Record &r) { return r.frameSize / size_t(pictureCount(r)); }
inline int pictureLines(const Record &r) { return r.height / pictureCount(r); }
inline int blockCount(const Record &r) { return r.codedRGB ? 12 : 8; }

inline Picture emptyPicture(const Record &r) {
  Picture p{(r.width + 15) / 16, (pictureLines(r) + 15) / 16, {}};
  p.mbs.resize(size_t(p.columns * p.rows));
  return p;
}

// Blocks in the order in which they are coded. Each component has a DC predictor of its own.
inline const std::vector<int> &codedOrder(const Record &r) {
  static const std::vector<int> c422{0, 1, 4, 6, 2, 3, 5, 7}, c444{0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11};
  return r.codedRGB ? c444 : c422;
}

// Natural position (8 * v + u) of each scan index.
inline const std::array<int, 64> &zigzag() {
  static const std::array<int, 64> order = [] {
    std::array<int, 64> positions{};
    for (int diagonal = 0, k = 0; diagonal < 15; ++diagonal)
      for (int i = 0; i <= diagonal; ++i) {
        const int v = diagonal % 2 ? i : diagonal - i, u = diagonal - v;
        if (v < 8 && u < 8) positions[k++] = 8 * v + u;
      }
    return positions;
  }();
  return order;
}

inline const std::array<int, 64> &weights(const Record &r, int block) {
  return r.codedRGB || block < 4 ? r.codes->lumaWeights : r.codes->chromaWeights;
}

// ---- dequantisation -----------------------------------------------------------------------------------

// Coefficients and levels have codes up to this magnitude.
inline int codedRange(const Record &r) { return 4 << r.depth; }

inline int quantiserShift(const Record &r) { return r.codedRGB || r.id == 1271 ? 5 : 13 - r.depth; }

inline int16_t dequantise(int level, int weight, int scale, int shift) {
  const int product = weight * scale, divisor = 1 << shift;
  const int value = (std::abs(level) * product + product / 2 + (product == divisor ? 0 : divisor / 2)) >> shift;
  return int16_t(level < 0 ? -value : value);
}

inline Blocks dequantise(const Record &r, const Macroblock &mb) {
  Blocks coef = mb.block;
  for (int b = 0; b < blockCount(r); ++b)
    for (int i = 1; i < 64; ++i)
      if (coef[b][i]) coef[b][i] = dequantise(coef[b][i], weights(r, b)[i], mb.scale, quantiserShift(r));
  return coef;
}

// ---- reading ------------------------------------------------------------------------------------------
// Faults are thrown as the Status that the decoder returns.

struct BitReader {
  const uint8_t *data;
  size_t size, at = 0;              // bytes; bits read
  uint32_t peek(int count) const {  // zeros follow the data
    uint64_t window = 0;
    for (size_t i = at / 8; i <= at / 8 + 4; ++i) window = window << 8 | (i < size ? data[i] : 0);
    return uint32_t(window >> (40 - at % 8 - size_t(count)) & ((uint64_t{1} << count) - 1));
  }
  uint32_t read(int count) {
    const uint32_t value = peek(count);
    at += size_t(count);
    if (at > 8 * size) throw badCodes;
    return value;
  }
};

struct Symbol {
  int length = 0, value = 0;
  bool end = false, escape = false, run = false;
};

struct Codebook {  // by the next 16 bits
  std::vector<Symbol> symbols = std::vector<Symbol>(1 << 16);
  void add(const Code &code, Symbol symbol) {
    symbol.length = code.length;
    std::fill_n(symbols.begin() + (code.bits << (16 - code.length)), 1 << (16 - code.length), symbol);
  }
  const Symbol &read(BitReader &bits) const {
    const Symbol &symbol = symbols[bits.peek(16)];
    bits.read(symbol.length);
    return symbol;
  }
};

struct Codebooks {
  Codebook ac, run, dc;
  explicit Codebooks(const CodeTables &t) {
    ac.add(t.endOfBlock, {0, 0, true, false, false});
    for (int i = 1; i <= 64; ++i) {
      ac.add(t.level[i], {0, i, false, false, false});
      ac.add(t.levelRun[i], {0, i, false, false, true});
      ac.add(t.escaped[i], {0, i, false, true, false});
      ac.add(t.escapedRun[i], {0, i, false, true, true});
    }
    for (int i = 1; i <= 62; ++i) run.add(t.run[i], {0, i});
    for (int i = 0; i < int(t.dc.size()); ++i) dc.add(t.dc[i], {0, i});
  }
};

inline void readBlock(BitReader &bits, const Record &r, const Codebooks &books, int &predictor, Block &block) {
  const int size = books.dc.read(bits).value, raw = int(bits.read(size));
  predictor += size == 0 || raw >= 1 << (size - 1) ? raw : raw + 1 - (1 << size);
  block[0] = int16_t(predictor);
  for (int k = 1;; ++k) {
    const Symbol &symbol = books.ac.read(bits);
    if (symbol.end) return;
    const bool negative = bits.read(1);
    int level = symbol.value;
    if (symbol.escape) level += 64 * int(bits.read(r.depth - 4));
    if (symbol.run) k += books.run.read(bits).value;
    if (k > 63) throw badCodes;
    block[zigzag()[k]] = int16_t(negative ? -level : level);
  }
}

inline uint32_t bigEndian(const uint8_t *p) { return uint32_t(p[0] << 24 | p[1] << 16 | p[2] << 8 | p[3]); }

// Picture 0 or 1 of a frame.
inline Picture readPicture(const Record &r, const uint8_t *frame, int picture) {
  const uint8_t *header = frame + pictureSize(r) * size_t(picture);
  const size_t dataStart = size_t(headerSize(r.height)), dataSize = pictureSize(r) - dataStart - 4;
  if (bigEndian(header) != dataStart || bigEndian(header + 0x164) != 2) throw badHeader;
  const Codebooks books(*r.codes);
  Picture out = emptyPicture(r);
  for (int row = 0; row < out.rows; ++row) {
    BitReader bits{header + dataStart, dataSize, 8 * size_t(bigEndian(header + 0x170 + 4 * row) & ~3u)};
    std::array<int, 3> predictors{};
    for (int column = 0; column < out.columns; ++column) {
      Macroblock &mb = out.mbs[size_t(row * out.columns + column)];
      if (hasFieldModes(r)) mb.flag = bits.read(1);
      mb.scale = int(bits.read(hasFieldModes(r) ? 10 : 11));
      if (bits.read(1) && r.codedRGB) mb.flag = true;
      for (int b : codedOrder(r))
        readBlock(bits, r, books, predictors[blockPlace(r.codedRGB, b).component], mb.block[b]);
    }
  }
  return out;
}

// What a decoder looks at before it reads pictures: the first one, and the second unless that is not wanted.
inline void checkFrameKind(const Record &r, const uint8_t *frame, bool firstOnly = false) {
  if (bigEndian(frame + 0x28) != r.id) throw otherID;
  for (int p = 0; p < (firstOnly ? 1 : pictureCount(r)); ++p) {
    const int kind = frame[pictureSize(r) * size_t(p) + 5];
    if (r.fieldPictures ? kind != 2 && kind != 3 : kind != 1) throw wrongKind;
  }
}

// ---- writing ------------------------------------------------------------------------------------------

struct BitWriter {
  std::vector<uint8_t> bytes;
  size_t at = 0;  // in bits
  void put(uint32_t value, int count) {
    while (count > 0) {
      if (at % 8 == 0) bytes.push_back(0);
      const int room = 8 - int(at % 8), n = std::min(room, count);
      count -= n;
      bytes.back() = uint8_t(bytes.back() | (value >> count & ((1u << n) - 1)) << (room - n));
      at += size_t(n);
    }
  }
  void put(const Code &code) { put(code.bits, code.length); }
};

inline void writeBlock(BitWriter &bits, const Record &r, int &predictor, const Block &block, bool plain64) {
  const CodeTables &t = *r.codes;
  const int difference = block[0] - predictor;
  predictor = block[0];
  int size = 0;
  while (std::abs(difference) >> size) ++size;
  bits.put(t.dc.at(size_t(size)));
  bits.put(uint32_t(difference < 0 ? difference - 1 : difference), size);
  int run = 0;
  for (int k = 1; k < 64; ++k) {
    const int level = block[zigzag()[k]];
    if (!level) {
      ++run;
      continue;
    }
    const int magnitude = std::abs(level), escape = (magnitude - 1) / 64;
    const bool plain = magnitude < 64 || (magnitude == 64 && plain64);
    if (plain)
      bits.put((run ? t.levelRun : t.level)[magnitude]);
    else
      bits.put((run ? t.escapedRun : t.escaped)[magnitude - 64 * escape]);
    bits.put(level < 0, 1);
    if (!plain) bits.put(uint32_t(escape), r.depth - 4);
    if (run) bits.put(t.run[run]);
    run = 0;
  }
  bits.put(t.endOfBlock);
}

// One macroblock row, padded to a multiple of 32 bits. `plain64` codes magnitude 64 without escape bits, a form that
// decoders must take although no encoder writes it.
inline std::vector<uint8_t> writeRow(const Record &r, const Macroblock *mbs, int count, bool plain64 = false) {
  BitWriter bits;
  std::array<int, 3> predictors{};
  for (int i = 0; i < count; ++i) {
    if (hasFieldModes(r)) bits.put(mbs[i].flag, 1);
    bits.put(uint32_t(mbs[i].scale), hasFieldModes(r) ? 10 : 11);
    bits.put(r.codedRGB && mbs[i].flag, 1);
    for (int b : codedOrder(r))
      writeBlock(bits, r, predictors[blockPlace(r.codedRGB, b).component], mbs[i].block[b], plain64);
  }
  bits.put(0, int(-bits.at % 32));
  return bits.bytes;
}

// The whole header of picture 0 or 1 of a frame.
inline std::vector<uint8_t> pictureHeader(const Record &r, const HeaderChoice &choice, int picture,
                                          const std::vector<uint32_t> &rowOffsets) {
  std::vector<uint8_t> header(size_t(headerSize(r.height)));
  auto put = [&](size_t at, size_t bytes, size_t value) {
    while (bytes--) header[at + bytes] = uint8_t(value), value >>= 8;
  };
  const size_t lines = size_t(pictureLines(r)), width = size_t(choice.width ? choice.width : r.width);
  const int depth = choice.depth ? choice.depth : r.depth;
  put(0x00, 4, header.size());
  put(0x04, 1, size_t(r.headerKind));
  put(0x05, 1, size_t(r.fieldPictures ? 2 + picture : 1));
  put(0x06, 1, hasFieldModes(r) ? 0xA0 : 0x80);
  put(0x07, 1, 0xA0);
  put(0x18, 2, lines);
  put(0x1A, 2, width);
  put(0x1D, 2, lines);
  put(0x21, 1, depth == 8 ? 0x38 : depth == 10 ? 0x58 : 0x78);
  put(0x22, 1, r.interlaced ? 0x8C : 0x88);
  put(0x28, 4, r.id);
  put(0x2C, 1, size_t(!r.fieldPictures << 7 | r.codedRGB << 6 | choice.colorVolume));
  put(0x5F, 1, 1);
  put(0x164, 4, 2);
  put(0x168, 4, 4 + 4 * rowOffsets.size());
  put(0x16C, 2, rowOffsets.size());
  put(0x16E, 2, 16);
  for (size_t row = 0; row < rowOffsets.size(); ++row) put(0x170 + 4 * row, 4, rowOffsets[row]);
  return header;
}

// Header and rows of picture 0 or 1 of a frame, without a look at the space they have.
inline std::vector<uint8_t> writePicture(const Record &r, const HeaderChoice &choice, const Picture &picture,
                                         int number, bool plain64 = false) {
  std::vector<uint8_t> rows;
  std::vector<uint32_t> rowOffsets;
  for (int row = 0; row < picture.rows; ++row) {
    rowOffsets.push_back(uint32_t(rows.size()));
    const auto coded = writeRow(r, &picture.mbs[size_t(row * picture.columns)], picture.columns, plain64);
    rows.insert(rows.end(), coded.begin(), coded.end());
  }
  std::vector<uint8_t> bytes = pictureHeader(r, choice, number, rowOffsets);
  bytes.insert(bytes.end(), rows.begin(), rows.end());
  return bytes;
}

// Cuts or fills up a picture to its share of the frame and ends it.
inline void closePicture(const Record &r, std::vector<uint8_t> &picture) {
  picture.resize(pictureSize(r) - 4);
  picture.insert(picture.end(), {0x60, 0x0D, 0xC0, 0xDE});
}

// A complete frame; empty when a picture does not fit its share.
inline std::vector<uint8_t> writeFrame(const Record &r, const HeaderChoice &choice, const Pictures &pictures,
                                       bool plain64 = false) {
  std::vector<uint8_t> frame;
  for (int p = 0; p < pictureCount(r); ++p) {
    std::vector<uint8_t> bytes = writePicture(r, choice, pictures.at(size_t(p)), p, plain64);
    if (bytes.size() + 4 > pictureSize(r)) return {};
    closePicture(r, bytes);
    frame.insert(frame.end(), bytes.begin(), bytes.end());
  }
  return frame;
}

// ---- checking an encoder ------------------------------------------------------------------------------

// What is wrong with an encoder's frame, or nothing. What it holds, written again, must give the same bytes: that
// covers header fields, row offsets, the choice of codes, padding, zero fill and trailer.
inline std::string faultOf(const Record &r, const HeaderChoice &choice, const std::vector<uint8_t> &frame) try {
  if (frame.size() != r.frameSize) return "frame size is " + std::to_string(frame.size());
  checkFrameKind(r, frame.data());
  for (int p = 0; p < pictureCount(r); ++p) {
    const uint8_t *got = frame.data() + pictureSize(r) * size_t(p);
    std::vector<uint8_t> expected = writePicture(r, choice, readPicture(r, frame.data(), p), p);
    const size_t dataStart = size_t(headerSize(r.height)), rowsEnd = std::min(expected.size(), pictureSize(r) - 4);
    closePicture(r, expected);
    // Rows of another length make the offsets differ too, so these come last.
    const struct {
      const char *name;
      size_t from, to;
    } ranges[] = {{"header", 0, 0x170},
                  {"rows", dataStart, rowsEnd},
                  {"zero fill", rowsEnd, expected.size() - 4},
                  {"trailer", expected.size() - 4, expected.size()},
                  {"row offsets", 0x170, dataStart}};
    for (const auto &range : ranges)
      for (size_t at = range.from; at < range.to; ++at)
        if (got[at] != expected[at])
          return "picture " + std::to_string(p) + ", " + range.name + ": byte " + std::to_string(at) + " is " +
                 std::to_string(got[at]) + ", not " + std::to_string(expected[at]);
  }
  return "";
} catch (Status status) {
  return "a decoder would return " + std::to_string(status);
}

}  // namespace model
