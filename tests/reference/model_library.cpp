// The model behind the library's C interface, so that the checkers can be tried on something that must pass.
#include "config.h"
#include "decode.h"
#include "encode.h"
#include "library.h"

using namespace model;

namespace {
struct Instance {
  Config config;
  Status status;
};

int configured(const Config &c, bool encoder, Instance *instance) {
  if (!instance) return badValue;
  *instance = {c, configure(c, encoder)};
  return instance->status;
}
int created(const Config &c, bool encoder, void **handle) {
  Instance instance{};
  if (!handle) return badValue;
  if (const int status = configured(c, encoder, &instance)) return status;
  *handle = new Instance(instance);
  return done;
}

// What frame calls check first.
int refused(void *handle, void *input, void *output, uint32_t rasterBytes, uint32_t frameBytes) {
  if (!handle || !input || !output) return badValue;
  const auto &[c, status] = *static_cast<Instance *>(handle);
  if (status) return notConfigured;
  const Record r = findRecord(c.id, int(c.width), int(c.height));
  return rasterBytes < rasterSize(c) || frameBytes < r.frameSize ? badValue : done;
}
}  // namespace

int KRO_Initialize() { return done; }
void KRO_Finalize() {}
void KRO_GetVersion(uint32_t *, uint32_t *, uint32_t *, uint32_t *, char *) {}
void KRO_GetErrorString(int, char *) {}

int KRO_CreateEncoder(uint32_t id, uint32_t type, uint32_t flag, uint32_t order, uint32_t mode, uint32_t fieldOrder,
                      uint32_t rowBytes, uint32_t gap, uint32_t, uint32_t width, uint32_t height, void **encoder) {
  return created({id, type, flag, order, mode, 1, fieldOrder, rowBytes, gap, width, height}, true, encoder);
}
int KRO_ConfigureEncoder(uint32_t id, uint32_t type, uint32_t flag, uint32_t order, uint32_t mode, uint32_t fieldOrder,
                         uint32_t rowBytes, uint32_t gap, uint32_t, uint32_t width, uint32_t height, void *encoder) {
  return configured({id, type, flag, order, mode, 1, fieldOrder, rowBytes, gap, width, height}, true,
                    static_cast<Instance *>(encoder));
}
int KRO_EncodeFrame(void *encoder, void *input, void *output, uint32_t inputSize, uint32_t outputSize,
                    uint32_t *writtenSize) {
  if (const int status = refused(encoder, input, output, inputSize, outputSize)) return status;
  const Config &c = static_cast<Instance *>(encoder)->config;
  const std::vector<uint8_t> frame = encodeFrame(c, static_cast<uint8_t *>(input));
  std::copy(frame.begin(), frame.end(), static_cast<uint8_t *>(output));
  if (writtenSize) *writtenSize = uint32_t(frame.size());
  return done;
}
void KRO_DeleteEncoder(void *encoder) { delete static_cast<Instance *>(encoder); }

int KRO_CreateDecoder(uint32_t id, uint32_t type, uint32_t flag, uint32_t order, uint32_t mode, uint32_t resolution,
                      uint32_t fieldOrder, uint32_t rowBytes, uint32_t gap, uint32_t, uint32_t width, uint32_t height,
                      void **decoder) {
  return created({id, type, flag, order, mode, resolution, fieldOrder, rowBytes, gap, width, height}, false, decoder);
}
int KRO_ConfigureDecoder(uint32_t id, uint32_t type, uint32_t flag, uint32_t order, uint32_t mode, uint32_t resolution,
                         uint32_t fieldOrder, uint32_t rowBytes, uint32_t gap, uint32_t, uint32_t width,
                         uint32_t height, void *decoder) {
  return configured({id, type, flag, order, mode, resolution, fieldOrder, rowBytes, gap, width, height}, false,
                    static_cast<Instance *>(decoder));
}
int KRO_DecodeFrame(void *decoder, void *input, void *output, uint32_t inputSize, uint32_t outputSize) {
  if (const int status = refused(decoder, input, output, outputSize, inputSize)) return status;
  const Config &c = static_cast<Instance *>(decoder)->config;
  uint8_t *raster = static_cast<uint8_t *>(output);
  if (reinterpret_cast<uintptr_t>(raster) % 16) return badAddress;
  std::vector<uint8_t> bytes(raster, raster + rasterSize(c));
  const Status status = decodeFrame(c, static_cast<uint8_t *>(input), inputSize, bytes);
  std::copy(bytes.begin(), bytes.end(), raster);
  return status;
}
void KRO_DeleteDecoder(void *decoder) { delete static_cast<Instance *>(decoder); }

int KRO_GetCompressedBufferSize(uint32_t id, uint32_t width, uint32_t height) {
  return listedRecord(id) ? int(findRecord(id, int(width), int(height)).frameSize) : 0;
}
int KRO_GetUncompressedBufferSize(uint32_t id, uint32_t type, uint32_t order, uint32_t mode, uint32_t resolution,
                                  uint32_t fieldOrder, uint32_t rowBytes, uint32_t gap, uint32_t width,
                                  uint32_t height) {
  return int(rasterSize({id, type, 0, order, mode, resolution, fieldOrder, rowBytes, gap, width, height}));
}
int KRO_GetInfoFromCompressedFrame(const void *, uint32_t, uint32_t *, uint32_t *, uint32_t *, uint32_t *, uint32_t *,
                                   uint32_t *) {
  return badValue;
}
