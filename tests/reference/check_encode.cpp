// Checks a library's encoder: its frames must be valid to the last bit, and the model must decode them to a picture
// at least as good as the simple encoder's.
//
//   check_encode library.so [--quick] [--only ID|LAYOUT] [--seed N] [--jobs N] [--pictures FOLDER]
//                [--allow DB]
//
// Prints the quality reached with each ID, one line for each group of configurations that fails, then the numbers.
// Exit status 1 when anything fails.
#include "check.h"
#include "decode.h"
#include "encode.h"
#include "pictures.h"

using namespace model;

// ---- quality ------------------------------------------------------------------------------------------
struct Quality {
  std::array<double, 3> component;
  double all;
};  // signal-to-noise ratios in dB

static Quality quality(const Config &c, const Record &r, const std::vector<uint8_t> &source,
                       const std::vector<uint8_t> &frame) {
  std::vector<uint8_t> decoded(source.size());
  demand("the model's decoder returns", int(decodeFrame(c, frame.data(), frame.size(), decoded)), 0);
  const Lines a = readRaster(c, r, source.data()), b = readRaster(c, r, decoded.data());
  const double peak = (1 << (resampled(c, r) ? 10 : codedDepth(c, r))) - 1;
  const auto decibels = [peak](double squares, double count) {
    return squares == 0 ? 99 : std::min(99.0, 10 * std::log10(peak * peak * count / squares));
  };
  Quality q{};
  double allSquares = 0, allCount = 0;
  for (int k = 0; k < 3; ++k) {
    double squares = 0, count = 0;
    for (size_t i = 0; i < a.size(); ++i)
      for (size_t x = 0; x < a[i][k].size(); ++x, ++count) squares += std::pow(a[i][k][x] - b[i][k][x], 2);
    q.component[k] = decibels(squares, count);
    allSquares += squares, allCount += count;
  }
  q.all = decibels(allSquares, allCount);
  return q;
}

static std::string text(const Quality &q) {
  char line[80];
  std::snprintf(line, sizeof line, "%.2f dB (%.1f %.1f %.1f)", q.all, q.component[0], q.component[1], q.component[2]);
  return line;
}

// DC values aren't quantised, so they show faults in the low bits of samples, which the noise of coding hides. Only
// macroblocks that are coded alike can be compared.
static void compareDC(const Record &r, const std::vector<uint8_t> &frame, const Pictures &expected) {
  for (int p = 0; p < pictureCount(r); ++p) {
    const Picture a = readPicture(r, frame.data(), p), &b = expected[size_t(p)];
    for (size_t m = 0; m < a.mbs.size(); ++m)
      for (int k = 0; k < blockCount(r) && a.mbs[m].flag == b.mbs[m].flag; ++k)
        if (const int got = a.mbs[m].block[k][0], wanted = b.mbs[m].block[k][0]; got != wanted)
          demand("DC value of macroblock " + std::to_string(m) + ", block " + std::to_string(k) + " is", got, wanted);
  }
}

// ---- one configuration --------------------------------------------------------------------------------

static std::vector<uint8_t> encode(_KRO_Encoder *encoder, const Record &r, const std::vector<uint8_t> &raster) {
  const GuardedBytes input(raster), output(std::vector<uint8_t>(r.frameSize, 0x5A));
  const uint32_t size = uint32_t(raster.size());
  uint32_t written = 0;
  demand("encode returns", library->EncodeFrame(encoder, input.data(), output.data(), size, r.frameSize, &written), 0);
  demand("written size is", written, r.frameSize);
  return {output.data(), output.data() + r.frameSize};
}

static std::string checkEncoder(const Config &c) {
  const Record r = findRecord(c.id, int(c.width), int(c.height));
  std::vector<uint8_t> source(rasterSize(c)), other = source;
  writeRaster(c, r, linesOf(photoFor(options.pictures, r.id + options.seed, false), c, r), source.data());
  writeRaster(c, r, linesOf(withLowBits(photoFor(options.pictures, r.id + options.seed + 1, false)), c, r),
              other.data());
  const Quality floor = quality(c, r, source, encodeFrame(c, source.data()));

  const auto checkFrame = [&](const std::vector<uint8_t> &frame, const std::string &what) {
    const std::string fault = faultOf(r, headerChoice(c, r), frame);
    if (!fault.empty()) throw Fault("frame of " + what + ": " + fault);
    const Quality q = quality(c, r, source, frame);
    const std::string both = text(q) + ", simple encoder " + text(floor);
    for (int k = 0; k < 3; ++k)
      if (q.component[k] < floor.component[k] - 6) throw Fault("component " + std::to_string(k) + " is off: " + both);
    // Levels chosen by squared scale favour flat areas. What that costs counts twice where R, G and B are converted.
    double allowance = r.codedRGB && colorVolume(c) % 2 ? 2 * options.allowance : options.allowance;
    if (r.height <= 128) allowance += 0.3;  // few macroblocks even out less, the more so with a budget for each thread
    if (q.all < floor.all - allowance) throw Fault("quality of " + what + " too low: " + both);
    return both;
  };

  _KRO_Encoder *encoder = nullptr;
  demand("create returns", library->createEncoder(c, 1, &encoder), 0);
  const std::vector<uint8_t> frame = encode(encoder, r, source);
  const std::string remark = checkFrame(frame, "1 thread");
  compareDC(r, encode(encoder, r, other), transformedFrame(c, r, other.data()));
  if (encode(encoder, r, source) != frame) throw Fault("the same picture gives other bytes after another picture");
  demand("configure returns", library->configureEncoder(c, 4, encoder), 0);
  checkFrame(encode(encoder, r, source), "4 threads");
  library->DeleteEncoder(encoder);
  return remark;
}

// Every ID, and in the smallest picture that has it, every way from a component type to what is coded.
static std::vector<Config> quickChoice(const std::vector<Config> &configs) {
  const auto wayOf = [](const Config &c) {
    return std::tuple(c.componentType, is422(c.componentOrder), listedRecord(c.id)->codedRGB);
  };
  std::vector<Config> chosen = oneOfEachID(configs);
  for (const Config &c : smallestFirst(configs))
    if (std::none_of(chosen.begin(), chosen.end(), [&](const Config &other) { return wayOf(other) == wayOf(c); }))
      chosen.push_back(c);
  return chosen;
}

int main(int count, char **arguments) {
  return runChecker(count, arguments, [](size_t &passed, size_t &failed) {
    const std::vector<Config> configs = selected(acceptedConfigs(true, options.seed));
    run(options.quick ? quickChoice(configs) : representatives(configs), options.jobs, checkEncoder, passed, failed);
  });
}
