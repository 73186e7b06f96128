// The functions of kro.h are all that the library exports; everything else is compiled hidden.
#pragma GCC visibility push(default)
#include "kro.h"
#pragma GCC visibility pop

#include <atomic>
#include <cstring>
#include <memory>
#include <type_traits>

#include "Common/types/PictureHeader.h"
#include "Common/types/status.h"
#include "api/configuration.h"
#include "kro/KROEncoder.h"
#include "kro/decoder/KRODecoder.h"

// Empty types that give the opaque names of kro.h a body. Being distinct, they let the templates
// below pick the right `apply` and tell encoder from decoder.
struct _KRO_Encoder final : KROEncoder {};
struct _KRO_Decoder final : KRODecoder {};

namespace {

std::atomic<bool> KRO_initialized = false;

// No exception leaves the library.
template <class Call>
int guarded(Call call) {
  try {
    return call();
  } catch (...) {
    // Every exception ends here, a failed allocation included, so the caller can't tell them apart
    // by the code.
    return KRO_ERROR_UNEXPECTED;
  }
}

int apply(const api::Configuration &c, uint32_t threads, _KRO_Encoder &encoder) {
  // Only the two RGB volumes leave the colour transform on.
  encoder.skipColorTransform = c.colorVolume != CV_RGB_1 && c.colorVolume != CV_RGB_3;
  if (const int status = encoder.set_io_types(&c.comp, &c.uncomp, CODEC_OP_ENCODE)) return status;
  return encoder.set_threads(threads);
}

// The overload for decoders: the same order of steps, with the thread count handed over last, once
// the formats are accepted.
int apply(const api::Configuration &c, uint32_t threads, _KRO_Decoder &decoder) {
  if (const int status = decoder.set_io_types(&c.comp, &c.uncomp, CODEC_OP_DECODE)) return status;
  return decoder.set_num_resources(threads);
}

// Shared by the create and configure functions, so a new instance and a reused one go through the
// same steps. The nonzero compressedSize that it stores last marks the instance as ready for
// checkFrame.
template <class Instance>
int configure(const api::Parameters &parameters, uint32_t threads, Instance *instance) {
  if (!KRO_initialized) return KRO_ERROR_STATE;
  api::Configuration c;
  // Runs before the test for a null instance so that an unknown compression ID is reported even
  // then; other faults give KRO_ERROR_VALUE without an instance.
  const int refused = api::check(parameters, std::is_same_v<Instance, _KRO_Encoder>, &c);
  if (!instance) return refused == KRO_ERROR_COMPRESSION_ID ? refused : KRO_ERROR_VALUE;

  // Clearing the sizes first makes a failed reconfiguration disable the instance: frame calls then
  // return KRO_ERROR_STATE instead of working with half-changed settings.
  instance->compressedSize = instance->uncompressedSize = 0;
  if (refused) return refused;
  instance->colorVolume = c.colorVolume;
  instance->requestedRowBytes = c.rowBytes;
  instance->requestedInterFieldGap = parameters.interFieldGap;
  // Guarded here because the configure functions call this template directly; under `create` the
  // guard is merely nested.
  if (const int status = guarded([&] { return apply(c, threads, *instance); })) return status;
  instance->compressedSize = c.compressedSize;
  instance->uncompressedSize = c.uncompressedSize;
  return KRO_SUCCESS;
}

// Writes `*out` only on success, so the caller's pointer keeps its old value after a failure.
// Until `release`, the unique_ptr owns the instance and frees it on a refusal or an exception.
template <class Instance>
int create(const api::Parameters &parameters, uint32_t threads, Instance **out) {
  if (!KRO_initialized) return KRO_ERROR_STATE;
  if (!out) return KRO_ERROR_VALUE;
  return guarded([&] {
    auto instance = std::make_unique<Instance>();
    const int status = configure(parameters, threads, instance.get());
    if (status == KRO_SUCCESS) *out = instance.release();
    return status;
  });
}

// `raster` is the uncompressed side and `frame` the compressed one, whichever of them is the
// input. Buffers may be larger than needed, but not smaller.
int checkFrame(const KROBase *instance, const void *raster, const void *frame, uint32_t rasterSize,
               uint32_t frameSize) {
  if (!instance || !raster || !frame) return KRO_ERROR_VALUE;
  // Zero means never configured or last configured without success.
  if (!instance->compressedSize) return KRO_ERROR_STATE;
  return rasterSize < instance->uncompressedSize || frameSize < instance->compressedSize ? KRO_ERROR_VALUE
                                                                                         : KRO_SUCCESS;
}

}  // namespace

