// The whole decoder: compressed frame to raster, for every configuration.
#pragma once
#include "lines.h"
#include "resample.h"
#include "stream.h"
#include "transform.h"

namespace model {

inline TransformMode transformMode(const Config &c, const Record &r) {
  return {codedDepth(c, r), int(c.resolution), r.fieldPictures, fieldOf(c), r.codedRGB, hasFieldModes(r)};
}

// All lines of a coded picture, at the 14-bit scale, as wide as its macroblocks.
inline Lines pictureLines(const TransformMode &mode, const Record &r, const Picture &picture) {
  const int size = 8 / mode.resolution;  // of a block
  const int blockLines = mode.fieldPicture && mode.resolution > 1 ? 2 * size : size;
  Lines lines(size_t(2 * blockLines * picture.rows));
  for (Components &line : lines)
    for (int c = 0; c < 3; ++c) line[c].resize(size_t((c && !r.codedRGB ? 1 : 2) * size * picture.columns));

  for (int m = 0; m < int(picture.mbs.size()); ++m) {
    const Macroblock &mb = picture.mbs[m];
    const Blocks samples = inverseMacroblock(mode, dequantise(r, mb), mb.flag);
    for (int b = 0; b < blockCount(r); ++b) {
      const BlockPlace place = blockPlace(r.codedRGB, b);
      const int perMacroblock = place.component && !r.codedRGB ? size : 2 * size;
      const int left = m % picture.columns * perMacroblock + place.left / 8 * size;
      const int top = (m / picture.columns * 2 + place.top / 8) * blockLines;
      for (int y = 0; y < blockLines; ++y)
        std::copy_n(&samples[b][8 * y], size, &lines[top + y][place.component][left]);
    }
  }
  return lines;
}

// The lines that the raster holds, in display order, as they come out of the transforms.
inline Lines decodedLines(const Config &c, const Record &r, const uint8_t *frame) {
  checkFrameKind(r, frame, oneField(c) && fieldOf(c) == 0);
  const TransformMode mode = transformMode(c, r);
  std::array<Lines, 2> pictures;
  for (int p = 0; p < pictureCount(r); ++p)
    if (!r.fieldPictures || !oneField(c) || p == fieldOf(c))
      pictures[p] = pictureLines(mode, r, readPicture(r, frame, p));

  Lines lines;
  for (int i = 0; i < rasterOf(c, r).lines; ++i) {
    if (r.fieldPictures)
      lines.push_back(std::move(oneField(c) ? pictures[fieldOf(c)][i] : pictures[i % 2][i / 2]));
    else
      lines.push_back(std::move(pictures[0][oneField(c) && c.resolution == 1 ? 2 * i + fieldOf(c) : i]));
  }
  return lines;
}

// Fills a thin line up to the full width.
inline Components widened(const Components &line, bool reduced) {
  Components out;
  for (int c = 0; c < 3; ++c) {
    const int shift = reduced ? 6 : 4;  // 8-bit samples at reduced resolution, else 10-bit ones
    std::vector<int16_t> samples = line[c];
    for (int16_t &s : samples) s = int16_t(s >> shift);
    out[c] = reduced ? widenLineDraft(samples) : widenLine(samples);
    for (int16_t &s : out[c]) s = int16_t(s << shift);
  }
  return out;
}

// Writes lines at the 14-bit scale; thin ones only where the configuration widens them.
inline void writeRaster(const Config &c, const Record &r, const Lines &lines, uint8_t *raster) {
  const Raster size = rasterOf(c, r);
  const LineFormat format = lineFormat(c, r);
  for (int i = 0; i < size.lines; ++i) {
    Components line = int(lines[i][0].size()) < size.pixels ? widened(lines[i], c.resolution > 1) : lines[i];
    for (int k = 0; k < 3; ++k) line[k].resize(size_t(k && !r.codedRGB ? size.pixels / 2 : size.pixels));
    const LinePlace place = placeOf(c, size, i);
    writeLine(format, line, raster + place.line, raster + place.lowBits, size.row);
  }
}

// Writes nothing but pixels: what lies between the lines keeps its content.
inline Status decodeFrame(const Config &c, const uint8_t *frame, size_t size, std::vector<uint8_t> &raster) try {
  const Record r = findRecord(c.id, int(c.width), int(c.height));
  if (size < r.frameSize || raster.size() < rasterOf(c, r).size) return badValue;
  writeRaster(c, r, decodedLines(c, r, frame), raster.data());
  return done;
} catch (Status fault) {
  return fault;
}

}  // namespace model
