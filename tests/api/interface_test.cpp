/*
 * Checks the C interface from the host's side: calls that come too early, null pointers and short
 * buffers, frame headers, error texts, and instances on many threads at once. The four helpers fix
 * every setting except id, instance and thread count, with pictures of 256 x 120. Two calls are
 * made while this file's globals are initialised, and the first test looks at their results. Tests
 * that make instances initialise the library themselves, so they don't rely on the order in which
 * they run.
 */
#include <gtest/gtest.h>

#include <thread>
#include <vector>

#include "kro.h"

// Defined in a C source, so the name needs C linkage to be found.
extern "C" int runHost(void);

namespace {

int createEncoder(uint32_t id, _KRO_Encoder **encoder, uint32_t threads = 1) {
  return KRO_CreateEncoder(id, DF_COMPONENT_UCHAR, KRO_VOLUME_YCBCR_0, DF_ORDER_CBYCRY, RASTER_MODE_FULL_WIDTH,
                           DF_FIELDS_P_INTERLEAVED, 0, 0, threads, 256, 120, encoder);
}
int configureEncoder(uint32_t id, _KRO_Encoder *encoder, uint32_t threads = 1) {
  return KRO_ConfigureEncoder(id, DF_COMPONENT_UCHAR, KRO_VOLUME_YCBCR_0, DF_ORDER_CBYCRY, RASTER_MODE_FULL_WIDTH,
                              DF_FIELDS_P_INTERLEAVED, 0, 0, threads, 256, 120, encoder);
}
int createDecoder(uint32_t id, _KRO_Decoder **decoder, uint32_t threads = 1) {
  return KRO_CreateDecoder(id, DF_COMPONENT_UCHAR, KRO_VOLUME_YCBCR_0, DF_ORDER_CBYCRY, RASTER_MODE_FULL_WIDTH,
                           DF_RES_FULL, DF_FIELDS_P_INTERLEAVED, 0, 0, threads, 256, 120, decoder);
}
int configureDecoder(uint32_t id, _KRO_Decoder *decoder, uint32_t threads = 1) {
  return KRO_ConfigureDecoder(id, DF_COMPONENT_UCHAR, KRO_VOLUME_YCBCR_0, DF_ORDER_CBYCRY, RASTER_MODE_FULL_WIDTH,
                              DF_RES_FULL, DF_FIELDS_P_INTERLEAVED, 0, 0, threads, 256, 120, decoder);
}

// Run before main, and so before any test initialises the library.
_KRO_Encoder *const untouched = reinterpret_cast<_KRO_Encoder *>(16);
// Holds a marker address that is only compared, never followed; a refused creation must leave it
// as it is.
_KRO_Encoder *tooEarly = untouched;
// Globals of one file are initialised in the order of their definitions, so tooEarly already has
// its marker here. The second call has a bad id and a null instance as well, yet the state error
// is expected: it comes before the checks of the arguments.
const int createdTooEarly = createEncoder(1274, &tooEarly), configuredTooEarly = configureDecoder(0, nullptr);

TEST(Interface, NothingIsMadeBeforeInitialisation) {
  EXPECT_EQ(createdTooEarly, KRO_ERROR_STATE);
  EXPECT_EQ(configuredTooEarly, KRO_ERROR_STATE);
  EXPECT_EQ(tooEarly, untouched);
}

TEST(Interface, ServesHostsInC) { EXPECT_EQ(runHost(), 0) << "line of host_test.c"; }

TEST(Interface, RefusesNullPointersAndSmallBuffers) {
  ASSERT_EQ(KRO_Initialize(), KRO_SUCCESS);
  EXPECT_EQ(createEncoder(1274, nullptr), KRO_ERROR_VALUE);
  EXPECT_EQ(createDecoder(1274, nullptr), KRO_ERROR_VALUE);
  EXPECT_EQ(configureEncoder(1274, nullptr), KRO_ERROR_VALUE);
  EXPECT_EQ(configureDecoder(1274, nullptr), KRO_ERROR_VALUE);
  // The id is judged before the instance: 1254 gives the id error, while 1274 above gets as far as
  // the null pointer.
  EXPECT_EQ(configureDecoder(1254, nullptr), KRO_ERROR_COMPRESSION_ID);
  // These four return nothing that could be compared; the test is that they come back from null
  // pointers.
  KRO_GetVersion(nullptr, nullptr, nullptr, nullptr, nullptr);
  KRO_GetErrorString(0, nullptr);
  KRO_DeleteEncoder(nullptr);
  KRO_DeleteDecoder(nullptr);

  _KRO_Encoder *encoder = nullptr;
  _KRO_Decoder *decoder = nullptr;
  ASSERT_EQ(createEncoder(1274, &encoder), KRO_SUCCESS);
  ASSERT_EQ(createDecoder(1274, &decoder), KRO_SUCCESS);
  const uint32_t frame = 8192, picture = 256 * 120 * 2;
  alignas(16) static uint8_t frameBuffer[frame], pictureBuffer[picture];
  // Each case spoils one argument of an otherwise complete call, so that no check can hide behind
  // another. The short sizes miss by a single byte, 8191 and 61439.
  const struct {
    bool instance;
    uint8_t *frame, *picture;
    uint32_t frameSize, pictureSize;
  } cases[] = {{false, frameBuffer, pictureBuffer, frame, picture},
               {true, nullptr, pictureBuffer, frame, picture},
               {true, frameBuffer, nullptr, frame, picture},
               {true, frameBuffer, pictureBuffer, frame - 1, picture},
               {true, frameBuffer, pictureBuffer, frame, picture - 1}};
  for (const auto &c : cases) {
    // A marker that shows whether a refused call wrote to its output.
    uint32_t written = 7;
    EXPECT_EQ(KRO_EncodeFrame(c.instance ? encoder : nullptr, c.picture, c.frame, c.pictureSize, c.frameSize, &written),
              KRO_ERROR_VALUE);
    EXPECT_EQ(written, 7u);
    EXPECT_EQ(KRO_DecodeFrame(c.instance ? decoder : nullptr, c.frame, c.picture, c.frameSize, c.pictureSize),
              KRO_ERROR_VALUE);
  }

  // After a failed configuration no frame is taken, until another one succeeds.
  EXPECT_EQ(configureEncoder(1254, encoder), KRO_ERROR_COMPRESSION_ID);
  // The decoder first gets a configuration that works, so that the failure after it has something
  // to take away.
  EXPECT_EQ(configureDecoder(1256, decoder), KRO_SUCCESS);
  // 1241 is a known id that doesn't go with these settings, hence a value error and not an id
  // error.
  EXPECT_EQ(configureDecoder(1241, decoder), KRO_ERROR_VALUE);
  EXPECT_EQ(KRO_EncodeFrame(encoder, pictureBuffer, frameBuffer, picture, frame, nullptr), KRO_ERROR_STATE);
  EXPECT_EQ(KRO_DecodeFrame(decoder, frameBuffer, pictureBuffer, frame, picture), KRO_ERROR_STATE);
  EXPECT_EQ(configureEncoder(1274, encoder), KRO_SUCCESS);
  // The result of encoding doesn't matter here, only that the call gets past the check of the
  // state.
  EXPECT_NE(KRO_EncodeFrame(encoder, pictureBuffer, frameBuffer, picture, frame, nullptr), KRO_ERROR_STATE);
  KRO_DeleteEncoder(encoder);
  KRO_DeleteDecoder(decoder);
}

TEST(Interface, ReadsFrameHeaders) {
  struct Info {
    uint32_t id, width, height, depth, flag, scan;
    bool operator==(const Info &) const = default;
  };
  // In these cases the top three bits of the depth byte are 1, 2 and 3 for depths of 8, 10 and 12;
  // the last two cases have 4 and 0 there and get no depth.
  const struct {
    uint8_t depth, scan, volume;
    uint32_t id;
    Info expected;
    int status;
  } cases[] = {
      {0x38, 0x88, 0x80, 1238, {1238, 1920, 1080, 8, 1, 2}, KRO_SUCCESS},
      {0x58, 0x8C, 0x05, 1241, {1241, 1920, 1080, 10, 32, 1}, KRO_SUCCESS},
      {0x78, 0x88, 0xC1, 1270, {1270, 1920, 1080, 12, 2, 2}, KRO_SUCCESS},
      // Values that a header can't have leave the caller's as they were.
      {0x98, 0x88, 0x06, 1254, {1254, 1920, 1080, 9, 9, 2}, KRO_ERROR_COMPRESSION_ID},
      {0x18, 0x88, 0x07, 66771, {66771, 1920, 1080, 9, 9, 2}, KRO_ERROR_COMPRESSION_ID},
  };
  for (const auto &c : cases) {
    // The shortest header that is taken: it ends with the volume byte at 0x2C, and 44 bytes are
    // refused below.
    std::vector<uint8_t> header(45);
    // Height comes before width, each with its high byte first: 1080 is 0x0438 and is stored as 04
    // 38, 1920 is 0x0780 and is stored as 07 80.
    header[0x18] = 1080 >> 8, header[0x19] = uint8_t(1080), header[0x1A] = 1920 >> 8, header[0x1B] = uint8_t(1920);
    header[0x21] = c.depth, header[0x22] = c.scan, header[0x2C] = c.volume;
    // Also high byte first: 1238 is 0x04D6, so 0x28 to 0x2B hold 00 00 04 D6.
    for (int i = 0; i < 4; ++i) header[size_t(0x28 + i)] = uint8_t(c.id >> (24 - 8 * i));
    // No good case expects a 9, so a field that wasn't written stands out.
    Info info{9, 9, 9, 9, 9, 9};
    EXPECT_EQ(KRO_GetInfoFromCompressedFrame(header.data(), 45, &info.id, &info.width, &info.height, &info.depth,
                                             &info.flag, &info.scan),
              c.status);
    EXPECT_EQ(info, c.expected) << c.id;
    // Leaving out all outputs must not change the status.
    EXPECT_EQ(KRO_GetInfoFromCompressedFrame(header.data(), 45, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr),
              c.status);
    // The length is judged before the contents, so even the headers with bad ids are answered as
    // too short.
    EXPECT_EQ(KRO_GetInfoFromCompressedFrame(header.data(), 44, &info.id, nullptr, nullptr, nullptr, nullptr, nullptr),
              KRO_ERROR_FRAME_TOO_SHORT);
  }
  EXPECT_EQ(KRO_GetInfoFromCompressedFrame(nullptr, 45, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr),
            KRO_ERROR_VALUE);
}

TEST(Interface, HasATextForEveryCode) {
  // The cases sit on both sides of the ends of two ranges, 0 to -43 and -1000 to -1005. INT32_MIN
  // can't be negated in an int, so a lookup by negated code has to check the range first.
  const struct {
    int code;
    const char *text;
  } cases[] = {{0, "RURUZOD SUCCESSFUL"},
               {-24, "RURUZOD ERROR Interfiled gap bytes for Encode unaligned"},
               {-43, "RURUZOD ERROR LOCK and GET Buffer Failed"},
               {-44, "Unknown error code."},
               {1, "Unknown error code."},
               {INT32_MIN, "Unknown error code."},
               {-999, "Unknown error code."},
               {-1000, "An unexpected error occurred"},
               {-1005, "The value specified is invalid"},
               {-1006, "Unknown error code."}};
  for (const auto &[code, text] : cases) {
    // The mark in the last byte shows a text that needs more than 60 bytes with its terminator.
    char message[61] = {};
    message[60] = '!';
    KRO_GetErrorString(code, message);
    EXPECT_STREQ(message, text);
    EXPECT_EQ(message[60], '!');
  }
}

// Instances share nothing that changes: 16 threads make, configure and delete theirs at the same time.
TEST(Interface, InstancesComeAndGoOnManyThreads) {
#ifdef __SANITIZE_ADDRESS__
  // In whole numbers this is 312 rounds, so 16 threads with two instances a round make 9984 in
  // all.
  constexpr int rounds = 10000 / 16 / 2;  // of two instances
#else
  constexpr int rounds = 20;
#endif
  ASSERT_EQ(KRO_Initialize(), KRO_SUCCESS);
  std::atomic<int> failures = 0;
  std::vector<std::thread> threads;
  for (uint32_t t = 0; t < 16; ++t)
    threads.emplace_back([t, &failures] {
      for (uint32_t i = 0; i < rounds; ++i) {
        // Thread 1 in round 2 creates with id 1274 and then configures with 1273, so instances
        // also change their id. Every eighth round, from the first on, asks for 2 threads at
        // creation and the others for 0.
        const uint32_t id = 1271 + (t + i) % 4, other = 1271 + i % 4, workers = i % 8 ? 0 : 2;
        _KRO_Encoder *encoder = nullptr;
        _KRO_Decoder *decoder = nullptr;
        // When creation fails, || skips the configuration, and the line adds 1 at most. The
        // counter is atomic because all threads add to it.
        failures += createEncoder(id, &encoder, workers) != 0 || configureEncoder(other, encoder, 1) != 0;
        failures += createDecoder(id, &decoder, workers) != 0 || configureDecoder(other, decoder, 0) != 0;
        KRO_DeleteEncoder(encoder);
        KRO_DeleteDecoder(decoder);
      }
    });
  for (std::thread &thread : threads) thread.join();
  EXPECT_EQ(failures, 0);
}

}  // namespace
