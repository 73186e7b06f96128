/*
 * Puts a table of tiny images through Resample16 and compares every output value exactly, which
 * pins down rounding and the choice of source pixels. Each case runs with one and with four
 * components per pixel, the table's values being repeated for each component.
 */
#include "Common/resampler/SimpleResampler.h"

#include <gtest/gtest.h>

#include <vector>

TEST(SimpleResampler, ResizesImages) {
  using Image = std::vector<uint16_t>;
  Image tall(98, 7);
  std::fill_n(tall.begin(), 50, uint16_t{5});  // 49 * (2 / 98) is just below 1
  const struct {
    const char *name;
    SimpleResampler::Size from, to;
    // Reductions average pairwise and truncate: 10 and 21 give 15, and 100, 200, 400 give (150 +
    // 400) / 2 = 275.
    Image source, result;
  } cases[] = {
      {"enlarged", {2, 2}, {4, 4}, {1, 2, 3, 4}, {1, 1, 2, 2, 1, 1, 2, 2, 3, 3, 4, 4, 3, 3, 4, 4}},
      {"enlarged by an odd ratio", {1, 2}, {1, 98}, {5, 7}, tall},
      {"wider but lower", {2, 4}, {4, 2}, {1, 2, 3, 4, 5, 6, 7, 8}, {1, 1, 2, 2, 5, 5, 6, 6}},
      {"reduced", {4, 1}, {2, 1}, {10, 21, 65535, 65533}, {15, 65534}},
      {"later pixels count more", {3, 1}, {1, 1}, {100, 200, 400}, {275}},
      {"black pixels don't count", {3, 1}, {1, 1}, {0, 100, 300}, {200}},
      {"the same size", {2, 1}, {2, 1}, {1, 2}, {0, 0}},
  };
  for (const auto &c : cases)
    for (const size_t components : {1u, 4u}) {
      // The output starts as nines, so the zeros expected for equal sizes must be written by the
      // call.
      Image source, result, got(c.result.size() * components, 9);
      for (uint16_t v : c.source) source.insert(source.end(), components, v);
      for (uint16_t v : c.result) result.insert(result.end(), components, v);
      SimpleResampler::Resample16(source.data(), got.data(), 2 * got.size(), c.from, c.to, uint8_t(components));
      EXPECT_EQ(got, result) << c.name << ", " << components;
    }
}
