#pragma once

// The colour matrices in 1/16384, for all formatters. Chroma is scaled so that RGB keeps the video range of luma: black
// is 16, white 235.
namespace formatters {

struct RGBWeights {
  int red, green, blue;
};
struct YCbCrWeights {
  RGBWeights y, cb, cr;  // add up to 1, 0 and 0
};
constexpr YCbCrWeights toYCbCr601{{4899, 9617, 1868}, {-2828, -5551, 8379}, {8379, -7016, -1363}};
constexpr YCbCrWeights toYCbCr709{{3483, 11718, 1183}, {-1920, -6459, 8379}, {8379, -7611, -768}};

// What chroma adds to luma for red and blue, and takes from it for green.
struct ChromaWeights {
  int redCr, greenCb, greenCr, blueCb;
};
constexpr ChromaWeights toRGB601{22458, 5512, 11439, 28384};
constexpr ChromaWeights toRGB709{25226, 3001, 7499, 29724};

// From the YCbCr of one recommendation to that of the other: what Cb and Cr take from luma, in 2^-17, and add to
// themselves, in 2^-18. The sign is applied after rounding, so it can't be folded into the weights.
struct CorrectionWeights {
  struct Terms {
    int cb, cr;
  };
  int sign;
  Terms y, cb, cr;
};
constexpr CorrectionWeights from601To709{+1, {15145, 27255}, {4886, 30046}, {19674, 6639}};
constexpr CorrectionWeights from709To601{-1, {13017, 25126}, {2660, 29007}, {18993, 4352}};
constexpr CorrectionWeights noCorrection{};

}  // namespace formatters
