// Values worked out by hand for every raster layout, in both directions, and for the change of width.
#include "lines.h"
#include "resample.h"
#include "test.h"

using namespace model;
using Samples = std::vector<int16_t>;

// ---- writing ------------------------------------------------------------------------------------------

// A line of 14-bit samples; each component's samples repeat along it.
struct Written {
  const char *what;
  LineFormat format;  // type, order, colour volume (5: all codes), resolution, codedRGB, resampled
  int pixels;
  // Luma, Cb and Cr, or with codedRGB the three components of 4:4:4 coding. The lists may differ
  // in length, since each repeats on its own.
  std::array<Samples, 3> in;
  std::vector<int64_t> raster;  // bytes, words (signed in 2.14), or the 32-bit words of V210; repeat, too
  // For split 10-bit, four samples to a byte with the first in the lowest bits: 0, 0, 3, 0 make
  // 0x30 and 3, 3, 0, 3 make 0xCF. Left empty, it demands that the buffer of low bits stays
  // untouched.
  std::vector<int> lowBits = {};
};

// Around the edges of 8-bit codes, which are 64 apart in 14 bits: 31 rounds down to 0, 32 up to 1,
// and 16383 would round to 256 and has to stop at 255. With reserved codes kept free, 0 and 255
// become 1 and 254.
static const std::array<Samples, 3> ends{{{0, 31, 32, 16320}, {31, 16383}, {32, 0}}};
// Split 10-bit codes are 16 apart and are cut, not rounded: 63 gives code 3, high byte 0 with low
// bits 3, while 64 gives code 4, high byte 1 with low bits 0.
static const std::array<Samples, 3> tens{{{0, 16383, 63, 64}, {16256, 63}, {64, 16383}}};
// For 2.14, where luma 1024 becomes 0 and 15040 becomes 16384: luma 0 gives -1024 * 16384 / 14016,
// about -1197. When limited, it first rises to 64 and gives -1122. Chroma is centred on 8192 with
// a span of 14336, so 1024 gives -8192.
static const std::array<Samples, 3> levels{{{0, 1024, 15040, 16383}, {0, 16383}, {8192, 1024}}};
// Green, red, green, blue, and a mixture: a pair takes its left pixel's chroma.
static const std::array<Samples, 3> colours{{{16383, 0, 0, 16383, 0, 0, 4096, 16383},
                                             {0, 16383, 16383, 0, 0, 16383, 8192, 0},
                                             {0, 0, 0, 0, 16383, 0, 12288, 0}}};
// Equal components have no colour: the two pixels are black and white, and the chroma of the pair
// has to be exactly 0.
static const std::array<Samples, 3> darkRed{{{1024, 15040}, {1024, 15040}, {1024, 15040}}};

