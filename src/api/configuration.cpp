/*
 * Turns the raw parameters of a create or configure call into filled descriptors and buffer sizes,
 * or into a refusal. check has both sizes computed first; for that, uncompressedSize fills
 * descriptors of its own and runs the combination rules with a substitute colour volume. Only then
 * does check fill the caller's descriptors and test the real volume. Choices are single bits and
 * the allowed ones are sets of bits, so most rules come down to isOneOf. A size of 0 means that
 * there is no such buffer, and nothing is kept between calls.
 */
#include "api/configuration.h"

#include <algorithm>
#include <bit>

#include "Common/types/RasterLayout.h"
#include "kro/catalogue.h"
#include "kro/populate.h"

namespace {

// An ID listed here must also be found by find_riinfo_struct or find_vcid_struct, because
// compressedSize uses the second result without a test.
constexpr uint32_t valid_comp_ids[] = {1235, 1237, 1238, 1250, 1251, 1252, 1241, 1242, 1243, 1244,
                                       1253, 1256, 1258, 1259, 1260, 1270, 1271, 1272, 1273, 1274};

constexpr uint32_t pairOrders = DF_ORDER_YCBYCR | DF_ORDER_CBYCRY;
// Of samples that take the whole range.
constexpr uint32_t openOrders = DF_ORDER_YCBCR444_ALT | DF_ORDER_YCBYCR_ALT | DF_ORDER_CBYCRY_ALT;
constexpr uint32_t threeOrders = DF_ORDER_YCBCR444 | DF_ORDER_YCBCR444_ALT;
constexpr uint32_t rgbOrders =
    DF_ORDER_RGB | DF_ORDER_BGR | DF_ORDER_ARGB | DF_ORDER_BGRA | DF_ORDER_RGBA | DF_ORDER_ABGR;
constexpr uint32_t allOrders = pairOrders | openOrders | rgbOrders | DF_ORDER_YCBCR444;

constexpr uint32_t oneField = DF_FIELDS_I_FIELD1_ONLY | DF_FIELDS_I_FIELD2_ONLY;
constexpr uint32_t reducedField = DF_FIELDS_P_FIELD1_ONLY | DF_FIELDS_P_FIELD2_ONLY;
constexpr uint32_t wholeFrame = DF_FIELDS_I_INTERLEAVED | DF_FIELDS_I_STACKED | DF_FIELDS_P_INTERLEAVED;

constexpr uint32_t wordTypes = DF_COMPONENT_USHORT_10_6 | DF_COMPONENT_USHORT_2_14 | DF_COMPONENT_USHORT_12_4;

constexpr uint32_t flagOf(ColorVolume volume) { return 1u << volume; }

// Exactly one bit may be set: 0 fails, and so do two flags joined together, even when both are in
// the set.
bool isOneOf(uint32_t value, uint32_t set) { return std::has_single_bit(value) && value & set; }

bool isInterlaced(uint32_t id) { return (id >= 1241 && id <= 1244) || id == 1260; }

// The component orders that a colour volume goes with. Flags of no volume go with all.
uint32_t ordersOf(uint32_t flag) {
  if (flag == flagOf(CV_RGB_1) || flag == flagOf(CV_RGB_3)) return rgbOrders | threeOrders;
  if (flag == flagOf(CV_YCBCR_5)) return openOrders;
  const bool limited = flag == flagOf(CV_YCBCR_0) || flag == flagOf(CV_YCBCR_2) || flag == flagOf(CV_YCBCR_4);
  return limited ? pairOrders | DF_ORDER_YCBCR444 : allOrders;
}

int combination(bool accepted) { return accepted ? KRO_SUCCESS : KRO_ERROR_COMBINATION; }

}  // namespace

