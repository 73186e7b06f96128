/*
 * Tests how the inverse transforms write planes and how they answer calls they cannot serve. The
 * first test takes the samples of plain macroblock data, places them by its own arithmetic in a
 * picture three macroblocks wide, and expects the planar output to equal that picture, including
 * what lies outside the macroblock. The second gives each block its own brightness and draws the
 * planes as letters, so that the effect of layout options and block types can be read from a short
 * string. The last checks statuses and that skipped blocks leave the destination as it was.
 */
#include "Common/transforms/IDCT_FullRes_IEEE.h"
#include "Common/transforms/IDCT_Half_QuartRes_IEEE.h"
#include "transforms/inverse_helpers.h"

namespace {

constexpr int macroblocks = 3, untouched = 0x55;

struct Case {
  const char *name;
  std::unique_ptr<CInverseDCT> transform;
  int depth, resolution;  // resolution 1: 16-bit samples with 10 bits, else bytes
  bool fieldPicture, crFirst;
};

std::vector<Case> cases() {
  std::vector<Case> all;
  all.push_back({"8 bits", std::make_unique<COptIDCT_8Bit_FullRes_IEEE>(), 8, 1, false, false});
  all.push_back({"8 bits, scalar", std::make_unique<CBaseIDCT_8Bit_FullRes_IEEE>(), 8, 1, false, false});
  all.push_back({"10 bits", std::make_unique<COptIDCT_10Bit_FullRes_IEEE>(), 10, 1, false, true});
  for (const int resolution : {2, 4}) {
    for (const bool field : {false, true})
      all.push_back(
          {"8 bits, reduced", std::make_unique<COptIDCT_8Bit_Half_QuartRes_IEEE>(), 8, resolution, field, false});
    all.push_back(
        {"10 bits, reduced", std::make_unique<COptIDCT_10Bit_Half_QuartRes_IEEE>(), 10, resolution, false, true});
  }
  return all;
}

// Reads one sample of a macroblock's block from macroblock data.
int sampleOf(const Macroblock &data, const Case &c, int block, int y, int x) {
  // In field pictures the even rows come first, then the odd ones. At half resolution perGroup is
  // 4, so row 3 is k = 4 + 1 = 5 and starts at word 20. At quarter resolution two rows of two
  // samples share a line of eight words, and row 3 starts at 1 * 8 + 2 = 10.
  const int n = c.resolution, perGroup = 8 / n, k = c.fieldPicture ? y % 2 * perGroup + y / 2 : y;
  const int start = n == 1 ? 8 * y : n == 2 ? 4 * k : k / 2 * 8 + k % 2 * 2;
  // Words hold 14 bits: 8000 is 500 as a 10-bit sample and 125 as a byte.
  return data[64 * block + start + x] >> (n == 1 ? 4 : 6);
}

}  // namespace