// clang-format off
static const Written written[] = {
    {"8-bit, all codes", {type8, 1, 5, 1, false, false}, 4, ends, {0, 0, 0, 1, 1, 255, 255, 0}},
    {"8-bit, reserved codes kept free", {type8, 2, 0, 1, false, false}, 4, ends, {1, 1, 1, 1, 254, 1, 1, 254}},
    {"8-bit, draft resampling limits nothing", {type8, 2, 0, 2, false, true}, 2, {{{0, 255 * 64}, {6400}, {0}}},
     {100, 0, 0, 255}},
    {"split 10-bit, all codes", {typeSplit10, 1, 5, 1, false, false}, 4, tens, {0, 254, 255, 1, 0, 0, 1, 255},
     {0x30, 0xCF}},
    {"split 10-bit, limited", {typeSplit10, 1, 0, 1, false, false}, 4, tens, {1, 254, 254, 1, 1, 1, 1, 254}, {0, 0}},
    {"10 in 16", {type10In16, 2, 0, 1, false, false}, 2, {{{0, 16368}, {8192}, {16368}}},
     {0x8000, 0x0100, 0xFE00, 0xFE00}},
    {"12 in 16", {type12In16, 1, 5, 1, false, false}, 2, {{{0, 16380}, {4}, {1001}}}, {0, 0x0010, 0xFFF0, 1001 * 4}},
    {"2.14, all codes", {type2_14, 1, 5, 1, false, false}, 4, levels, {-1197, -9362, 0, 0, 16384, 9361, 17954, -8192}},
    {"2.14, limited", {type2_14, 1, 0, 1, false, false}, 4, levels, {-1122, -9289, 0, 0, 16384, 9216, 17805, -8192}},
    {"V210", {typeV210, 2, 5, 1, false, false}, 6,
     {{{1024, 1040, 1056, 1072, 1088, 1104}, {8192, 8224, 8256}, {8208, 8240, 8272}}},
     {0x20110200, 0x04280841, 0x20410E03, 0x04581444}},
    {"V210, last group filled up", {typeV210, 2, 0, 1, false, false}, 4, {{{0, 16383, 64, 80}, {0, 64}, {16383, 80}}},
     {0x3F801004, 0x004013F8, 0x1405, 0}},

    {"8-bit from 4:4:4", {type8, 1, 5, 1, true, false}, 8, colours,
     {54, 98, 183, 255, 183, 27, 54, 9, 18, 255, 183, 116, 119, 168, 54, 92}},
    {"2.14 from 4:4:4", {type2_14, 1, 5, 1, true, false}, 2, darkRed, {0, 0, 16384, 0}},
    {"4:4:4 in 2.14", {type2_14, 64, 0, 1, true, false}, 3, {{{0, 16383, 15040}, {0, 16383, 8192}, {0, 16383, 1024}}},
     {-1122, -9289, -9289, 17805, 9216, 9216, 16384, 0, -8192}},

    // RGB from 4:2:2
    {"white", {type8, 64, 1, 1, false, false}, 16, {{{15040}, {8192}, {8192}}}, {235}},
    {"red", {type8, 64, 1, 1, false, false}, 16, {{{250 * 16}, {409 * 16}, {960 * 16}}}, {235, 16, 16}},
    {"green", {type8, 64, 1, 1, false, false}, 16, {{{691 * 16}, {167 * 16}, {105 * 16}}}, {16, 235, 16}},
    {"blue", {type8, 64, 1, 1, false, false}, 16, {{{127 * 16}, {960 * 16}, {471 * 16}}}, {16, 16, 235}},
    {"red below 0", {type8, 64, 5, 1, false, false}, 16, {{{1024}, {960 * 16}, {1024}}}, {0, 47, 219}},
    {"10 in 16, blue above 1", {type10In16, 64, 1, 1, false, false}, 16, {{{16383}, {16383}, {8192}}},
     {0xFE00, 0xE880, 0xFE00}},
    {"2.14, top", {type2_14, 64, 1, 1, false, false}, 16, {{{16383}, {8192}, {8192}}}, {17806}},
    {"2.14, top when resampled", {type2_14, 64, 1, 1, false, true}, 16, {{{16256}, {8192}, {8192}}}, {17805}},
    {"odd pixels take the mean of their neighbours", {type10In16, 64, 5, 1, false, false}, 4,
     {{{1024}, {8192}, {8192, 16383}}},
     {0x1000, 0x1000, 0x1000, 0x7280, 0, 0x1000, 0xD500, 0, 0x1000, 0xD500, 0, 0x1000}},

    // RGB from 4:4:4, and the orders of a pixel
    {"ARGB", {type8, 4, 1, 1, true, false}, 16, {{{0}, {8192}, {16383}}}, {255, 1, 128, 254}},
    {"BGRA", {type12In16, 8, 1, 1, true, false}, 16, {{{8192}, {4}, {16380}}}, {0xFE00, 0x0100, 0x8000, 0xFFFF}},
    {"RGB", {type16, 64, 5, 1, true, false}, 16, {{{64}, {8192}, {16383}}}, {0x0101, 0x8080, 0xFFFF}},
    {"BGR", {type10In16, 128, 5, 1, true, false}, 16, {{{0}, {128}, {16368}}}, {0xFFC0, 0x0200, 0}},
    {"RGBA", {type2_14, 2048, 1, 1, true, false}, 16, {{{1024}, {15040}, {64}}}, {0, 16384, -1122, 16384}},
    {"ABGR", {type2_14, 4096, 5, 1, true, false}, 16, {{{1024}, {15040}, {16383}}}, {16384, 17954, 16384, 0}},
};
// clang-format on

