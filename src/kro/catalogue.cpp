/*
 * Holds the fixed data of the compression IDs and looks it up. Weights and variable-length codes
 * come from included tables, are converted from strings of digits to bits at compile time, and are
 * checked there by static assertions. Each entry of vc_id_table then points at the sets that it
 * uses, so several IDs can share one. IDs without a frame size of their own have it computed by
 * frameSizeFor from a reference in riinfos. Look-ups return pointers into these constant tables,
 * which nobody has to free.
 */
#include "kro/catalogue.h"

#include <algorithm>
#include <string_view>

namespace {
using namespace catalogue;

struct WeightPair {
  Weights luma, chroma;
};
constexpr WeightPair weightPairs[] = {
#include "kro/tables/weights.inc"
};

template <size_t sets>
using Digits = std::array<std::string_view, sets>;

// One symbol with its code in each of the seven sets. The symbol is the same for all sets; only
// the digits differ.
struct AcRow {
  uint8_t level;
  bool escaped, run;
  Digits<7> codes;
};
constexpr AcRow acRows[] = {
#include "kro/tables/ac.inc"
};

// Shared by the run and DC tables. DC rows use only the first two of the five code places.
struct Row {
  uint8_t value;
  Digits<5> codes;
};
constexpr Row runRows[] = {
#include "kro/tables/runs.inc"
};
constexpr Row dcRows[] = {
#include "kro/tables/dc.inc"
};

// Catches a row lost from or added to an included table, which could otherwise shift the numbers
// that the records use.
static_assert(std::size(weightPairs) == 13 && std::size(runRows) == 62 && std::size(dcRows) == 14);

// "001" becomes bits 1 with length 3. The length has to be kept, since leading zeros vanish from
// the number. The bits have room for 16 digits; a longer string would lose its first ones.
constexpr Code parse(std::string_view digits) {
  Code code{0, uint8_t(digits.size())};
  for (const char digit : digits) code.bits = uint16_t(code.bits << 1 | (digit - '0'));
  return code;
}

// Every bit string begins with exactly one of the codes, so no look-up by the next bits meets a gap.
constexpr bool complete(const auto &codes) {
  // Each code covers a share of 65536 that halves with every digit: lengths 1, 2 and 2 give 32768
  // + 16384 + 16384, which is complete. Length 0 marks a value without a code and adds nothing.
  // The sum depends on the lengths alone.
  uint32_t sum = 0;
  for (const Code &code : codes) sum += code.length ? 0x10000u >> code.length : 0;
  return sum == 0x10000;
}

// Turns the table around, from one row with seven codes to seven sets with one code for each
// symbol. The order of the rows is kept, and the assertion on places below depends on it.
constexpr auto acSets = [] {
  std::array<AcCodes, 7> sets{};
  for (size_t set = 0; set < sets.size(); ++set)
    std::transform(std::begin(acRows), std::end(acRows), sets[set].symbols.begin(), [set](const AcRow &row) {
      return AcSymbol{row.level, row.escaped, row.run, parse(row.codes[set])};
    });
  return sets;
}();

// Codes by the value that they stand for.
template <size_t sets, size_t values>
constexpr auto codesByValue(const auto &rows) {
  // Values without a row keep length 0. The 62 run rows can't fill all 63 places, so at least one
  // stays that way.
  std::array<std::array<Code, values>, sets> codes{};
  for (size_t set = 0; set < sets; ++set)
    for (const Row &row : rows) codes[set][row.value] = parse(row.codes[set]);
  return codes;
}
constexpr auto runSets = codesByValue<5, 63>(runRows);
constexpr auto dcSets = codesByValue<2, 14>(dcRows);

// AcCodes::code finds a symbol by its place.
static_assert(std::ranges::all_of(acSets, [](const AcCodes &set) {
  // The place of a symbol is 128 for escaped, plus 64 for run, plus the level: level 5 with a run
  // and no escape must be row 69. A misplaced row stops compilation here instead of giving wrong
  // codes at run time.
  std::array<Code, 257> codes{};
  for (size_t i = 0; i < codes.size(); ++i) {
    const AcSymbol &s = set.symbols[i];
    if (i != 128u * s.escaped + 64u * s.run + s.level) return false;
    codes[i] = s.code;
  }
  return complete(codes);
}));
static_assert(std::ranges::all_of(runSets, [](const RunCodes &set) { return complete(set); }));
static_assert(std::ranges::all_of(dcSets, [](const DcCodes &set) { return complete(set); }));

constexpr bool progressive = false, interlaced = true;
// The values serve as the frameCoded flag. For IDs coded as fields the bit budget is that of one
// field: 1241 has 3596776, where 1235 with the same frame size has 7198678 for its single picture.
enum Pictures : bool { fields, frame };

// Numbers of weights and codes count from 1, as in the data.
constexpr struct_vc_id record(uint16_t id, Kro_Compression_Type family, uint16_t displayWidth, uint16_t width,
                              uint16_t height, uint8_t bitDepth, bool scan, Pictures coded, uint32_t frameSize,
                              uint32_t bitBudget, size_t weights, size_t acCodes, size_t runCodes) {
  // The table is built at compile time, so a number outside the tables, 0 included, fails to
  // compile.
  const WeightPair &pair = weightPairs[weights - 1];
  // A frame size of 0 clears fixedFrameSize, which makes KROBase compute the sizes itself. The DC
  // set follows from the bit depth: the second for 10 bits, else the first. The pointers lead to
  // constants of static storage, so copies of a record stay usable.
  return {id,
          family,
          displayWidth,
          width,
          height,
          bitDepth,
          scan,
          coded == frame,
          frameSize != 0,
          frameSize,
          bitBudget,
          &pair.luma,
          &pair.chroma,
          &acSets[acCodes - 1],
          &runSets[runCodes - 1],
          &dcSets[bitDepth == 10]};
}

// The family doesn't tell whether a picture is narrowed: 1244 is coded 1440 wide for a display
// width of 1920, yet belongs to HD.
constexpr auto HD = KRO_COMPRESSION_HD, RGB = KRO_COMPRESSION_444, THIN = KRO_COMPRESSION_100;
}  // namespace

