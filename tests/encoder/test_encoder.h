/*
 * Couples an encoder with a reference description of the same picture, so that a test can encode a
 * frame and have it judged. The constructor settles config and record and sizes both buffers. A
 * test then configures the encoder, fills the raster with draw() or fill(), calls encode() and
 * asks fault() about the frame. Both the encoder and the reference calls take their settings from
 * config.
 */
#pragma once
#include <gtest/gtest.h>

#include "api/configuration.h"
#include "kro/KROEncoder.h"
#include "reference/config.h"
#include "reference/decode.h"
#include "reference/encode.h"
#include "reference/pictures.h"

// An encoder instance with an 8-bit raster of the coded width and a frame.
struct TestEncoder : KROEncoder {
  using KROEncoder::hdEncoder;
  using KROEncoder::vcid;
  model::Config config;
  model::Record record;
  std::vector<uint8_t> raster, frame;

  // The size counts only for IDs that take any.
  explicit TestEncoder(uint32_t id, uint32_t width = 256, uint32_t lines = 120)
      : config{id, model::type8, 1, model::orderYCbYCr, 4, 1, model::wholeFrame, 0, 0, width, lines},
        record(model::findRecord(id, int(width), int(lines))) {
    KRO_Initialize();
    // rasterSize() reads config, so the component and field orders have to be final before the
    // buffers are sized.
    if (record.codedRGB) config.componentOrder = model::orderRGB, config.colorVolumeFlag = 2;
    if (record.interlaced) config.fieldOrder = model::fieldsInterleaved;
    raster.resize(model::rasterSize(config)), frame.resize(record.frameSize);
  }

  int configure(uint32_t threads) {
    if (const int status = describe()) return status;
    return set_threads(threads);
  }

  // The first half of a configuration.
  int describe() {
    const model::Config &c = config;
    api::Configuration accepted;
    if (const int status = api::check({c.id, c.componentType, c.colorVolumeFlag, c.componentOrder, c.rasterMode,
                                       c.resolution, c.fieldOrder, 0, 0, c.width, c.height},
                                      true, &accepted))
      return status;
    colorVolume = accepted.colorVolume, requestedRowBytes = accepted.rowBytes;
    return set_io_types(&accepted.comp, &accepted.uncomp, CODEC_OP_ENCODE);
  }

  void draw(const model::Photo &photo) {
    model::writeRaster(config, record, model::linesOf(photo, config, record), raster.data());
  }

  // 4:2:2 rasters: sample(x, y, chroma), x counting the samples of one component.
  template <class Sample>
  void fill(Sample sample) {
    // Bytes run Y Cb Y Cr, two to a pixel. Bytes 4 to 7 are luma 2, chroma 1, luma 3 and chroma 1,
    // so Cb and Cr of a pair get the same value.
    const size_t row = 2 * size_t(record.width);
    for (size_t i = 0; i < raster.size(); ++i)
      raster[i] = uint8_t(sample(int(i % row / (i % 2 ? 4 : 2)), int(i / row), i % 2 != 0));
  }

  int encode() {
    unsigned written;
    return encode_frame(raster.data(), frame.data(), unsigned(raster.size()), record.frameSize, &written);
  }

  std::string fault() const { return model::faultOf(record, model::headerChoice(config, record), frame); }
};
