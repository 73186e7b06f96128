/*
 * Codes random pictures row by row and compares the bytes with the model's, then checks that a row
 * of the wrong length is refused before it is written.
 */
#include "encoder/HDBitStreamGen.h"

#include <gtest/gtest.h>

#include "coded_picture.h"

namespace {

TEST(HDBitStreamGen, WritesWhatTheModelWrites) {
  for (uint32_t id : {1250, 1251, 1252, 1260, 1270, 1271, 1272, 1274}) {
    SCOPED_TRACE(id);
    CodedPicture picture(id, id);
    std::vector<uint8_t> output(picture.rows.size());
    ASSERT_EQ(picture.encode(output), 0);
    const auto [got, expected] = std::mismatch(output.begin(), output.end(), picture.rows.begin());
    ASSERT_EQ(got, output.end()) << "byte " << got - output.begin();
  }
}

TEST(HDBitStreamGen, RefusesARowThatDoesNotFillItsPlace) {
  CodedPicture picture(1274, 1);
  for (int difference : {-4, 4}) {
    std::vector<uint8_t> output(picture.rows.size(), 0xA5);
    std::vector<uint32_t> kept = picture.rowOffsets;
    // This offset is the end of row 2, whose place becomes four bytes too short or too long. Rows
    // 0 and 1 are still written, but from the start of row 2 the filler must survive.
    picture.rowOffsets[3] += uint32_t(difference);
    EXPECT_EQ(picture.encode(output), KRO_ERROR_OVERFLOW);
    EXPECT_EQ(std::count(output.begin() + kept[2], output.end(), 0xA5), std::ptrdiff_t(output.size() - kept[2]));
    picture.rowOffsets = kept;
  }
}

}  // namespace
