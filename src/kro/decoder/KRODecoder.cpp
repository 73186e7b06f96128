/*
 * Decodes frames by sharing their macroblock rows among several cores, one for the calling thread
 * and one for each helper of the pool. A configuration from set_io_types drops the old cores, and
 * set_num_resources must then build new ones before decode_frame accepts anything. For a frame,
 * the headers are checked and the pictures located first; the workers then draw row numbers from
 * nextRow until none are left. Metadata take a separate path that needs a record but no cores.
 */
#include "kro/decoder/KRODecoder.h"

#include <algorithm>

#include "Common/types/MetadataPacket.h"
#include "Common/types/PictureHeader.h"
#include "Common/types/status.h"
#include "decoder/HDDecoder_IntelSSE2.h"

int KRODecoder::set_io_types(const CompInfo_t *comp, const UncompInfo_t *uncomp, CodecOperation_t op) {
  const int status = setup(comp, uncomp, op);
  // KRO_ERROR_OPERATION means that setup changed nothing, so the cores still fit. After any other
  // outcome they may not.
  if (status != KRO_ERROR_OPERATION) threadParams.clear();
  return status;
}

std::unique_ptr<HDDecoder> KRODecoder::newCore() const {
  if (!SimdDetector::sSIMD_supported) return std::make_unique<HDDecoder>(&uncompInfo, &compInfo, &vcid, colorVolume);
  return std::make_unique<HDDecoder_IntelSSE2>(&uncompInfo, &compInfo, &vcid, colorVolume);
}

int KRODecoder::set_num_resources(unsigned long count) {
  if (!codesFrames()) return KRO_ERROR_NOT_INITIALIZED;
  // The caller works too, so a count of 4 asks for 3 helpers. Both 0 and 1 ask for none, and
  // subtracting the comparison keeps 0 from wrapping around.
  const unsigned long helpers = threadPool.set_threads(std::min(count, ruk::thread_pool::max_threads) - (count > 0));
  if (threadParams.size() > 1 + helpers) threadParams.resize(1 + helpers);
  return configure_invalid_resources() ? KRO_SUCCESS : KRO_ERROR_SETUP;
}

bool KRODecoder::configure_invalid_resources() {
  const size_t helpers = threadPool.num_threads();
  tasks.reserve(helpers);
  // A frame has at most two pictures, so decode_frame needn't allocate for them.
  pictures.reserve(2);
  while (threadParams.size() <= helpers) {
    std::unique_ptr<HDDecoder> core = newCore();
    if (!core->setParameters(dctInfo, formatterInfo, geometry, resampleData)) return false;
    // Tables are made once, by the first core, and the later ones take them from slot 0.
    core->tables = threadParams.empty() ? core->makeTables() : threadParams[0].decoder->tables;
    threadParams.push_back({std::move(core), this, KRO_SUCCESS});
  }
  return true;
}

bool KRODecoder::configure_existing_resources() {
  if (!codesFrames()) return threadParams.empty();
  // Brings in row bytes and a gap that were changed after set_io_types.
  describeRaster();
  const bool applied = std::ranges::all_of(threadParams, [this](const decoder_thread_params &slot) {
    return slot.decoder->setParameters(dctInfo, formatterInfo, geometry, resampleData);
  });
  // Cores before the failing one already have the new settings, so all are dropped. Decoding is
  // refused until set_num_resources builds them again.
  if (!applied) threadParams.clear();  // a core may be left without its buffers
  return applied;
}

int KRODecoder::decode_frame(const void *input, void *output) {
  if (!codesFrames() || threadParams.empty()) return KRO_ERROR_NOT_INITIALIZED;
  const auto *frame = static_cast<const uint8_t *>(input);
  auto *raster = static_cast<uint8_t *>(output);
  if (reinterpret_cast<uintptr_t>(raster) % 16) return KRO_ERROR_OUTPUT_ALIGNMENT;
  if (pictureHeader::read32(frame + pictureHeader::compressionID) != compressionID) return KRO_ERROR_NOT_INITIALIZED;
  if (!pix_pattern_lenght(uncompInfo.componentType, uncompInfo.colorSpace, uncompInfo.componentOrder))
    return KRO_ERROR_DECODE_MODE;

  // The two fields share the frame equally: 917504 bytes make two pictures of 458752.
  const uint32_t count = vcid.frameCoded ? 1 : 2, size = vcid.frameSize / count;
  for (uint32_t p = 0; p < count; ++p) {
    // The first picture's kind is checked even if the raster doesn't take it, the second's only if
    // it does.
    if (p && !geometry.holds(p)) continue;
    const uint8_t kind = frame[p * size + pictureHeader::pictureKind];
    const bool isField = kind == PICTURE_HEADER_FIELD1 || kind == PICTURE_HEADER_FIELD2;
    if (vcid.frameCoded ? kind != PICTURE_HEADER_FRAME : !isField) return KRO_ERROR_PICTURE_KIND;
  }
  const DF_BufferFieldOrder_t order = uncompInfo.bufferFieldOrder;
  if (!vcid.frameCoded && (order == DF_FIELDS_I_INTERLEAVED_2 || fieldsOf(order) == Fields::unknown))
    return KRO_ERROR_RASTER_DESCRIPTION;

  // All pictures are located before any row is decoded, so a bad second header leaves the raster
  // untouched.
  pictures.clear();
  for (uint32_t p = 0; p < count; ++p) {
    if (!geometry.holds(p)) continue;
    const std::optional<PicturePass> picture = findPicture(vcid, frame, p);
    if (!picture) return KRO_ERROR_BITSTREAM;
    pictures.emplace_back(*picture).outputBase = raster;
  }
  return decodeRows();
}

