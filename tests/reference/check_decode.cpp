// Checks a library's decoder against the model, byte by byte, in every configuration.
//
//   check_decode library.so [--quick] [--only ID|LAYOUT] [--seed N] [--jobs N] [--pictures FOLDER]
//
// Prints one line for each group of configurations that fails, then the numbers. Exit status 1 when anything fails.
#include <memory>

#include "check.h"
#include "decode.h"
#include "encode.h"
#include "pictures.h"

using namespace model;

// ---- frames -------------------------------------------------------------------------------------------
enum Kind { randomFrame, extremeFrame, realPicture, kinds };
static const char *const kindNames[kinds] = {"random frame", "extreme frame", "real picture"};

// Only the ID, width and height of the configuration matter here, so configurations that share
// them share the frame, which lets Material keep it. Random and extreme frames are written
// straight from coded pictures, while a real picture goes through a raster and the model's
// encoder.
static std::vector<uint8_t> makeFrame(const Config &c, const Record &r, int kind) {
  if (kind != realPicture) {
    const bool extreme = kind == extremeFrame;
    return writeFrame(r, {}, randomPictures(options.seed + r.id, r, extreme), extreme);
  }
  // A full-size raster with no padding and no gap, whose samples are already of the kind that the
  // ID codes (R, G and B or 4:2:2), for the model's encoder to read.
  const Config plain{r.id,
                     r.depth == 8 ? type8 : type10In16,
                     r.codedRGB ? 2u : 1u,
                     r.codedRGB ? orderRGB : orderYCbYCr,
                     1,
                     1,
                     r.interlaced ? fieldsInterleaved : wholeFrame,
                     0,
                     0,
                     c.width,
                     c.height};
  std::vector<uint8_t> raster(rasterSize(plain));
  writeRaster(plain, r, linesOf(withLowBits(photoFor(options.pictures, r.id + options.seed, true)), plain, r),
              raster.data());
  return encodeFrame(plain, raster.data());
}

// Frames and what the model makes of them, kept as long as the ID and the size stay.
struct Material {
  uint32_t id = 0, width = 0, height = 0;
  std::array<std::vector<uint8_t>, kinds> frames;
  // In this key the field is 0 or 1, or 2 when the raster holds the whole picture.
  std::map<std::array<int, 4>, Lines> lines;  // by kind, resolution, field and depth
};
static Material material;

// Makes a frame and its lines on first use and keeps them. The reference holds until a call with
// another ID or size, which throws away all frames and lines together.
static const Lines &expectedLines(const Config &c, const Record &r, int kind) {
  if (material.id != c.id || material.width != c.width || material.height != c.height)
    material = {c.id, c.width, c.height, {}, {}};
  std::vector<uint8_t> &frame = material.frames[kind];
  if (frame.empty()) frame = makeFrame(c, r, kind);
  // Component type, order and row bytes are left out of the key, apart from what they do to the
  // depth, because the lines are taken before they are written to a raster. Many layouts can thus
  // share one costly decoding.
  Lines &lines = material.lines[{kind, int(c.resolution), oneField(c) ? fieldOf(c) : 2, codedDepth(c, r)}];
  if (lines.empty()) lines = decodedLines(c, r, frame.data());
  return lines;
}

// ---- comparing ----------------------------------------------------------------------------------------

