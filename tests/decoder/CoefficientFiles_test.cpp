/*
 * Dumps rows of coefficients to a file in a temporary folder and reads them back frame by frame.
 * Reads start from a row of sevens, so one that finds nothing leaves it untouched. Their order
 * matters: a reader goes on to the next frame only after the last row, here row 1 of 2.
 */
#include "Common/CoefficientFiles.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <numeric>
#include <vector>

namespace {

using Row = std::vector<int16_t>;

Row countingFrom(int16_t first) {
  Row row(3 * 512);
  std::iota(row.begin(), row.end(), first);
  return row;
}

TEST(CoefficientFiles, RowsComeBackFrameByFrame) {
  std::string folder = testing::TempDir() + "coefficientsXXXXXX";
  ASSERT_TRUE(mkdtemp(folder.data()));
  const auto name = std::filesystem::path(folder) / decoderCoefsDumped;
  const Row untouched(3 * 512, 7);
  auto read = [&](CoefficientReader &reader, int rowIndex) {
    Row row = untouched;
    reader.ReadCoefs(row, rowIndex, 2);
    return row;
  };

  CoefficientReader reader(name), other(name);
  for (int rowIndex : {0, 1}) EXPECT_EQ(read(reader, rowIndex), untouched) << "no file yet";

  for (int16_t first : {-9000, 100}) DumpCoefs(name, countingFrom(first));
  // Two rows fill 2 * 3 * 512 * 2 = 6144 bytes. Stretching the file to a whole frame makes the
  // next dump start the second frame.
  std::filesystem::resize_file(name, 12533760);
  DumpCoefs(name, countingFrom(5000));

  EXPECT_EQ(read(reader, 0), countingFrom(-9000));
  EXPECT_EQ(read(reader, 0), countingFrom(-9000)) << "a frame begun again";
  EXPECT_EQ(read(reader, 1), countingFrom(100));
  EXPECT_EQ(read(reader, 0), countingFrom(5000));
  EXPECT_EQ(read(other, 0), countingFrom(-9000)) << "readers share nothing";
  EXPECT_EQ(read(reader, 1), untouched) << "past the end";

  std::filesystem::remove_all(folder);
  DumpCoefs(name, untouched);
  EXPECT_FALSE(std::filesystem::exists(name));
}

}  // namespace
