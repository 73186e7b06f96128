// The caller's raster: how large it is, where its lines lie, and how samples are packed into a line.
#pragma once
#include <string_view>

#include "tables.h"

namespace model {

// ---- what a configuration means -----------------------------------------------------------------------

inline bool is422(uint32_t componentOrder) {
  return componentOrder & (orderYCbYCr | orderCbYCrY | orderYCbYCrOpen | orderCbYCrYOpen);
}

// The order by which the samples are packed.
inline uint32_t plainOrder(uint32_t componentOrder) {
  switch (componentOrder) {
    case orderYCbCr:
    case orderYCbCrOpen:
      return orderRGB;
    case orderYCbYCrOpen:
      return orderYCbYCr;
    case orderCbYCrYOpen:
      return orderCbYCrY;
    default:
      return componentOrder;
  }
}

// Index 0 to 5. Even ones are YCbCr, 5 leaves the reserved codes in.
inline int colorVolume(const Config &c) {
  const uint32_t flag = c.colorVolumeFlag, order = c.componentOrder;
  if (is422(order)) return flag == 1 ? 0 : flag == 4 ? 2 : flag == 16 ? 4 : 5;
  if (order == orderYCbCr) return flag == 1 ? 0 : flag == 4 ? 2 : 4;
  if (order == orderYCbCrOpen) return 5;
  return flag == 2 ? 1 : 3;
}

// Whether a thin picture fills a raster of full width.
inline bool resampled(const Config &c, const Record &r) { return c.rasterMode != 4 && r.width != r.fullWidth; }

inline int codedDepth(const Config &c, const Record &r) {
  const bool deep = c.componentType == type2_14 || c.componentType == type12In16;
  return deep && (c.id == 1270 || c.id == 1271) ? 12 : r.depth;
}

// A raster that holds one field, or a picture reduced from one.
inline bool oneField(const Config &c) {
  return c.fieldOrder & (firstField | secondField | firstFieldProgressive | secondFieldProgressive);
}
inline int fieldOf(const Config &c) { return c.fieldOrder & (secondField | secondFieldProgressive) ? 1 : 0; }

// ---- size ---------------------------------------------------------------------------------------------

struct Raster {
  int pixels, lines;
  uint64_t packedRow, row, size;  // bytes
};

inline Raster rasterOf(const Config &c, const Record &r) {
  Raster raster{};
  raster.pixels = (c.rasterMode == 4 ? r.width : r.fullWidth) / int(c.resolution);
  if (!r.codedRGB) raster.pixels -= raster.pixels % 2;
  raster.lines = r.height / int(c.resolution == 1 && oneField(c) ? 2 : c.resolution);

  const uint64_t pixels = uint64_t(raster.pixels);
  const uint64_t perPixel = is422(c.componentOrder) ? 2 : plainOrder(c.componentOrder) & (orderRGB | orderBGR) ? 3 : 4;
  const bool bytes = c.componentType == type8 || c.componentType == typeSplit10;
  raster.packedRow = c.componentType == typeV210 ? (pixels + 5) / 6 * 16 : pixels * perPixel * (bytes ? 1 : 2);
  raster.row = c.rowBytes ? c.rowBytes : raster.packedRow;
  const uint64_t rowOfAllPlanes = c.componentType == typeSplit10 ? raster.row * 5 / 4 : raster.row;
  raster.size = rowOfAllPlanes * uint64_t(raster.lines) + c.interFieldGap;
  return raster;
}

// Where line i of the raster, in display order, begins, and its part in the plane of low bits (split 10-bit).
// Stacked fields are two images, one after the other.
struct LinePlace {
  uint64_t line, lowBits;
};
inline LinePlace placeOf(const Config &c, const Raster &raster, int i) {
  const bool stacked = c.fieldOrder == fieldsStacked;
  const uint64_t lines = uint64_t(stacked ? raster.lines / 2 : raster.lines), at = uint64_t(stacked ? i / 2 : i);
  const uint64_t lowPlane = c.componentType == typeSplit10 ? lines * raster.row / 4 : 0;
  const uint64_t image = stacked && i % 2 ? lowPlane + lines * raster.row + c.interFieldGap : 0;
  return {image + lowPlane + at * raster.row, image + at * raster.row / 4};
}

// ---- samples in a line --------------------------------------------------------------------------------

// How the lines of a raster are written and read.
struct LineFormat {
  uint32_t componentType, componentOrder;  // the plain order
  int colorVolume, resolution;
  bool codedRGB, resampled;
};

inline LineFormat lineFormat(const Config &c, const Record &r) {
  return {c.componentType, plainOrder(c.componentOrder), colorVolume(c), int(c.resolution), r.codedRGB,
          resampled(c, r)};
}

// The component of each stored sample, 3 for alpha. 4:2:2 orders describe two pixels.
inline std::string_view memoryOrder(uint32_t componentOrder) {
  switch (componentOrder) {
    case orderYCbYCr:
      return "0102";
    case orderCbYCrY:
      return "1020";
    case orderARGB:
      return "3012";
    case orderBGRA:
      return "2103";
    case orderRGB:
      return "012";
    case orderBGR:
      return "210";
    case orderRGBA:
      return "0123";
    case orderABGR:
      return "3210";
    default:
      throw std::invalid_argument("unknown component order");
  }
}

// Sample i of a line, as stored. Split 10-bit: four samples share a byte of low bits. V210: three share a 32-bit word.
inline int getSample(uint32_t type, const uint8_t *line, const uint8_t *lowBits, size_t i) {
  switch (type) {
    case type8:
      return line[i];
    case typeSplit10:
      return line[i] << 2 | (lowBits[i / 4] >> 2 * (i % 4) & 3);
    case typeV210: {
      const uint8_t *word = line + i / 3 * 4;
      return (word[0] | word[1] << 8 | word[2] << 16 | word[3] << 24) >> 10 * (i % 3) & 1023;
    }
    case type2_14:
      return int16_t(line[2 * i] | line[2 * i + 1] << 8);
    default:
      return line[2 * i] | line[2 * i + 1] << 8;
  }
}

// Samples must come in order: the first one of a shared byte or word clears the others.
inline void putSample(uint32_t type, uint8_t *line, uint8_t *lowBits, size_t i, int value) {
  switch (type) {
    case type8:
      line[i] = uint8_t(value);
      break;
    case typeSplit10:
      line[i] = uint8_t(value >> 2);
      lowBits[i / 4] = uint8_t((i % 4 ? lowBits[i / 4] : 0) | (value & 3) << 2 * (i % 4));
      break;
    case typeV210:
      for (int byte = 0; byte < 4; ++byte) {
        uint8_t &part = line[i / 3 * 4 + size_t(byte)];
        part = uint8_t((i % 3 ? part : 0) | value << 10 * (i % 3) >> 8 * byte);
      }
      break;
    default:
      line[2 * i] = uint8_t(value), line[2 * i + 1] = uint8_t(value >> 8);
  }
}

}  // namespace model
