/*
 * Configures one encoder core and passes frames to it. The shared setup comes first, then
 * encoderInit is filled from its results, and the core is initialised from that; threads can be
 * created only afterwards, and frames follow. Choosing a record also rebuilds the reciprocal
 * weights, so the two stay in step. Both set_threads and encode_frame rely on codesFrames() to
 * refuse work when the configuration is incomplete or another record has been chosen.
 */
#include "kro/KROEncoder.h"

#include <algorithm>
#include <new>

#include "Common/types/Quantisation.h"
#include "Common/types/status.h"

namespace {

constexpr unsigned long MAX_THREADS = 48;

template <class Call>
int unlessMemoryRunsOut(Call call) {
  try {
    // The call's own result is dropped. Only std::bad_alloc becomes a status; other exceptions
    // pass through.
    call();
    return KRO_SUCCESS;
  } catch (const std::bad_alloc &) {
    return KRO_ERROR_MEMORY;
  }
}

}  // namespace

int KROEncoder::setup_from_vcid(uint16_t id) {
  if (const int status = KROBase::setup_from_vcid(id)) return status;
  const uint32_t shift = catalogue::quantiserShift(vcid);
  for (size_t k = 0; k < 64; ++k) {
    // Rounds 65536 / weight to the nearest integer before shifting: weight 33 gives 65552 / 33 =
    // 1986, and a shift of 2 makes that 7944.
    const auto reciprocal = [shift](int weight) { return (weight / 2 + 65536) / weight << shift; };
    lumaReciprocalWeights[size_t(DCT_ZigZag1[k])] = reciprocal((*vcid.lumaWeights)[k]);
    chromaReciprocalWeights[size_t(DCT_ZigZag1[k])] = reciprocal((*vcid.chromaWeights)[k]);
  }
  return KRO_SUCCESS;
}

uint32_t KROEncoder::setup_encoder_data() {
  // These pointers lead into this object, so the filled record can't serve a copy of it.
  encoderInit.vcid = &vcid;
  encoderInit.lumaReciprocalWeights = lumaReciprocalWeights.data();
  encoderInit.chromaReciprocalWeights = chromaReciprocalWeights.data();
  encoderInit.formatterInfo = &formatterInfo;
  encoderInit.geometry = geometry;
  encoderInit.resampleData = &resampleData;
  encoderInit.componentType = uncompInfo.componentType;
  encoderInit.colorVolume = colorVolume;
  encoderInit.compressionType = vcid.family;
  encoderInit.bitDepth = int(compInfo.bitDepth);
  encoderInit.resample = resampled();
  encoderInit.skipColorTransform = skipColorTransform;
  encoderInit.rateControlType = rateControlType;
  return compInfo.codingFormat == CODING_FORMAT_RGB444;
}

int KROEncoder::set_io_types(const CompInfo_t *comp, const UncompInfo_t *uncomp, CodecOperation_t op) {
  if (const int status = setup(comp, uncomp, op)) return status;
  setup_encoder_data();
  if (op == CODEC_OP_ENCODE_METADATA) return hdEncoder.InitializeEncoder_MetaData(encoderInit);
  const int status = initializeCore();
  hasRaster = status == KRO_SUCCESS;  // else the core's buffers are still those of the configuration before
  return status;
}

int KROEncoder::initializeCore() {
  // Both refusals come before the core is touched, so its earlier buffers survive them.
  if (rateControlType == RATE_CONTROL_LLLM && vcid.family == KRO_COMPRESSION_444) return KRO_ERROR_ENCODE_MODE;
  if (!InputFormatAndFDCTRes::canRead(encoderInit)) return KRO_ERROR_SETUP;
  return unlessMemoryRunsOut([&] { hdEncoder.InitializeEncoder(encoderInit); });
}

int KROEncoder::set_threads(unsigned long count) {
  if (!codesFrames()) return KRO_ERROR_NOT_INITIALIZED;
  // A request for 100 threads ends at 48, or at the core's own maximum if that is lower.
  const auto threads =
      uint32_t(std::clamp(count, 1ul, std::min<unsigned long>(hdEncoder.GetMaxResources(), MAX_THREADS)));
  if (const int status = unlessMemoryRunsOut([&] { hdEncoder.CreateResources(threads); })) return status;
  return hdEncoder.CreateThread(threads);
}

int KROEncoder::encode_frame(const void *input, void *output, unsigned, unsigned, unsigned *written) {
  *written = 0;
  if (!codesFrames()) return KRO_ERROR_NOT_INITIALIZED;
  const int status = hdEncoder.doEncoding(static_cast<const uint8_t *>(input), static_cast<uint8_t *>(output));
  // Frames of an ID have a constant size, so it comes from the record and not from the core.
  if (status == KRO_SUCCESS) *written = vcid.frameSize;
  return status;
}