static void checkWriting() {
  for (const Written &w : written) {
    Components line;
    // In 4:2:2 the two chroma components have one sample for two pixels; with codedRGB all three
    // are as long as the line.
    for (size_t c = 0; c < 3; ++c)
      for (int x = 0; x < (c && !w.format.codedRGB ? w.pixels / 2 : w.pixels); ++x)
        line[c].push_back(w.in[c][size_t(x) % w.in[c].size()]);
    // The expected buffers keep the filler 0xA5 beyond the line, so a write past its end shows. A
    // new entry must fit into 200 bytes; 16 pixels of four 16-bit components take 128.
    std::vector<uint8_t> raster(200, 0xA5), lowBits(50, 0xA5), expected = raster, expectedLow = lowBits;
    const bool bytes = w.format.componentType == type8 || w.format.componentType == typeSplit10;
    const size_t unit = w.format.componentType == typeV210 ? 4 : bytes ? 1 : 2;
    // A 4:2:2 pixel has its luma and, on average, one chroma unit; other orders count their
    // components, alpha included.
    const size_t perPixel = is422(w.format.componentOrder) ? 2 : memoryOrder(w.format.componentOrder).size();
    // V210 packs six pixels into 16 bytes and a started group counts whole, so 4 pixels take (4 +
    // 5) / 6 * 16 = 16 bytes.
    const size_t size = unit == 4 ? size_t(w.pixels + 5) / 6 * 16 : size_t(w.pixels) * perPixel * unit;
    // Splits each value into little-endian bytes: -1197 is 0xFB53 in 16 bits and becomes 0x53,
    // 0xFB.
    for (size_t i = 0; i < size; ++i) expected[i] = uint8_t(w.raster[i / unit % w.raster.size()] >> 8 * (i % unit));
    std::copy(w.lowBits.begin(), w.lowBits.end(), expectedLow.begin());
    writeLine(w.format, line, raster.data(), lowBits.data(), 0);
    expect(w.what, raster, expected);
    expect(w.what, lowBits, expectedLow);
  }
}

// ---- reading ------------------------------------------------------------------------------------------

// `units` (bytes, or 16- or 32-bit words) repeat along a line of 20 pixels: a whole macroblock and a partial one.
// `want`: Y0 Y1 Cb Cr, or the three components of 4:4:4 coding; `wantPartial`, where it differs, the same of pixel 16.
struct Read {
  const char *what;
  uint32_t type, order;
  int volume;
  bool codedRGB;
  // Results are centred on 0 at this depth: byte 235 at 10 bits is 235 * 4 - 512 = 428.
  int depth;
  std::vector<uint32_t> units;
  // The two can differ by position or by rounding. Pixel 16 is the fifth of a V210 group, so it
  // reads other samples than pixel 0. In coded RGB from 10 in 16, 0x20 is half a 10-bit step: the
  // whole macroblock rounds it up to -511, the partial one cuts it to -512.
  Samples want, wantPartial = {};
  bool resampled = false;
};