// The second macroblock of three, in planes that hold the same samples as macroblock data.
TEST(InversePlanar, PutsEveryBlockInItsPlace) {
  RandomBlocks random;
  for (const Case &c : cases()) {
    const int n = c.resolution, blockWidth = 8 / n, blockRows = (c.fieldPicture ? 16 : 8) / n, rows = 2 * blockRows;
    DCTInfo_t info{.bufferFieldOrder = DF_FIELDS_I_FIELD2_ONLY,
                   .resolution = DF_Resolution_t(n),
                   .frameCoded = !c.fieldPicture,
                   .planarWidth = 16 * macroblocks};
    const Macroblock coefficients = pictureBlocks(c.depth, random).coefficients;
    const Macroblock data = transformed(*c.transform, coefficients, info);

    const int lumaWidth = 2 * blockWidth * macroblocks, size = 2 * lumaWidth * rows;
    std::vector<int> expected(size, untouched);
    for (int block = 0; block < 8; ++block)
      for (int y = 0; y < blockRows; ++y)
        for (int x = 0; x < blockWidth; ++x) {
          const bool luma = block < 4;
          // Blocks 4 and 5 form one chroma plane, 6 and 7 the other, and crFirst swaps the two. In
          // full size the planes start at 768 and 1152.
          const int width = luma ? lumaWidth : lumaWidth / 2, plane = (block / 2 % 2) != c.crFirst;
          const int start = luma ? 0 : lumaWidth * rows + plane * lumaWidth / 2 * rows;
          // Luma blocks lie two by two, chroma blocks one above the other; the second macroblock
          // begins two blocks in for luma and one for chroma.
          const int line = y + (luma ? block / 2 : block % 2) * blockRows;
          const int column = x + (luma ? 2 * blockWidth + block % 2 * blockWidth : blockWidth);
          expected[start + line * width + column] = sampleOf(data, c, block, y, x);
        }

    info.planarOutput = 1;
    // Reduced planes are bytes, which have no other scaling.
    for (info.altScaling = 0; info.altScaling <= (n > 1); ++info.altScaling) {
      std::vector<int16_t> words(size, untouched);
      std::vector<uint8_t> bytes(size, untouched);
      short *dst = n == 1 ? words.data() : reinterpret_cast<short *>(bytes.data());
      c.transform->SetInverseDCTParameters(&info);
      // The offset is twice the luma column of the second macroblock: columns 16, 8 and 4 give 32,
      // 16 and 8. planarWidth, by contrast, stays that of the full size.
      const IDCTStruct idct{.planarOffset = 32u / n};
      ASSERT_EQ(c.transform->InverseDCT(coefficients.data(), dst, 8, BlockTypes_422.data(), &idct), 0);
      EXPECT_EQ(n == 1 ? std::vector<int>(words.begin(), words.end()) : std::vector<int>(bytes.begin(), bytes.end()),
                expected)
          << c.name << ", resolution " << n << ", field picture " << c.fieldPicture << ", scaling " << info.altScaling;
    }
  }
}

// Block i shows as the i-th letter: a capital in its upper half. Each plane is two macroblocks wide; its first two rows
// and the first of its lower half are drawn, a letter for the width of a block.
static std::string drawnPlanes(CInverseDCT &transform, int depth, int n, IDCTStruct idct, const unsigned char *types) {
  const int scale = depth == 8 ? 1 : 4, blockWidth = 8 / n, rows = 16 / n;
  Macroblock coefficients{};
  for (int block = 0; block < 8; ++block) {
    coefficients[64 * block] = int16_t(8 * scale * (24 * block - 84));  // levels of 44, 68, ... at 8 bits
    coefficients[64 * block + BitReversal[8]] = int16_t(48 * scale);    // up to 8 more above, and less below
  }
  const DCTInfo_t info{.resolution = DF_Resolution_t(n), .planarOutput = 1, .planarWidth = 32};
  transform.SetInverseDCTParameters(&info);
  std::vector<int16_t> planes(2 * 32 * 16);
  EXPECT_EQ(transform.InverseDCT(coefficients.data(), planes.data(), 8, types, &idct), 0);

  std::string drawn;
  for (int start = 0; const int cells : {4, 2, 2}) {
    for (const int row : {0, 1, rows / 2}) {
      for (int cell = 0; cell < cells; ++cell) {
        const int at = start + (row * cells + cell) * blockWidth;
        const int sample = n == 1 ? planes[at] / 4 : reinterpret_cast<const uint8_t *>(planes.data())[at];
        // Block 0 has a level of 44: about 52 at its top is 20 above 32, an A, and about 36 at its
        // bottom is 4 above, an a. Each further 24 is the next letter. Zero means that nothing was
        // written there.
        drawn += sample ? char(((sample - 32) % 24 > 12 ? 'A' : 'a') + (sample - 32) / 24) : '.';
      }
      drawn += row == rows / 2 ? '|' : ' ';
    }
    start += rows * cells * blockWidth;
  }
  return drawn;
}

