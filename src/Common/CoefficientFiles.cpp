/*
 * Appends coefficient rows to a file, and reads frames row by row through a stream opened afresh
 * at row 0.
 */
#include "Common/CoefficientFiles.h"

void DumpCoefs(const std::filesystem::path &name, std::span<const int16_t> row) {
  std::ofstream file(name, std::ios::binary | std::ios::app);
  file.write(reinterpret_cast<const char *>(row.data()), std::streamsize(row.size_bytes()));
}

void CoefficientReader::ReadCoefs(std::span<int16_t> row, int rowIndex, int rowCount) {
  if (rowIndex == 0) {
    fpCoefFile = std::ifstream(name, std::ios::binary);
    // Frame 2 begins at byte 2 * 12533760 = 25067520.
    if (fpCoefFile.is_open()) fpCoefFile.seekg(frameNum * frameBytes);
  }
  if (!fpCoefFile.is_open()) return;

  fpCoefFile.read(reinterpret_cast<char *>(row.data()), std::streamsize(row.size_bytes()));
  // A frame abandoned before its last row is not counted, so the next row 0 starts it again.
  if (rowIndex == rowCount - 1) {
    fpCoefFile.close();
    frameNum++;
  }
}
