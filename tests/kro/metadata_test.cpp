// Ancillary packets, and the instances that are set up for nothing else.
#include "Common/types/status.h"
#include "decoder/instances.h"
#include "encoder/test_encoder.h"

namespace {

// Width and height of 0 leave the dimensions to the record of the ID.
CompInfo_t compOf(uint32_t id) {
  CompInfo_t comp;
  PopulateCompInfo(&comp, id, 0, 0, DF_COMPONENT_UCHAR);
  return comp;
}

// An encoder and a decoder set up for metadata alone, which need no uncompressed descriptor. The
// constructor uses EXPECT because ASSERT contains a return statement that constructors do not
// allow.
struct MetadataInstances {
  explicit MetadataInstances(uint32_t id) {
    const CompInfo_t comp = compOf(id);
    EXPECT_EQ(encoder.set_io_types(&comp, nullptr, CODEC_OP_ENCODE_METADATA), KRO_SUCCESS);
    EXPECT_EQ(decoder.set_io_types(&comp, nullptr, CODEC_OP_DECODE_METADATA), KRO_SUCCESS);
  }
  Bytes extracted(const Bytes &frame) const {
    // Starts from a nonzero pattern, so that comparing with a zero-padded list also proves that
    // extraction clears the rest of the 256 bytes.
    Bytes packets(256, 0xA5);
    EXPECT_EQ(decoder.extract_metadata(frame.data(), packets.data()), KRO_SUCCESS);
    return packets;
  }

