// Frames of two field pictures.
#include "Common/types/status.h"
#include "decoder/instances.h"

namespace {

// Zero width and height leave the size to the ID.
model::Config withFields(uint32_t id, uint32_t order) {
  return {id, model::type8, 1, model::orderCbYCrY, 1, 1, order, 3856, 32, 0, 0};
}

// Each unusual order is compared with a listed one that places the fields alike, or alike once the
// two fields are exchanged.
TEST(FieldPictures, LandWhereOrdersThatNoHostHasSay) {
  const struct {
    uint32_t order, like;
    bool exchanged;
  } cases[] = {{DF_FIELDS_I_STACKED_F2_FIRST, model::fieldsStacked, true},
               {DF_FIELDS_P_INTERLEAVED, model::fieldsInterleaved, false},
               {DF_FIELDS_P_STACKED, model::fieldsStacked, false},
               {DF_FIELDS_P_STACKED_F2_FIRST, model::fieldsStacked, true},
               {DF_FIELDS_P_FIELD1_ONLY, model::firstField, false},
               {DF_FIELDS_P_FIELD2_ONLY, model::secondField, false}};
  for (const uint32_t id : {1242, 1244}) {
    // The order given here has no effect: the frame depends on the record, which is found by ID
    // and size. One frame therefore serves all cases.
    const Bytes frame = randomFrame(withFields(id, 1));
    for (const auto &c : cases) {
      Decoded expected = decodedByInstance(withFields(id, c.like), frame);
      ASSERT_EQ(expected.status, KRO_SUCCESS);
      Bytes &raster = expected.raster;
      // A stacked field has 540 lines of 3856 bytes. Swapping the last 2082240 bytes with the
      // first exchanges the fields and leaves the gap between them in place.
      if (c.exchanged) std::swap_ranges(raster.end() - 540 * 3856, raster.end(), raster.begin());
      EXPECT_EQ(decodedByInstance(withFields(id, c.order), frame), expected) << id << ", order " << c.order;
    }
    for (const uint32_t unlisted : {2, 3})
      EXPECT_EQ(decodedByInstance(withFields(id, unlisted), frame).status, KRO_ERROR_RASTER_DESCRIPTION) << unlisted;
  }
}

// Two workers are told the new values, and a third is made with them.
TEST(FieldPictures, FollowRowBytesAndAGapThatChangeLater) {
  for (const uint32_t id : {1242, 1244}) {
    model::Config c = withFields(id, model::fieldsStacked);
    const Bytes frame = randomFrame(c);
    KRODecoder decoder;
    ASSERT_EQ(decodedByInstance(c, frame, decoder).status, KRO_SUCCESS);
    // The decoder and c change together, since c later tells the model what to expect and
    // blankRaster how much room to make.
    decoder.requestedRowBytes = c.rowBytes = 3843;
    decoder.requestedInterFieldGap = c.interFieldGap = 0;
    // Passes the new values to the two workers that the first decoding made; set_num_resources(3)
    // then adds the third.
    ASSERT_TRUE(decoder.configure_existing_resources());
    ASSERT_EQ(decoder.set_num_resources(3), KRO_SUCCESS);
    Decoded decoded{0, blankRaster(c)};
    decoded.status = decoder.decode_frame(frame.data(), decoded.raster.data());
    EXPECT_EQ(decoded, decodedByModel(c, frame)) << id;
  }
}

// The first picture says what kind of frame it is, wanted or not.
TEST(FieldPictures, AreRefusedForTheKindOfTheFirstAndOfThoseThatAreWanted) {
  const struct {
    size_t damaged;
    uint32_t order;
    int status;
  } cases[] = {{1, model::firstField, KRO_SUCCESS},
               {1, model::secondField, KRO_ERROR_PICTURE_KIND},
               {1, model::fieldsInterleaved, KRO_ERROR_PICTURE_KIND},
               {0, model::secondField, KRO_ERROR_PICTURE_KIND}};
  const Bytes whole = randomFrame(withFields(1241, 1));
  for (const auto &c : cases) {
    Bytes frame = whole;
    // The second picture starts at half the frame, so this hits byte 5 of either picture's header.
    // Damage to the second goes unnoticed when only the first field is wanted.
    frame[c.damaged * frame.size() / 2 + 5] = 7;
    const Decoded decoded = decodedByInstance(withFields(1241, c.order), frame);
    EXPECT_EQ(decoded.status, c.status) << "picture " << c.damaged << ", order " << c.order;
    EXPECT_EQ(decoded, decodedByModel(withFields(1241, c.order), frame));
  }
}

}  // namespace
