#include "kro/decoder/KRODecoder.h"

#include <algorithm>

#include "decoder/HDDecoder_IntelSSE2.h"
#include "kro/PictureHeader.h"
#include "kro/status.h"

int KRODecoder::set_io_types(const CompInfo_t *comp, const UncompInfo_t *uncomp, CodecOperation_t op) {
  slots.clear();
  return setup(comp, uncomp, op);
}

int KRODecoder::set_num_resources(unsigned long count) {
  const unsigned long helpers = threadPool.set_threads(std::min(count, ruk::thread_pool::max_threads) - (count > 0));
  std::shared_ptr<const decoder::RowTables> tables;
  slots.clear();
  slots.reserve(1 + helpers);
  tasks.reserve(helpers);
  while (slots.size() < slots.capacity()) {
    auto core = std::make_unique<HDDecoder_IntelSSE2>(&uncompInfo, &compInfo, &vcid, colorVolume);
    if (!core->setParameters(dctInfo, formatterInfo, resampleData)) return KRO_ERROR_SETUP;
    if (!tables) tables = core->makeTables();
    core->tables = tables;
    core->picture = &picture;
    slots.push_back({std::move(core), this, KRO_SUCCESS});
  }
  return KRO_SUCCESS;
}

int KRODecoder::decode_frame(const void *input, void *output) {
  const auto *frame = static_cast<const uint8_t *>(input);
  auto *raster = static_cast<uint8_t *>(output);
  if (reinterpret_cast<uintptr_t>(raster) % 16) return KRO_ERROR_OUTPUT_ALIGNMENT;
  if (pictureHeader::read32(frame + pictureHeader::compressionID) != compressionID) return KRO_ERROR_NOT_INITIALIZED;

  const uint32_t pictures = vcid.frameCoded ? 1 : 2, size = vcid.frameSize / pictures;
  for (uint32_t p = 0; p < pictures; ++p) {
    const uint8_t kind = frame[p * size + pictureHeader::pictureKind];
    const bool isField = kind == PICTURE_HEADER_FIELD1 || kind == PICTURE_HEADER_FIELD2;
    if (vcid.frameCoded ? kind != PICTURE_HEADER_FRAME : !isField) return KRO_ERROR_PICTURE_KIND;
  }
  if (vcid.frameCoded) return decodePicture(frame, size, raster, false);

  const DF_BufferFieldOrder_t order = uncompInfo.bufferFieldOrder;
  const bool split = uncompInfo.componentType == DF_COMPONENT_10BIT_2_8;  // a plane of low bits comes first
  const size_t line = formatterInfo.outputRowBytes, field = line * height;
  const size_t second = order == DF_FIELDS_I_STACKED       ? field + split * field / 4 + formatterInfo.interFieldGap
                        : order == DF_FIELDS_I_INTERLEAVED ? (split ? line / 4 : line)
                                                           : 0;
  int status = KRO_SUCCESS;
  if (order != DF_FIELDS_I_FIELD2_ONLY) status = decodePicture(frame, size, raster, false);
  if (order != DF_FIELDS_I_FIELD1_ONLY && !status) status = decodePicture(frame + size, size, raster + second, true);
  return status;
}

int KRODecoder::decodePicture(const uint8_t *start, uint32_t size, uint8_t *output, bool secondField) {
  cursor = start;
  if (ParsePictureHeader(vcid.height)) return KRO_ERROR_BITSTREAM;
  constexpr uint32_t trailerSize = 4;
  picture = {scanIndex, start + headerSize, start + size - trailerSize, output, secondField};
  nextRow = 0;

  tasks.clear();
  for (size_t i = 1; i < slots.size(); ++i) tasks.push_back(threadPool.add_task(decoder_worker_func, &slots[i]));
  decoder_worker_func(&slots[0]);
  threadPool.wait_all(tasks);
  const auto failed = std::find_if(slots.begin(), slots.end(), [](const auto &slot) { return slot.status; });
  return failed == slots.end() ? KRO_SUCCESS : failed->status;
}

void *KRODecoder::decoder_worker_func(void *slot) {
  auto &[core, instance, status] = *static_cast<decoder_thread_params *>(slot);
  status = KRO_SUCCESS;
  while (!status && (core->currentRow = instance->nextRow++) < instance->mbRows) try {
      status = core->performVLDAndIDCTAndOutputFormatting();
    } catch (...) {
      status = KRO_ERROR_EXCEPTION;
    }
  return nullptr;
}

int KRODecoder::extract_metadata(const uint8_t *frame, uint8_t *output) const {
  const uint8_t kind = frame[pictureHeader::pictureKind];
  if (kind < PICTURE_HEADER_FRAME || kind > PICTURE_HEADER_FIELD2) return KRO_ERROR_PICTURE_KIND;
  uint32_t count = 0;
  if (kind == PICTURE_HEADER_FRAME) {
    HDDecoder::ExtractMetaData(frame, output, &count, PICTURE_HEADER_FRAME);
  } else {
    const uint8_t *second = frame + vcid.frameSize / 2;
    const bool isSecond = second[pictureHeader::pictureKind] == PICTURE_HEADER_FIELD2;
    HDDecoder::ExtractMetaData(frame, output, &count, PICTURE_HEADER_FIELD1);
    HDDecoder::ExtractMetaData(second, output + count, &count,
                               isSecond ? PICTURE_HEADER_FIELD2 : PICTURE_HEADER_FIELD1);
  }
  std::fill(output + count, output + 256, uint8_t{0});
  return KRO_SUCCESS;
}
