// Which configurations are accepted, what the others are answered, and a list of them to test with.
#pragma once
#include <map>
#include <random>

#include "raster.h"

namespace model {

constexpr uint32_t otherFlag = 64;  // stands for every colour volume flag but 1, 2, 4, 8, 16 and 32

// Sets of component orders, component types and colour volume flags that go together.
struct Combination {
  std::vector<uint32_t> ids;
  // Each is a set of bits. A configuration fits a row when its ID is listed and its order, type
  // and flag are each in the row's set.
  uint32_t orders, types, flags;
};

// An ID may stand in several rows, and one row must fit as a whole. So 1270 takes orderYCbCr with
// flag 4, but no RGB order with it, though both orders are allowed with flag 2.
inline const std::vector<Combination> &combinations() {
  constexpr uint32_t pairs = orderYCbYCr | orderCbYCrY, openPairs = orderYCbYCrOpen | orderCbYCrYOpen;
  constexpr uint32_t rgb4 = orderARGB | orderBGRA | orderRGBA | orderABGR, rgb = rgb4 | orderRGB | orderBGR;
  constexpr uint32_t words = type8 | type10In16 | type2_14;
  std::vector<uint32_t> fixed422, any422;
  for (const Record &r : records())
    if (!r.codedRGB) (anySize(r.id) ? any422 : fixed422).push_back(r.id);
  // 1256 shares the rows for pairs and V210 with the fixed sizes, but has an RGB row of its own,
  // with more orders and 16-bit samples.
  std::vector<uint32_t> fixed = fixed422;
  fixed.push_back(1256);
  static const std::vector<Combination> rows{
      {fixed, pairs, words | typeSplit10, 1 | 16 | otherFlag},
      {fixed, orderCbYCrY, typeV210, 1 | 16 | otherFlag},
      {fixed422, rgb4, words, 2 | otherFlag},
      {{1256}, rgb, words | type16, 2 | otherFlag},
      {{1270}, rgb, words | type12In16, 2 | 8 | otherFlag},
      {{1270}, orderYCbCr, words | type12In16, 1 | 2 | 4 | 8 | 16 | otherFlag},
      {{1270}, orderYCbCrOpen, words | type12In16, 2 | 8 | 32 | otherFlag},
      {any422, pairs, words, 1 | 4 | 16 | otherFlag},
      {any422, openPairs, words, 32 | otherFlag},
      {any422, orderCbYCrY, typeV210, 1 | 4 | 16 | otherFlag},
      {any422, orderCbYCrYOpen, typeV210, 32 | otherFlag},
      {{1271}, pairs, type12In16, 1 | 4 | 16 | otherFlag},
      {{1271}, openPairs, type12In16, 32 | otherFlag},
  };
  return rows;
}

// True for exactly one bit that is in the set. With the set 6, 4 passes, 1 isn't in it, 6 has two
// bits and 0 has none.
inline bool isOneOf(uint32_t value, uint32_t set) { return (value & (value - 1)) == 0 && value & set; }

// The ID must be a listed one, as its record is used without a check; callers look first. The flag
// comes separately from the configuration, so that rasterSize and acceptedConfigs can try flags of
// their own.
inline bool combines(const Config &c, uint32_t flag, bool encoder) {
  const Record *r = listedRecord(c.id);
  const bool full = c.resolution == 1;
  // Reduced resolution exists only for decoding to 8-bit samples, and always gives a single field
  // or a progressive picture made from one.
  const bool reduced = !encoder && (c.resolution == 2 || c.resolution == 4) && c.componentType == type8;
  const uint32_t fullOrders = !r->interlaced ? wholeFrame
                              : encoder      ? fieldsInterleaved | fieldsStacked
                                             : fieldsInterleaved | fieldsStacked | firstField | secondField;
  const uint32_t reducedOrders =
      r->interlaced ? firstField | secondField : firstFieldProgressive | secondFieldProgressive;
  if (!(full && isOneOf(c.fieldOrder, fullOrders)) && !(reduced && isOneOf(c.fieldOrder, reducedOrders))) return false;
  // Two pixels share their chroma samples in 4:2:2, so a width of 331 is refused there but allowed
  // when R, G and B are coded.
  if (anySize(c.id) && !r->codedRGB && c.width % 2) return false;

  // 0, a flag above 32, or several bits at once, such as 3, all count as the other flag.
  if (!isOneOf(flag, 63)) flag = otherFlag;
  // Comes after the line above, so the encoder refuses this ID with unknown flags as well.
  if (encoder && c.id == 1256 && flag != 2) return false;
  for (const Combination &row : combinations())
    if (std::count(row.ids.begin(), row.ids.end(), c.id) && isOneOf(c.componentOrder, row.orders) &&
        isOneOf(c.componentType, row.types) && flag & row.flags)
      return true;
  return false;
}

// What the buffer-size function returns: 0 for a raster that no colour volume makes possible.
inline uint32_t rasterSize(const Config &c) {
  // The configuration's own flag plays no part. Instead the order picks a flag that its rows
  // allow: 32 for the open orders, 1 for the other YCbCr orders and 2 for RGB.
  const uint32_t order = c.componentOrder;
  const bool open = order & (orderYCbCrOpen | orderYCbYCrOpen | orderCbYCrYOpen);
  const uint32_t flag = open ? 32 : order & (orderYCbYCr | orderCbYCrY | orderYCbCr) ? 1 : 2;
  if (!listedRecord(c.id) || !combines(c, flag, false)) return 0;
  if (anySize(c.id) && std::max(c.width, c.height) > 65535) return 0;
  const Raster raster = rasterOf(c, findRecord(c.id, int(c.width), int(c.height)));
  // Rows too short for their pixels give 0, and so does a raster of 2^31 bytes or more.
  return raster.row < raster.packedRow || raster.size >> 31 ? 0 : uint32_t(raster.size);
}

// Row bytes must be a multiple of this.
inline uint32_t rowAlignment(uint32_t componentType) {
  return componentType & (typeSplit10 | typeV210 | type16) ? 16 : 1;
}

// What the create and configure functions return.
inline Status configure(const Config &c, bool encoder) {
  // The order of the checks decides the answer when several things are wrong: an unknown ID with a
  // width of 100 gives unknownID, not badValue.
  const Record *r = listedRecord(c.id);
  if (!r) return unknownID;
  if (anySize(c.id) && (c.width < 256 || c.height < 120)) return badValue;
  // Covers orders, types, lines and sizes that no flag makes possible. Only a layout that would
  // work with another flag gets as far as badCombination.
  if (!rasterSize(c)) return badValue;
  if (!combines(c, c.colorVolumeFlag, encoder)) return badCombination;
  if (c.resolution > 1 && resampled(c, *r) && !is422(c.componentOrder)) return notOffered;
  // Row bytes of 0 pass for every type. For V210, 3850 is refused, since it leaves 10 when divided
  // by 16.
  if (c.rowBytes % rowAlignment(c.componentType)) return encoder ? badEncoderRowBytes : badDecoderRowBytes;
  return c.interFieldGap % 16 ? notOffered : done;
}

// Component type and order, with a space between them.
inline std::string layoutName(const Config &c) {
  // Names only single, known types and orders; at throws for others.
  static const std::map<uint32_t, const char *> types{
      {type8, "8-bit"},         {type10In16, "10in16"}, {type2_14, "2.14"},    {type16, "16-bit"},
      {typeSplit10, "split10"}, {typeV210, "V210"},     {type12In16, "12in16"}};
  // clang-format off
  static const std::map<uint32_t, const char *> orders{
      {orderYCbYCr, "YCbYCr"}, {orderCbYCrY, "CbYCrY"},      {orderARGB, "ARGB"},
      {orderBGRA, "BGRA"},     {orderRGB, "RGB"},            {orderBGR, "BGR"},
      {orderRGBA, "RGBA"},     {orderABGR, "ABGR"},          {orderYCbCr, "YCbCr"},
      {orderYCbCrOpen, "YCbCr/32"}, {orderYCbYCrOpen, "YCbYCr/32"}, {orderCbYCrYOpen, "CbYCrY/32"}};
  // clang-format on
  return std::string(types.at(c.componentType)) + " " + orders.at(c.componentOrder);
}

// Every accepted combination of ID, layout, lines, resolution and raster mode. Flags, sizes, row bytes and gaps vary.
inline std::vector<Config> acceptedConfigs(bool encoder, uint32_t seed) {
  // The same seed gives the same list, as long as the loops below draw their numbers in the same
  // order.
  std::mt19937 random(seed);
  const auto oneOf = [&random](const std::vector<uint32_t> &values) { return values[random() % values.size()]; };
  // Partial macroblocks at the edges, more than 1080 lines, headers longer than 640 bytes.
  const std::pair<uint32_t, uint32_t> sizes[] = {{256, 120}, {330, 1086}, {1002, 121}, {386, 1100}, {1920, 1080}};
  std::vector<Config> configs;
  for (const Record &r : records())
    for (uint32_t order = 1; order <= orderCbYCrYOpen; order *= 2)
      for (uint32_t type = 1; type <= type12In16; type *= 2)
        for (uint32_t fieldOrder = 1; fieldOrder <= secondFieldProgressive; fieldOrder *= 2)
          for (uint32_t resolution : {1, 2, 4})
            for (uint32_t mode : {1, 4}) {
              if (mode == 4 && r.width == r.fullWidth) continue;
              // Modes other than 4 count as 1.
              Config c{r.id, type, 0, order, mode == 4 ? 4 : oneOf({1, 1, 7}), resolution, fieldOrder, 0, 0, 0, 0};
              if (anySize(r.id)) std::tie(c.width, c.height) = sizes[random() % std::size(sizes)];
              // The listed widths are all even, so odd ones come only from here, and only where
              // combines accepts them.
              if (r.codedRGB && anySize(r.id)) c.width += random() % 2;
              std::vector<uint32_t> flags;
              for (uint32_t flag = 1; flag <= otherFlag; flag *= 2)
                if (combines(c, flag, encoder)) flags.push_back(flag);
              if (flags.empty()) continue;
              c.colorVolumeFlag = oneOf(flags);
              // The row bytes are still 0 here, and the packed length is needed before they can be
              // chosen.
              const uint32_t packed = uint32_t(rasterOf(c, findRecord(c.id, int(c.width), int(c.height))).packedRow);
              const bool anyRow = type & (type8 | type10In16 | type2_14 | type12In16);
              // Types that need aligned rows get 64 bytes more, which keeps a multiple of 16; the
              // others get 0 to 63, so odd row bytes occur too.
              const uint32_t more = anyRow ? uint32_t(random() % 64) : 64;
              // No row bytes given, rows without padding, rows rounded up to 16 (1323 becomes
              // 1328), or rows with some more behind them.
              c.rowBytes = oneOf({0, packed, (packed + 15) / 16 * 16, packed + more});
              // Only these rows are cleared behind their pixels, which takes longer ones to show.
              if (type == typeV210 && resampled(c, r) && fieldOrder != fieldsStacked) c.rowBytes = packed + more;
              c.interFieldGap = 16 * uint32_t(random() % 6);
              // Drops what the choices above can still get wrong, such as a packed row that isn't
              // a multiple of 16 for a type that needs it.
              if (configure(c, encoder) == done) configs.push_back(c);
            }
  return configs;
}

}  // namespace model
