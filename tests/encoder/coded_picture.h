/*
 * Builds one random picture in two forms, the model's macroblocks and the arrays that the
 * encoder's stages read, so that a stage's output can be held against the model's. The constructor
 * links the stage resources to the members, fills the macroblocks, counts their fixed bits and
 * lets the model write the rows. encode() then runs the real row coder over the same arrays,
 * placing rows by rowOffsets, which tests may change in between.
 */
#pragma once
#include <random>

#include "encoder/HDBitStreamGen.h"
#include "kro/catalogue.h"
#include "levels/CodeTables.h"
#include "ratecontrol/BitCounter.h"
#include "reference/stream.h"

// A picture of random levels, held as the model and as the stages hold it.
struct CodedPicture {
  model::Record record;
  model::Picture picture;
  encoder::CodeTables codes;
  ratecontrol::BitCounter bitCounter;
  encoder::FrameArrays arrays;
  // Holds pointers to the members above, so a copied CodedPicture would still point into the first
  // one.
  encoder::StageResources resources;
  std::vector<uint8_t> rows;
  // One entry more than there are rows: row r takes the bytes from entry r up to entry r + 1.
  std::vector<uint32_t> rowOffsets{0};

  CodedPicture(uint32_t id, unsigned seed)
      : record(model::findRecord(id, 400, 200)),
        picture(model::emptyPicture(record)),
        codes(*find_vcid_struct(uint16_t(id))),
        bitCounter(codes) {
    const struct_vc_id *vcid = find_vcid_struct(uint16_t(id));
    resources.vcid = vcid;
    resources.compressionType = vcid->family;
    resources.codes = &codes;
    // Points into the middle of the table, so that a negative difference can be the index: -5
    // reads entry dcRange - 5.
    resources.dcDiffCodes = &codes.dcCodes[encoder::CodeTables::dcRange];
    resources.bitCounter = &bitCounter;
    resources.arrays = &arrays;
    resources.mbRows = uint32_t(picture.rows), resources.mbColumns = uint32_t(picture.columns);
    arrays.resize(picture.mbs.size(), model::blockCount(record));

    std::mt19937 random(seed);
    for (size_t m = 0; m < picture.mbs.size(); ++m) fill(m, random);
    for (size_t m = 0; m < picture.mbs.size(); ++m) countOverhead(m);
    writeRows();
  }

  void writeRows() {
    rows.clear(), rowOffsets = {0};
    for (int row = 0; row < picture.rows; ++row) {
      const auto coded = model::writeRow(record, &picture.mbs[size_t(row * picture.columns)], picture.columns);
      rows.insert(rows.end(), coded.begin(), coded.end());
      rowOffsets.push_back(uint32_t(rows.size()));
    }
  }

  void fill(size_t m, std::mt19937 &random) {
    const auto below = [&random](int limit) { return int(random() % unsigned(limit)); };
    model::Macroblock &mb = picture.mbs[m];
    const int level = below(resources.coarsestLevel() + 1), range = model::codedRange(record);
    mb.scale = 1 << level;
    mb.flag = (record.codedRGB || model::hasFieldModes(record)) && below(2);
    arrays.mbLevel[m] = uint16_t(level);
    arrays.fieldModeFlags[m] = mb.flag, arrays.colorTransformFlags[m] = !mb.flag;
    // One coefficient in density is drawn as non-zero at most, from all of them at 1 to one in 64,
    // and size bounds the magnitudes between 1 and 16383. So blocks range from nearly empty to
    // full.
    const int density = 1 << below(7), size = 1 + below(14);
    for (int b = 0; b < model::blockCount(record); ++b) {
      const size_t block = m * size_t(model::blockCount(record)) + size_t(b);
      arrays.dc[block] = mb.block[size_t(b)][0] = int16_t(below(2 * range) - range);
      arrays.levels[block] = {}, arrays.magnitudes[block] = {};
      arrays.magnitudesAt[block] = uint32_t(block);
      for (size_t k = 1; k < 64; ++k) {
        const int magnitude = below(density) ? 0 : std::min(below(1 << size), range), sign = below(2) ? 1 : -1;
        // The model gets the level after scaling, the arrays the magnitude before it. With
        // magnitude 300 at level 2 the model holds 75, levels 127 as its bytes end there, and
        // magnitudes 300. The model's blocks are in raster order, the arrays in zigzag order.
        mb.block[size_t(b)][size_t(model::zigzag()[k])] = int16_t(sign * (magnitude >> level));
        arrays.levels[block].value[k] = int8_t(sign * std::min(magnitude, 127));
        arrays.magnitudes[block].value[k] = uint16_t(magnitude);
      }
    }
  }

  // DC codes and the ends of the blocks.
  void countOverhead(size_t m) {
    // Prediction starts anew in each row and runs on within it, so macroblocks must be counted in
    // rising order.
    if (m % size_t(picture.columns) == 0) predictors = {};
    int bits = 0;
    for (int b : model::codedOrder(record)) {
      int &predictor = predictors[size_t(model::blockPlace(record.codedRGB, b).component)];
      const int dc = picture.mbs[m].block[size_t(b)][0];
      // The low eight bits of an entry are the code's length.
      bits += int(resources.dcDiffCodes[dc - predictor] & 255) + codes.endOfBlockBits;
      predictor = dc;
    }
    arrays.mbOverheadBits[m] = uint16_t(bits);
  }
  std::array<int, 3> predictors{};

  // Stops at the first row that fails and returns its status, leaving the later rows unwritten.
  // The output must reach to the last offset.
  int encode(std::vector<uint8_t> &output) {
    HDBitStreamGen rowCoder(resources);
    int status = 0;
    for (uint32_t row = 0; !status && row < resources.mbRows; ++row)
      status = rowCoder.run(
          {output.data() + rowOffsets[row], rowOffsets[row + 1] - rowOffsets[row], row * resources.mbColumns});
    return status;
  }
};
