#pragma once

#include <memory>

#include "Common/InputOutPutFormater/CDCTOutputFormatter.h"

// Every output formatter. `clampReserved` keeps samples off the codes that are reserved for synchronisation.
using OutputFormatterMaker = std::unique_ptr<CDCTOutputFormatter>(bool clampReserved);

// Of YCbCr-coded streams.
OutputFormatterMaker createOptDCTOutputFormatter_YUV_UCHAR;
OutputFormatterMaker createOptDCTOutputFormatter_RGB_UCHAR;

// Of lines that a resampler has widened, 16 bits a sample.
OutputFormatterMaker createOptDCTOutputFormatter_YUV_UCHAR_10BitIn;
OutputFormatterMaker createOptDCTOutputFormatter_RGB_UCHAR_10BitIn;

// Of RGB-coded streams.
OutputFormatterMaker createOptDCTRGBOutputFormatter_YUV_UCHAR;
OutputFormatterMaker createOptDCTRGBOutputFormatter_RGB_UCHAR;

// The scalar classes, which the Factory makes in baseline mode. They have no such choice.
using ScalarOutputFormatterMaker = std::unique_ptr<CDCTOutputFormatter>();

namespace formatters {

template <template <bool clampReserved> class OutputFormatter>
std::unique_ptr<CDCTOutputFormatter> make(bool clampReserved) {
  if (clampReserved) return std::make_unique<OutputFormatter<true>>();
  return std::make_unique<OutputFormatter<false>>();
}

}  // namespace formatters