std::optional<PicturePass> KRODecoder::findPicture(const struct_vc_id &record, const uint8_t *frame, uint32_t number) {
  const uint32_t size = record.frameSize / (record.frameCoded ? 1 : 2);
  const uint8_t *const start = cursor = frame + number * size;
  parsed.scanIndex = nullptr;  // the offsets of an earlier picture must not stand in
  if (ParsePictureHeader(record.height) || !parsed.scanIndex) return std::nullopt;
  // The trailer fills the last bytes of the picture's own share, which for a first field is the
  // middle of the frame.
  const uint8_t *const trailer = start + size - sizeof pictureHeader::Picture_Trailer_Encode;
  return PicturePass{parsed.scanIndex, start + parsed.headerSize, trailer, number};
}

int KRODecoder::decodeRows() {
  nextRow = 0;
  // A status left from the last frame would stop its worker before the first row.
  for (decoder_thread_params &slot : threadParams) slot.status = KRO_SUCCESS;
  tasks.clear();
  try {
    for (size_t i = 1; i < threadParams.size(); ++i)
      tasks.push_back(threadPool.add_task(decoder_worker_func, &threadParams[i]));
  } catch (...) {
    // The workers that have been told take the rows of the others too.
  }
  decoder_worker_func(&threadParams[0]);
  // Workers use the pictures and their slots until they end, so no status may be read earlier. If
  // several failed, the lowest slot's status is returned.
  threadPool.wait_all(tasks);
  const auto failed =
      std::find_if(threadParams.begin(), threadParams.end(), [](const auto &slot) { return slot.status; });
  return failed == threadParams.end() ? KRO_SUCCESS : failed->status;
}

void *KRODecoder::decoder_worker_func(void *slot) {
  auto &[core, instance, status] = *static_cast<decoder_thread_params *>(slot);
  // Rows are numbered across the pictures: with 34 rows in each of two fields, number 40 is row 6
  // of the second. A worker that fails takes no more rows, while the others carry on.
  const auto rows = uint32_t(instance->pictures.size()) * instance->mbRows;
  for (uint32_t row; !status && (row = instance->nextRow++) < rows;) {
    core->picture = &instance->pictures[row / instance->mbRows];
    core->currentRow = row % instance->mbRows;
    try {
      status = core->performVLDAndIDCTAndOutputFormatting();
    } catch (...) {
      // On the calling thread, an escaping exception would skip wait_all while helpers are still
      // at work.
      status = KRO_ERROR_EXCEPTION;
    }
  }
  return nullptr;
}

int KRODecoder::extract_metadata(const uint8_t *frame, uint8_t *output) const {
  if (!compressionID) return KRO_ERROR_NOT_INITIALIZED;
  const uint8_t kind = frame[pictureHeader::pictureKind];
  if (kind < PICTURE_HEADER_FRAME || kind > PICTURE_HEADER_FIELD2) return KRO_ERROR_PICTURE_KIND;
  uint32_t count = 0;
  if (kind == PICTURE_HEADER_FRAME) {
    HDDecoder::ExtractMetaData(frame, output, &count, PICTURE_HEADER_FRAME);
  } else {
    // The second field begins halfway through the frame, so the record must be the one that the
    // frame was made with.
    const uint8_t *second = frame + vcid.frameSize / 2;
    const bool isSecond = second[pictureHeader::pictureKind] == PICTURE_HEADER_FIELD2;
    HDDecoder::ExtractMetaData(frame, output, &count, PICTURE_HEADER_FIELD1);
    HDDecoder::ExtractMetaData(second, output + count, &count,
                               isSecond ? PICTURE_HEADER_FIELD2 : PICTURE_HEADER_FIELD1);
  }
  // Clears the rest, so `output` must have room for metadata::frameLimit bytes however few packets
  // there are.
  std::fill(output + count, output + metadata::frameLimit, uint8_t{0});
  return KRO_SUCCESS;
}
