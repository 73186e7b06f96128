// What an instance says about a frame without decoding it.
#include <gtest/gtest.h>

#include "Common/types/status.h"
#include "kro/decoder/KRODecoder.h"
#include "kro/populate.h"
#include "reference/config.h"
#include "reference/decode.h"
#include "reference/pictures.h"

namespace {

TEST(VerifyFrame, FindsDamage) {
  for (uint32_t id : {1243, 1256, 1260}) {
    const model::Record r = model::findRecord(id);
    const std::vector<uint8_t> whole = model::writeFrame(r, {}, model::randomPictures(1, r, false));
    const size_t last = whole.size() / (r.fieldPictures ? 2 : 1) - 1;
    KRODecoder decoder;
    EXPECT_EQ(decoder.verify_frame(uint16_t(id), whole.data()), KRO_SUCCESS) << id;
    EXPECT_EQ(decoder.verify_frame(1234, whole.data()), KRO_ERROR_UNLISTED_ID);

    const struct {
      size_t at;
      uint8_t change;
      int status;
    } damages[] = {
        {last, 1, KRO_ERROR_CRC},
        {0x2A, 8, KRO_ERROR_CRC},
        {0x2B, uint8_t(id ^ (id == 1256 ? 1253 : 1256)), KRO_ERROR_NOT_INITIALIZED},  // a frame of another size
        {3, 4, KRO_ERROR_BITSTREAM},
        {whole.size() - last - 1 + 0x167, 2, KRO_ERROR_BITSTREAM},  // the last picture has no offsets
        {0x170, 1, KRO_ERROR_CODES},
        {0x170 + 4 * 5 + 3, 4, KRO_ERROR_MACROBLOCK_INDICES}};
    for (const auto &damage : damages) {
      std::vector<uint8_t> frame = whole;
      frame[damage.at] ^= damage.change;
      EXPECT_EQ(decoder.verify_frame(uint16_t(id), frame.data()), damage.status) << id << ", byte " << damage.at;
    }
  }
}

// RGB-coded streams find a formatter for any colour space, but nothing says how long the lines of an unknown one are.
TEST(DecodeFrame, RefusesARasterWithoutPixelSize) {
  KRODecoder decoder;
  CompInfo_t comp;
  UncompInfo_t uncomp;
  PopulateCompInfo(&comp, 1270, 256, 120, DF_COMPONENT_UCHAR);
  PopulateUncompInfo(&uncomp, &decoder.colorVolume, DF_COMPONENT_UCHAR, 1, DF_ORDER_CBYCRY, 1, 1, 64);
  uncomp.colorSpace = DF_ColorSpace_t(0);
  ASSERT_EQ(decoder.set_io_types(&comp, &uncomp, CODEC_OP_DECODE), KRO_SUCCESS);
  ASSERT_EQ(decoder.set_num_resources(1), KRO_SUCCESS);
  const model::Record r = model::findRecord(1270, 256, 120);
  const std::vector<uint8_t> frame = model::writeFrame(r, {}, {model::emptyPicture(r)});
  std::vector<uint8_t> raster(256 * 120 * 2);
  EXPECT_EQ(decoder.decode_frame(frame.data(), raster.data()), KRO_ERROR_DECODE_MODE);
}

TEST(ExtractMetaData, KeepsThePacketsOfAField) {
  // Packets of 11 and 9 bytes, on lines 20 and 583.
  const std::vector<uint8_t> packets = {0xFF, 20, 0, 1, 2, 4, 5, 6, 7, 8, 9,  //
                                        0xFF, 71, 4, 1, 2, 2, 5, 6, 9};
  std::vector<uint8_t> header(640);
  std::copy(packets.begin(), packets.end(), header.begin() + 0x164 - 20);
  header[0x60] = 20;

  uint8_t output[512];
  const auto extract = [&](picture_header_type kind, uint32_t count) {
    const int status = HDDecoder::ExtractMetaData(header.data(), output, &count, kind);
    return status ? status : int(count);
  };
  EXPECT_EQ(extract(PICTURE_HEADER_FRAME, 0), KRO_ERROR_NO_METADATA);
  header[0x5F] = 0x80;
  EXPECT_EQ(extract(PICTURE_HEADER_FRAME, 0), 20);
  EXPECT_TRUE(std::equal(packets.begin(), packets.end(), output));
  EXPECT_EQ(extract(PICTURE_HEADER_FIELD1, 0), 11);
  EXPECT_EQ(extract(PICTURE_HEADER_FIELD2, 0), 9);
  EXPECT_TRUE(std::equal(packets.begin() + 11, packets.end(), output));
  EXPECT_EQ(extract(PICTURE_HEADER_FRAME, 240), 251);  // 256 bytes have no room for both
  header[0x164 - 4] = 3;                               // the second packet now runs into the offsets of the rows
  EXPECT_EQ(extract(PICTURE_HEADER_FRAME, 0), 11);
}

}  // namespace
