#pragma once

#include <cstddef>
#include <cstdint>

// Brings whole images to another size, in both directions at once.
class SimpleResampler {
 public:
  struct Size {
    uint32_t width, height;
  };

  // Pixels are runs of `components` words, without gaps between them or the rows. Clears the first `dstBytes` bytes of
  // `dst`, which stays so when both sizes are equal. An image that grows in either direction takes the nearest pixels.
  // Otherwise each pixel is averaged into the one it falls on, unless that one is still black.
  static void Resample16(const uint16_t *src, uint16_t *dst, size_t dstBytes, Size srcSize, Size dstSize,
                         uint8_t components);
};
