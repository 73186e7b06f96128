// The encoder's files for debugging, against the model.
#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "Common/CoefficientFiles.h"
#include "coded_picture.h"
#include "test_encoder.h"

namespace {

namespace fs = std::filesystem;

// Works in an empty folder of its own.
class Dumps : public testing::Test {
  void SetUp() override {
    // mkdtemp() replaces the six X in place, so folder holds the real name from here on.
    ASSERT_TRUE(mkdtemp(folder.data()));
    // The dumps are opened by bare names, so the current folder decides where they land.
    fs::current_path(folder);
  }
  // Leaves the folder before deleting it.
  void TearDown() override { fs::current_path(before), fs::remove_all(folder); }

  const fs::path before = fs::current_path();
  std::string folder = fs::temp_directory_path() / "kro-XXXXXX";
};

// A file that doesn't exist gives an empty string, just as an empty one does.
std::string textOf(const char *name) {
  std::ifstream file(name);
  return {std::istreambuf_iterator<char>(file), {}};
}

// The coefficients of all macroblocks of a frame of one picture.
std::vector<model::Macroblock> transformedByModel(const TestEncoder &e) {
  const model::Lines lines = model::readRaster(e.config, e.record, e.raster.data());
  model::Picture picture = model::emptyPicture(e.record);
  for (int m = 0; m < int(picture.mbs.size()); ++m)
    picture.mbs[size_t(m)] = model::transformed(
        e.config, e.record, model::macroblockSamples(e.record, lines, 0, m % picture.columns, m / picture.columns));
  return picture.mbs;
}

// Levels by the encoder's reciprocal weights, without DC coefficients.
model::Macroblock quantised(const model::Record &r, model::Macroblock mb, int scale) {
  mb.scale = scale;
  for (int b = 0; b < model::blockCount(r); ++b) {
    model::Block &block = mb.block[size_t(b)];
    block[0] = 0;
    for (size_t i = 1; i < 64; ++i) {
      // The reciprocal is rounded before it is shifted. With weight 32 and no shift it is 65552 /
      // 32 = 2048. A coefficient of 100 then gives 100 * 2048 / 65536 = 3, and at scale 2 a level
      // of 1. Both divisions cut towards zero, so the order of the steps matters.
      const int weight = model::weights(r, b)[i],
                reciprocal = (weight / 2 + 65536) / weight << model::quantiserShift(r);
      block[i] = int16_t(block[i] * reciprocal / 65536 / scale);
    }
  }
  return mb;
}

// Thirty-two times the same macroblock need no padding.
size_t bitsOf(const model::Record &r, const model::Macroblock &mb) {
  // 32 macroblocks of n bits are 4n bytes, already a multiple of four. So 50 bits each make 200
  // bytes, and a quarter of that is the 50 again.
  const std::vector<model::Macroblock> row(32, mb);
  return model::writeRow(r, row.data(), 32).size() / 4;
}

struct Statistics {
  std::string bits, errors, levels;

