#pragma once

#include <cstdint>
#include <filesystem>
#include <fstream>
#include <span>

// Files of raw coefficients in the host's byte order, for debugging: no exported function touches them. A file that
// can't be opened is passed over in silence.

// Where each core looks for coefficients, and where it leaves its own; relative to the current folder.
inline constexpr char encoderCoefsToRead[] = "yuvDCTCoefs.dat", encoderCoefsDumped[] = "dctCoefs.dat";
inline constexpr char decoderCoefsToRead[] = "rgbDCTCoefs.dat", decoderCoefsDumped[] = "dctCoefsDec.dat";

// Appends a row of macroblocks.
void DumpCoefs(const std::filesystem::path &name, std::span<const int16_t> row);

// Reads frame after frame from one file, the rows of each in their order.
class CoefficientReader {
 public:
  // Frames begin this far apart whatever their size: the room of 1920 x 1088 pixels in 4:4:4.
  static constexpr std::streamoff frameBytes = 8160 * 768 * sizeof(int16_t);

  explicit CoefficientReader(std::filesystem::path name) : name(std::move(name)) {}

  // Samples that the file doesn't have stay as they are. Without a file the frame doesn't count.
  void ReadCoefs(std::span<int16_t> row, int rowIndex, int rowCount);

 private:
  std::filesystem::path name;
  std::ifstream fpCoefFile;  // open from the first row of a frame to the last
  int frameNum = 0;
};
