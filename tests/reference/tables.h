// What each compression ID fixes: picture, frame size, quantiser weights and code tables.
#pragma once
#include <map>
#include <stdexcept>
#include <string>

#include "model.h"

namespace model {

struct Code {
  uint32_t bits;  // right-aligned
  int length;
};
struct CodeTables {
  std::array<int, 64> lumaWeights, chromaWeights;
  Code endOfBlock;
  std::array<Code, 65> level, levelRun, escaped, escapedRun;  // [1..64]
  std::array<Code, 63> run;                                   // [1..62]
  std::vector<Code> dc;                                       // [size]
};

struct Record {
  uint32_t id;
  int headerKind;
  bool codedRGB;  // 4:4:4 coding
  bool interlaced;
  bool fieldPictures;  // each field is a picture of its own
  int width;           // as coded
  int fullWidth;       // thin IDs code fewer columns than the picture has
  int height;          // lines of the frame
  int depth;           // of the codes; the samples can have 12 bits
  uint32_t frameSize;
  int weights, acCodes, runCodes;  // numbers of the weight pair and of the code sets in the data
  const CodeTables *codes = nullptr;
};

inline const std::vector<Record> &records() {
  static const std::vector<Record> rows{
      {1235, 1, false, false, false, 1920, 1920, 1080, 10, 917504, 3, 2, 2},
      {1237, 1, false, false, false, 1920, 1920, 1080, 8, 606208, 6, 3, 3},
      {1238, 1, false, false, false, 1920, 1920, 1080, 8, 917504, 7, 4, 4},
      {1250, 1, false, false, false, 1280, 1280, 720, 10, 458752, 10, 7, 5},
      {1251, 1, false, false, false, 1280, 1280, 720, 8, 458752, 9, 6, 5},
      {1252, 1, false, false, false, 1280, 1280, 720, 8, 303104, 8, 5, 5},
      {1241, 1, false, true, true, 1920, 1920, 1080, 10, 917504, 2, 2, 2},
      {1242, 1, false, true, true, 1920, 1920, 1080, 8, 606208, 11, 3, 3},
      {1243, 1, false, true, true, 1920, 1920, 1080, 8, 917504, 5, 4, 4},
      {1244, 1, false, true, true, 1440, 1920, 1080, 8, 606208, 12, 3, 3},
      {1253, 1, false, false, false, 1920, 1920, 1080, 8, 188416, 6, 3, 3},
      {1256, 2, true, false, false, 1920, 1920, 1080, 10, 1835008, 13, 2, 2},
      {1258, 2, false, false, false, 960, 1280, 720, 8, 212992, 8, 5, 5},
      {1259, 2, false, false, false, 1440, 1920, 1080, 8, 417792, 6, 3, 3},
      {1260, 2, false, true, false, 1440, 1920, 1080, 8, 417792, 12, 3, 3},
      // Any size. The frame size given here is that of 8160 macroblocks.
      {1270, 3, true, false, false, 0, 0, 0, 10, 1835008, 13, 2, 2},
      {1271, 3, false, false, false, 0, 0, 0, 10, 917504, 2, 2, 2},
      {1272, 3, false, false, false, 0, 0, 0, 8, 917504, 7, 4, 4},
      {1273, 3, false, false, false, 0, 0, 0, 8, 606208, 6, 3, 3},
      {1274, 3, false, false, false, 0, 0, 0, 8, 188416, 6, 3, 3},
  };
  return rows;
}

// ---- code tables --------------------------------------------------------------------------------------

// The data that the library's tables are made of too.
struct WeightPair {
  std::array<int, 64> luma, chroma;
};
inline const WeightPair weightPairs[] = {
#include "../../src/kro/tables/weights.inc"
};
struct AcRow {
  int level, escaped, run;
  const char *codes[7];
};
inline const AcRow acRows[] = {
#include "../../src/kro/tables/ac.inc"
};
struct RunRow {
  int run;
  const char *codes[5];
};
inline const RunRow runRows[] = {
#include "../../src/kro/tables/runs.inc"
};
struct DcRow {
  int size;
  const char *codes[2];
};
inline const DcRow dcRows[] = {
#include "../../src/kro/tables/dc.inc"
};

inline Code parseCode(const std::string &digits) {
  return {uint32_t(std::stoul(digits, nullptr, 2)), int(digits.size())};
}

inline CodeTables loadCodes(const Record &r) {
  CodeTables t{};
  t.lumaWeights = weightPairs[r.weights - 1].luma;
  t.chromaWeights = weightPairs[r.weights - 1].chroma;
  for (const AcRow &row : acRows) {
    auto &codes = row.escaped ? (row.run ? t.escapedRun : t.escaped) : row.run ? t.levelRun : t.level;
    (row.level ? codes.at(size_t(row.level)) : t.endOfBlock) = parseCode(row.codes[r.acCodes - 1]);
  }
  for (const RunRow &row : runRows) t.run.at(size_t(row.run)) = parseCode(row.codes[r.runCodes - 1]);
  for (const DcRow &row : dcRows)
    if (const char *digits = row.codes[r.depth == 10]; *digits) t.dc.push_back(parseCode(digits));
  return t;
}

// ---- lookup -------------------------------------------------------------------------------------------

inline int headerSize(int frameLines) { return frameLines <= 1080 ? 640 : 368 + 4 * ((frameLines + 15) / 16); }

inline bool anySize(uint32_t id) { return id >= 1270; }

// Null for an ID that is not accepted.
inline const Record *listedRecord(uint32_t id) {
  for (const Record &r : records())
    if (r.id == id) return &r;
  return nullptr;
}

// `width` and `height` count only for the IDs of any size.
inline Record findRecord(uint32_t id, int width = 0, int height = 0) {
  const Record *listed = listedRecord(id);
  if (!listed) throw std::runtime_error("no record of compression ID " + std::to_string(id));
  Record r = *listed;
  static std::map<uint32_t, CodeTables> loaded;
  const auto [codes, isNew] = loaded.try_emplace(id);
  if (isNew) codes->second = loadCodes(r);
  r.codes = &codes->second;
  if (!anySize(id)) return r;

  const uint64_t macroblocks = uint64_t((width + 15) / 16) * uint64_t((height + 15) / 16);
  const uint64_t size = macroblocks * r.frameSize / 8160;
  r.width = r.fullWidth = width;
  r.height = height;
  r.frameSize = uint32_t(std::max<uint64_t>((size + 2048) / 4096 * 4096, 8192));
  return r;
}

}  // namespace model