int KRO_Initialize(void) {
  if (KRO_initialized) return KRO_SUCCESS;
  return guarded([] {
    KROBase::static_init();
    // Set only after static_init has returned, so that an exception leaves it false and a later
    // call tries again.
    KRO_initialized = true;
    return KRO_SUCCESS;
  });
}

// Leaves KRO_initialized set, so instances can still be created and used afterwards.
void KRO_Finalize(void) {}

// Null pointers are skipped. `kind` receives a single character without a terminator, so it isn't
// a string.
void KRO_GetVersion(uint32_t *major, uint32_t *minor, uint32_t *patch, uint32_t *build, char *kind) {
  if (major) *major = 2;
  if (minor) *minor = 1;
  if (patch) *patch = 0;
  if (build) *build = 9;
  if (kind) *kind = 'r';
}

int KRO_CreateEncoder(uint32_t compressionID, uint32_t componentType, uint32_t colorVolumeFlag, uint32_t componentOrder,
                      uint32_t rasterMode, uint32_t bufferFieldOrder, uint32_t rowBytes, uint32_t interFieldGap,
                      uint32_t numThreads, uint32_t width, uint32_t height, _KRO_Encoder **encoder) {
  // An encoder takes only full pictures, so the resolution is fixed here instead of being a
  // parameter.
  return create({compressionID, componentType, colorVolumeFlag, componentOrder, rasterMode, DF_RES_FULL,
                 bufferFieldOrder, rowBytes, interFieldGap, width, height},
                numThreads, encoder);
}

int KRO_ConfigureEncoder(uint32_t compressionID, uint32_t componentType, uint32_t colorVolumeFlag,
                         uint32_t componentOrder, uint32_t rasterMode, uint32_t bufferFieldOrder, uint32_t rowBytes,
                         uint32_t interFieldGap, uint32_t numThreads, uint32_t width, uint32_t height,
                         _KRO_Encoder *encoder) {
  return configure({compressionID, componentType, colorVolumeFlag, componentOrder, rasterMode, DF_RES_FULL,
                    bufferFieldOrder, rowBytes, interFieldGap, width, height},
                   numThreads, encoder);
}

// After a refusal or an exception `writtenSize` is left untouched; when encode_frame returns an
// error it still receives the count reported so far, 0 if there was none.
int KRO_EncodeFrame(_KRO_Encoder *encoder, const void *input, void *output, uint32_t inputSize, uint32_t outputSize,
                    uint32_t *writtenSize) {
  if (const int refused = checkFrame(encoder, input, output, inputSize, outputSize)) return refused;
  return guarded([&] {
    uint32_t written = 0;
    const int status = encoder->encode_frame(input, output, inputSize, outputSize, &written);
    if (writtenSize) *writtenSize = written;
    return status;
  });
}

void KRO_DeleteEncoder(_KRO_Encoder *encoder) { delete encoder; }

int KRO_CreateDecoder(uint32_t compressionID, uint32_t componentType, uint32_t colorVolumeFlag, uint32_t componentOrder,
                      uint32_t rasterMode, uint32_t resolution, uint32_t bufferFieldOrder, uint32_t rowBytes,
                      uint32_t interFieldGap, uint32_t numThreads, uint32_t width, uint32_t height,
                      _KRO_Decoder **decoder) {
  return create({compressionID, componentType, colorVolumeFlag, componentOrder, rasterMode, resolution,
                 bufferFieldOrder, rowBytes, interFieldGap, width, height},
                numThreads, decoder);
}

