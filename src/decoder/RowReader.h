#pragma once

#include <bit>

#include "Common/transforms/BlockTypes.h"
#include "decoder/BitReader.h"
#include "decoder/RowTables.h"

namespace decoder {

struct Found {
  uint32_t length, places;
};

// Refilling costs nothing here: the look-up waits for its table meanwhile.
[[gnu::always_inline]] inline Found look(BitReader &reader, const CodeTables &tables, bool refill) {
  const uint32_t next = reader.peek(lookupBits);
  if (refill) reader.refill();
  const Found found{tables.length[next], tables.places[next]};
  reader.skip(found.length);
  return found;
}

// The difference to the DC coefficient before. At least 12 bits are held when a block begins.
template <int depth>
[[gnu::always_inline]] inline int readDC(BitReader &reader, const CodeTables &tables) {
  const uint32_t next = reader.peek(depth == 8 ? 6 : 7);
  reader.refill();
  const uint64_t difference = reader.window << tables.dcCode[next];
  const uint64_t negative = (difference >> 63) - 1;  // all ones; a branch would be mispredicted every other time
  reader.skip(tables.dcLength[next]);
  return int((((difference ^ negative) >> 1 >> (63 - tables.dcSize[next])) ^ negative) - negative);
}

// Reads the AC coefficients of a block, the first look-up being done. Returns 64 * the scan index behind the last one,
// and more than 64 * 64 for a damaged block.
template <int depth>
[[gnu::always_inline]] inline uint32_t readAC(BitReader &shared, const CodeTables *tables, Found found,
                                              const int16_t *values, const Dequantiser &dequantise, int chroma,
                                              uint32_t scale, int16_t *block) {
  BitReader reader = shared;  // a copy stays in registers
  // Keeps the tables' address out of r13, whose loads always have a displacement: 3 % of a frame's time.
  asm("" : "+b"(tables));
  uint32_t k = 64;
  const auto put = [&](uint32_t place) __attribute__((always_inline)) {
    block[tables->position[place / 64]] = values[place];
    return (place + 63) & ~63u;  // magnitude 0 stands for the end and takes no scan index
  };
  const auto step = [&](bool refill) __attribute__((always_inline)) {
    if (found.length >= blockEnds) return false;
    put(k + uint16_t(found.places));  // a lone coefficient is put twice
    k = put(k + (found.places >> 16));
    found = look(reader, *tables, refill);
    return true;
  };
  for (;;) {
    while (step(false) && step(true) && step(false))  // a refill lasts for three look-ups
      if (k > 64 * 64) return k;
    if (found.length & blockEnds) {
      k = put(k + uint16_t(found.places));
      break;
    }
    reader.refill();
    const uint32_t symbol = found.places ? found.places : tables->symbols[reader.peek(16) & 4095];
    const bool negative = reader.take(symbol & 31) & 1;
    uint32_t magnitude = symbol >> symbolLevel;
    k /= 64;
    if (symbol & symbolEscaped) magnitude += 64 * reader.take(depth - 4);
    if (symbol & symbolRun) {
      const uint32_t run = tables->runs[reader.peek(10)];
      reader.skip(run & 63), k += run >> 8;
    }
    if (k > 63) return 65 * 64;
    block[tables->position[k]] = dequantise(chroma, k, scale, magnitude, negative);
    k = 64 * (k + 1);
    found = look(reader, *tables, true);
  }
  shared = reader;
  return k;
}

// How blocks follow each other in the stream, and where they stand in macroblock data.
struct Coding422 {  // Y0 Y1 Cb0 Cr0 Y2 Y3 Cb1 Cr1
  static constexpr uint32_t blocks = 8;
  static constexpr int reach = 1536;  // more bytes than a macroblock can take
  static constexpr uint8_t components[blocks] = {0, 0, 1, 2, 0, 0, 1, 2}, places[blocks] = {0, 1, 4, 6, 2, 3, 5, 7};
  static constexpr auto &types = BlockTypes_422;
  static constexpr bool isChroma(uint32_t block) { return block >> 1 & 1; }
};
struct Coding444 {  // two blocks of each component, twice; chroma is weighted and transformed as luma is
  static constexpr uint32_t blocks = 12;
  static constexpr int reach = 2304;
  static constexpr uint8_t components[blocks] = {0, 0, 1, 1, 2, 2, 0, 0, 1, 1, 2, 2};
  static constexpr uint8_t places[blocks] = {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11};
  static constexpr auto &types = BlockTypes_444;
  static constexpr bool isChroma(uint32_t) { return false; }
};

// Reads one macroblock row of the codes in data to end. Returns the bits that follow it, negative for a damaged row.
//
// output.scaleOf(m, header) takes the 12 bits with which macroblock m begins, and output.finish(m, i, block, flat) its
// i-th coded block: half a macroblock late and between the first look-up of a block and its use, so that a transform
// fills the time in which the processor waits for bits or has mispredicted the end of a block. The blocks of a half
// follow each other in memory. finish() leaves its block clear but for the DC coefficient; flat blocks have no other.
// `output` is a copy, so that no store of samples can change it and it stays in registers.
template <int depth, class Coding, class Output>
int64_t readRow(const RowTables &shared, const uint8_t *data, const uint8_t *end, int columns, Output output) {
  constexpr uint32_t half = Coding::blocks / 2;
  uint8_t tail[Coding::reach + 64];
  bool inTail = false;
  BitReader reader{data};
  int dc[3] = {};
  alignas(64) int16_t blocks[Coding::blocks][64] = {};
  bool flat[Coding::blocks] = {};
  const auto finish = [&](int column, uint32_t i) __attribute__((always_inline)) {
    output.finish(column, i, blocks[i], flat[i]);
  };

  for (int column = 0; column < columns; ++column) {
    if (!inTail && end - reader.next < Coding::reach) {
      // Go on in a copy with zeros behind it. Zeros never end a block, so they end the row as damaged.
      const size_t left = size_t(end - reader.next);
      std::memcpy(tail, reader.next, left);
      std::memset(tail + left, 0, sizeof tail - left);
      reader.next = tail, end = tail + left, inTail = true;
    }
    reader.refill();
    const uint32_t scale = output.scaleOf(column, reader.take(12));
    const bool listed = scale && !(scale & (scale - 1)) && scale < 1 << RowTables::scales;
    const CodeTables &tables = listed ? shared.usual : shared.careful;
    const int16_t *values = shared.values + (listed ? std::countr_zero(scale) : 0) * 2 * 64 * 64;

    for (uint32_t i = 0; i < Coding::blocks; ++i) {
      const int chroma = Coding::isChroma(i);
      const uint32_t component = Coding::components[i];
      dc[component] += readDC<depth>(reader, tables);
      const Found first = look(reader, tables, false);
      if (i >= half)
        finish(column, i - half);
      else if (column)
        finish(column - 1, i + half);
      const uint32_t k =
          readAC<depth>(reader, &tables, first, values + chroma * 64 * 64, shared.dequantise, chroma, scale, blocks[i]);
      if (k > 64 * 64) return -1;
      flat[i] = k == 64;
      blocks[i][0] = int16_t(dc[component]);
    }
  }
  for (uint32_t i = half; i < Coding::blocks; ++i) finish(columns - 1, i);
  return reader.bitsBefore(end);
}

}  // namespace decoder
