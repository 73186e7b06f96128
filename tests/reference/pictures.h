// What to test with: photographs, a drawn picture, and random frames.
#pragma once
#include <bit>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <random>

#include "lines.h"
#include "stream.h"

namespace model {

// ---- pictures -----------------------------------------------------------------------------------------
struct Photo {
  int width, height;
  std::vector<float> rgb;  // 8-bit codes; deep rasters keep the fractions
};

// An 8-bit binary PPM.
inline Photo readPpm(const std::string &path) {
  std::ifstream file(path, std::ios::binary);
  std::string magic;
  int width = 0, height = 0, maximum = 0;
  file >> magic >> width >> height >> maximum;
  file.get();
  if (!file || magic != "P6" || maximum != 255) throw std::runtime_error(path + ": not an 8-bit binary PPM");
  std::vector<uint8_t> bytes(size_t(3 * width * height));
  file.read(reinterpret_cast<char *>(bytes.data()), std::streamsize(bytes.size()));
  if (!file) throw std::runtime_error(path + ": cut short");
  return {width, height, {bytes.begin(), bytes.end()}};
}

// Stripes of gradients, coloured edges, texture, noise and print; `harsh` adds one of single black and white pixels.
inline Photo drawnPicture(int width, int height, uint32_t seed, bool harsh) {
  std::mt19937 random(seed);
  Photo photo{width, height, {}};
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) {
      const int stripe = y / 24 % (harsh ? 6 : 5);
      const uint32_t glyph = (uint32_t(x / 8) * 2654435761u ^ uint32_t(y / 12) * 40503u ^ seed) >> 7;
      std::array<int, 3> c{};
      switch (stripe) {
        case 0:
          c = {x * 255 / width, y * 4 % 256, 255 - x * 255 / width};
          break;
        case 1:
          c = {(x + y) / 40 % 2 * 200, (x + 2 * height - y / 2) / 25 % 2 * 255, x / 90 % 2 * 180 + 40};
          break;
        case 2:
          for (int k = 0; k < 3; ++k) c[k] = int(128 + 60 * std::sin(x * 0.3 + k) * std::cos(y * 0.5 + x * 0.02));
          break;
        case 3:
          for (int &v : c) v = 100 + int(random() % 24) + int(random() % 24);
          break;
        case 4:
          c.fill(x % 8 < 6 && y % 12 < 9 && glyph >> (x % 8 / 2 + y % 12 / 3 * 3) & 1 ? 60 : 200);
          break;
        case 5:
          c.fill((x / 128 % 3 == 0 ? x + y : x / 128 % 3 == 1 ? x : y) % 2 * 255);
          break;
      }
      for (int v : c) photo.rgb.push_back(float(v));
    }
  return photo;
}

// The same 8-bit codes, with random bits below them for the deep layouts.
inline Photo withLowBits(Photo photo) {
  std::minstd_rand random;
  for (float &v : photo.rgb) v += float(random() % 64) / 64;
  return photo;
}

// Clouds upon clouds of half the size, as coarse and as fine as photographs are: JPEG reaches the same quality on both.
inline Photo cloudyPicture(int width, int height, uint32_t seed) {
  std::mt19937 random(seed);
  std::vector<float> sum(size_t(width) * size_t(height) * 3, 128);
  for (int cell = 512; cell >= 1; cell /= 2) {
    const int columns = width / cell + 2, rows = height / cell + 2;
    // The largest are not the strongest, and the smallest fade as behind a lens.
    const float amplitude = 8.5F * std::sqrt(float(std::min(cell, 16))) * float(cell) / float(cell + 4);
    std::vector<float> lattice(size_t(columns) * size_t(rows) * 3);
    for (size_t i = 0; i < lattice.size(); i += 3) {
      const float grey = float(random() % 2001) / 1000 - 1;  // colours vary less than brightness
      for (size_t k = 0; k < 3; ++k) lattice[i + k] = amplitude * (grey + 0.2F * (float(random() % 2001) / 1000 - 1));
    }
    for (int y = 0; y < height; ++y)
      for (int x = 0; x < width; ++x) {
        const float u = float(x % cell) / float(cell), v = float(y % cell) / float(cell);
        const float *top = &lattice[size_t(3 * (y / cell * columns + x / cell))], *bottom = top + 3 * columns;
        for (int k = 0; k < 3; ++k)
          sum[size_t(3 * (y * width + x) + k)] +=
              std::lerp(std::lerp(top[k], top[k + 3], u), std::lerp(bottom[k], bottom[k + 3], u), v);
      }
  }
  Photo photo{width, height, {}};
  for (float value : sum) photo.rgb.push_back(std::floor(std::clamp(value, 0.0F, 255.0F)));
  return photo;
}

// One of the photographs in a folder; the drawn picture when there is no folder.
inline Photo photoFor(const std::string &folder, uint32_t number, bool harsh) {
  if (folder.empty()) return drawnPicture(1920, 1080, number, harsh);
  std::vector<std::string> files;
  for (const auto &entry : std::filesystem::directory_iterator(folder))
    if (entry.path().extension() == ".ppm") files.push_back(entry.path());
  std::sort(files.begin(), files.end());
  return readPpm(files.at(number % files.size()));
}

