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

// From 16-bit video range to signed 2.14: (value * Mul - Add) >> 12 for luma, >> 17 for chroma.
constexpr int Y_S214_Mul_Const = 1197, Y_S214_Add_Const = 4900743;
constexpr int C_S214_Mul_Const = 37449, C_S214_Add_Const = 1227067392;

// For mixed planar data, by `matrixIndex`, in 1/65536. Luma has the gain 1 in every row; red takes nothing from Cb, and
// blue nothing from Cr. Rows 1 and 8 keep the video range, the others stretch chroma by 255/224.
constexpr ChromaWeights YUVToRGBCoefficientMatrix[] = {
    {117504, 13954, 34903, 138453},  // BT.709
    {100904, 12004, 29996, 118896},  // BT.709
    {104597, 25675, 53279, 132201},  // BT.601
    {104597, 25675, 53279, 132201},  // BT.601
    {104448, 24759, 53109, 132798},  // luma of 0.30 red and 0.11 blue
    {104597, 25675, 53279, 132201},  // BT.601
    {104597, 25675, 53279, 132201},  // BT.601
    {117579, 16907, 35559, 136230},  // SMPTE 240M
    {89832, 22048, 45756, 113536},   // BT.601
};

// The same for the SIMD classes, in 1/8192. Rows 3, 4 and 6 mix two matrices.
constexpr ChromaWeights YUVToRGBCoefficientMatrix_splat[] = {
    {14688, 1744, 4362, 17306},  // BT.709
    {12613, 1500, 3749, 14862},  // BT.709
    {13074, 3209, 6659, 16525},  // BT.601
    {13074, 3094, 6638, 16525},  // BT.601, but green for luma of 0.30 red and 0.11 blue
    {13056, 3209, 6659, 16599},  // BT.601, but red and blue for that luma
    {13074, 3209, 6659, 16525},  // as row 2
    {13074, 3094, 6638, 16525},  // as row 3
    {14697, 2113, 4444, 17028},  // SMPTE 240M
    {11229, 2756, 5719, 14192},  // BT.601
};
static_assert(sizeof YUVToRGBCoefficientMatrix_splat == sizeof YUVToRGBCoefficientMatrix);

}  // namespace formatters