// clang-format off
constexpr std::array<struct_vc_id, 33> vc_id_table = {
    //     ID     family  widths    lines  bits             coded as   bytes    bit budget  tables
    record(1233,  HD,      0,   1920, 1080, 10, interlaced,  frame,   606208,  4720762,  1, 1, 1),
    record(1236,  HD,      0,   4096, 2160, 10, progressive, frame,   606208,  4720762,  2, 2, 2),
    record(1235,  HD,   1920,   1920, 1080, 10, progressive, frame,   917504,  7198678,  3, 2, 2),
    record(1239,  HD,      0,   1920, 1080,  8, interlaced,  frame,   606208,  4720762,  4, 3, 3),
    record(1240,  HD,      0,   1920, 1080,  8, interlaced,  frame,   917504,  7198678,  5, 4, 4),
    record(1237,  HD,   1920,   1920, 1080,  8, progressive, frame,   606208,  4720762,  6, 3, 3),
    record(1238,  HD,   1920,   1920, 1080,  8, progressive, frame,   917504,  7198678,  7, 4, 4),
    record(1252,  HD,   1280,   1280,  720,  8, progressive, frame,   303104,  2363210,  8, 5, 5),
    record(1251,  HD,   1280,   1280,  720,  8, progressive, frame,   458752,  3602168,  9, 6, 5),
    record(1250,  HD,   1280,   1280,  720, 10, progressive, frame,   458752,  3602168, 10, 7, 5),
    record(32768, HD,      0,     64,   32,  8, interlaced,  frame,     4096,    26387,  4, 3, 3),
    record(32769, HD,      0,    128,  128,  8, interlaced,  frame,    16384,   119593,  4, 3, 3),
    record(32770, HD,      0,    480,  320,  8, interlaced,  frame,    77824,   586173,  4, 3, 3),
    record(32771, HD,      0,     64,   32, 10, interlaced,  frame,     4096,    26387,  1, 1, 1),
    record(32772, HD,      0,    128,  128, 10, interlaced,  frame,    16384,   119593,  1, 1, 1),
    record(32773, HD,      0,    480,  320, 10, interlaced,  frame,    77824,   586173,  1, 1, 1),
    record(36864, HD,      0,    720,  512,  8, interlaced,  frame,   208896,  1587609,  4, 3, 3),
    record(1241,  HD,   1920,   1920, 1080, 10, interlaced,  fields,  917504,  3596776,  2, 2, 2),
    record(1242,  HD,   1920,   1920, 1080,  8, interlaced,  fields,  606208,  2357818, 11, 3, 3),
    record(1243,  HD,   1920,   1920, 1080,  8, interlaced,  fields,  917504,  3596776,  5, 4, 4),
    record(1244,  HD,   1920,   1440, 1080,  8, interlaced,  fields,  606208,  2357818, 12, 3, 3),
    record(1253,  HD,   1920,   1920, 1080,  8, progressive, frame,   188416,  1395137,  6, 3, 3),
    record(1254,  HD,   1920,   1920, 1080,  8, interlaced,  fields,  218592,   815106, 11, 3, 3),
    record(1256,  RGB,  1920,   1920, 1080, 10, progressive, frame,  1835008, 14397356, 13, 2, 2),
    record(1257,  RGB,  1920,   1920, 1080, 10, interlaced,  fields, 1835008,  7193552,  2, 2, 2),
    record(1258,  THIN, 1280,    960,  720,  8, progressive, frame,   212992,  1656314,  8, 5, 5),
    record(1259,  THIN, 1920,   1440, 1080,  8, progressive, frame,   417792,  3253754,  6, 3, 3),
    record(1260,  THIN, 1920,   1440, 1080,  8, interlaced,  frame,   417792,  3253754, 12, 3, 3),
    record(1270,  RGB,     0,      0,    0, 10, progressive, frame,        0,        0, 13, 2, 2),
    record(1271,  HD,      0,      0,    0, 10, progressive, frame,        0,        0,  2, 2, 2),
    record(1272,  HD,      0,      0,    0,  8, progressive, frame,        0,        0,  7, 4, 4),
    record(1273,  HD,      0,      0,    0,  8, progressive, frame,        0,        0,  6, 3, 3),
    record(1274,  HD,      0,      0,    0,  8, progressive, frame,        0,        0,  6, 3, 3),
};

