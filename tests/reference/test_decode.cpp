// Where decoded lines land, what damaged frames are answered, and pictures that go through encoder and decoder.
#include "decode.h"
#include "encode.h"
#include "pictures.h"
#include "test.h"

using namespace model;

// ---- places -------------------------------------------------------------------------------------------
// In these frames every 8 lines of a picture have a grey of their own, as an 8-bit code.
static int greyOf(int picture, int line) { return 20 + (line / 8 * 37 + picture * 101) % 200; }

static std::vector<uint8_t> greyFrame(const Record &r) {
  Pictures pictures(size_t(pictureCount(r)), emptyPicture(r));
  for (int p = 0; p < pictureCount(r); ++p)
    for (int m = 0; m < int(pictures[p].mbs.size()); ++m)
      for (int b = 0; b < 4; ++b) {
        // Block tops are multiples of 8, so no block straddles two greys. The line counts within
        // the coded picture.
        const int line = m / pictures[p].columns * 16 + blockPlace(false, b).top;
        pictures[p].mbs[m].block[b][0] = int16_t((greyOf(p, line) - 128) * (8 << (r.depth - 8)));
      }
  return writeFrame(r, {}, pictures);
}

struct Place {
  const char *what;
  Config config;
  // In bytes. In 16-bit layouts it has to point at the high byte, the one that equals the 8-bit
  // grey.
  size_t offset;
  int picture, line;
};
static const Place places[] = {
    {"whole frame", {1235, type8, 1, 1, 1, 1, 64, 0, 0, 0, 0}, 100 * 3840, 0, 100},
    {"fields interleaved", {1241, type10In16, 1, 1, 1, 1, 1, 0, 0, 0, 0}, 101 * 7680 + 1, 1, 50},
    {"fields stacked", {1242, type8, 1, 1, 1, 1, 4, 3840, 32, 0, 0}, 540 * 3840 + 32 + 20 * 3840, 1, 20},
    {"second field", {1242, type8, 1, 1, 1, 1, 32, 0, 0, 0, 0}, 30 * 3840, 1, 30},
    {"frame picture, fields stacked", {1260, type8, 1, 1, 4, 1, 4, 0, 32, 0, 0}, 540 * 2880 + 32 + 9 * 2880, 0, 19},
    {"the same, widened", {1260, type8, 1, 1, 1, 1, 4, 0, 32, 0, 0}, 540 * 3840 + 32 + 9 * 3840, 0, 19},
    {"frame picture, second field", {1260, type8, 1, 1, 1, 1, 32, 0, 0, 0, 0}, 12 * 3840, 0, 25},
    {"field pictures, widened", {1244, type8, 1, 1, 1, 1, 1, 4001, 0, 0, 0}, 33 * 4001, 1, 16},
    {"half", {1237, type8, 1, 1, 1, 2, 512, 0, 0, 0, 0}, 20 * 1920, 0, 40},
    {"half, field picture", {1242, type8, 1, 1, 1, 2, 32, 0, 0, 0, 0}, 20 * 1920, 1, 20},
    {"quarter, field picture", {1242, type8, 1, 1, 1, 4, 16, 0, 0, 0, 0}, 50 * 960, 0, 100},
    {"quarter, frame picture, widened", {1260, type8, 1, 1, 1, 4, 16, 0, 0, 0, 0}, 50 * 960, 0, 200},
    {"split 10-bit", {1235, typeSplit10, 1, 1, 1, 1, 64, 0, 0, 0, 0}, 1080 * 960 + 100 * 3840, 0, 100},
    {"split 10-bit, stacked", {1241, typeSplit10, 1, 1, 1, 1, 4, 0, 16, 0, 0}, 540 * 5760 + 16 + 9 * 3840, 1, 9},
    {"cut macroblocks, last line", {1272, type8, 1, 1, 1, 1, 64, 0, 0, 1002, 1085}, 1084 * 2004, 0, 1084},
};

static void checkPlaces() {
  for (const Place &p : places) {
    const Record r = findRecord(p.config.id, int(p.config.width), int(p.config.height));
    const std::vector<uint8_t> frame = greyFrame(r);
    // The raster starts as zeros and greys lie between 20 and 219, so a byte that the decoder
    // leaves alone can't pass.
    std::vector<uint8_t> raster(rasterOf(p.config, r).size);
    expect(p.what, int(decodeFrame(p.config, frame.data(), frame.size(), raster)), int(done));
    expect(p.what, int(raster.at(p.offset)), greyOf(p.picture, p.line));
  }
}

// ---- damage -------------------------------------------------------------------------------------------
static void checkDamage() {
  const Config c{1242, type8, 1, 1, 1, 1, 1, 0, 0, 0, 0};
  const std::vector<uint8_t> good = greyFrame(findRecord(c.id));
  const struct {
    size_t at;
    uint8_t value;
    Status status;
  } cases[] = {
      {0x29, 1, otherID}, {0x05, 1, wrongKind}, {0x03, 0, badHeader}, {0x167, 3, badHeader}, {0x170, 1, badCodes}};
  for (const auto &d : cases) {
    // A fresh copy for each case keeps the damages from adding up. The ID is big-endian from 0x28,
    // so a 1 at 0x29 turns 1242 into 66778.
    std::vector<uint8_t> bad = good, raster(rasterOf(c, findRecord(c.id)).size);
    bad[d.at] = d.value;
    expect("damage at " + std::to_string(d.at), int(decodeFrame(c, bad.data(), bad.size(), raster)), int(d.status));
  }
}

// ---- round trips --------------------------------------------------------------------------------------
static void checkRoundTrips() {
  const Config configs[] = {{1260, type8, 1, 1, 1, 1, 1, 0, 0, 0, 0},
                            {1270, type12In16, 2, orderBGRA, 1, 1, 64, 0, 0, 387, 240},
                            {1270, type2_14, 1, orderYCbCr, 1, 1, 64, 0, 0, 387, 240}};
  for (const Config &c : configs) {
    const Record r = findRecord(c.id, int(c.width), int(c.height));
    // decoded is copied while source still holds zeros, so it contains nothing of the picture
    // unless the decoder writes it.
    std::vector<uint8_t> source(rasterOf(c, r).size), decoded = source;
    writeRaster(c, r, linesOf(drawnPicture(1920, 1080, 1, false), c, r), source.data());
    const std::vector<uint8_t> frame = encodeFrame(c, source.data());
    decodeFrame(c, frame.data(), frame.size(), decoded);
    const Lines a = readRaster(c, r, source.data()), b = readRaster(c, r, decoded.data());
    double error = 0, count = 0;
    for (size_t i = 0; i < a.size(); ++i)
      for (size_t x = 0; x < a[i][0].size(); ++x, ++count) error += std::abs(a[i][0][x] - b[i][0][x]);
    // Relative to the full range of codes: at 10 bits a mean difference of 10 gives 1000 / 1024,
    // about 0.98 %.
    const double percent = 100 * error / count / (1 << (resampled(c, r) ? 10 : codedDepth(c, r)));
    expect(std::to_string(c.id) + ": mean error of " + std::to_string(percent) + " % is small", percent < 3, true);
  }
}

int main() {
  checkPlaces();
  checkDamage();
  checkRoundTrips();
  // The comparison matters: where an exit status keeps only 8 bits, a count of 256 returned as it
  // is would read as success.
  return failures != 0;
}