  // Adds one line per macroblock to each text, with eight numbers for the scales 1, 2, 4 up to
  // 128.
  void add(const model::Record &r, const model::Macroblock &mb) {
    for (int scale = 1; scale <= 128; scale *= 2) {
      const model::Macroblock coded = quantised(r, mb, scale);
      const model::Blocks restored = model::dequantise(r, coded);
      int64_t error = 0, above = 0;
      // Counted at scale 1 whatever the column: a level is above when it exceeds half the scale.
      // At scale 1 half is 0, so all non-zero levels count, and at scale 8 those from 5 up.
      const model::Macroblock finest = quantised(r, mb, 1);
      for (size_t b = 0; b < size_t(model::blockCount(r)); ++b)
        for (size_t i = 1; i < 64; ++i) {
          error += int64_t(std::pow(mb.block[b][i] - restored[b][i], 2));
          above += std::abs(finest.block[b][i]) > scale / 2;
        }
      // Taking off an empty macroblock removes the DC codes and block ends, which leaves the bits
      // of the AC coefficients. The line ends differ on purpose: the first two files have a space
      // before the line break, the third has none.
      bits += std::to_string(bitsOf(r, coded) - bitsOf(r, {})) + (scale < 128 ? " " : " \n");
      errors += std::to_string(error) + (scale < 128 ? " " : " \n");
      levels += std::to_string(above) + (scale < 128 ? " " : "\n");
    }
  }
};

TEST_F(Dumps, StatisticsAreTheModelsAndAreAppended) {
  // Outlives the loop, because each encoder appends to the files of the one before.
  Statistics expected;
  for (const uint32_t id : {1270, 1271, 1274}) {
    SCOPED_TRACE(id);
    TestEncoder encoder(id);
    encoder.draw(model::drawnPicture(256, 120, 1, false));
    // The picture has 120 lines, so this is the first 16 of them.
    std::fill_n(encoder.raster.begin(), encoder.raster.size() / 120 * 16, 128);  // a flat row
    ASSERT_EQ(encoder.configure(1), 0);
    ASSERT_EQ(encoder.hdEncoder.DumpStats(encoder.raster.data()), 0);
    for (const model::Macroblock &mb : transformedByModel(encoder)) expected.add(encoder.record, mb);
    EXPECT_EQ(textOf("bitCostRGB.txt"), expected.bits);
    EXPECT_EQ(textOf("quantErrRGB.txt"), expected.errors);
    EXPECT_EQ(textOf("dctStatsRGB.txt"), expected.levels);
  }
  // The flat row has no AC coefficients and so no error at any scale. This shows that the
  // comparison covered that case.
  EXPECT_TRUE(expected.errors.starts_with("0 0 0 0 0 0 0 0 \n"));
}

TEST_F(Dumps, CoefficientsAreTheModelsAndCanBeReadBack) {
  for (const uint32_t id : {1260, 1270}) {
    TestEncoder encoder(id);
    encoder.draw(model::drawnPicture(256, 144, 1, true));
    ASSERT_EQ(encoder.configure(1), 0);
    ASSERT_EQ(encoder.hdEncoder.DumpCoefs(encoder.raster.data()), 0);
    // The reader expects another name than the dump is written under.
    fs::rename(encoderCoefsDumped, encoderCoefsToRead);

    std::vector<int16_t> expected;
    for (const model::Macroblock &mb : transformedByModel(encoder))
      for (size_t b = 0; b < size_t(model::blockCount(encoder.record)); ++b)
        for (const int position : model::zigzag()) expected.push_back(mb.block[b][size_t(position)]);
    std::vector<int16_t> read(expected.size());
    CoefficientReader(encoderCoefsToRead).ReadCoefs(read, 0, 1);
    EXPECT_TRUE(read == expected) << id;
    // Two bytes per coefficient, so the file has no header and nothing after them.
    EXPECT_EQ(fs::file_size(encoderCoefsToRead), 2 * expected.size());
  }
}

TEST_F(Dumps, ChosenLevelsComeInRasterOrder) {
  CodedPicture picture(1274, 1);
  picture.resources.interleave = 2;
  std::string levels, bits;
  for (uint32_t m = 0; m < picture.resources.macroblocksPerPicture(); ++m) {
    // A different number for each macroblock, so that a wrong order shows.
    picture.arrays.mbBits[m] = uint16_t(1000 + m);
    // The picture is 25 macroblocks wide. Macroblock 0 has the sum 0 and belongs to job 0,
    // macroblock 25 has 1 + 0 and belongs to job 1, which is dumped here.
    if ((m / 25 + m % 25) % 2 == 0) continue;  // two jobs share the picture like the squares of a chessboard
    levels += std::to_string(picture.arrays.mbLevel[m]) + "\n", bits += std::to_string(1000 + m) + "\n";
  }
  HDEncMainBody stage(picture.resources);
  // The flag selects the files and the job number ends their names. The two calls with true
  // append, so the estimated bits come twice and the true levels once.
  for (const bool estimated : {true, false, true}) stage.DumpRDOptResults(estimated, {0, 1});
  EXPECT_EQ(textOf("qStar_true1.txt"), levels);
  EXPECT_EQ(textOf("bAtQStar_est1.txt"), bits + bits);
}

TEST_F(Dumps, NothingIsWrittenUnlessAllFilesOpen) {
  // Folders with the names of two dump files make opening those files fail.
  fs::create_directory("quantErrRGB.txt"), fs::create_directory("bAtQStar_est0.txt");
  TestEncoder encoder(1274);
  EXPECT_EQ(encoder.hdEncoder.DumpCoefs(encoder.raster.data()), KRO_ERROR_NOT_INITIALIZED);
  ASSERT_EQ(encoder.configure(1), 0);
  EXPECT_EQ(encoder.hdEncoder.DumpStats(encoder.raster.data()), KRO_ERROR_SETUP);
  const CodedPicture picture(1274, 1);
  HDEncMainBody(picture.resources).DumpRDOptResults(true, {0, 0});
  // The other files may exist, but nothing may have been written to them.
  EXPECT_EQ(textOf("bitCostRGB.txt") + textOf("dctStatsRGB.txt") + textOf("qStar_est0.txt"), "");
}

}  // namespace