// Must list exactly the IDs that have frame size 0 above, because KROBase::setup_from_vcid
// dereferences the look-up without a test. The 8160 macroblocks are a grid of 120 by 68.
constexpr std::array<riinfo_struct, 5> riinfos = {{
    {1270, 8160, 1835008},
    {1271, 8160,  917504},
    {1272, 8160,  917504},
    {1273, 8160,  606208},
    {1274, 8160,  188416},
}};
// clang-format on

static const auto *find(const auto &table, uint16_t compressionID) {
  // A linear search, so the tables needn't be sorted, and the first row with the ID wins.
  const auto at = std::ranges::find(table, compressionID, [](const auto &row) { return row.compressionID; });
  return at == table.end() ? nullptr : &*at;
}

const struct_vc_id *find_vcid_struct(uint16_t compressionID) { return find(vc_id_table, compressionID); }
const riinfo_struct *find_riinfo_struct(uint16_t compressionID) { return find(riinfos, compressionID); }

uint64_t catalogue::frameSizeFor(const riinfo_struct &reference, uint32_t mbColumns, uint32_t mbRows) {
  // Needs 64 bits: 8160 * 1835008 is already above the 32-bit range. Multiplying first keeps the
  // fraction that an early division would drop.
  const uint64_t exact = uint64_t(mbColumns) * mbRows * reference.refFrameSize / reference.refMacroblocks;
  // Rounds to the nearest multiple of 4096. For 1271 at 80 by 45 macroblocks, 3600 * 917504 / 8160
  // is 404781, which becomes 99 * 4096 = 405504. Tiny pictures get 8192.
  return std::max<uint64_t>((exact + 2048) / 4096 * 4096, 8192);
}
