// Which configurations are accepted, what the others are answered, and how large their buffers are.
#include <gtest/gtest.h>

#include <sstream>

#include "kro.h"
#include "reference/config.h"

namespace {

using model::Config;

// A failed comparison shows two codes only; this adds the fields needed to set the same case up
// again.
std::string describe(const Config &c, bool encoder) {
  std::ostringstream text;
  text << (encoder ? "encoder " : "decoder ") << c.id << ", type " << c.componentType << ", flag " << c.colorVolumeFlag
       << ", order " << c.componentOrder << ", mode " << c.rasterMode << ", resolution " << c.resolution << ", fields "
       << c.fieldOrder << ", row bytes " << c.rowBytes << ", gap " << c.interFieldGap << ", " << c.width << " x "
       << c.height;
  return text.str();
}

// The 1 is the number of threads, which is no part of a Config.
int configure(const Config &c, _KRO_Encoder *encoder) {
  return KRO_ConfigureEncoder(c.id, c.componentType, c.colorVolumeFlag, c.componentOrder, c.rasterMode, c.fieldOrder,
                              c.rowBytes, c.interFieldGap, 1, c.width, c.height, encoder);
}
int configure(const Config &c, _KRO_Decoder *decoder) {
  return KRO_ConfigureDecoder(c.id, c.componentType, c.colorVolumeFlag, c.componentOrder, c.rasterMode, c.resolution,
                              c.fieldOrder, c.rowBytes, c.interFieldGap, 1, c.width, c.height, decoder);
}
uint32_t uncompressedSize(const Config &c) {
  return uint32_t(KRO_GetUncompressedBufferSize(c.id, c.componentType, c.componentOrder, c.rasterMode, c.resolution,
                                                c.fieldOrder, c.rowBytes, c.interFieldGap, c.width, c.height));
}

// A parameter with the values to try in accepted configurations.
struct Parameter {
  // The field to replace, so that one loop can vary any setting through c.*member.
  uint32_t Config::*member;
  std::vector<uint32_t> values;
};
const std::vector<Parameter> &parameters() {
  static const std::vector<Parameter> all = [] {
    // Gives 0, then 3 as a value with two bits set, then each single bit: flags(3) would be 0, 3,
    // 1, 2, 4.
    const auto flags = [](int bits) {
      std::vector<uint32_t> values{0, 3};
      for (int bit = 0; bit < bits; ++bit) values.push_back(1u << bit);
      return values;
    };
    // Neighbours such as 119 and 120 or 65535 and 65536 show a limit that is off by one. The
    // largest values lie 16 below 2^32, where sums and products in 32 bits wrap round.
    std::vector<Parameter> list{{&Config::componentType, flags(32)},
                                {&Config::colorVolumeFlag, flags(7)},
                                {&Config::componentOrder, flags(32)},
                                {&Config::rasterMode, {0, 1, 2, 4}},
                                {&Config::resolution, {0, 1, 2, 3, 4, 8}},
                                {&Config::fieldOrder, flags(12)},
                                {&Config::rowBytes, {0, 1, 3840, 8192, 8200, 70000, 1 << 21, 0x80000000, 0xFFFFFFF0}},
                                {&Config::interFieldGap, {0, 8, 16, 0x7FFFFFF0, 0xFFFFFFF0}},
                                {&Config::width, {0, 255, 256, 1921, 65535, 65536, 0xFFFFFFF0}},
                                {&Config::height, {0, 119, 120, 65535, 65536, 0xFFFFFFF0}}};
    // 66771 is 65536 + 1235, so it would pass for 1235 if an id were cut to 16 bits.
    list.push_back({&Config::id, {0, 1236, 66771, 32768}});
    // Each base is thus also tried under the id of every other record, whose rules its settings
    // may break.
    for (const model::Record &record : model::records()) list.back().values.push_back(record.id);
    return list;
  }();
  return all;
}

// Every accepted configuration, and those that differ from it in one parameter.
template <class Instance>
void compareWithModel(bool encoder, Instance *instance) {
  // The fixed seed makes a failure come back in the next run with the same sample. About one in 64
  // of the accepted variants is drawn, while the refused ones are all compared.
  std::mt19937 random(1);
  int accepted = 0, refused = 0;
  for (const Config &base : model::acceptedConfigs(encoder, 1)) {
    ASSERT_EQ(configure(base, instance), KRO_SUCCESS) << describe(base, encoder);
    for (const Parameter &parameter : parameters()) {
      if (encoder && parameter.member == &Config::resolution) continue;  // they have none
      for (const uint32_t value : parameter.values) {
        Config c = base;
        c.*parameter.member = value;
        const int expected = model::configure(c, encoder);
        // Setting an instance up takes longer than all rules together, so a sample of the accepted ones must do.
        if (expected == KRO_SUCCESS && random() % 64) continue;
        ASSERT_EQ(configure(c, instance), expected) << describe(c, encoder);
        // The size needs no instance, so it is compared for refused configurations as well,
        // provided that the model lists the id.
        if (model::listedRecord(c.id)) {
          ASSERT_EQ(uncompressedSize(c), model::rasterSize(c)) << describe(c, encoder);
        }
        ++(expected == KRO_SUCCESS ? accepted : refused);
      }
    }
  }
  // Without these floors the test would pass even if the model offered no bases and nothing was
  // compared.
  EXPECT_GT(accepted, 100);
  EXPECT_GT(refused, 10000);
}

TEST(Configuration, EncodersFollowTheRules) {
  ASSERT_EQ(KRO_Initialize(), KRO_SUCCESS);
  _KRO_Encoder *encoder = nullptr;
  // These settings only bring the instance into being; compareWithModel sets it up anew for each
  // case.
  ASSERT_EQ(KRO_CreateEncoder(1238, 1, 1, 1, 1, 64, 0, 0, 1, 0, 0, &encoder), KRO_SUCCESS);
  compareWithModel(true, encoder);
  KRO_DeleteEncoder(encoder);
}

TEST(Configuration, DecodersFollowTheRules) {
  ASSERT_EQ(KRO_Initialize(), KRO_SUCCESS);
  _KRO_Decoder *decoder = nullptr;
  ASSERT_EQ(KRO_CreateDecoder(1238, 1, 1, 1, 1, 1, 64, 0, 0, 1, 0, 0, &decoder), KRO_SUCCESS);
  compareWithModel(false, decoder);
  KRO_DeleteDecoder(decoder);
}

TEST(Configuration, UncompressedSizes) {
  // The sizes can be worked out by hand: 4147200 is 1920 x 1080 x 2, and with 4096 row bytes it
  // becomes 4096 x 1080 = 4423680. Resolution 2 halves both sides, 960 x 540 x 2 = 1036800. A gap
  // of 64 is added once, 1920 x 1080 x 4 + 64 = 8294464.
  const struct {
    Config c;
    uint32_t size;
  } cases[] = {
      //  ID   type  flag order mode res fields row gap width height
      {{1235, 1, 0, 2, 1, 1, 64, 0, 0, 0, 0}, 4147200},
      {{1235, 1, 0, 2, 1, 1, 64, 4096, 0, 0, 0}, 4423680},
      {{1235, 1, 0, 1, 1, 2, 512, 0, 0, 0, 0}, 1036800},
      {{1235, 64, 0, 1, 1, 1, 64, 0, 0, 0, 0}, 5184000},
      {{1241, 4, 0, 1, 1, 1, 4, 0, 64, 0, 0}, 8294464},
      {{1241, 4, 0, 1, 1, 1, 16, 0, 0, 0, 0}, 4147200},
      {{1259, 1, 0, 1, 4, 1, 64, 0, 0, 0, 0}, 3110400},
      {{1250, 1024, 0, 2, 1, 1, 64, 0, 0, 0, 0}, 720 * 3424},
      {{1270, 8, 0, 64, 1, 1, 64, 0, 0, 4096, 2160}, 53084160},
      {{1254, 1, 0, 1, 1, 1, 64, 0, 0, 0, 0}, 4147200},  // described, though no instance takes it
      {{1236, 1, 0, 1, 1, 1, 64, 0, 0, 0, 0}, 0},
  };
  // Here false only picks the word "decoder" for the message, as the size call knows no direction.
  for (const auto &[c, size] : cases) EXPECT_EQ(uncompressedSize(c), size) << describe(c, false);
}

TEST(Configuration, CompressedSizes) {
  // Every size here that isn't 0 is a multiple of 4096: 77824 is 19 x 4096 and 8192 is 2 x 4096.
  // Dimensions that are too large, such as 65535 x 65535 or a width of 65536, must give 0 and not
  // a number that has wrapped round. Ids for which no instance can be made give 0 as well.
  const struct {
    uint32_t id, width, height;
    int size;
  } cases[] = {{1235, 0, 0, 917504},
               {1270, 1920, 1080, 1835008},
               {1270, 4096, 2160, 7770112},
               {1274, 1280, 720, 81920},
               {1274, 256, 120, 8192},
               {1273, 272, 960, 77824},
               {1271, 3840, 2160, 3641344},
               {1270, 65535, 65535, 0},
               {1274, 65536, 120, 0},
               {1274, 0xFFFFFFFF, 120, 0},
               {1254, 0, 0, 0},
               {1236, 0, 0, 0}};
  for (const auto &[id, width, height, size] : cases)
    EXPECT_EQ(KRO_GetCompressedBufferSize(id, width, height), size) << id << ", " << width << " x " << height;
}

}  // namespace
