// Headers and rows against bits worked out by hand, and every ID written and read again.
#include "pictures.h"
#include "test.h"

using namespace model;

// Spaces only group the digits. Zeros fill the result up to a multiple of 32 bits, where a written
// row is expected to end.
static std::vector<uint8_t> packed(const std::string &digits) {
  BitWriter bits;
  for (char digit : digits)
    if (digit != ' ') bits.put(digit == '1', 1);
  while (bits.at % 32) bits.put(0, 1);
  return bits.bytes;
}

static void checkBits() {
  // There are 68 row entries because 1080 lines need 67.5 rows of 16, and the last one counts
  // whole.
  const std::vector<uint8_t> header = pictureHeader(findRecord(1235), {0, 0, 5}, 0, std::vector<uint32_t>(68));
  // clang-format off
  const struct { size_t at; std::vector<uint8_t> bytes; } headerBytes[] = {
      {0x00, {0x00, 0x00, 0x02, 0x80, 0x01, 0x01, 0x80, 0xA0}},
      {0x18, {0x04, 0x38, 0x07, 0x80, 0x00, 0x04, 0x38, 0x00, 0x00, 0x58, 0x88}},
      {0x28, {0x00, 0x00, 0x04, 0xD3, 0x85}},
      {0x5F, {0x01}},
      {0x164, {0x00, 0x00, 0x00, 0x02, 0x00, 0x00, 0x01, 0x14, 0x00, 0x44, 0x00, 0x10}}};
  // clang-format on
  for (const auto &part : headerBytes)
    expect("header from " + std::to_string(part.at),
           std::vector<uint8_t>(&header[part.at], &header[part.at] + part.bytes.size()), part.bytes);

  // Rows of one macroblock.
  struct Value {
    int block, position;
    int16_t value;
  };
  const std::string none = "1010 1011 ";  // a block with the DC value before it and no AC coefficient
  // clang-format off
  const struct { uint32_t id; int scale; bool flag; std::vector<Value> values; std::string digits; } rows[] = {
      {1235, 2, false,
       {{0, 0, 5}, {0, 1, -5}, {0, 16, 12}, {4, 0, 1}, {6, 0, -1}, {5, 0, 1}, {7, 0, 3}},
       "000000000100 1100101 110011 111111100010 0 0 1011 1100010 1011 1111101 1011 1111100 1011" + none + none +
           none + "1100100 1011"},
      {1256, 1, true,
       {{0, 0, 1}, {1, 0, 1}, {2, 0, 1}, {3, 0, 1}, {4, 0, -1}, {5, 0, -1},
        {6, 0, 1}, {7, 0, 1}, {8, 0, 1}, {9, 0, 1}, {10, 0, -1}, {11, 0, -1}},
       "000000000011 1111101 1011" + none + "1111101 1011" + none + "1111100 1011" + none + none + none + none +
           none + none + none},
      {1260, 4, true, {}, "100000001000 000101 000101 000101 000101 000101 000101 000101 000101"}};
  // clang-format on
  for (const auto &row : rows) {
    Macroblock mb;
    // Scale and flag make up the first 12 digits. Scale 2 without the flag is 00000000010 0 and
    // scale 1 with it is 00000000001 1; in 1260 the flag comes first.
    mb.scale = row.scale, mb.flag = row.flag;
    // A row of eight blocks holds them in the order 0, 1, 4, 6, 2, 3, 5, 7, each DC as the
    // difference from the block before it in the same component, starting from 0. In 1235 block 1
    // is coded as 0 - 5 = -5 and block 7 as 3 - (-1) = 4.
    for (const Value &v : row.values) mb.block[v.block][v.position] = v.value;
    expect("macroblock of " + std::to_string(row.id), writeRow(findRecord(row.id), &mb, 1), packed(row.digits));
  }

  const struct {
    // The values fit a level moved half a step away from zero: 133.5 * 32 / 8 = 534 and -1.5 * 32
    // * 2 / 32 = -3. At weight 32 a result of 3.5 is cut to 3; at weight 33 about 3.61 goes up to
    // 4.
    int level, weight, scale, shift, value;
  } products[] = {{3, 32, 1, 5, 3}, {3, 33, 1, 5, 4}, {-1, 32, 2, 5, -3}, {133, 32, 1, 3, 534}, {1024, 134, 0, 5, 0}};
  for (const auto &p : products) expect("dequantised", int(dequantise(p.level, p.weight, p.scale, p.shift)), p.value);
}

static void checkFrames() {
  for (const Record &listed : records()) {
    // 1090 lines are 68 rows and 2 lines more, so where this size applies the last row is partial;
    // so is the last column at widths above 272.
    const Record r = findRecord(listed.id, 272 + int(listed.id % 7) * 2, 1090);
    const std::string id = std::to_string(r.id);
    const Pictures pictures = randomPictures(r.id, r, true);
    const std::vector<uint8_t> frame = writeFrame(r, {}, pictures, true);
    expect(id + ": frame size", frame.size(), size_t(r.frameSize));
    for (int p = 0; p < pictureCount(r); ++p) {
      const Picture got = readPicture(r, frame.data(), p);
      bool same = true;
      for (size_t i = 0; i < got.mbs.size(); ++i) {
        const Macroblock &a = got.mbs[i], &b = pictures[size_t(p)].mbs[i];
        same &= a.scale == b.scale && a.flag == b.flag && a.block == b.block;
      }
      expect(id + ": levels read as written", same, true);
    }
    // An empty string means that faultOf found nothing wrong.
    expect(id + ": accepted", faultOf(r, {}, writeFrame(r, {}, pictures)), std::string());
  }

  // Damage that the check of an encoder must notice.
  const Record small = findRecord(1272, 256, 120);
  const std::vector<uint8_t> good = writeFrame(small, {}, randomPictures(1, small, false));
  const struct {
    size_t at;
    uint8_t value;
    // It is enough that the message contains this text, which ties each damage to the place where
    // it has to be noticed.
    const char *where;
  } damage[] = {{0x03, 0x81, "a decoder would return -3"},
                {0x21, 0x58, "header"},
                {641, uint8_t(good[641] | 0x10), "rows"},
                {good.size() - 5, 1, "zero fill"},
                {good.size() - 1, 0, "trailer"}};
  for (const auto &d : damage) {
    // Each damage starts from the good frame again, so the message can only come from this one
    // byte.
    std::vector<uint8_t> bad = good;
    bad[d.at] = d.value;
    expect(std::string("notices damage: ") + d.where, faultOf(small, {}, bad).find(d.where) != std::string::npos, true);
  }
}

int main() {
  checkBits();
  checkFrames();
  return failures != 0;
}