int BaseCheckCompAndUncompInfos(const CompInfo_t *comp, const UncompInfo_t *uncomp, uint32_t flag, uint32_t order) {
  const uint32_t id = comp->compressionID, type = uncomp->componentType, fields = uncomp->bufferFieldOrder;
  const bool pairs = uncomp->chromaFormat == CHROMA_FORMAT_422, full = uncomp->resolution == DF_RES_FULL;

  // 4:2:2 buffers may have the 2+8 bit type and the others the short type, never the reverse. V210
  // is tied to the packed order in the descriptor, not to the caller's order.
  const uint32_t typesOfOrder = DF_COMPONENT_UCHAR | wordTypes | (pairs ? DF_COMPONENT_10BIT_2_8 : DF_COMPONENT_SHORT) |
                                (uncomp->componentOrder == DF_ORDER_CBYCRY ? DF_COMPONENT_V210 : 0);
  // Half and quarter resolution come only as bytes, and the 12_4 words only with IDs 1270 and
  // 1271.
  const bool typeFits = isOneOf(type, typesOfOrder) && (full || type == DF_COMPONENT_UCHAR) &&
                        (type != DF_COMPONENT_USHORT_12_4 || id == 1270 || id == 1271);

  // The resolution and the scan each allow a set of field orders, and the order must be in both.
  // For ID 1241 at full resolution that leaves either single field, interleaved or stacked; at
  // half resolution only the single fields remain. A progressive ID has only
  // DF_FIELDS_P_INTERLEAVED at full resolution and the two reducedField orders below it.
  const uint32_t fieldsOfResolution = oneField | (full ? wholeFrame : reducedField);
  const uint32_t fieldsOfScan = isInterlaced(id) ? oneField | DF_FIELDS_I_INTERLEAVED | DF_FIELDS_I_STACKED
                                                 : reducedField | DF_FIELDS_P_INTERLEAVED;
  const bool fieldsFit = isOneOf(fields, fieldsOfResolution & fieldsOfScan);

  // Among the IDs that KRO_IsCompressionIDIsKroRI reports, 1270 must not have a 4:2:2 buffer and
  // the others must. Two pixels share their chroma in 4:2:2, hence the even coded width.
  const bool componentsFit = (uncomp->chromaFormat != CHROMA_FORMAT_444 || id == 1256 || id == 1270) &&
                             (!KRO_IsCompressionIDIsKroRI(id) || pairs == (id != 1270)) &&
                             (!pairs || comp->codedWidth % 2 == 0);

  return combination(isOneOf(order, ordersOf(flag)) && typeFits && fieldsFit && componentsFit);
}

// Adds the limits that depend on the kind of ID and on the direction, then leaves the rest to
// BaseCheckCompAndUncompInfos. With `encoder` false the rules for encoding are skipped, which is
// what uncompressedSize wants.
int CheckCompAndUncompInfos(const CompInfo_t *comp, const UncompInfo_t *uncomp, uint32_t flag, uint32_t order,
                            bool encoder) {
  const uint32_t id = comp->compressionID, type = uncomp->componentType;
  const bool volumeFits =
      KRO_IsCompressionIDIsKroRI(id) || (!isOneOf(flag, flagOf(CV_YCBCR_2) | flagOf(CV_RGB_3) | flagOf(CV_YCBCR_5)) &&
                                         !(flag == flagOf(CV_YCBCR_0) && order == DF_ORDER_YCBCR444));
  const bool typeFits =
      (type != DF_COMPONENT_10BIT_2_8 || !KRO_IsCompressionIDIsKroRI(id)) && (type != DF_COMPONENT_SHORT || id == 1256);
  // A frame can't be coded from one of its fields.
  const bool encodable = (id != 1256 || flag == flagOf(CV_RGB_1)) && !isOneOf(uncomp->bufferFieldOrder, oneField);
  if (!volumeFits || !typeFits || (encoder && !encodable)) return KRO_ERROR_COMBINATION;
  return BaseCheckCompAndUncompInfos(comp, uncomp, flag, order);
}

