// Feeds damaged frames to all that reads them: decoders of every layout, the verifier, and both ways of metadata. An
// input names a configuration and changes to a valid frame of it, so that short inputs reach deep.
//
// Most inputs decode one row only, thousands a second. That row is moved to the very end of its picture, and frames
// have their exact sizes: there the address sanitizer sees every step that the reader takes too far.
//
// The target is for reading, not for writing: that one row lands at the top of the raster, far from its end, so a store
// that goes too far stays unseen. The formatters' tests and check_decode guard the raster.
#include <unistd.h>

#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <map>
#include <memory>
#include <set>

#include "api/configuration.h"
#include "kro/KROEncoder.h"
#include "kro/decoder/KRODecoder.h"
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

void demand(bool holds) {
  if (!holds) std::abort();
}

// Making a frame takes a hundred times as long as decoding it, so all processes share them as files.
std::vector<uint8_t> validFrame(const model::Record &r) {
  const std::string name =
      "frame-" + std::to_string(r.id) + "-" + std::to_string(r.width) + "-" + std::to_string(r.height);
  if (std::ifstream file{name, std::ios::binary}) return {std::istreambuf_iterator<char>(file), {}};
  const std::vector<uint8_t> frame = model::writeFrame(r, {}, model::randomPictures(r.id, r, true));
  const std::string unfinished = name + "." + std::to_string(getpid());
  std::ofstream(unfinished, std::ios::binary).write(reinterpret_cast<const char *>(frame.data()), long(frame.size()));
  std::filesystem::rename(unfinished, name);
  return frame;
}

// A valid frame, and a copy of it that an input damages and then has restored.
class Frame {
 public:
  explicit Frame(const model::Record &r)
      : record(r), headerSize(size_t(model::headerSize(r.height))), valid(validFrame(r)), bytes(valid) {}

  uint8_t *data() { return bytes.data(); }

  // Makes the first row of every picture, or the start of it, the picture's last bytes and only row.
  void keepOneRow(Input &in) {
    const uint32_t cut = in.take(1) % 2 ? in.take(2) : 0;
    const size_t rowBytes = pictureHeader::read32(&valid[pictureHeader::scanIndex + 4]);
    const size_t size = rowBytes - std::min<size_t>(4 * cut % rowBytes, rowBytes - 4);
    for (size_t picture = 0; picture < valid.size(); picture += model::pictureSize(record)) {
      const size_t offset = model::pictureSize(record) - trailerSize - size - headerSize;
      const uint32_t offsets[] = {__builtin_bswap32(uint32_t(offset)), ~0u};
      write(picture + pictureHeader::scanIndex, offsets, sizeof offsets);
      write(picture + headerSize + offset, &valid[headerSize], size);
    }
    reach = size + trailerSize;
  }

  // Runs of bytes, in a picture's header and offset table or behind it.
  void damage(Input &in) {
    const size_t size = model::pictureSize(record);
    while (!in.empty()) {
      const uint32_t where = in.take(1);
      const size_t picture = where / 4 % size_t(model::pictureCount(record)) * size;
      const size_t at = picture + (where % 4 ? size - 1 - in.take(3) % reach : in.take(2) % headerSize);
      uint8_t run[16];
      const size_t count = std::min<size_t>(in.take(1) % 16 + 1, bytes.size() - at);
      for (size_t i = 0; i < count; ++i) run[i] = uint8_t(in.take(1));
      write(at, run, count);
    }
  }

  void restore() {
    for (size_t picture = 0; picture < valid.size(); picture += model::pictureSize(record)) {
      const size_t trailer = picture + model::pictureSize(record) - trailerSize;
      changes.insert(changes.end(), {{picture, headerSize}, {trailer, trailerSize}});  // where metadata go
    }
    for (const auto &[at, size] : changes) std::memcpy(&bytes[at], &valid[at], size);
    changes.clear();
    reach = model::pictureSize(record);
  }

  const model::Record record;

 private:
  static constexpr size_t trailerSize = 4;

  void write(size_t at, const void *from, size_t size) {
    std::memcpy(&bytes[at], from, size);
    changes.emplace_back(at, size);
  }