// Where two rasters differ first, and which stage looks guilty.
static std::string difference(const Config &c, const Record &r, const std::vector<uint8_t> &expected,
                              const std::vector<uint8_t> &got) {
  // The caller has found the rasters unequal, so this index lies inside both.
  const size_t at = size_t(std::mismatch(expected.begin(), expected.end(), got.begin()).first - expected.begin());
  char byte[80];
  std::snprintf(byte, sizeof byte, "byte %zu is %02X, not %02X", at, got[at], expected[at]);
  const Raster size = rasterOf(c, r);
  int line = -1;
  for (int i = 0; i < size.lines; ++i) {
    const LinePlace place = placeOf(c, size, i);
    // In split10 a line has a second place, for its low bits, a quarter as long as its packed row:
    // 960 bytes for a row of 3840. A byte in either place belongs to the line.
    const bool low = c.componentType == typeSplit10 && at >= place.lowBits && at < place.lowBits + size.packedRow / 4;
    if (low || (at >= place.line && at < place.line + size.packedRow)) line = i;
  }
  // A byte in no line is either padding inside the raster or part of the pattern behind it.
  // Neither can be read back as samples, so the guess ends here.
  if (line < 0) return std::string("written ") + (at < size.size ? "between the lines: " : "past the raster: ") + byte;

  const Lines a = readRaster(c, r, expected.data()), b = readRaster(c, r, got.data());
  // Differences are counted in codes of the raster's depth, so a 10-bit code may be off by 1 << 2
  // = 4 and an 8-bit code by 1. Resampled lines get 4 whatever their depth.
  const int step = resampled(c, r) ? 4 : 1 << (codedDepth(c, r) - 8);  // of an 8-bit code
  std::array<int, 3> worst{};
  std::string guess;
  for (int i = 0; i < size.lines; ++i) {
    // The faulty line equals another line that was expected. The last condition rules out the line
    // itself and others with the same content, such as flat areas, which would prove nothing.
    if (guess.empty() && b[line] == a[i] && a[i] != a[line])
      guess = "placement (this is line " + std::to_string(i) + ")";
    for (int k = 0; k < 3; ++k)
      for (size_t x = 0; x < a[i][k].size(); ++x) worst[k] = std::max(worst[k], std::abs(a[i][k][x] - b[i][k][x]));
  }
  // The largest errors are taken over all lines, not just the first faulty one. If all three
  // components stay within a step, the fault is small; if only component 0 does, it lies in the
  // other two.
  if (guess.empty())
    guess = std::max({worst[0], worst[1], worst[2]}) <= step ? "rounding, limits or filter"
            : worst[0] <= step                               ? "chroma: order, weights or colour step"
                                                             : "codes, weights, transform or colours";
  return guess + ": line " + std::to_string(line) + ", " + byte;
}

// The raster holds this before it is written, and so does what lies behind it.
static std::vector<uint8_t> patterned(size_t size) {
  // The 4096 bytes more are compared as well, so a write past the end of the raster shows as a
  // changed byte.
  std::vector<uint8_t> bytes(size + 4096);
  // Multiplying by 37 gives a cycle of 256 bytes, and the second term shifts it by one every 512
  // bytes: byte 0 holds 0 and byte 512 holds 1.
  for (size_t i = 0; i < bytes.size(); ++i) bytes[i] = uint8_t(i * 37 + (i >> 9));
  return bytes;
}

// The library refuses rasters that don't start at a multiple of 16, which a vector doesn't
// promise. aligned_alloc wants a size that is a multiple of the alignment, so 100 bytes become
// 112, and its memory must go back through free, hence the deleter.
static auto alignedCopy(const std::vector<uint8_t> &bytes) {
  std::unique_ptr<uint8_t, decltype(&std::free)> copy(
      static_cast<uint8_t *>(std::aligned_alloc(16, (bytes.size() + 15) / 16 * 16)), &std::free);
  std::copy(bytes.begin(), bytes.end(), copy.get());
  return copy;
}

// The expected bytes must start from the same pattern as the raster, since padding and the tail
// are compared along with the pixels. The handler around the whole body adds the kind of frame and
// the decoder to the fault's text.
static void decodeAndCompare(const Config &c, const Record &r, _KRO_Decoder *decoder, uint8_t *frame,
                             const std::vector<uint8_t> &expected, const std::string &what) try {
  const uint32_t size = rasterSize(c);
  const auto raster = alignedCopy(patterned(size));
  demand("decode returns", library->DecodeFrame(decoder, frame, raster.get(), r.frameSize, size), 0);
  // Takes the tail behind the raster too, as expected is 4096 bytes longer than the size given to
  // the library.
  const std::vector<uint8_t> got(raster.get(), raster.get() + expected.size());
  if (got != expected) throw Fault(difference(c, r, expected, got));
} catch (const Fault &fault) {
  throw Fault(fault.what() + (" (" + what + ")"));
}

// ---- tests --------------------------------------------------------------------------------------------