// A picture as the lines that writeRaster() takes; it repeats where the raster is larger. In interlaced rasters the
// lower half moves between the fields.
inline Lines linesOf(const Photo &photo, const Config &c, const Record &r) {
  const Raster size = rasterOf(c, r);
  Lines lines(size_t(size.lines));
  for (int y = 0; y < size.lines; ++y) {
    const int shift = r.interlaced && y % 2 && y > size.lines / 2 ? 6 : 0;
    for (int x = 0; x < size.pixels; ++x) {
      const float *p = &photo.rgb[size_t(3 * (y % photo.height * photo.width + (x + shift) % photo.width))];
      if (r.codedRGB) {
        for (int k = 0; k < 3; ++k) lines[y][k].push_back(int16_t(p[k] * 64));
        continue;
      }
      const double luma = 0.2126 * p[0] + 0.7152 * p[1] + 0.0722 * p[2];
      lines[y][0].push_back(int16_t(std::lround(64 * (16 + luma * 219 / 255))));
      if (x % 2) continue;
      lines[y][1].push_back(int16_t(std::lround(64 * (128 + (p[2] - luma) / 1.8556 * 224 / 255))));
      lines[y][2].push_back(int16_t(std::lround(64 * (128 + (p[0] - luma) / 1.5748 * 224 / 255))));
    }
  }
  return lines;
}

// ---- random frames ------------------------------------------------------------------------------------

// The largest level whose coefficient stays in the range of a real transform and whose code exists.
inline int largestLevel(const Record &r, int block, int position, int scale) {
  const int range = codedRange(r), step = weights(r, block)[position] * scale;
  return step ? std::min(range, (range << quantiserShift(r)) / step) : range;
}

// Leaves the DC values of a macroblock and one extreme block; `kind` counts through the kinds. The sum of a block's
// coefficients stays so small that no inverse transform overflows.
inline void makeExtreme(const Record &r, int kind, int b, Macroblock &mb) {
  for (Block &block : mb.block) std::fill(block.begin() + 1, block.end(), int16_t(0));
  const int range = codedRange(r), oddScales[] = {0, 3, 7, 600};
  mb.scale = kind % 6 == 5 ? oddScales[kind / 6 % 4] : 1;
  const auto set = [&](int k, int level) {
    const int limit = largestLevel(r, b, zigzag()[k], mb.scale);
    mb.block[b][zigzag()[k]] = int16_t(std::clamp(level, -limit, limit));
  };
  switch (kind % 6) {
    case 0:
      set(63, -1);
      break;  // a run of 62
    case 1:
      set(1, -range), set(2, 65), set(4, 65);
      break;  // escapes with and without a run
    case 2:
      set(1, 64), set(2, -64), set(9, 64);
      break;
    case 3:
      for (int k = 1; k < 64; ++k) set(k, k % 2 ? 1 : -1);
      break;
    case 4:
      for (int i = 0; i < 8; ++i) mb.block[i][0] = int16_t(i % 2 ? range - 1 : -range);
      break;
    case 5:
      set(1, 5), set(9, -1);
      break;
  }
}

// A random frame that fits: smooth DC values, AC levels that fade with frequency, any scale from 1 to 128 and any
// flags. `extreme` scatters long runs, escapes, the largest DC steps and odd scales over it.
inline Pictures randomPictures(uint32_t seed, const Record &r, bool extreme) {
  for (double detail = 100 << (r.depth - 8); detail > 0.01; detail /= 2) {
    std::mt19937 random(seed);
    const auto below = [&random](int n) { return int(random() % uint32_t(n)); };
    Pictures frame(size_t(pictureCount(r)), emptyPicture(r));
    for (Picture &picture : frame) {
      const double waves = 0.01 * (1 + below(8)), height = 3 << r.depth;
      for (int m = 0; m < int(picture.mbs.size()); ++m) {
        Macroblock &mb = picture.mbs[m];
        mb.scale = 1 << below(8);
        mb.flag = (r.codedRGB || hasFieldModes(r)) && below(2);
        for (int b : codedOrder(r)) {
          Block &block = mb.block[b];
          const double phase = waves * (m % picture.columns + m / picture.columns * 2);
          block[0] = int16_t(height * std::sin(phase + 2 * blockPlace(r.codedRGB, b).component) + below(4));
          const double size = detail * (1 << quantiserShift(r)) / mb.scale;
          for (int k = 1; k < 64; ++k) {
            const int position = zigzag()[k];
            const uint32_t bits = uint32_t(random());  // half of them 0, a quarter 1, ... times the usual size
            const int level = int(std::countl_zero(bits) * size / (k * weights(r, b)[position]));
            if (!level) continue;
            const int magnitude = std::min(level, largestLevel(r, b, position, mb.scale));
            block[position] = int16_t(bits % 2 ? magnitude : -magnitude);
          }
        }
      }
      for (int kind = 0; extreme && kind < 24; ++kind)
        makeExtreme(r, kind, below(blockCount(r)), picture.mbs[size_t(below(int(picture.mbs.size())))]);
    }
    if (!writeFrame(r, {}, frame).empty()) return frame;
  }
  throw std::runtime_error("no random picture fits");
}

}  // namespace model
