#pragma once

#include <cstddef>

#include "Common/types/FormatterInfo.h"
#include "Common/types/RasterLayout.h"

// Where a line begins, and where in the plane of low bits. That is null when the raster has none.
template <class Byte>
struct LineStart {
  Byte *samples, *lowBits;
};
using SourceLine = LineStart<const uint8_t>;

// The eleven field orders come down to five ways of holding the lines of a frame.
enum class Fields { interleaved, stacked, stackedSecondFirst, firstOnly, secondOnly, unknown };

constexpr Fields fieldsOf(DF_BufferFieldOrder_t order) {
  switch (order) {
    case DF_FIELDS_I_INTERLEAVED:
    case DF_FIELDS_I_INTERLEAVED_2:
    case DF_FIELDS_P_INTERLEAVED:
      return Fields::interleaved;
    case DF_FIELDS_I_STACKED:
    case DF_FIELDS_P_STACKED:
      return Fields::stacked;
    case DF_FIELDS_I_STACKED_F2_FIRST:
    case DF_FIELDS_P_STACKED_F2_FIRST:
      return Fields::stackedSecondFirst;
    case DF_FIELDS_I_FIELD1_ONLY:
    case DF_FIELDS_P_FIELD1_ONLY:
      return Fields::firstOnly;
    case DF_FIELDS_I_FIELD2_ONLY:
    case DF_FIELDS_P_FIELD2_ONLY:
      return Fields::secondOnly;
  }
  return Fields::unknown;
}

// The one place that knows where a line of a picture lies in the caller's raster: for encoders and decoders, their
// formatters and resamplers. The cores ask for the start of a macroblock row, the others for a line from there.
//
// A raster with low bits begins with their plane; if its fields are stacked, each of them does.
class RasterGeometry {
 public:
  RasterGeometry() = default;

  // `rowBytes` 0 means packed lines of `pixels`. An unknown field order counts as interleaved.
  RasterGeometry(const FormatterInfo_t &info, RasterLayout layout, size_t rowBytes, size_t pixels)
      : pitch(layout.pitch(rowBytes, pixels)),
        fields(fieldsOf(info.bufferFieldOrder)),
        frameCoded(info.frameCoded),
        hasLowBits(layout.hasLowBits()),
        padRows(info.padRows),
        // A reduced field picture keeps twice as many of its lines as a frame picture.
        reduction(std::max(info.resolution / (frameCoded ? 1u : 2u), 1u)) {
    if (fields == Fields::unknown) fields = Fields::interleaved;
    const size_t planeLines = fields == Fields::interleaved ? info.height : info.height / 2;
    lowPlane = hasLowBits ? planeLines * pitch / 4 : 0;
    if (stacked()) fieldDistance = lowPlane + planeLines * pitch + info.interFieldGap;
    lineStride = fields == Fields::interleaved && !frameCoded ? 2 * pitch : pitch;

    // A reduced frame picture is one field already.
    const bool dropsField = frameCoded && oneField() && reduction == 1;
    alternates = dropsField || (frameCoded && stacked());
    first = dropsField && fields == Fields::secondOnly;
    step = dropsField ? 2 : 1;
  }

  bool stacked() const { return fields == Fields::stacked || fields == Fields::stackedSecondFirst; }
  bool oneField() const { return fields == Fields::firstOnly || fields == Fields::secondOnly; }

  // `picture` is 1 for the second field picture of a frame, else 0.
  bool holds(uint32_t picture) const {
    return frameCoded || fields != (picture ? Fields::firstOnly : Fields::secondOnly);
  }

  // Bytes from a macroblock row to the next.
  size_t rowStride() const { return (end(false) >> alternates) * lineStride; }

  template <class Byte>
  LineStart<Byte> row(Byte *raster, uint32_t picture, uint32_t mbRow) const {
    const size_t down = mbRow * rowStride() + (fields == Fields::interleaved ? picture * pitch : 0);
    return move<Byte>({raster + lowPlane, hasLowBits ? raster : nullptr}, down, frameCoded ? 0 : across(picture));
  }

  // The raster holds the lines first, first + step, ... of a macroblock row, up to this one.
  uint32_t end(bool lastRow) const { return (16 - (lastRow ? std::min(padRows, 16u) : 0)) / reduction; }

  template <class Byte>
  LineStart<Byte> at(uint32_t line, LineStart<Byte> row) const {
    return move(row, (line >> alternates) * lineStride, alternates ? across(line % 2) : 0);
  }

  uint32_t first = 0, step = 1;
  size_t pitch = 0;  // bytes from a line of the raster to the next

 private:
  size_t across(uint32_t field) const { return field != (fields == Fields::stackedSecondFirst) ? fieldDistance : 0; }

  // Lines of low bits are a quarter as long; fields are equally far apart in both planes.
  template <class Byte>
  static LineStart<Byte> move(LineStart<Byte> from, size_t down, size_t across) {
    return {from.samples + down + across, from.lowBits ? from.lowBits + down / 4 + across : nullptr};
  }

  Fields fields = Fields::interleaved;
  bool frameCoded = true, hasLowBits = false;
  uint32_t padRows = 0;
  uint32_t reduction = 1;    // of the lines of a macroblock row
  uint32_t alternates = 0;   // 1: every second line of the picture is in the other field, or nowhere
  size_t lineStride = 0;     // from a line of the picture to the next one in its field
  size_t lowPlane = 0;       // bytes of low bits before the samples
  size_t fieldDistance = 0;  // of stacked fields
};