  const size_t headerSize;
  const std::vector<uint8_t> valid;
  std::vector<uint8_t> bytes;
  std::vector<std::pair<size_t, size_t>> changes;
  size_t reach = model::pictureSize(record);  // of damage, from the end of a picture
};

// The instances of one configuration. They last from input to input, as a host's do.
struct Subject {
  explicit Subject(const Config &c) : frame(frameOf(c)) {
    demand(!api::check({c.id, c.componentType, c.colorVolumeFlag, c.componentOrder, c.rasterMode, c.resolution,
                        c.fieldOrder, c.rowBytes, c.interFieldGap, c.width, c.height},
                       false, &configuration));
    decoder.colorVolume = configuration.colorVolume;
    decoder.requestedRowBytes = configuration.rowBytes;
    decoder.requestedInterFieldGap = c.interFieldGap;
    demand(!decoder.set_io_types(&configuration.comp, &configuration.uncomp, CODEC_OP_DECODE));
    demand(!decoder.set_num_resources(1));
    demand(!inserter.set_io_types(&configuration.comp, nullptr, CODEC_OP_ENCODE_METADATA));
  }

  static Frame &frameOf(const Config &c) {
    static std::map<std::array<uint32_t, 3>, Frame> frames;
    const model::Record r = model::findRecord(c.id, int(c.width), int(c.height));
    return frames.try_emplace({c.id, c.width, c.height}, r).first->second;
  }

  int decode() {
    // All rasters end near the end of one buffer, which only whole frames reach.
    static std::vector<uint8_t> rasters(32 << 20);
    const size_t size = (configuration.uncompressedSize + 15) / 16 * 16;
    demand(size <= rasters.size());
    return decoder.decode_frame(frame.data(), &rasters[rasters.size() - size]);
  }

  Frame &frame;
  api::Configuration configuration;
  KRODecoder decoder;
  KROEncoder inserter;
};

// One configuration for each way through the code; orders of components and fields fall as they may.
std::vector<Config> distinctConfigs() {
  std::vector<Config> configs = model::acceptedConfigs(false, 1);
  std::shuffle(configs.begin(), configs.end(), std::mt19937(1));
  std::set<std::array<uint32_t, 5>> seen;
  std::erase_if(configs, [&](const Config &c) {
    return !seen.insert({c.id, c.componentType, model::is422(c.componentOrder), c.resolution, c.rasterMode == 4})
                .second;
  });
  return configs;
}

Subject &subjectFrom(Input &in) {
  static const std::vector<Config> configs = distinctConfigs();
  static std::map<size_t, Subject> subjects;
  const size_t index = in.take(2) % configs.size();
  return subjects.try_emplace(index, configs[index]).first->second;
}

void passMetadata(Input &in, Subject &subject) {
  std::vector<uint8_t> packets(in.take(1));
  for (uint8_t &byte : packets) byte = uint8_t(in.take(1));
  subject.inserter.insert_metadata(subject.frame.data(), packets);
  subject.frame.damage(in);
  std::vector<uint8_t> extracted(256);
  subject.decoder.extract_metadata(subject.frame.data(), extracted.data());
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t *data, size_t size) {
  Input in{data, data + size};
  Subject &subject = subjectFrom(in);
  Frame &frame = subject.frame;
  const uint32_t task = in.take(1);

  if (task < 16) {
    passMetadata(in, subject);
  } else {
    const bool whole = task == 16 && frame.record.height < 128;
    if (!whole) frame.keepOneRow(in);
    const bool sound = whole && in.empty();
    frame.damage(in);
    const int status =
        task == 17 ? subject.decoder.verify_frame(uint16_t(frame.record.id), frame.data()) : subject.decode();
    demand(status == 0 || (!sound && status < 0 && status > -1000));
  }

  uint32_t info[6];
  KRO_GetInfoFromCompressedFrame(frame.data(), frame.record.frameSize, &info[0], &info[1], &info[2], &info[3], &info[4],
                                 &info[5]);
  frame.restore();
  return 0;
}
