/*
 * Scales interleaved 16-bit images without a filter bank. If either side grows, each destination
 * pixel copies one source pixel; if the image only shrinks, each source pixel is blended into its
 * place.
 */
#include "Common/resampler/SimpleResampler.h"

#include <algorithm>
#include <cstring>

namespace {

// Calls f(pixel, place) for every pixel of an image and its place in the other one.
template <class Function>
void forEachPixel(SimpleResampler::Size from, SimpleResampler::Size to, Function f) {
  const double down = double(to.height) / from.height, across = double(to.width) / from.width;
  for (uint32_t y = 0; y < from.height; ++y)
    for (uint32_t x = 0; x < from.width; ++x) {
      // From 4 columns to 2, columns 0 to 3 land on 0, 0, 1 and 1. The minimum keeps rounding from
      // passing the last index.
      const uint32_t row = std::min(uint32_t(y * down), to.height - 1);
      const uint32_t column = std::min(uint32_t(x * across), to.width - 1);
      f(size_t{y} * from.width + x, size_t{row} * to.width + column);
    }
}

}  // namespace

void SimpleResampler::Resample16(const uint16_t *src, uint16_t *dst, size_t dstBytes, Size srcSize, Size dstSize,
                                 uint8_t components) {
  // Blending takes a place of zeros as still empty, so this has to come first.
  std::memset(dst, 0, dstBytes);
  if (!srcSize.width || !srcSize.height || !dstSize.width || !dstSize.height) return;
  const size_t n = components;
  if (srcSize.width < dstSize.width || srcSize.height < dstSize.height) {
    forEachPixel(dstSize, srcSize, [=](size_t to, size_t from) { std::copy_n(src + n * from, n, dst + n * to); });
  } else if (srcSize.width > dstSize.width || srcSize.height > dstSize.height) {
    forEachPixel(srcSize, dstSize, [=](size_t from, size_t to) {
      const uint16_t *pixel = src + n * from;
      uint16_t *place = dst + n * to;
      // The average is a running one: 100, 200 and 50 leave 100, then 150, then 100.
      if (std::all_of(place, place + std::min<size_t>(n, 4), [](uint16_t v) { return v == 0; }))
        std::copy_n(pixel, n, place);
      else
        std::transform(place, place + n, pixel, place, [](int a, int b) { return uint16_t((a + b) >> 1); });
    });
  }
}
