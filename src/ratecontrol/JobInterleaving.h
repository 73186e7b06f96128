#pragma once
#include <cstdint>
#include <vector>

namespace ratecontrol {

// The jobs of a picture take every n-th column of each macroblock row, so that all of them see all of the picture. This
// is the column where one of them begins in a row; over n rows it begins once in each of the first n columns.
constexpr uint32_t firstColumn(uint32_t job, uint32_t row, uint32_t jobs) {
  const uint32_t turn = row % jobs, half = jobs / 2;
  if (jobs % 2 || turn < half) return (job + 2 * turn) % jobs;
  return jobs - 1 - (job + 2 * (turn - half)) % jobs;
}

// No job has more macroblocks.
constexpr uint32_t largestShare(uint32_t jobs, uint32_t rows, uint32_t columns) {
  return rows * ((columns + jobs - 1) / jobs);
}

// The macroblocks of one job, counted from the picture's first one, which is number `first`.
inline void listMacroblocks(uint32_t job, uint32_t jobs, uint32_t rows, uint32_t columns, uint32_t first,
                            std::vector<uint32_t> &list) {
  list.clear();
  for (uint32_t i = 0; i < rows; ++i) {
    // Jobs begin apart, so that they don't write into the same cache lines at the same time.
    const uint32_t row = (i + job * rows / jobs) % rows;
    for (uint32_t column = firstColumn(job, row, jobs); column < columns; column += jobs)
      list.push_back(first + row * columns + column);
  }
}

}  // namespace ratecontrol
