// The model behind the library's C interface, so that the checkers can be tried on something that must pass.
#include "config.h"
#include "decode.h"
#include "encode.h"
#include "kro.h"

using namespace model;

// Puts C-style handles and status codes around the model's own functions. Create and configure
// calls pack their arguments into a Config and let configure() judge it; the handle keeps both the
// settings and the verdict. Each frame call passes refused() first, then runs encodeFrame() or
// decodeFrame() on those settings and copies the result into the caller's buffer. A handle carries
// nothing else from one frame to the next.
struct _KRO_Encoder {
  Config config;
  Status status;
};
// Derived, so that refused() takes either handle, yet a type of its own, by which configured()
// tells decoding from encoding.
struct _KRO_Decoder : _KRO_Encoder {};

namespace {
template <class Instance>
int configured(const Config &c, Instance *instance) {
  if (!instance) return badValue;
  instance->config = c;
  // The settings are stored even when they are refused. The non-zero status then blocks frame
  // calls until a later configure call succeeds.
  return instance->status = configure(c, std::is_same_v<Instance, _KRO_Encoder>);
}
template <class Instance>
int created(const Config &c, Instance **handle) {
  Instance instance{};
  if (!handle) return badValue;
  // Tried on a local instance first: a refused configuration allocates nothing and leaves *handle
  // as it was.
  if (const int status = configured(c, &instance)) return status;
  *handle = new Instance(instance);
  return done;
}

// What frame calls check first.
int refused(const _KRO_Encoder *handle, const void *input, const void *output, uint32_t rasterBytes,
            uint32_t frameBytes) {
  if (!handle || !input || !output) return badValue;
  const auto &[c, status] = *handle;
  if (status) return notConfigured;
  const Record r = findRecord(c.id, int(c.width), int(c.height));
  // Larger buffers pass; one byte too few in either gives badValue.
  return rasterBytes < rasterSize(c) || frameBytes < r.frameSize ? badValue : done;
}
}  // namespace

int KRO_Initialize() { return done; }
void KRO_Finalize() {}
void KRO_GetVersion(uint32_t *, uint32_t *, uint32_t *, uint32_t *, char *) {}
void KRO_GetErrorString(int, char *) {}

int KRO_CreateEncoder(uint32_t id, uint32_t type, uint32_t flag, uint32_t order, uint32_t mode, uint32_t fieldOrder,
                      uint32_t rowBytes, uint32_t gap, uint32_t, uint32_t width, uint32_t height,
                      _KRO_Encoder **encoder) {
  // Config is filled by position, so the order here must follow its fields. The 1 stands in for
  // the resolution, which encoder calls do not have.
  return created({id, type, flag, order, mode, 1, fieldOrder, rowBytes, gap, width, height}, encoder);
}
int KRO_ConfigureEncoder(uint32_t id, uint32_t type, uint32_t flag, uint32_t order, uint32_t mode, uint32_t fieldOrder,
                         uint32_t rowBytes, uint32_t gap, uint32_t, uint32_t width, uint32_t height,
                         _KRO_Encoder *encoder) {
  return configured({id, type, flag, order, mode, 1, fieldOrder, rowBytes, gap, width, height}, encoder);
}
int KRO_EncodeFrame(_KRO_Encoder *encoder, const void *input, void *output, uint32_t inputSize, uint32_t outputSize,
                    uint32_t *writtenSize) {
  // refused() wants the raster's size first: the input here, the output in KRO_DecodeFrame.
  if (const int status = refused(encoder, input, output, inputSize, outputSize)) return status;
  const Config &c = encoder->config;
  const std::vector<uint8_t> frame = encodeFrame(c, static_cast<const uint8_t *>(input));
  std::copy(frame.begin(), frame.end(), static_cast<uint8_t *>(output));
  if (writtenSize) *writtenSize = uint32_t(frame.size());
  return done;
}
void KRO_DeleteEncoder(_KRO_Encoder *encoder) { delete encoder; }

int KRO_CreateDecoder(uint32_t id, uint32_t type, uint32_t flag, uint32_t order, uint32_t mode, uint32_t resolution,
                      uint32_t fieldOrder, uint32_t rowBytes, uint32_t gap, uint32_t, uint32_t width, uint32_t height,
                      _KRO_Decoder **decoder) {
  return created({id, type, flag, order, mode, resolution, fieldOrder, rowBytes, gap, width, height}, decoder);
}
int KRO_ConfigureDecoder(uint32_t id, uint32_t type, uint32_t flag, uint32_t order, uint32_t mode, uint32_t resolution,
                         uint32_t fieldOrder, uint32_t rowBytes, uint32_t gap, uint32_t, uint32_t width,
                         uint32_t height, _KRO_Decoder *decoder) {
  return configured({id, type, flag, order, mode, resolution, fieldOrder, rowBytes, gap, width, height}, decoder);
}
int KRO_DecodeFrame(_KRO_Decoder *decoder, const void *input, void *output, uint32_t inputSize, uint32_t outputSize) {
  if (const int status = refused(decoder, input, output, outputSize, inputSize)) return status;
  const Config &c = decoder->config;
  uint8_t *raster = static_cast<uint8_t *>(output);
  if (reinterpret_cast<uintptr_t>(raster) % 16) return badAddress;
  // Starts from what the caller's raster already holds, so bytes that decodeFrame() leaves alone
  // come back unchanged.
  std::vector<uint8_t> bytes(raster, raster + rasterSize(c));
  const Status status = decodeFrame(c, static_cast<const uint8_t *>(input), inputSize, bytes);
  // Copied back whatever the status, so a failed decode still shows what it wrote before it
  // stopped.
  std::copy(bytes.begin(), bytes.end(), raster);
  return status;
}
void KRO_DeleteDecoder(_KRO_Decoder *decoder) { delete decoder; }

int KRO_GetCompressedBufferSize(uint32_t id, uint32_t width, uint32_t height) {
  // An unlisted ID gives size 0 and never reaches findRecord().
  return listedRecord(id) ? int(findRecord(id, int(width), int(height)).frameSize) : 0;
}
int KRO_GetUncompressedBufferSize(uint32_t id, uint32_t type, uint32_t order, uint32_t mode, uint32_t resolution,
                                  uint32_t fieldOrder, uint32_t rowBytes, uint32_t gap, uint32_t width,
                                  uint32_t height) {
  // This call takes no colour volume flag, so 0 fills its place.
  return int(rasterSize({id, type, 0, order, mode, resolution, fieldOrder, rowBytes, gap, width, height}));
}
int KRO_GetInfoFromCompressedFrame(const void *, uint32_t, uint32_t *, uint32_t *, uint32_t *, uint32_t *, uint32_t *,
                                   uint32_t *) {
  return badValue;
}