int KRO_ConfigureDecoder(uint32_t compressionID, uint32_t componentType, uint32_t colorVolumeFlag,
                         uint32_t componentOrder, uint32_t rasterMode, uint32_t resolution, uint32_t bufferFieldOrder,
                         uint32_t rowBytes, uint32_t interFieldGap, uint32_t numThreads, uint32_t width,
                         uint32_t height, _KRO_Decoder *decoder) {
  return configure({compressionID, componentType, colorVolumeFlag, componentOrder, rasterMode, resolution,
                    bufferFieldOrder, rowBytes, interFieldGap, width, height},
                   numThreads, decoder);
}

int KRO_DecodeFrame(_KRO_Decoder *decoder, const void *input, void *output, uint32_t inputSize, uint32_t outputSize) {
  // The buffers and sizes change places because the output is the raster here.
  if (const int refused = checkFrame(decoder, output, input, outputSize, inputSize)) return refused;
  return guarded([&] { return decoder->decode_frame(input, output); });
}

void KRO_DeleteDecoder(_KRO_Decoder *decoder) { delete decoder; }

int KRO_GetCompressedBufferSize(uint32_t compressionID, uint32_t width, uint32_t height) {
  return int(api::compressedSize(compressionID, width, height));
}

int KRO_GetUncompressedBufferSize(uint32_t compressionID, uint32_t componentType, uint32_t componentOrder,
                                  uint32_t rasterMode, uint32_t resolution, uint32_t bufferFieldOrder,
                                  uint32_t rowBytes, uint32_t interFieldGap, uint32_t width, uint32_t height) {
  // The 0 stands for the colour volume flag, which uncompressedSize doesn't read.
  return int(api::uncompressedSize({compressionID, componentType, 0, componentOrder, rasterMode, resolution,
                                    bufferFieldOrder, rowBytes, interFieldGap, width, height}));
}

// Each output pointer may be null. An ID that isn't accepted still has its fields written before
// KRO_ERROR_COMPRESSION_ID is returned, so the caller can see what the frame claims to be.
int KRO_GetInfoFromCompressedFrame(const void *frame, uint32_t frameBytes, uint32_t *compressionID, uint32_t *width,
                                   uint32_t *height, uint32_t *bitDepth, uint32_t *colorVolumeFlag, uint32_t *scan) {
  using namespace pictureHeader;
  if (!frame) return KRO_ERROR_VALUE;
  // The name is the offset of a byte, so the frame must reach at least one byte beyond it. A field
  // read below from a higher offset would need a larger bound.
  if (frameBytes <= pictureHeader::colorVolume) return KRO_ERROR_FRAME_TOO_SHORT;

  const uint8_t *header = static_cast<const uint8_t *>(frame);
  const uint32_t id = read32(header + pictureHeader::compressionID);
  const uint32_t depth = header[pictureHeader::bitDepth] >> 5, volume = header[pictureHeader::colorVolume] & 7;
  if (width) *width = read16(header + pictureHeader::width);
  if (height) *height = read16(header + activeLines);
  if (scan) *scan = header[pictureHeader::scan] & interlaced ? KRO_SCAN_INTERLACED : KRO_SCAN_PROGRESSIVE;
  // The top three bits hold 1, 2 or 3 for 8, 10 or 12 bits. With any other value `*bitDepth` keeps
  // what the caller had in it.
  if (bitDepth && depth >= 1 && depth <= 3) *bitDepth = 6 + 2 * depth;
  // Turns the volume number into the one-bit flag that the create functions take; numbers above
  // CV_YCBCR_5 leave the output alone.
  if (colorVolumeFlag && volume <= CV_YCBCR_5) *colorVolumeFlag = 1u << volume;
  if (compressionID) *compressionID = id;
  return api::accepts(id) ? KRO_SUCCESS : KRO_ERROR_COMPRESSION_ID;
}

void KRO_GetErrorString(int errorCode, char *message) {
  // The caller's buffer must hold the text and its terminator; 60 bytes are enough for all texts
  // in the tables.
  if (message) std::strcpy(message, textOf(errorCode));
}