  KROEncoder encoder;
  KRODecoder decoder;
};

// `size` counts the whole packet.
Bytes packet(int line, int size, bool flag = true) {
  // The line number is split into 7 low bits and the bits above them: 563 = 4 * 128 + 51 gives
  // 0xB3 and 0x54 with the flag set. Six bytes of header and one at the end leave size - 7 for the
  // payload, so a size must lie between 7 and 262.
  Bytes bytes = {0xFF, uint8_t(flag << 7 | line % 128), uint8_t(0x50 | line / 128), 1, 2, uint8_t(size - 7)};
  while (int(bytes.size()) < size) bytes.push_back(uint8_t(line + int(bytes.size())));
  return bytes;
}

Bytes joined(const std::vector<Bytes> &packets) {
  Bytes list;
  for (const Bytes &bytes : packets) list.insert(list.end(), bytes.begin(), bytes.end());
  return list;
}

Bytes filledUp(Bytes packets) {
  packets.resize(256);
  return packets;
}

TEST(Metadata, ComesOutOfAFrameThatStillVerifiesAndDecodesTheSame) {
  // The two lines lie on either side of the change of fields: in 1242 a packet for 563 goes to the
  // first picture and one for 564 to the second.
  const Bytes early = packet(563, 17), late = packet(564, 27);
  for (const uint32_t id : {1238, 1242}) {
    TestEncoder source(id);
    source.draw(model::drawnPicture(256, 128, 1, false));
    ASSERT_EQ(source.configure(1), KRO_SUCCESS);
    ASSERT_EQ(source.encode(), KRO_SUCCESS);
    Bytes frame = source.frame;
    frame[6] |= pictureHeader::crcPresent;  // as other encoders may end a picture
    // Damages the ending of the first picture, so the later verify_frame can succeed only if the
    // insertion writes a fitting one.
    frame[model::pictureSize(source.record) - 1] ^= 1;

    MetadataInstances only(id);
    EXPECT_EQ(only.extracted(frame), Bytes(256));
    ASSERT_EQ(only.encoder.insert_metadata(frame.data(), joined({late, early})), KRO_SUCCESS);
    // The packets go in as late, early. A single picture keeps that order, while two fields are
    // read out first picture first.
    EXPECT_EQ(only.extracted(frame), filledUp(id == 1242 ? joined({early, late}) : joined({late, early})));
    EXPECT_EQ(only.decoder.verify_frame(uint16_t(id), frame.data()), KRO_SUCCESS);
    const Decoded before = decodedByInstance(source.config, source.frame);
    EXPECT_EQ(before.status, KRO_SUCCESS);
    // The encoder's own frame is the reference, so neither the packets nor the new ending may
    // alter what is decoded.
    EXPECT_EQ(decodedByInstance(source.config, frame), before);
  }
}

TEST(Metadata, IsKeptAsFarAsItHasRoom) {
  constexpr int untouched = -1;
  // The size byte announces 2 bytes of payload, hence 9 in all, but the list ends after 8.
  const Bytes cut = {0xFF, 0x80, 0, 0, 0, 2, 0, 0};
  // One picture has room for 255 bytes: 107 + 107 = 214 fits, 57 more would not, and the 7 behind
  // it are dropped too although they would fit. In the full frame, 249 + 7 = 256 bytes fill the
  // extraction buffer, so the third packet is left out even though its own picture has room. A
  // packet too long by itself is no refusal: it leaves an empty list of length 0.
  const struct {
    const char *name;
    uint32_t id;
    std::vector<Bytes> list;
    int kept, lengths[2];  // packets, and bytes of each picture; nothing kept or touched: refused
  } cases[] = {{"no list", 1238, {}, 0, {untouched, untouched}},
               {"no marker", 1238, {Bytes(20)}, 0, {untouched, untouched}},
               {"ended by another byte", 1238, {packet(9, 7), Bytes(1), packet(9, 7)}, 1, {7, untouched}},
               {"ended by a cut packet", 1238, {packet(9, 7), cut}, 1, {7, untouched}},
               {"nothing behind one too long",
                1238,
                {packet(9, 107), packet(9, 107), packet(9, 57), packet(9, 7)},
                2,
                {214, untouched}},
               {"a full picture", 1238, {packet(9, 255)}, 1, {255, untouched}},
               {"a byte more", 1238, {packet(9, 249), packet(600, 7)}, 1, {249, untouched}},
               {"too long alone", 1238, {packet(9, 262)}, 0, {0, untouched}},
               {"a full frame", 1242, {packet(9, 249), packet(600, 7), packet(600, 7)}, 2, {249, 7}},
               {"the second field only", 1242, {packet(2047, 9)}, 1, {untouched, 9}},
               {"no flag in a frame", 1238, {packet(9, 7, false)}, 1, {7, untouched}},
               {"no flag in a field", 1242, {packet(9, 7), packet(600, 7, false)}, 0, {untouched, untouched}}};
  for (const auto &c : cases) {
    SCOPED_TRACE(c.name);
    Bytes frame(model::findRecord(c.id).frameSize);
    // For 1238 the second pointer lands in the middle of the one picture, where the zeros must
    // remain.
    uint8_t *const pictures[] = {&frame[0], &frame[frame.size() / 2]};
    if (c.id == 1242) pictures[1][5] = PICTURE_HEADER_FIELD2;
    pictures[0][5] = c.id == 1242 ? PICTURE_HEADER_FIELD1 : PICTURE_HEADER_FRAME;

    const MetadataInstances only(c.id);
    const bool refused = c.lengths[0] == untouched && c.lengths[1] == untouched;
    EXPECT_EQ(only.encoder.insert_metadata(frame.data(), joined(c.list)), refused ? KRO_ERROR_METADATA_INSERTION : 0);
    // A nonzero byte at 0x5F says that the picture has a list, and the byte at 0x60 is its length.
    // That tells an empty list from an untouched picture.
    for (int p = 0; p < 2; ++p) EXPECT_EQ(pictures[p][0x5F] ? pictures[p][0x60] : untouched, c.lengths[p]);
    EXPECT_EQ(only.extracted(frame), filledUp(joined({c.list.begin(), c.list.begin() + c.kept})));
  }
}

TEST(SetUp, RefusesOperationsOfOthersAndMissingDescriptors) {
  TestEncoder encoder(1274);
  KRODecoder decoder;
  Bytes bytes(256);
  EXPECT_EQ(encoder.insert_metadata(encoder.frame.data(), packet(9, 7)), KRO_ERROR_NOT_INITIALIZED);
  EXPECT_EQ(decoder.extract_metadata(encoder.frame.data(), bytes.data()), KRO_ERROR_NOT_INITIALIZED);
  ASSERT_EQ(encoder.configure(2), KRO_SUCCESS);
  ASSERT_EQ(encoder.encode(), KRO_SUCCESS);
  ASSERT_EQ(decodedByInstance(encoder.config, encoder.frame, decoder).status, KRO_SUCCESS);

  const CompInfo_t comp = compOf(1238);
  const UncompInfo_t uncomp{};
  const auto check = [&](auto &instance, int coding, int others) {
    // With each operation being a single bit, 5 * coding asks for frames and metadata at once,
    // which is refused like the operations of the other side and like none at all.
    for (const int op : {others, 4 * others, 0, 5 * coding})
      EXPECT_EQ(instance.set_io_types(&comp, &uncomp, CodecOperation_t(op)), KRO_ERROR_OPERATION) << op;
    // Coding frames needs both descriptors, and metadata still needs the compressed one.
    EXPECT_EQ(instance.set_io_types(&comp, nullptr, CodecOperation_t(coding)), KRO_ERROR_OPERATION);
    EXPECT_EQ(instance.set_io_types(nullptr, &uncomp, CodecOperation_t(4 * coding)), KRO_ERROR_OPERATION);
  };
  check(encoder, CODEC_OP_ENCODE, CODEC_OP_DECODE);
  check(decoder, CODEC_OP_DECODE, CODEC_OP_ENCODE);
  EXPECT_EQ(encoder.encode(), KRO_SUCCESS) << "a refusal changes nothing";
  EXPECT_EQ(decoder.decode_frame(encoder.frame.data(), encoder.raster.data()), KRO_SUCCESS);
}

// Buffers and tables were made for the configured record, and must never meet another.
TEST(SetUp, CodesNoFramesForMetadataOrUnderAnotherRecord) {
  TestEncoder encoder(1274), other(1253);
  KRODecoder decoder;
  const auto configure = [&] {
    ASSERT_EQ(encoder.configure(2), KRO_SUCCESS);
    ASSERT_EQ(encoder.encode(), KRO_SUCCESS);
    EXPECT_EQ(encoder.fault(), "");
    ASSERT_EQ(decodedByInstance(encoder.config, encoder.frame, decoder).status, KRO_SUCCESS);
  };
  // Even other.frame, which is valid for the record just selected, has to be refused until a full
  // set-up has run.
  const auto expectNoFrames = [&] {
    EXPECT_EQ(encoder.set_threads(1), KRO_ERROR_NOT_INITIALIZED);
    EXPECT_EQ(encoder.encode(), KRO_ERROR_NOT_INITIALIZED);
    EXPECT_EQ(decoder.set_num_resources(1), KRO_ERROR_NOT_INITIALIZED);
    EXPECT_EQ(decoder.decode_frame(other.frame.data(), encoder.raster.data()), KRO_ERROR_NOT_INITIALIZED);
  };
  ASSERT_EQ(other.configure(1), KRO_SUCCESS);
  ASSERT_EQ(other.encode(), KRO_SUCCESS);

  configure();
  // A failed set_vcid reports differently on the two sides: the encoder returns a status code, the
  // decoder 1.
  EXPECT_EQ(encoder.set_vcid(1234), KRO_ERROR_PICTURE_KIND);
  EXPECT_EQ(decoder.set_vcid(1234), 1);
  EXPECT_EQ(encoder.set_vcid(1253), KRO_SUCCESS);
  EXPECT_EQ(decoder.set_vcid(1253), 0);
  expectNoFrames();

  configure();
  EXPECT_EQ(encoder.setup_encoder_data(), 0u);
  const CompInfo_t comp = compOf(1256);
  EXPECT_EQ(encoder.set_io_types(&comp, nullptr, CODEC_OP_ENCODE_METADATA), KRO_SUCCESS);
  EXPECT_EQ(decoder.set_io_types(&comp, nullptr, CODEC_OP_DECODE_METADATA), KRO_SUCCESS);
  // The same call returned 0 while the instance was set up for frames. With metadata alone there
  // is nothing to build encoder data from.
  EXPECT_EQ(encoder.setup_encoder_data(), 1u);
  expectNoFrames();
  // The lock-out is not permanent, and a new full configuration makes both instances usable again.
  configure();
}

}  // namespace