// clang-format off
static const Read read[] = {
    {"8-bit, order 1", type8, 1, 0, false, 10, {235, 128, 16, 255}, {428, -448, 0, 508}},
    {"8-bit, order 2", type8, 2, 0, false, 10, {128, 235, 255, 16}, {428, -448, 0, 508}},
    {"8-bit coded at 8", type8, 1, 0, false, 8, {255, 0, 16, 128}, {127, -112, -128, 0}},
    {"10 in 16", type10In16, 1, 0, false, 10, {0xFFFF, 0x8000, 0xFFC0, 0}, {511, 511, 0, -512}},
    {"10 in 16 coded at 8", type10In16, 2, 0, false, 8, {0x8000, 0xFFC0, 0xFFC0, 0x0080}, {127, -127, 0, 127}},
    {"12 in 16", type12In16, 1, 0, false, 12, {0xFFF0, 0x8000, 0x0010, 0}, {2047, -2047, 0, -2048}},
    {"V210", typeV210, 2, 0, false, 10, {0x20110200, 0x04280841, 0x20410E03, 0x04581444}, {-448, -447, 0, 1},
     {-444, -443, 4, 5}},
    {"2.14", type2_14, 1, 0, false, 10, {10, 0x2000, 0x4000, 0xE000}, {-447, 428, 448, -448}},
    {"2.14 to be narrowed", type2_14, 1, 0, false, 10, {10, 0, 0, 0}, {-448, -448, 0, 0}, {}, true},
    {"2.14 coded at 8", type2_14, 1, 0, false, 8, {0, 0, 0x4000, 0}, {-112, 107, 0, 0}},
    {"split, low bits 3 2 1 0", typeSplit10, 1, 0, false, 10, {0xEB, 0x80, 0x10, 0x80}, {431, -447, 2, 0}},

    {"blue, BGRA", type8, 8, 1, false, 10, {255, 0, 0, 9}, {-438, -438, 511, -48}},
    {"red, RGBA", type8, 2048, 1, false, 10, {255, 0, 0, 9}, {-295, -295, -120, 511}},
    {"green, ABGR", type8, 4096, 1, false, 10, {9, 0, 255, 0}, {218, 218, -402, -474}},
    {"10-in-16 RGB, white", type10In16, 8, 1, false, 10, {0xFFFF, 0xFFFF, 0xFFFF, 0}, {511, 511, 0, 0}},
    {"2.14 RGB, white", type2_14, 8, 1, false, 10, {0x4000, 0x4000, 0x4000, 0}, {428, 428, 0, 0}},

    {"coded RGB from BGR", type8, 128, 1, true, 10, {255, 128, 0}, {-512, 0, 508}},
    {"coded RGB, 16-bit", type16, 4, 1, true, 10, {9, 0x20, 0x21, 0xFFE0}, {-512, -511, 508}},
    {"coded RGB, 10 in 16", type10In16, 64, 1, true, 10, {0x20, 0xFFFF, 0x8000}, {-511, 511, 0}, {-512, 511, 0}},
    {"coded RGB, 12 in 16", type12In16, 64, 1, true, 12, {0x8000, 0xFFFF, 0x0008}, {0, 2047, -2047}, {0, 2047, -2048}},
    {"coded RGB, 2.14 at 12", type2_14, 4096, 1, true, 12, {9, 0x7FFF, 0x4000, 0xC000}, {-2048, 1712, 2047}},
    {"4:4:4 YCbCr", type2_14, 64, 0, true, 12, {3, 0x2000, 0xE000}, {-1792, 1792, -1792}, {-1791, 1792, -1792}},
    {"4:4:4 YCbCr, extremes", type2_14, 64, 2, true, 12, {10, 0x7FFF, 0xC000}, {-1790, 2047, -2048}},
};
// clang-format on