// The resolution serves as the divisor. 1080 lines give 540 rows for one field at full resolution,
// and at half resolution also 540, not 270, because the field isn't halved a second time.
void CalcRasterSize(const CompInfo_t *comp, const UncompInfo_t *uncomp, int *width, int *lines) {
  *width = int(uncomp->rasterMode == RASTER_MODE_CODED_WIDTH ? comp->codedWidth : comp->width) / uncomp->resolution;
  *lines = int(comp->height * comp->fieldCount);
  // A field of the full picture has half its lines; the reduced picture has as many as a field reduced to its width.
  const bool fieldOnly = isOneOf(uncomp->bufferFieldOrder, oneField | reducedField);
  *lines /= uncomp->resolution == DF_RES_FULL && fieldOnly ? 2 : uncomp->resolution;
  // A 4:2:2 line can't end in half a pair: 1442 coded samples at half resolution give 721, which
  // becomes 720.
  if (comp->codingFormat == CODING_FORMAT_YCBCR422) *width -= *width % 2;
  // V210 packs six pixels into a group, so the width is rounded up to whole groups: 1280 becomes
  // 1284.
  if (uncomp->componentType == DF_COMPONENT_V210) *width = (*width + 5) / 6 * 6;
}

int CalcRowBytes(const CompInfo_t *comp, const UncompInfo_t *uncomp) {
  int width, lines;
  CalcRasterSize(comp, uncomp, &width, &lines);
  return int(layoutOf(uncomp->componentType, uncomp->colorSpace, uncomp->componentOrder).lineBytes(size_t(width)));
}

