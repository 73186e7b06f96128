// The readers of compressed frames: header parser and frame CRC.
#include <gtest/gtest.h>

#include <cstring>
#include <string>
#include <vector>

#include "Common/types/PictureHeader.h"
#include "Common/types/status.h"
#include "kro/FrameCRC.h"
#include "kro/KROParser.h"
#include "reference/stream.h"

namespace {

// Stores the most significant byte first, so 0x01020300 becomes 01 02 03 00. The caller provides
// four writable bytes.
void put32(uint8_t *at, uint32_t value) {
  for (int i = 0; i < 4; ++i) at[i] = uint8_t(value >> (24 - 8 * i));
}

TEST(Header, ParserChecksSizeAndID) {
  // The accepted sizes are 0x170 = 368 bytes plus 4 for each row of 16 lines, rounded up: 1080 and
  // 1088 lines both have 68 rows and need 640, and 2160 lines have 135 and need 908. One byte more
  // is refused.
  const struct {
    uint32_t height, size, id, tag;
    int status;
  } cases[] = {{1080, 640, 1235, 2, KRO_SUCCESS},
               {1088, 640, 1272, 2, KRO_SUCCESS},
               {2160, 908, 1272, 2, KRO_SUCCESS},
               {40000, 368 + 4 * 2500, 1272, 2, KRO_SUCCESS},
               {1080, 641, 1235, 2, KRO_ERROR_BITSTREAM},
               {2160, 640, 1272, 2, KRO_ERROR_BITSTREAM},
               {1080, 640, 1234, 2, KRO_ERROR_PICTURE_KIND},
               {1080, 640, 66771, 2, KRO_SUCCESS},
               {1080, 640, 1235, 0, KRO_SUCCESS}};
  for (const auto &c : cases) {
    std::vector<uint8_t> picture(c.size);
    put32(&picture[pictureHeader::headerSize], c.size);
    put32(&picture[pictureHeader::compressionID], c.id);
    put32(&picture[pictureHeader::scanIndexTag], c.tag);
    KROParser parser;
    parser.cursor = picture.data();
    EXPECT_EQ(parser.ParsePictureHeader(c.height), c.status) << c.height << ", " << c.size << ", " << c.id;
    if (c.status) continue;
    EXPECT_EQ(parser.parsed.headerSize, c.size);
    // Without tag 2 there is no scan index to point to, and the cursor stops at 0x164, ahead of
    // the place where the index would start.
    EXPECT_EQ(parser.parsed.scanIndex, c.tag == 2 ? &picture[0x170] : nullptr);
    EXPECT_EQ(parser.cursor - picture.data(), c.tag == 2 ? 0x170 : 0x164);
  }
}

TEST(Header, ParserFindsEveryField) {
  const struct {
    uint32_t id;
    int headerKind, pictureKind, lines, width, depthIndex, rows;
  } cases[] = {{1260, 2, 1, 1080, 1440, 1, 68}, {1256, 2, 1, 1080, 1920, 2, 68}, {1241, 1, 3, 540, 1920, 2, 34}};
  for (const auto &c : cases) {
    SCOPED_TRACE(c.id);
    const model::Record r = model::findRecord(c.id);
    const model::Pictures pictures(size_t(model::pictureCount(r)), model::emptyPicture(r));
    std::vector<uint8_t> frame = model::writeFrame(r, {.colorVolume = 5}, pictures);
    // Counting back from the end of the frame picks the last picture, which for the field pictures
    // of 1241 is the second one.
    uint8_t *const header = &frame[frame.size() - model::pictureSize(r)];
    // Eight different words, so that the check of identification[7] notices a shifted or swapped
    // field.
    for (uint32_t i = 0; i < 8; ++i) put32(header + 0x30 + 4 * i, 0x01020300 + i);
    // Only the top bit may count, so the negative case sets all the other bits.
    header[0x50] = r.codedRGB ? 0x80 : 0x7F;

    KROParser parser;
    const auto &p = parser.parsed;
    parser.cursor = header;
    // The height is that of the whole frame, also for 1241, whose pictures have 540 lines and 34
    // rows.
    ASSERT_EQ(parser.ParsePictureHeader(1080), KRO_SUCCESS);
    EXPECT_EQ(std::tie(p.compressionID, p.headerKind, p.pictureKind), std::tie(c.id, c.headerKind, c.pictureKind));
    EXPECT_EQ(std::tie(p.activeLines, p.activeLines2, p.width, p.bitDepthIndex),
              std::tie(c.lines, c.lines, c.width, c.depthIndex));
    EXPECT_EQ(std::tie(p.mbFieldModePresent, p.interlacedFlag, p.frameCoded, p.colorTransformPresent, p.byte50Bit7),
              std::tuple(c.id == 1260, r.interlaced, !r.fieldPictures, r.codedRGB, r.codedRGB));
    EXPECT_EQ(p.colorVolume, CV_YCBCR_5);
    EXPECT_EQ(p.identification[7], 0x01020307u);
    // For 68 rows the size is 4 + 272 = 276, while the cursor ends at 368 + 272 = 640.
    EXPECT_EQ(p.scanIndexSize, 4u + 4 * c.rows);
    EXPECT_EQ(parser.cursor - header, 0x170 + 4 * c.rows);
    EXPECT_EQ(parser.ParsePictureTrailer(), KRO_SUCCESS);

    // The two parsers continue from wherever the cursor stands, so they can run apart from the
    // full header. Together they advance it by 60 bytes.
    parser.cursor = header + 0x18;
    parser.ParseImageGeometry();
    parser.ParseImageIdentification();
    EXPECT_EQ(parser.cursor - header, 0x18 + 16 + 44);
  }
}

uint32_t crcOf(const std::string &text) {
  return GetBufferCRC32(reinterpret_cast<const uint8_t *>(text.data()), uint32_t(text.size()), 0);
}

TEST(Header, CRC) {
  // A single 1 bit sent through the CRC leaves the generator polynomial itself, whichever argument
  // carries it.
  EXPECT_EQ(GetCRC32(0, 1), 0x04C11DB7u);
  EXPECT_EQ(GetCRC32(1, 0), 0x04C11DB7u);
  EXPECT_EQ(crcOf("abcd"), 0x05B711CFu);
  EXPECT_EQ(crcOf("12345678"), 0x20E779A2u);
  // Six bytes are not a whole number of 32-bit words, and the result for such a size is 0.
  EXPECT_EQ(crcOf("123456"), 0u);
}

TEST(Header, FramesEndWithAMarkerOrACRC) {
  std::vector<uint8_t> frame(917504);
  // A frame of 1241 holds two pictures of 458752 bytes, and each needs its own valid ending. The
  // first check fails because just the first picture has its marker.
  uint8_t *second = &frame[frame.size() / 2];
  put32(&frame[pictureHeader::compressionID], 1241);
  put32(second - 4, pictureHeader::Picture_Trailer_Encode);
  EXPECT_EQ(CheckFrameCRC(frame.data()), KRO_ERROR_CRC);
  put32(&frame[frame.size() - 4], pictureHeader::Picture_Trailer_Encode);
  EXPECT_EQ(CheckFrameCRC(frame.data()), KRO_SUCCESS);

  // With this flag set, the marker that was accepted a moment ago no longer counts as an ending.
  second[pictureHeader::codingFlags] = pictureHeader::crcPresent;
  EXPECT_EQ(CheckFrameCRC(frame.data()), KRO_ERROR_CRC);
  // The CRC covers the second picture up to its own last four bytes: 458752 - 4 = 458748 bytes.
  // The first picture still ends with the marker.
  put32(&frame[frame.size() - 4], GetBufferCRC32(second, uint32_t(frame.size() / 2 - 4), 0));
  EXPECT_EQ(CheckFrameCRC(frame.data()), KRO_SUCCESS);

  // 66777 is 65536 + 1241, so this check must compare the full 32-bit ID, whereas the header
  // parser accepts 66771 for 1235. 1272 is refused here although the parser takes it.
  for (const uint32_t unknown : {1234u, 66777u, 1272u}) {
    put32(&frame[pictureHeader::compressionID], unknown);
    EXPECT_EQ(CheckFrameCRC(frame.data()), KRO_ERROR_CRC) << unknown;
  }
}

}  // namespace