TEST(InversePlanar, FollowsLayoutWordsAndBlockTypes) {
  COptIDCT_8Bit_FullRes_IEEE simd8;
  CBaseIDCT_8Bit_FullRes_IEEE scalar8;
  COptIDCT_10Bit_FullRes_IEEE simd10;
  CBaseIDCT_10Bit_FullRes_IEEE scalar10;
  COptIDCT_8Bit_Half_QuartRes_IEEE half8;
  const unsigned char *usual = BlockTypes_422.data();
  // One type for each block. Where a class follows the types, 2 and 3 in turn send blocks 4 and 6
  // to one plane, 5 and 7 to the other; some classes go by the block number instead. Type 0 leaves
  // a block out, as the dots in the expected strings show.
  const unsigned char inTurn[] = {1, 1, 1, 1, 2, 3, 2, 3}, lowerInTurn[] = {1, 1, 1, 1, 0, 0, 2, 3};
  // planarLayout sets the luma blocks side by side: ABCD, with an empty lower half. planarLayout2
  // alternates the lines of upper and lower blocks: AB, then CD, and in the lower half a and b.
  const IDCTStruct beside{.planarLayout = 1}, fields{.planarLayout2 = 1}, both{1, 0, 1};
  const struct {
    CInverseDCT &transform;
    int depth, resolution;
    IDCTStruct idct;
    const unsigned char *types;
    const char *planes;
  } cases[] = {{simd8, 8, 1, beside, usual, "ABCD ABCD ....|EF EF ..|GH GH ..|"},
               {simd8, 8, 1, fields, usual, "AB.. CD.. ab..|E. F. e.|G. H. g.|"},
               {simd8, 8, 1, both, usual, "ABab CDcd ....|Ee Ff ..|Gg Hh ..|"},
               {simd8, 8, 1, {}, inTurn, "AB.. AB.. CD..|E. E. G.|F. F. H.|"},
               {simd8, 8, 1, both, inTurn, "ABab CDcd ....|Ff Hh ..|Ee Gg ..|"},
               {simd8, 8, 1, {}, lowerInTurn, "AB.. AB.. CD..|.. .. ..|G. G. H.|"},
               {simd10, 10, 1, both, inTurn, "ABab CDcd ....|Gg Hh ..|Ee Ff ..|"},
               {scalar8, 8, 1, both, inTurn, "ABCD ABCD ....|EF EF ..|GH GH ..|"},
               {scalar10, 10, 1, both, usual, "ABCD ABCD ....|GH GH ..|EF EF ..|"},
               {half8, 8, 2, beside, usual, "ABCD ABCD ....|GH GH ..|EF EF ..|"},
               {half8, 8, 2, fields, usual, "AB.. CD.. ab..|E. F. e.|G. H. g.|"},
               {half8, 8, 2, {}, inTurn, "AB.. AB.. CD..|E. E. G.|F. F. H.|"},
               {half8, 8, 2, {}, lowerInTurn, "AB.. AB.. CD..|.. .. G.|.. .. H.|"}};
  for (const auto &c : cases)
    EXPECT_EQ(drawnPlanes(c.transform, c.depth, c.resolution, c.idct, c.types), c.planes) << "case " << &c - cases;
}

TEST(InverseTransforms, RefuseAndSkipWhatTheyShould) {
  const Macroblock zeros{};
  EXPECT_EQ(CInverseDCT().InverseDCT(zeros.data(), nullptr, 0, nullptr, nullptr), 1);  // the base transforms nothing
  for (const Case &c : cases()) {
    Macroblock data{};
    data.fill(7);
    const IDCTStruct idct;
    const unsigned char none[8] = {}, *types = BlockTypes_422.data();
    // Missing parameters are reported before null pointers: the same call gives -1 here and -2
    // once they are set.
    EXPECT_EQ(c.transform->InverseDCT(nullptr, data.data(), 8, types, &idct), -1) << c.name;
    const DCTInfo_t info{.resolution = DF_Resolution_t(c.resolution)};
    c.transform->SetInverseDCTParameters(&info);
    EXPECT_EQ(c.transform->InverseDCT(nullptr, data.data(), 8, types, &idct), -2) << c.name;
    EXPECT_EQ(c.transform->InverseDCT(zeros.data(), nullptr, 8, types, &idct), -2) << c.name;
    const int count = dynamic_cast<CBaseIDCT_8Bit_FullRes_IEEE *>(c.transform.get()) ? 0 : 8;  // it skips no block
    EXPECT_EQ(c.transform->InverseDCT(zeros.data(), data.data(), count, none, &idct), 0) << c.name;
    // A block of zeros that was transformed would give samples of middle level, so 512 sevens mean
    // that nothing was stored.
    EXPECT_EQ(std::count(data.begin(), data.end(), 7), 512) << c.name;
  }
}
