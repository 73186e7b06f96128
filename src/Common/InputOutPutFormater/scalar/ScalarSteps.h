#pragma once

#include "Common/InputOutPutFormater/plain/PixelSteps.h"

// The steps that only the scalar RGB classes take.
namespace formatters::scalar {

// To the nearest code of 10 bits.
Step roundedTo10Bits;

// For 4:2:0 words, always BT.709. What is interpolated is the term that chroma adds to luma, not the chroma.
Step termsToRGB16;
Step termsToRGB10;
Step termsToRGB8;  // rounds its samples to 8 bits first

// For mixed planar data: 8 bits, with the row `matrixIndex` of YUVToRGBCoefficientMatrix.
Step tableToRGB;

}  // namespace formatters::scalar