static void checkReading() {
  const int width = 20;
  for (const Read &r : read) {
    const int unitBytes = r.type == type8 || r.type == typeSplit10 ? 1 : r.type == typeV210 ? 4 : 2;
    std::vector<uint8_t> line;
    for (size_t i = 0; i < 4 * width; ++i)
      for (int b = 0; b < unitBytes; ++b) line.push_back(uint8_t(r.units[i % r.units.size()] >> 8 * b));
    // 0x1B holds the low bits 3, 2, 1, 0 from the lowest pair up. With them, high byte 0xEB gives
    // 235 * 4 + 3 - 512 = 431.
    const std::vector<uint8_t> low(width / 2, 0x1B);
    const LineFormat format{r.type, r.order, r.volume, 1, r.codedRGB, r.resampled};
    const Components out = readLine(format, r.depth, width, line.data(), low.data());
    // x counts pixels and has to be even for 4:2:2, because a chroma sample covers two of them.
    const auto at = [&](size_t x) {
      return r.codedRGB ? Samples{out[0][x], out[1][x], out[2][x]}
                        : Samples{out[0][x], out[0][x + 1], out[1][x / 2], out[2][x / 2]};
    };
    expect(r.what, at(0), r.want);
    expect(std::string(r.what) + ", partial macroblock", at(16), r.wantPartial.empty() ? r.want : r.wantPartial);
  }
}

// ---- resampling ---------------------------------------------------------------------------------------

static void checkResampling() {
  // Widening makes 4 samples of 3 (720 to 960) and narrowing 3 of 4 (720 to 540); 720 divides
  // evenly for both.
  const size_t n = 720;
  // Codes with their middle at 512. Results stop at 4 and 1016 and are multiples of 4, and a tie
  // goes away from the middle: 514 becomes 516, but 510 becomes 508.
  for (auto [in, out] : {std::pair{0, 4}, {1020, 1016}, {514, 516}, {513, 512}, {510, 508}, {511, 512}})
    expect("widen flat " + std::to_string(in), widenLine(Samples(n, int16_t(in))), Samples(960, int16_t(out)));
  // The same for values centred on 0: 2 goes to 4 and -2 to -4. The limits are -508 and 507, the
  // upper one not a multiple of 4.
  for (auto [in, out] : {std::pair{-512, -508}, {511, 507}, {2, 4}, {1, 0}, {-2, -4}, {-1, 0}})
    expect("narrow flat " + std::to_string(in), narrowLine(Samples(n, int16_t(in))), Samples(540, int16_t(out)));
  expect("draft flat", widenLineDraft(Samples(n, 200)), Samples(960, 200));

  Samples impulse(n, 0), want(960, 0);
  impulse[300] = 255;
  // Output sample x lies at input 3x / 4, so the impulse at 300 peaks at 400.
  want[396] = 3, want[399] = 120, want[400] = 208, want[401] = 60, want[404] = 2;
  expect("draft impulse", widenLineDraft(impulse), want);
  Samples step(n, 235);
  std::fill_n(step.begin(), 360, int16_t(16));
  const Samples wide = widenLineDraft(step);
  // The step at input 360 belongs near output 480. The window also pins the ringing of the filter,
  // down to 1 before the edge and up to 249 after it.
  expect("draft step", Samples(wide.begin() + 474, wide.begin() + 486),
         Samples{16, 16, 19, 10, 1, 100, 232, 249, 232, 234, 235, 235});
  // Six samples become eight. The last output lies at input 5.25, past the last sample, so the
  // result depends on what is assumed beyond the line.
  const Samples edges = widenLineDraft(Samples{100, 0, 0, 0, 0, 100});
  expect("draft ends", Samples{edges.front(), edges.back()}, Samples{83, 107});

  // A ramp survives narrowing and widening; each step rounds to a multiple of 4.
  Samples ramp;
  // Runs from -480 to 479, clear of the limits -508 and 507, so clipping adds no error.
  for (int x = 0; x < 1920; ++x) ramp.push_back(int16_t(x / 2 - 480));
  Samples narrow = narrowLine(ramp);
  // narrowLine returns values centred on 0 and widenLine expects codes from 0 up, hence the shift
  // by 512 here and back below.
  for (int16_t &v : narrow) v = int16_t(v + 512);
  const Samples back = widenLine(narrow);
  int worst = 0;
  for (size_t x = 0; x < 1920; ++x) worst = std::max(worst, std::abs(back[x] - 512 - ramp[x]));
  expect("largest error of a round trip is small", worst <= 6, true);
}

int main() {
  checkWriting();
  checkReading();
  checkResampling();
  return failures != 0;
}
