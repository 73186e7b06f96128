/*
 * Expands the prefix codes of a compression ID into tables that the next bits of the stream index
 * directly. CodeTablesBuilder first fills a Codebook for each kind of code, and build derives both
 * sets of CodeTables from them: tokenAt tells what the bits begin with, and fillLookup joins up to
 * two such tokens in one entry. The constructor then computes the dequantised values to which the
 * places in the usual set lead.
 */
#include "decoder/RowTables.h"

#include <algorithm>
#include <cstddef>
#include <vector>

#include "Common/types/VcId.h"

namespace decoder {
namespace {

// The symbols of a prefix code by the next `bits` bits.
template <class Symbol>
class Codebook {
 public:
  explicit Codebook(int bits) : bits(bits), symbols(size_t{1} << bits) {}
  // Fills every index that begins with the code: 3 bits in a book of 6 take 8 entries in a row. A
  // code must not be longer than the book, or `free` turns negative.
  void add(const catalogue::Code &code, const Symbol &symbol) {
    const int free = bits - code.length;
    std::fill_n(symbols.begin() + (size_t{code.bits} << free), size_t{1} << free, symbol);
  }
  const Symbol &operator[](uint32_t next) const { return symbols[next & (symbols.size() - 1)]; }

 private:
  int bits;
  std::vector<Symbol> symbols;
};

// What the next bits begin with, when they show all of it.
struct Token {
  int length = 0;      // 0: they don't
  uint32_t place = 0;  // from the next scan index on; 0: the end of the block
};

class CodeTablesBuilder {
 public:
  explicit CodeTablesBuilder(const struct_vc_id &record) : ac(16), runs(10), dc(record.bitDepth == 8 ? 6 : 7) {
    for (const catalogue::AcSymbol &symbol : record.acCodes->symbols) ac.add(symbol.code, symbol);
    for (uint32_t run = 1; run < record.runCodes->size(); ++run) {
      const catalogue::Code &code = (*record.runCodes)[run];
      runs.add(code, uint16_t(code.length | run << 8));
    }
    // Sizes without a code are left out, because a length of 0 would fill the whole book and wipe
    // out the sizes added before.
    for (uint32_t size = 0; size < record.dcCodes->size(); ++size)
      if (const catalogue::Code &code = (*record.dcCodes)[size]; code.length)
        dc.add(code, {code.length, uint8_t(size)});
  }

  void build(CodeTables &tables, bool careful) const {
    for (uint32_t k = 0; k < 64; ++k) tables.position[k] = uint8_t(IZigZag88[k]);
    for (uint32_t i = 0; i < std::size(tables.runs); ++i) tables.runs[i] = runs[i];
    for (uint32_t i = 0; i < std::size(tables.dcCode); ++i) {
      tables.dcCode[i] = dc[i].length, tables.dcSize[i] = dc[i].size;
      tables.dcLength[i] = uint8_t(dc[i].length + dc[i].size);
    }
    for (uint32_t i = 0; i < std::size(tables.symbols); ++i) tables.symbols[i] = symbolAt(0xF000 | i);
    for (uint32_t i = 0; i < std::size(tables.length); ++i) fillLookup(tables, i, careful);
  }

 private:
  struct DcSize {
    uint8_t length = 0, size = 0;
  };

  uint16_t symbolAt(uint32_t next16) const {
    const catalogue::AcSymbol &s = ac[next16];
    if (!s.level) return 0;
    return uint16_t((s.code.length + 1) | s.escaped * symbolEscaped | s.run * symbolRun | s.level << symbolLevel);
  }

  // `known` of the 16 bits are.
  Token tokenAt(uint32_t next16, int known, bool careful) const {
    const catalogue::AcSymbol &s = ac[next16];
    if (!s.level) return s.code.length <= known ? Token{s.code.length} : Token{};
    const int signedLength = s.code.length + 1;
    // A place has room for magnitudes up to 31 only: 2 * 32 = 64 would already count as one more
    // scan index.
    if (careful || s.escaped || s.level > 31 || signedLength > known) return {};
    const uint32_t negative = next16 >> (16 - signedLength) & 1;
    const uint32_t run = s.run ? runs[next16 << signedLength >> 6] : 0;
    const int length = signedLength + int(run & 255);
    // Level 3, negative and without a run, gives 0 + 6 + 1 = 7. At scan index 1 readAC adds 64 and
    // finds values[71].
    return length > known ? Token{} : Token{length, 64 * (run >> 8) + 2 * s.level + negative};
  }

  void fillLookup(CodeTables &tables, uint32_t next, bool careful) const {
    // The low four bits are padding, not stream, which is why tokenAt checks each length against
    // `known`.
    const uint32_t next16 = next << (16 - lookupBits);
    const Token first = tokenAt(next16, lookupBits, careful);
    if (!first.length) {
      tables.length[next] = notListed;
      // After four ones the code may be longer than the look-up sees, so 0 sends readAC to
      // `symbols` with 16 bits.
      tables.places[next] = next16 < 0xF000 ? symbolAt(next16) : 0;
      return;
    }
    const Token second =
        first.place ? tokenAt(next16 << first.length & 0xFFFF, lookupBits - first.length, careful) : Token{};
    const bool ends = !first.place || (second.length && !second.place);
    // readAC adds both places to the same k, so the second must count past the first: 4 after 7
    // becomes 64 + 4 = 68. A lone coefficient repeats its own place.
    const uint32_t secondPlace = second.place ? (first.place / 64 + 1) * 64 + second.place : first.place;
    tables.length[next] = uint8_t(first.length + second.length) | uint8_t(ends ? blockEnds : 0);
    tables.places[next] = first.place | secondPlace << 16;
  }

  Codebook<catalogue::AcSymbol> ac;
  Codebook<uint16_t> runs;  // length | run << 8
  Codebook<DcSize> dc;
};

}  // namespace

RowTables::RowTables(const struct_vc_id &record, bool prescaled) : usual(), careful(), dequantise(), values() {
  const CodeTablesBuilder builder(record);
  builder.build(usual, false);
  builder.build(careful, true);

  dequantise.shift = catalogue::quantiserShift(record);
  dequantise.prescaled = prescaled;
  for (uint32_t position = 0; position < 64; ++position) {
    const int k = ZigZagShort[position];
    dequantise.weights[0][k] = (*record.lumaWeights)[position];
    dequantise.weights[1][k] = (*record.chromaWeights)[position];
  }
  // Comes last because dequantise needs its weights, shift and prescaling. Magnitude 0 is skipped
  // and keeps the zero from the initialiser, so that the end of a block, which readAC also puts,
  // stores a zero.
  for (int scale = 0; scale < scales; ++scale)
    for (int chroma = 0; chroma < 2; ++chroma)
      for (uint32_t place = 64 + 2; place < 64 * 64; ++place)
        if (place % 64 >= 2)
          values[(2 * scale + chroma) * 64 * 64 + int(place)] =
              dequantise(chroma, place / 64, 1u << scale, place % 64 / 2, place & 1);
}

}  // namespace decoder