static std::string checkPictures(const Config &c) {
  const Record r = findRecord(c.id, int(c.width), int(c.height));
  demand("raster size is", library->rasterSize(c), rasterSize(c));
  demand("frame size is", uint32_t(library->GetCompressedBufferSize(c.id, c.width, c.height)), r.frameSize);
  // Kept from one call to the next, so anything that an earlier configuration leaves behind in the
  // decoder can show up as a wrong picture in a later one. The fresh decoder has no such past.
  static _KRO_Decoder *reconfigured = nullptr;  // goes through all configurations
  _KRO_Decoder *fresh = nullptr;
  // The row bytes serve as a source of variety: 3840 leaves 0 and gives 1 thread, 3850 leaves 1
  // and gives 3 threads.
  const uint32_t threads = std::array{1, 3, 40}[c.rowBytes % 3];
  demand("create returns", library->createDecoder(c, c.rowBytes % 2, &fresh), 0);  // no thread counts as one
  demand("configure returns",
         reconfigured ? library->configureDecoder(c, threads, reconfigured)
                      : library->createDecoder(c, threads, &reconfigured),
         0);
  for (int kind = 0; kind < kinds; ++kind) {
    // A quick run decodes one kind for each ID. With seed 0, ID 1256 gives 628 % 3 = 1, the
    // extreme frame, and ID 1270 gives 635 % 3 = 2, the real picture.
    if (options.quick && kind != int((c.id + options.seed) / 2 % kinds)) continue;
    // Must come before the frame is copied below, because this call is what fills material.frames.
    const Lines &lines = expectedLines(c, r, kind);
    std::vector<uint8_t> expected = patterned(rasterSize(c)), odd = material.frames[kind];
    writeRaster(c, r, lines, expected.data());
    const GuardedBytes frame(odd);
    decodeAndCompare(c, r, fresh, frame.data(), expected, std::string(kindNames[kind]) + ", 1 thread");
    // One byte in front moves the frame to an odd address, since a vector's memory starts at an
    // even one. Frames, unlike rasters, may lie anywhere.
    odd.insert(odd.begin(), 0);  // an odd address
    decodeAndCompare(c, r, reconfigured, odd.data() + 1, expected,
                     std::string(kindNames[kind]) + ", reconfigured, " + std::to_string(threads) + " threads");
  }
  library->DeleteDecoder(fresh);
  return "";
}

// Damaged frames give the status that the model gives, and nothing is read or written outside the buffers.
static std::string checkDamage(const Config &c) {
  const Record r = findRecord(c.id, int(c.width), int(c.height));
  _KRO_Decoder *decoder = nullptr;
  demand("create returns", library->createDecoder(c, 1, &decoder), 0);
  const std::vector<uint8_t> good = makeFrame(c, r, randomFrame);
  // Row offsets count from the end of the header, so this one points 16 bytes before the end of
  // the picture, and 16 more points exactly at its end.
  const size_t dataStart = size_t(headerSize(r.height)), nearEnd = pictureSize(r) - dataStart - 16;
  // The table of offsets starts at 0x170, with four bytes for each row of 16 lines. For 1080 lines
  // the last row is 1079 / 16 = 67, at 0x170 + 268 = 0x27C.
  const size_t lastRow = 0x170 + 4 * size_t((pictureLines(r) - 1) / 16);
  // A byte and its value.
  const std::vector<std::pair<size_t, size_t>> single{
      {0x02, 3}, {0x05, 0}, {0x05, r.fieldPictures ? 1 : 2}, {0x2A, 0}, {0x167, 0}, {0x170, 0x80}, {0x175, 0xFF}};
  // Offsets of the last row: it leaves the picture, or begins just past it.
  const std::vector<size_t> offsets{nearEnd, nearEnd + 16};
  std::mt19937 any(options.seed);
  // The first 7 rounds change a single byte, the next 2 the last row's offset, and the rest 8
  // random places in the data: 4 rounds in a quick run, 32 in a full one.
  for (size_t n = 0; n < (options.quick ? 13 : 41); ++n) {
    std::vector<uint8_t> bad = good, raster(rasterSize(c));
    if (n < single.size())
      bad[single[n].first] = uint8_t(single[n].second);
    else if (n < single.size() + offsets.size())
      for (size_t i = 0; i < 4; ++i) bad[lastRow + i] = uint8_t(offsets[n - single.size()] >> (24 - 8 * i));
    else
      for (int k = 0; k < 8; ++k) bad[dataStart + any() % (bad.size() / 3)] ^= uint8_t(1 + any() % 255);
    const int expected = decodeFrame(c, bad.data(), bad.size(), raster);
    const GuardedBytes frame(bad), output(std::vector<uint8_t>((raster.size() + 15) / 16 * 16));
    const int got = library->DecodeFrame(decoder, frame.data(), output.data(), r.frameSize, uint32_t(raster.size()));
    // Only the status is compared, not the pixels. The same decoder takes all damaged frames in
    // turn, so it must also get over the earlier ones.
    demand("damaged frame " + std::to_string(n) + " returns", got, expected);
  }
  library->DeleteDecoder(decoder);
  return "";
}

