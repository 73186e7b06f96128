#pragma once

#include <memory>

#include "Common/InputOutPutFormater/CDCTInputFormatter.h"

// Every input formatter.
using InputFormatterMaker = std::unique_ptr<CDCTInputFormatter>();

// For YCbCr-coded streams.
InputFormatterMaker createOptDCTInputFormatter_YUV_UCHAR;
InputFormatterMaker createOptDCTInputFormatter_RGB_UCHAR;

// For RGB-coded streams.
InputFormatterMaker createOptDCTRGBInputFormatter_RGB_UCHAR;
