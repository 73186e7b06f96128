// Whole frames through the public functions: frames per second, and the pictures' mean quality in dB (luma, or all
// of RGB). PICTURES can name a folder of 8-bit binary PPM photographs, of which four then take turns.
#include <benchmark/benchmark.h>

#include <cstdlib>
#include <map>
#include <new>

#include "kro.h"
#include "reference/config.h"
#include "reference/decode.h"
#include "reference/pictures.h"

namespace {

using model::Config;

// Rasters start on 16 bytes.
struct Free {
  // Memory from the aligned new[] in bytes() must go back through delete[] with the same
  // alignment; plain delete[] would be undefined behaviour.
  void operator()(uint8_t *p) const { operator delete[](p, std::align_val_t{16}); }
};
using Bytes = std::unique_ptr<uint8_t[], Free>;
// new[] without an initialiser leaves the bytes indeterminate, so a buffer has to be filled before
// it is read.
Bytes bytes(size_t size) { return Bytes(new (std::align_val_t{16}) uint8_t[size]); }

// Without an order, that of the ID's own colours.
Config configOf(uint32_t id, uint32_t type = model::type8, uint32_t order = 0) {
  // The ID must be a listed one, as the pointer is used without a test.
  const model::Record &r = *model::listedRecord(id);
  // V210 goes only with CbYCr orders, so 1235 gets CbYCrY with typeV210 and YCbYCr with type8. An
  // ID that codes RGB gets RGB whatever the type.
  if (!order) order = r.codedRGB ? model::orderRGB : type == model::typeV210 ? model::orderCbYCrY : model::orderYCbYCr;
  // The volume follows the order: 1 (YCBCR_0) for 4:2:2, 2 (RGB_1) for the rest. Row bytes and gap
  // stay 0, so lines follow each other without gaps, which quality() relies on.
  Config c{id, type, model::is422(order) ? 1u : 2u, order, 1, 1, model::wholeFrame, 0, 0, 0, 0};
  if (r.interlaced) c.fieldOrder = model::fieldsInterleaved;
  // The other IDs have a fixed size, for which the library ignores width and height, so theirs
  // stay 0.
  if (model::anySize(id)) c.width = 3840, c.height = 2160;
  return c;
}

// The status is dropped here. A failed creation leaves the pointer null, and KRO_EncodeFrame
// answers null with an error, which encode() reports as "not encoded".
_KRO_Encoder *newEncoder(const Config &c, uint32_t threads) {
  _KRO_Encoder *encoder = nullptr;
  KRO_CreateEncoder(c.id, c.componentType, c.colorVolumeFlag, c.componentOrder, c.rasterMode, c.fieldOrder, c.rowBytes,
                    c.interFieldGap, threads, c.width, c.height, &encoder);
  return encoder;
}

// A raster and the frame it was compressed to, kept together so that decode() can compare its
// output with the source.
struct Picture {
  Bytes raster;
  std::vector<uint8_t> frame;
};

// Makes the pictures of a layout on first use and keeps them, since the benchmark library can call
// a function several times to settle its iterations. The references stay valid, as a std::map
// doesn't move its values when others are added. Resolution, field order and threads are not in
// the key, so callers must pass a configuration that an encoder accepts.
const std::vector<Picture> &picturesOf(const Config &c) {
  static std::map<std::array<uint32_t, 3>, std::vector<Picture>> made;
  std::vector<Picture> &pictures = made[{c.id, c.componentType, c.componentOrder}];
  const char *folder = std::getenv("PICTURES");
  const model::Record r = model::findRecord(c.id, int(c.width), int(c.height));
  // The vector's size is also the number of the next photograph: 0 to 3 with a folder. On later
  // calls the vector is full and the loop does nothing.
  while (pictures.size() < (folder ? 4 : 1)) {
    static const model::Photo clouds = model::cloudyPicture(1920, 1080, 1);
    const model::Photo photo = folder ? model::photoFor(folder, uint32_t(pictures.size()), false) : clouds;
    Picture p{bytes(model::rasterSize(c)), std::vector<uint8_t>(r.frameSize)};
    model::writeRaster(c, r, model::linesOf(photo, c, r), p.raster.get());
    // Always eight threads: the bytes of a frame can depend on their number, so decoders are timed
    // on the same frames whatever their own thread count.
    _KRO_Encoder *encoder = newEncoder(c, 8);
    KRO_EncodeFrame(encoder, p.raster.get(), p.frame.data(), model::rasterSize(c), r.frameSize, nullptr);
    KRO_DeleteEncoder(encoder);
    pictures.push_back(std::move(p));
  }
  return pictures;
}

// In dB, of 8-bit rasters.
double quality(const Config &c, const uint8_t *a, const uint8_t *b) {
  // With YCbYCr, luma has the even bytes, so a step of 2 leaves out chroma; in other orders each
  // byte counts.
  const size_t size = model::rasterSize(c), step = c.componentOrder == model::orderYCbYCr ? 2 : 1;
  // Keeps the division below from meeting zero: equal 1920 x 1080 luma gives about 201 dB instead
  // of infinity.
  double squares = 1e-9;
  for (size_t i = 0; i < size; i += step) squares += (a[i] - b[i]) * (a[i] - b[i]);
  return 10 * std::log10(255.0 * 255.0 * double(size / step) / squares);
}

void encode(benchmark::State &state, const Config &c, uint32_t threads) {
  const std::vector<Picture> &pictures = picturesOf(c);
  const uint32_t rasterSize = model::rasterSize(c), frameSize = uint32_t(pictures[0].frame.size());
  const Bytes frame = bytes(frameSize);
  _KRO_Encoder *encoder = newEncoder(c, threads);
  // Runs can be short, so the first touch of every buffer stays out of their time.
  KRO_EncodeFrame(encoder, pictures[0].raster.get(), frame.get(), rasterSize, frameSize, nullptr);
  size_t i = 0;
  for (auto _ : state) {
    // The pictures take turns: with four of them, iterations 0 to 5 use 0, 1, 2, 3, 0, 1.
    const Picture &p = pictures[i++ % pictures.size()];
    if (KRO_EncodeFrame(encoder, p.raster.get(), frame.get(), rasterSize, frameSize, nullptr))
      state.SkipWithError("not encoded");
  }
  // One iteration is one frame, so items per second are frames per second.
  state.SetItemsProcessed(state.iterations());
  KRO_DeleteEncoder(encoder);
}

void decode(benchmark::State &state, const Config &c, uint32_t threads) {
  // Rebuilds the encoder's configuration from the ID, type and order. That of addReduced() has a
  // resolution and a field order that only decoders take.
  const std::vector<Picture> &pictures = picturesOf(configOf(c.id, c.componentType, c.componentOrder));
  const uint32_t rasterSize = model::rasterSize(c), frameSize = uint32_t(pictures[0].frame.size());
  const Bytes raster = bytes(rasterSize);
  _KRO_Decoder *decoder = nullptr;
  KRO_CreateDecoder(c.id, c.componentType, c.colorVolumeFlag, c.componentOrder, c.rasterMode, c.resolution,
                    c.fieldOrder, c.rowBytes, c.interFieldGap, threads, c.width, c.height, &decoder);
  KRO_DecodeFrame(decoder, pictures[0].frame.data(), raster.get(), frameSize, rasterSize);  // the first touch
  size_t i = 0;
  for (auto _ : state) {
    const Picture &p = pictures[i++ % pictures.size()];
    if (KRO_DecodeFrame(decoder, p.frame.data(), raster.get(), frameSize, rasterSize))
      state.SkipWithError("not decoded");
  }
  state.SetItemsProcessed(state.iterations());
  state.counters["bytes"] = frameSize;
  // quality() compares bytes of equal rasters, so deep types and reduced sizes are left out.
  if (c.componentType == model::type8 && c.resolution == 1)
    for (const Picture &p : pictures) {
      // Decoded again outside the timed loop, because the raster holds only the last picture of
      // that loop.
      KRO_DecodeFrame(decoder, p.frame.data(), raster.get(), frameSize, rasterSize);
      // The counter starts at 0 and gathers the mean: 40, 42, 38 and 44 dB add up to 41.
      state.counters["dB"] += quality(c, p.raster.get(), raster.get()) / double(pictures.size());
    }
  KRO_DeleteDecoder(decoder);
}

// Named like encode/ID:1235/threads:1/V210_CbYCrY.
void add(const Config &c, uint32_t threads) {
  std::string name = "/ID:" + std::to_string(c.id) + "/threads:" + std::to_string(threads) + "/" + model::layoutName(c);
  // Keeps the name a single word for filters and for tools that split the output at spaces.
  std::replace(name.begin(), name.end(), ' ', '_');
  // The library keeps copies of c and threads, so the caller's temporaries may end. Real time
  // counts because most of the work can happen on threads other than the one that measures.
  for (auto *way : {benchmark::RegisterBenchmark(("encode" + name).c_str(), encode, c, threads),
                    benchmark::RegisterBenchmark(("decode" + name).c_str(), decode, c, threads)})
    way->Unit(benchmark::kMillisecond)->UseRealTime();
}

// Named like reduced/ID:1235/resolution:2.
void addReduced(Config c, uint32_t resolution) {
  c.resolution = resolution;
  // Half and quarter resolution exist only for a single field, and progressive and interlaced IDs
  // have different values for it.
  c.fieldOrder = c.fieldOrder == model::wholeFrame ? model::firstFieldProgressive : model::firstField;
  const std::string name = "reduced/ID:" + std::to_string(c.id) + "/resolution:" + std::to_string(resolution);
  benchmark::RegisterBenchmark(name.c_str(), decode, c, 1)->Unit(benchmark::kMillisecond)->UseRealTime();
}

// Initialising this constant registers the benchmarks before main starts; its value is not needed.
// Only registration happens here, and pictures are made when a benchmark first runs.
[[maybe_unused]] const bool registered = [] {
  using namespace model;
  // Must come before any encoder or decoder is created, or their creation fails with
  // KRO_ERROR_STATE.
  KRO_Initialize();
  for (uint32_t id : {1238, 1237, 1253, 1235, 1256, 1241, 1259, 1271}) {
    // Each ID gets 4 thread counts in both directions and 2 reduced decoders, 10 benchmarks in
    // all.
    for (uint32_t threads : {8, 4, 2, 1}) add(configOf(id), threads);
    for (uint32_t resolution : {2, 4}) addReduced(configOf(id), resolution);
  }

  // The layouts in which deep video is usually held, on all threads; then all others on one.
  for (const Config &c : {configOf(1235, typeV210), configOf(1256, type10In16), configOf(1271, type12In16)}) add(c, 8);
  for (uint32_t type : {type10In16, type2_14, typeV210, typeSplit10}) add(configOf(1235, type), 1);
  // BGRA is given explicitly, because configOf() would choose YCbYCr for this ID.
  for (uint32_t type : {type8, type10In16, type2_14}) add(configOf(1235, type, orderBGRA), 1);
  for (uint32_t type : {type10In16, type2_14, type16}) add(configOf(1256, type), 1);
  for (uint32_t type : {type10In16, type12In16, type2_14, typeV210}) add(configOf(1271, type), 1);
  return true;
}();

}  // namespace