// Buffer sizes and statuses for any parameters at all.
static std::string checkRefusals(const Config &) {
  std::mt19937 any(options.seed);
  // A value listed twice is drawn twice as often, which keeps enough configurations plausible to
  // reach the later checks.
  const auto oneOf = [&any](const std::vector<uint32_t> &values) { return values[any() % values.size()]; };
  for (int n = 0; n < (options.quick ? 5000 : 50000); ++n) {
    // Values in braces are evaluated from left to right, so a seed gives the same configurations
    // each time.
    Config c{records()[any() % records().size()].id,
             1u << any() % 18,
             1u << any() % 7,
             1u << any() % 17,
             oneOf({1, 4}),
             oneOf({1, 1, 1, 2, 3, 4}),
             1u << any() % 11,
             oneOf({0, 0, 2048, 15360, 15361}),
             oneOf({0, 0, 16, 8}),
             oneOf({255, 256, 331, 4096, 70000}),
             oneOf({119, 120, 2160, 65535})};
    if (n % 50 == 0) c.id = oneOf({0, 1234, 1236, 1255, 1275});
    if (!anySize(c.id)) c.width = c.height = 0;
    std::string what = " for";
    for (uint32_t value : {c.id, c.componentType, c.colorVolumeFlag, c.componentOrder, c.rasterMode, c.resolution,
                           c.fieldOrder, c.rowBytes, c.interFieldGap, c.width, c.height})
      what.append(" ").append(std::to_string(value));
    demand("raster size" + what + " is", library->rasterSize(c), rasterSize(c));
    for (bool encoder : {false, true}) {
      const int expected = configure(c, encoder);
      // An encoder with reduced resolution is left out as well, although the model refuses it.
      if (expected == done || (encoder && c.resolution != 1)) continue;  // the other tests make the good ones
      _KRO_Encoder *noEncoder = nullptr;
      _KRO_Decoder *noDecoder = nullptr;
      const int got = encoder ? library->createEncoder(c, 1, &noEncoder) : library->createDecoder(c, 1, &noDecoder);
      demand((encoder ? "creating an encoder" : "creating a decoder") + what + " returns", got, expected);
    }
  }
  return "";
}

// Frame calls that must be refused, one thing wrong at a time.
static std::string checkFrameCalls(const Config &c) {
  const Record r = findRecord(c.id, int(c.width), int(c.height));
  std::vector<uint8_t> frame = makeFrame(c, r, randomFrame);
  const uint32_t size = rasterSize(c);
  const auto aligned = alignedCopy(patterned(size));
  uint8_t *raster = aligned.get();
  _KRO_Decoder *decoder = nullptr;
  demand("create returns", library->createDecoder(c, 1, &decoder), 0);
  const auto &decode = library->DecodeFrame;
  demand("decoding without a handle returns", decode(nullptr, frame.data(), raster, r.frameSize, size), int(badValue));
  demand("decoding from nowhere returns", decode(decoder, nullptr, raster, r.frameSize, size), int(badValue));
  demand("decoding to nowhere returns", decode(decoder, frame.data(), nullptr, r.frameSize, size), int(badValue));
  demand("a short frame returns", decode(decoder, frame.data(), raster, r.frameSize - 1, size), int(badValue));
  demand("a short raster returns", decode(decoder, frame.data(), raster, r.frameSize, size - 1), int(badValue));
  // The copy starts at a multiple of 16, so 8 bytes further on is never one.
  demand("an odd raster returns", decode(decoder, frame.data(), raster + 8, r.frameSize, size), int(badAddress));
  Config bad = c;
  // The configuration was accepted before, so the gap is the only thing wrong: 8 isn't a multiple
  // of 16.
  bad.interFieldGap = 8;
  demand("a bad gap returns", library->configureDecoder(bad, 1, decoder), int(notOffered));
  // A refused configuration must not leave the former one in force. The handle stays usable, but
  // decodes again only after a good configuration.
  demand("decoding after that returns", decode(decoder, frame.data(), raster, r.frameSize, size), int(notConfigured));
  demand("a good configuration returns", library->configureDecoder(c, 0, decoder), 0);
  demand("decoding after that returns", decode(decoder, frame.data(), raster, r.frameSize, size), 0);
  library->DeleteDecoder(decoder);
  // Deleting no decoder must do nothing.
  library->DeleteDecoder(nullptr);
  return "";
}

int main(int count, char **arguments) {
  return runChecker(count, arguments, [](size_t &passed, size_t &failed) {
    std::vector<Config> configs = selected(acceptedConfigs(false, options.seed));
    if (options.quick) configs = representatives(configs);
    run(configs, options.jobs, checkPictures, passed, failed);
    configs = oneOfEachID(configs);
    run(configs, options.jobs, checkDamage, passed, failed);
    // One configuration is enough for the last two tests. The frame calls don't depend on the
    // layout, and the refusals ignore the configuration they are given.
    configs.resize(1);
    run(configs, 1, checkFrameCalls, passed, failed);
    run(configs, 1, checkRefusals, passed, failed);
  });
}
