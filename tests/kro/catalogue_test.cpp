/*
 * Pins the shape of the built-in code tables and weight matrices, and the lookup of records by ID,
 * against literal numbers. Tables are reached through find_vcid_struct, while the weights test
 * also walks the whole of vc_id_table. A table's codes go through checkCanonical, which compares
 * each with the value its predecessor dictates and returns a census such as "2:2 3:2 " for two
 * codes of 2 bits and two of 3. A few codes spelled out as digits then tie single symbols to their
 * places in that order.
 */
#include "kro/catalogue.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <bit>
#include <bitset>
#include <set>
#include <string>

namespace {

using catalogue::Code;

// The code in the upper bits of a window.
uint32_t inWindow(const Code &code, int bits) { return uint32_t(code.bits) << (bits - code.length); }

// The bitset prints 16 digits, and cutting the first 16 - length keeps a code's own leading zeros:
// bits 1 with length 2 give "01". A length above 16 would wrap the offset and make substr throw.
std::string digits(const Code &code) { return std::bitset<16>(code.bits).to_string().substr(16u - code.length); }

// Every code is the one before plus one, with zeros appended where codes get longer. Returns the codes of each length.
template <class Codes>
std::string checkCanonical(const Codes &unordered) {
  std::vector<Code> codes;
  // Entries of length 0 are unused slots of a table and take no part in the order.
  for (const Code &code : unordered)
    if (code.length) codes.push_back(code);
  std::ranges::sort(codes, {}, [](const Code &code) { return std::pair(code.length, code.bits); });
  std::string lengths;
  for (size_t i = 0, run = 0; i < codes.size(); ++i) {
    // After 01 in 2 bits comes (1 + 1) << 1 = 4 in 3 bits, which is 100. The first code has no
    // predecessor and must be 0.
    const uint32_t expected = i ? uint32_t(codes[i - 1].bits + 1) << (codes[i].length - codes[i - 1].length) : 0;
    EXPECT_EQ(codes[i].bits, expected) << "code " << i;
    ++run;
    if (i + 1 == codes.size() || codes[i + 1].length != codes[i].length) {
      lengths += std::to_string(codes[i].length) + ":" + std::to_string(run) + " ";
      run = 0;
    }
  }
  return lengths;
}

// Decoders look codes up in steps of 8, 12 and 16 bits, so the limits of the steps are part of the format.
TEST(Catalogue, AcCodesKeepTheirStructure) {
  // The limits follow from the census. For 1233 the codes of 8 bits run from 244 to 247, so limit8
  // is 247, and a window above it begins a longer code.
  const struct {
    uint16_t id;
    const char *lengths;
    uint32_t limit8, limit12;
    const char *end, *level3;
  } sets[] = {
      {1233, "2:2 3:2 4:1 5:2 6:4 7:2 8:4 9:7 10:5 11:10 12:9 13:13 14:16 15:20 16:160 ", 247, 4072, "101", "1100"},
      {1235, "2:2 3:1 4:2 5:3 6:4 7:4 8:6 9:7 10:10 11:11 12:16 13:18 14:22 15:33 16:118 ", 245, 4069, "1011", "1010"},
      {1237, "2:2 3:2 4:1 5:2 6:4 7:2 8:5 9:5 10:6 11:8 12:10 13:11 14:16 15:17 16:166 ", 248, 4073, "101", "1100"},
      {1238, "2:2 3:1 4:2 5:3 6:4 7:4 8:6 9:8 10:9 11:10 12:14 13:17 14:25 15:28 16:124 ", 245, 4069, "1011", "1010"},
      {1252, "2:2 3:1 4:3 5:2 6:3 7:3 8:6 9:5 10:8 11:10 12:12 13:15 14:18 15:23 16:146 ", 247, 4071, "1100", "1010"},
      {1251, "2:2 3:1 4:2 5:3 6:4 7:4 8:6 9:6 10:10 11:14 12:15 13:23 14:26 15:35 16:106 ", 245, 4066, "1011", "1010"},
      {1250, "2:2 3:1 4:2 5:3 6:4 7:4 8:6 9:7 10:9 11:12 12:16 13:21 14:25 15:35 16:110 ", 245, 4067, "1011", "1010"},
  };
  for (const auto &set : sets) {
    SCOPED_TRACE(set.id);
    const catalogue::AcCodes &ac = *find_vcid_struct(set.id)->acCodes;
    std::vector<Code> codes;
    uint32_t limit8 = 0, limit12 = 0;
    for (const catalogue::AcSymbol &s : ac.symbols) {
      const Code code = s.code;
      codes.push_back(code);
      // Filling the free low bits with ones gives the largest window that still starts with this
      // code: 1100 covers 192 to 207 in 8 bits.
      if (code.length <= 8) limit8 = std::max(limit8, inWindow(code, 8) | ((1u << (8 - code.length)) - 1));
      if (code.length <= 12) limit12 = std::max(limit12, inWindow(code, 12) | ((1u << (12 - code.length)) - 1));
      // The leading ones tell a decoder that a code is long: at least 4 of them beyond 8 bits, at
      // least 7 beyond 12.
      const int ones = std::countl_one(uint16_t(inWindow(code, 16)));
      EXPECT_GE(ones, code.length > 12 ? 7 : code.length > 8 ? 4 : 0) << digits(code);
      EXPECT_GE(code.length, !s.escaped ? 2 : s.run ? 16 : 13) << digits(code);
    }
    EXPECT_EQ(checkCanonical(codes), set.lengths);
    EXPECT_EQ(limit8, set.limit8);
    EXPECT_EQ(limit12, set.limit12);
    EXPECT_EQ(digits(ac.endOfBlock()), set.end);
    EXPECT_EQ(digits(ac.code(1, false, false)), "00");
    EXPECT_EQ(digits(ac.code(1, false, true)), "01");
    EXPECT_EQ(digits(ac.code(2, false, false)), "100");
    EXPECT_EQ(digits(ac.code(3, false, false)), set.level3);
    // Sixteen ones are the last code possible, so the lengths use up the code space: for 1233 the
    // 160 codes of 16 bits run from 65376 to 65535.
    EXPECT_EQ(digits(ac.code(64, true, true)), "1111111111111111");
  }
}

TEST(Catalogue, RunAndDcCodesKeepTheirStructure) {
  const struct {
    uint16_t id;
    const char *lengths, *run3, *run62;
  } sets[] = {
      {1233, "1:1 3:1 4:2 5:2 6:5 7:2 8:1 9:44 10:4 ", "1010", "111111101"},
      {1235, "1:1 3:1 4:2 5:4 6:4 7:1 8:1 9:4 10:44 ", "1010", "1111111111"},
      {1237, "1:1 3:1 4:2 5:3 6:5 7:2 8:1 9:13 10:34 ", "1010", "111101110"},
      {1238, "1:1 3:1 4:2 5:4 6:4 7:1 8:1 9:4 10:44 ", "1010", "1111111111"},
      {1252, "1:1 3:2 4:1 5:3 6:1 7:3 8:1 9:2 10:48 ", "101", "1111111111"},
  };
  for (const auto &set : sets) {
    SCOPED_TRACE(set.id);
    const catalogue::RunCodes &runs = *find_vcid_struct(set.id)->runCodes;
    // The census adds up to 62 codes, one for each run from 1 to 62.
    EXPECT_EQ(checkCanonical(runs), set.lengths);
    EXPECT_EQ(digits(runs[1]) + " " + digits(runs[2]) + " " + digits(runs[3]), std::string("0 100 ") + set.run3);
    EXPECT_EQ(digits(runs[62]), set.run62);
    // Among codes of equal length, a longer run has the larger code. Together with the canonical
    // order this means that the lengths alone determine the whole table.
    for (size_t a = 1; a < 63; ++a)
      for (size_t b = a + 1; b < 63; ++b)
        EXPECT_TRUE(runs[a].length != runs[b].length || runs[a].bits < runs[b].bits) << a << ", " << b;
  }
  EXPECT_EQ(checkCanonical(*find_vcid_struct(1238)->dcCodes), "3:6 4:3 5:1 6:2 ");
  EXPECT_EQ(checkCanonical(*find_vcid_struct(1235)->dcCodes), "3:5 4:5 5:1 6:1 7:2 ");
}

TEST(Catalogue, WeightsKeepTheirStructure) {
  std::set<catalogue::Weights> matrices;
  for (const struct_vc_id &record : vc_id_table)
    for (const catalogue::Weights *weights : {record.lumaWeights, record.chromaWeights}) {
      // The set compares contents, so equal matrices count once even if records point to different
      // copies.
      matrices.insert(*weights);
      EXPECT_EQ((*weights)[0], 32);
      EXPECT_EQ((*weights)[1], 32);
      EXPECT_GE(*std::ranges::min_element(*weights), 31);
      EXPECT_LE(*std::ranges::max_element(*weights), 134);
    }
  EXPECT_EQ(matrices.size(), 25u);
  EXPECT_EQ(*find_vcid_struct(1235)->lumaWeights, *find_vcid_struct(1256)->lumaWeights);
}

TEST(Catalogue, FindsRecordsByID) {
  EXPECT_EQ(find_vcid_struct(1235)->frameSize, 917504u);
  // 66771 is 65536 + 1235, and the cast to 16 bits drops the 65536.
  EXPECT_EQ(find_vcid_struct(uint16_t(66771))->compressionID, 1235u);
  for (const uint16_t known : {1233, 1254, 1257, 32773, 36864}) EXPECT_TRUE(find_vcid_struct(known)) << known;
  for (const uint16_t unknown : {0, 1234, 1275}) EXPECT_FALSE(find_vcid_struct(unknown)) << unknown;
}

}  // namespace
