// Feeds the decoder damaged frames in every configuration. An input names a configuration and changes to a valid frame
// of it, so that short inputs reach deep. Buffers have their exact sizes: the address sanitizer sees every step
// outside.
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <map>
#include <memory>
#include <new>

#include "kro.h"
#include "reference/config.h"
#include "reference/pictures.h"

using model::Config;

namespace {

struct Input {
  const uint8_t *at, *end;

  bool empty() const { return at == end; }
  uint32_t take(int bytes) {  // zeros follow the last byte
    uint32_t value = 0;
    for (; bytes > 0; --bytes) value = value << 8 | (empty() ? 0u : *at++);
    return value;
  }
};

struct Free {
  void operator()(uint8_t *p) const { operator delete[](p, std::align_val_t{16}); }
};
std::unique_ptr<uint8_t[], Free> buffer(size_t size) {
  return std::unique_ptr<uint8_t[], Free>(new (std::align_val_t{16}) uint8_t[size]);
}

std::vector<uint8_t> readFile(const std::string &path) {
  std::ifstream file(path, std::ios::binary);
  return {std::istreambuf_iterator<char>(file), {}};
}

// Making a frame takes a hundred times as long as decoding it, so all processes share them as files.
const std::vector<uint8_t> &validFrame(const Config &c, const model::Record &r) {
  static std::map<std::string, std::vector<uint8_t>> frames;
  const std::string name =
      "frame-" + std::to_string(c.id) + "-" + std::to_string(c.width) + "-" + std::to_string(c.height);
  std::vector<uint8_t> &frame = frames[name];
  if (frame.empty()) frame = readFile(name);
  if (frame.empty()) {
    frame = model::writeFrame(r, {}, model::randomPictures(c.id, r, true));
    const std::string unfinished = name + "." + std::to_string(getpid());
    std::ofstream(unfinished, std::ios::binary).write(reinterpret_cast<char *>(frame.data()), long(frame.size()));
    std::filesystem::rename(unfinished, name);
  }
  return frame;
}

// Half of the changes hit a picture's header and offset table.
void damage(Input &in, const model::Record &r, uint8_t *frame) {
  while (!in.empty()) {
    const uint32_t where = in.take(1);
    const size_t picture = where / 2 % size_t(model::pictureCount(r)) * model::pictureSize(r);
    size_t offset = where % 2 ? in.take(3) % r.frameSize : picture + in.take(2) % size_t(model::headerSize(r.height));
    for (uint32_t count = in.take(1) % 16 + 1; count && offset < r.frameSize; --count) frame[offset++] = in.take(1);
  }
}

// Most inputs get a small picture, for speed; interlaced and thin ones have no small form.
Config configFrom(Input &in) {
  static const std::vector<Config> all = model::acceptedConfigs(false, 1);
  static const std::vector<Config> small = [] {
    std::vector<Config> configs = all;
    std::erase_if(configs, [](const Config &c) { return !model::anySize(c.id) || c.height > 121; });
    return configs;
  }();
  const std::vector<Config> &configs = in.take(1) % 8 ? small : all;
  return configs[in.take(2) % configs.size()];
}

void demand(bool holds) {
  if (!holds) std::abort();
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t *data, size_t size) {
  static const int initialized = KRO_Initialize();
  demand(initialized == 0);

  Input in{data, data + size};
  const Config c = configFrom(in);
  _KRO_Decoder *decoder = nullptr;
  if (KRO_CreateDecoder(c.id, c.componentType, c.colorVolumeFlag, c.componentOrder, c.rasterMode, c.resolution,
                        c.fieldOrder, c.rowBytes, c.interFieldGap, in.take(1) % 4, c.width, c.height, &decoder))
    return -1;  // not kept: there is nothing to decode with

  const model::Record r = model::findRecord(c.id, int(c.width), int(c.height));
  const bool damaged = !in.empty();
  const auto frame = buffer(r.frameSize);
  std::copy_n(validFrame(c, r).data(), r.frameSize, frame.get());
  damage(in, r, frame.get());
  const uint32_t rasterSize = model::rasterSize(c);
  const auto raster = buffer(rasterSize);
  const int status = KRO_DecodeFrame(decoder, frame.get(), raster.get(), r.frameSize, rasterSize);
  demand(status == 0 || (damaged && status < 0 && status > -1000));
  KRO_DeleteDecoder(decoder);

  uint32_t info[6];
  KRO_GetInfoFromCompressedFrame(frame.get(), r.frameSize, &info[0], &info[1], &info[2], &info[3], &info[4], &info[5]);
  return 0;
}
