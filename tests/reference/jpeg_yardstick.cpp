// What a fast JPEG codec makes of the same picture at the same size: the speed and the quality that we are held
// against. One thread, 8-bit planar Y'CbCr 4:2:2 in and out, one line of figures for each size.
//
// JPEG quality comes in whole steps, which near the top are far apart in bytes. So both steps around the wanted size
// are measured, and every figure is read off between them, at exactly that size. `bytes` is smaller only where quality
// 100 does not fill it.
#include <turbojpeg.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <cmath>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

#include "pictures.h"

namespace {

using Plane = std::vector<uint8_t>;

struct Frame {
  int width, height;
  std::array<Plane, 3> planes;  // Y, Cb, Cr

  Frame(int w, int h) : width(w), height(h), planes{Plane(w * h), Plane(w / 2 * h), Plane(w / 2 * h)} {}
  std::array<uint8_t *, 3> data() { return {planes[0].data(), planes[1].data(), planes[2].data()}; }
};

// ---- the picture --------------------------------------------------------------------------------------
// To BT.709 video range; each chroma sample is the mean of its two pixels.
Frame frameOf(const model::Photo &photo) {
  Frame frame(photo.width, photo.height);
  for (size_t pair = 0; pair < frame.planes[1].size(); pair++) {
    double cb = 0, cr = 0;
    for (size_t i = 2 * pair; i < 2 * pair + 2; i++) {
      const double r = photo.rgb[3 * i] / 255.0, g = photo.rgb[3 * i + 1] / 255.0, b = photo.rgb[3 * i + 2] / 255.0;
      const double y = 0.2126 * r + 0.7152 * g + 0.0722 * b;
      frame.planes[0][i] = uint8_t(std::lround(16 + 219 * y));
      cb += (b - y) / 1.8556 / 2;
      cr += (r - y) / 1.5748 / 2;
    }
    frame.planes[1][pair] = uint8_t(std::lround(128 + 224 * cb));
    frame.planes[2][pair] = uint8_t(std::lround(128 + 224 * cr));
  }
  return frame;
}

// PSNR of planes [first, last), taken as one set of samples.
double psnr(const Frame &a, const Frame &b, int first, int last) {
  double squares = 0, samples = 0;
  for (int p = first; p < last; p++) {
    for (size_t i = 0; i < a.planes[p].size(); i++) squares += std::pow(a.planes[p][i] - b.planes[p][i], 2);
    samples += a.planes[p].size();
  }
  return 10 * std::log10(255 * 255 * samples / squares);
}

// ---- the JPEG codec -----------------------------------------------------------------------------------
class Jpeg {
 public:
  explicit Jpeg(Frame &source) : source_(source), jpeg_(tjBufSize(source.width, source.height, TJSAMP_422)) {}

  void encode(int quality) {
    auto planes = source_.data();
    unsigned char *out = jpeg_.data();
    size_ = jpeg_.size();
    check(encoder_, tjCompressFromYUVPlanes(encoder_.get(), const_cast<const uint8_t **>(planes.data()), source_.width,
                                            nullptr, source_.height, TJSAMP_422, &out, &size_, quality,
                                            TJFLAG_NOREALLOC | TJFLAG_ACCURATEDCT));
  }
  void decode(Frame &out) {
    check(decoder_, tjDecompressToYUVPlanes(decoder_.get(), jpeg_.data(), size_, out.data().data(), out.width, nullptr,
                                            out.height, TJFLAG_ACCURATEDCT));
  }
  double bytes() const { return static_cast<double>(size_); }

 private:
  struct Destroy {
    void operator()(void *handle) const { tjDestroy(handle); }
  };
  using Handle = std::unique_ptr<void, Destroy>;
  static void check(const Handle &handle, int result) {
    if (result) throw std::runtime_error(tjGetErrorStr2(handle.get()));
  }

  Frame &source_;
  Plane jpeg_;
  unsigned long size_ = 0;
  Handle encoder_{tjInitCompress()}, decoder_{tjInitDecompress()};
};

// ---- the measurement ----------------------------------------------------------------------------------
template <typename Run>
double medianSeconds(Run run) {
  using Clock = std::chrono::steady_clock;
  std::array<double, 101> seconds;
  for (double &s : seconds) {
    const auto start = Clock::now();
    run();
    s = std::chrono::duration<double>(Clock::now() - start).count();
  }
  std::nth_element(seconds.begin(), seconds.begin() + seconds.size() / 2, seconds.end());
  return seconds[seconds.size() / 2];
}

void measure(const std::string &name, Frame &source, double wanted) {
  Jpeg jpeg(source);
  Frame decoded(source.width, source.height);

  int low = 1, high = 100;  // quality: the last that fits, and the first that does not
  while (high - low > 1) {
    const int middle = (low + high) / 2;
    jpeg.encode(middle);
    (jpeg.bytes() <= wanted ? low : high) = middle;
  }

  struct Step {
    double bytes, encode, decode, luma, chroma;
  };
  auto step = [&](int quality) {
    const double encode = medianSeconds([&] { jpeg.encode(quality); });
    const double decode = medianSeconds([&] { jpeg.decode(decoded); });
    return Step{jpeg.bytes(), encode, decode, psnr(source, decoded, 0, 1), psnr(source, decoded, 1, 3)};
  };
  const Step below = step(low), above = step(high);
  const double part = std::clamp((wanted - below.bytes) / (above.bytes - below.bytes), 0.0, 1.0);
  auto at = [&](double Step::*figure) { return std::lerp(below.*figure, above.*figure, part); };

  // No codec can beat moving the samples once.
  const double copy = medianSeconds([&] {
    for (int p = 0; p < 3; p++) std::memcpy(decoded.planes[p].data(), source.planes[p].data(), source.planes[p].size());
    asm volatile("" : : : "memory");
  });

  std::printf(
      "picture=%s bytes=%.0f quality=%.1f encode_fps=%.1f decode_fps=%.1f psnr_y=%.2f psnr_c=%.2f "
      "copy_fps=%.0f copy_gb_per_s=%.1f\n",
      name.c_str(), at(&Step::bytes), low + part, 1 / at(&Step::encode), 1 / at(&Step::decode), at(&Step::luma),
      at(&Step::chroma), 1 / copy, 2e-9 * source.width * source.height / copy);
}

}  // namespace

// jpeg_yardstick [PICTURE.ppm] [BYTES PER FRAME]...: the drawn picture where none is named, of even width.
int main(int argc, char **argv) try {
  std::string name = "clouds";
  std::vector<double> sizes;
  for (int i = 1; i < argc; i++) {
    if (std::isdigit(argv[i][0]))
      sizes.push_back(std::stod(argv[i]));
    else
      name = argv[i];
  }
  Frame source = frameOf(name == "clouds" ? model::cloudyPicture(1920, 1080, 1) : model::readPpm(name));
  if (sizes.empty()) sizes = {917504};
  for (double size : sizes) measure(name.substr(name.find_last_of('/') + 1), source, size);
} catch (const std::exception &error) {
  std::fprintf(stderr, "%s\n", error.what());
  return EXIT_FAILURE;
}
