#include "kro/KROEncoder.h"

#include <algorithm>
#include <new>

#include "Common/types/status.h"

namespace {

constexpr unsigned long MAX_THREADS = 48;

template <class Call>
int unlessMemoryRunsOut(Call call) {
  try {
    call();
    return KRO_SUCCESS;
  } catch (const std::bad_alloc &) {
    return KRO_ERROR_MEMORY;
  }
}

}  // namespace

int KROEncoder::setup_from_vcid(uint16_t id) {
  if (const int status = KROBase::setup_from_vcid(id)) return status;
  // The decoder divides by the same power of 2.
  const int shift = vcid.bitDepth == 10 && vcid.family != KRO_COMPRESSION_444 && id != 1271 ? 3 : 5;
  for (size_t k = 0; k < 64; ++k) {
    const auto reciprocal = [shift](int weight) { return (weight / 2 + 65536) / weight << shift; };
    lumaReciprocalWeights[size_t(DCT_ZigZag1[k])] = reciprocal((*vcid.lumaWeights)[k]);
    chromaReciprocalWeights[size_t(DCT_ZigZag1[k])] = reciprocal((*vcid.chromaWeights)[k]);
  }
  return KRO_SUCCESS;
}

int KROEncoder::set_io_types(const CompInfo_t *comp, const UncompInfo_t *uncomp, CodecOperation_t op) {
  if (const int status = setup(comp, uncomp, op)) return status;
  __EncoderInitialize__struct_t_ core;
  core.vcid = &vcid;
  core.lumaReciprocalWeights = lumaReciprocalWeights.data();
  core.chromaReciprocalWeights = chromaReciprocalWeights.data();
  core.formatterInfo = &formatterInfo;
  core.geometry = geometry;
  core.resampleData = &resampleData;
  core.componentType = uncomp->componentType;
  core.colorVolume = colorVolume;
  core.compressionType = vcid.family;
  core.bitDepth = int(comp->bitDepth);
  core.resample = resampled();
  core.skipColorTransform = skipColorTransform;
  if (!InputFormatAndFDCTRes::canRead(core)) return KRO_ERROR_SETUP;
  return unlessMemoryRunsOut([&] { hdEncoder.InitializeEncoder(core); });
}

int KROEncoder::set_threads(unsigned long count) {
  const auto threads =
      uint32_t(std::clamp(count, 1ul, std::min<unsigned long>(hdEncoder.GetMaxResources(), MAX_THREADS)));
  if (const int status = unlessMemoryRunsOut([&] { hdEncoder.CreateResources(threads); })) return status;
  return hdEncoder.CreateThread(threads);
}

int KROEncoder::encode_frame(const void *input, void *output, unsigned, unsigned, unsigned *written) {
  *written = 0;
  const int status = hdEncoder.doEncoding(static_cast<const uint8_t *>(input), static_cast<uint8_t *>(output));
  if (status == KRO_SUCCESS) *written = vcid.frameSize;
  return status;
}
