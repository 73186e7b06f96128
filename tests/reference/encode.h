// A simple encoder. It gives the decoder real pictures, and the library's encoder a floor to stay above: every
// macroblock of a picture has the same quantiser scale, or half of it as long as the bytes last.
#pragma once
#include "lines.h"
#include "resample.h"
#include "stream.h"
#include "transform.h"

namespace model {

inline HeaderChoice headerChoice(const Config &c, const Record &r) {
  return {resampled(c, r) ? r.fullWidth : r.width, codedDepth(c, r), colorVolume(c)};
}

// Signed samples of every line, in display order. Lines that will be narrowed are read at a depth of 10.
inline Lines readRaster(const Config &c, const Record &r, const uint8_t *raster) {
  const Raster size = rasterOf(c, r);
  Lines lines;
  for (int i = 0; i < size.lines; ++i) {
    const LinePlace place = placeOf(c, size, i);
    lines.push_back(readLine(lineFormat(c, r), resampled(c, r) ? 10 : codedDepth(c, r), size.pixels,
                             raster + place.line, raster + place.lowBits));
  }
  return lines;
}

// Zeros stand to the right of the picture and below it.
inline Blocks macroblockSamples(const Record &r, const Lines &lines, int picture, int column, int row) {
  Blocks samples{};
  for (int b = 0; b < blockCount(r); ++b) {
    const BlockPlace place = blockPlace(r.codedRGB, b);
    const int left = column * (place.component && !r.codedRGB ? 8 : 16) + place.left;
    for (int y = 0; y < 8; ++y) {
      const int i = row * 16 + place.top + y, lineNumber = r.fieldPictures ? 2 * i + picture : i;
      if (lineNumber >= int(lines.size())) break;
      const std::vector<int16_t> &line = lines[lineNumber][place.component];
      if (left < int(line.size())) std::copy_n(&line[left], std::min(8, int(line.size()) - left), &samples[b][8 * y]);
    }
  }
  return samples;
}

inline Macroblock transformed(const Config &c, const Record &r, Blocks samples) {
  Macroblock mb;
  if (hasFieldModes(r) && codesAsFields(samples)) mb.flag = true, splitFields(samples);
  for (int b = 0; b < blockCount(r); ++b) forward(codedDepth(c, r), samples[b], mb.block[b]);
  if (r.codedRGB && colorVolume(c) % 2 && colorVolume(c) != 5) {
    Blocks ycc = mb.block;
    if (!coefficientsToYCbCr(ycc)) mb.flag = true, mb.block = ycc;
  }
  for (Block &block : mb.block) block[0] = int16_t(std::clamp<int>(block[0], -codedRange(r), codedRange(r) - 1));
  return mb;
}

// Coefficients to levels, rounded towards 0: the decoder adds half a step.
inline Picture quantised(const Record &r, Picture picture, int budget) {
  const int count = int(picture.mbs.size());
  for (int m = 0; m < count; ++m) {
    Macroblock &mb = picture.mbs[m];
    mb.scale = 1 << (budget + m * 31 % count) / count;
    for (int b = 0; b < blockCount(r); ++b)
      for (int i = 1; i < 64; ++i) {
        const int level = mb.block[b][i] * (1 << quantiserShift(r)) / (weights(r, b)[i] * mb.scale);
        mb.block[b][i] = int16_t(std::clamp(level, -codedRange(r), codedRange(r)));
      }
  }
  return picture;
}

inline bool fits(const Record &r, const Picture &picture) {
  size_t size = size_t(headerSize(r.height)) + 4;
  for (int row = 0; row < picture.rows; ++row)
    size += writeRow(r, &picture.mbs[size_t(row * picture.columns)], picture.columns).size();
  return size <= pictureSize(r);
}

// Coefficients in place of levels.
inline Pictures transformedFrame(const Config &c, const Record &r, const uint8_t *raster) {
  Lines lines = readRaster(c, r, raster);
  if (resampled(c, r))
    for (Components &line : lines)
      for (auto &component : line) {
        component = narrowLine(component);
        for (int16_t &s : component) s = int16_t(s >> (10 - r.depth));
      }

  Pictures pictures;
  for (int p = 0; p < pictureCount(r); ++p) {
    Picture coefficients = emptyPicture(r);
    const int count = int(coefficients.mbs.size());
    for (int m = 0; m < count; ++m)
      coefficients.mbs[m] =
          transformed(c, r, macroblockSamples(r, lines, p, m % coefficients.columns, m / coefficients.columns));
    pictures.push_back(std::move(coefficients));
  }
  return pictures;
}

inline std::vector<uint8_t> encodeFrame(const Config &c, const uint8_t *raster) {
  const Record r = findRecord(c.id, int(c.width), int(c.height));
  Pictures pictures;
  for (const Picture &coefficients : transformedFrame(c, r, raster)) {
    const int count = int(coefficients.mbs.size());
    int low = -1, high = 7 * count;  // the finest scales are 1, the coarsest 128
    while (high - low > 1) {
      const int middle = (low + high) / 2;
      (fits(r, quantised(r, coefficients, middle)) ? high : low) = middle;
    }
    pictures.push_back(quantised(r, coefficients, high));
  }
  return writeFrame(r, headerChoice(c, r), pictures);
}

}  // namespace model