namespace api {
namespace {

constexpr uint64_t sizeLimit = uint64_t(1) << 31;  // sizes are returned as int

uint32_t withinLimit(uint64_t size) { return size < sizeLimit ? uint32_t(size) : 0; }

// KRO_GetInfoFromCompressedFrame reads the width and the lines from 16-bit header fields, so 65535
// is the largest that such a field can hold.
bool fits16Bits(uint32_t width, uint32_t height) { return std::max(width, height) <= 0xFFFF; }

}  // namespace

bool accepts(uint32_t compressionID) {
  return std::ranges::find(valid_comp_ids, compressionID) != std::end(valid_comp_ids);
}

uint32_t compressedSize(uint32_t compressionID, uint32_t width, uint32_t height) {
  using catalogue::inMacroblocks;
  // Has to come before the casts below: 1235 + 65536 would otherwise be cut to 1235 and pass for a
  // known ID.
  if (!accepts(compressionID)) return 0;
  const riinfo_struct *reference = find_riinfo_struct(uint16_t(compressionID));
  // These IDs have one fixed frame size, so width and height are ignored, even when they are 0.
  if (!reference) return find_vcid_struct(uint16_t(compressionID))->frameSize;
  if (!fits16Bits(width, height)) return 0;
  return withinLimit(catalogue::frameSizeFor(*reference, inMacroblocks(width), inMacroblocks(height)));
}

uint32_t uncompressedSize(const Parameters &p) {
  const uint32_t order = p.componentOrder;
  const uint32_t types =
      DF_COMPONENT_UCHAR | wordTypes | DF_COMPONENT_SHORT | DF_COMPONENT_10BIT_2_8 | DF_COMPONENT_V210;
  // Refuses unknown or joined flags before they reach the populate functions. The colour volume
  // flag of the parameters isn't read here, so callers may leave it 0.
  if (!isOneOf(p.componentType, types) || !isOneOf(order, allOrders) ||
      !isOneOf(p.resolution, DF_RES_FULL | DF_RES_HALF | DF_RES_QUARTER) ||
      !isOneOf(p.bufferFieldOrder, oneField | reducedField | wholeFrame))
    return 0;

  // The size doesn't depend on the colour volume: the first one that goes with the order stands for all.
  const uint32_t flag = flagOf(order & openOrders ? CV_YCBCR_5 : order & rgbOrders ? CV_RGB_1 : CV_YCBCR_0);
  CompInfo_t comp;
  UncompInfo_t uncomp;
  ColorVolume volume;
  if (PopulateCompInfo(&comp, p.compressionID, p.width, p.height, p.componentType)) return 0;
  // Tests the dimensions that PopulateCompInfo stored, not the ones the caller passed.
  if (!fits16Bits(comp.width, comp.height)) return 0;
  PopulateUncompInfo(&uncomp, &volume, p.componentType, flag, order, p.rasterMode, p.resolution, p.bufferFieldOrder);
  if (CheckCompAndUncompInfos(&comp, &uncomp, flag, order, false)) return 0;

  int width, lines;
  CalcRasterSize(&comp, &uncomp, &width, &lines);
  const uint32_t packed = uint32_t(CalcRowBytes(&comp, &uncomp));
  // A row length of 0 asks for rows without gaps; one that is too short to hold the pixels is
  // refused.
  if (p.rowBytes && p.rowBytes < packed) return 0;
  uint64_t row = p.rowBytes ? p.rowBytes : packed;
  // With this type, a row of 3840 bytes counts as 4800. The sum is done in 64 bits so that a huge
  // rowBytes reaches withinLimit without wrapping.
  if (uncomp.componentType == DF_COMPONENT_10BIT_2_8) row = row * 5 / 4;  // a plane of 2-bit parts beside the other
  return withinLimit(row * uint64_t(lines) + p.interFieldGap);
}

// The order of the tests decides which code the caller sees. The configuration may be partly
// filled after a refusal, so it counts only with KRO_SUCCESS.
int check(const Parameters &p, bool encoder, Configuration *c) {
  if (!accepts(p.compressionID)) return KRO_ERROR_COMPRESSION_ID;
  if (KRO_IsCompressionIDIsKroRI(p.compressionID) && (p.width < 256 || p.height < 120)) return KRO_ERROR_VALUE;
  c->compressedSize = compressedSize(p.compressionID, p.width, p.height);
  c->uncompressedSize = uncompressedSize(p);
  // A combination that already fails with the substitute colour volume ends here as
  // KRO_ERROR_VALUE. KRO_ERROR_COMBINATION is left for the real volume and for the encoder's own
  // limits.
  if (!c->compressedSize || !c->uncompressedSize) return KRO_ERROR_VALUE;

  // The status can be dropped, since uncompressedSize has just made this call with the same
  // arguments and got 0.
  PopulateCompInfo(&c->comp, p.compressionID, p.width, p.height, p.componentType);
  PopulateUncompInfo(&c->uncomp, &c->colorVolume, p.componentType, p.colorVolumeFlag, p.componentOrder, p.rasterMode,
                     p.resolution, p.bufferFieldOrder);
  if (const int status = CheckCompAndUncompInfos(&c->comp, &c->uncomp, p.colorVolumeFlag, p.componentOrder, encoder))
    return status;

  // Byte and word rows may have any length that holds the pixels; the packed types and the short
  // type need a multiple of 16. 0 passes and is replaced by the packed length below.
  if (p.rowBytes % 16 && !isOneOf(p.componentType, DF_COMPONENT_UCHAR | wordTypes))
    return encoder ? KRO_ERROR_ENCODER_ROW_BYTES : KRO_ERROR_DECODER_ROW_BYTES;
  // Lines that are widened at half and quarter resolution can't be turned into RGB.
  const bool widened = c->uncomp.rasterMode != RASTER_MODE_CODED_WIDTH && c->comp.width != c->comp.codedWidth;
  const bool offered = !widened || p.resolution == DF_RES_FULL || c->uncomp.chromaFormat == CHROMA_FORMAT_422;
  if (!offered || p.interFieldGap % 16) return KRO_ERROR_SETUP;
  c->rowBytes = p.rowBytes ? p.rowBytes : uint32_t(CalcRowBytes(&c->comp, &c->uncomp));
  return KRO_SUCCESS;
}

}  // namespace api
