/*
 * Shrinks the space for a picture step by step and checks that fitPicture() coarsens levels until
 * the rows fit, then has the row coder write them to exactly the sizes that fitPicture() foretold.
 */
#include "encoder/FitPicture.h"

#include <gtest/gtest.h>

#include "coded_picture.h"

namespace {

// Whatever the space, the rows stay inside it and are as long as the row coder makes them.
TEST(FitPicture, CoarsensUntilTheRowsFit) {
  for (uint32_t id : {1270, 1271, 1274, 1260}) {
    SCOPED_TRACE(id);
    CodedPicture picture(id, id);
    const encoder::FrameArrays &arrays = picture.arrays;
    const auto count = uint32_t(picture.picture.mbs.size());
    for (uint32_t m = 0; m < count; ++m) {
      // Starting at levels 0 to 3 leaves room to coarsen. The bits must be counted again
      // afterwards, as they belong to the level.
      arrays.mbLevel[m] %= 4;
      arrays.mbBits[m] = uint16_t(ratecontrol::exactBits(picture.resources, m, arrays.mbLevel[m]));
    }
    uint32_t *const offsets = picture.rowOffsets.data();
    ASSERT_TRUE(encoder::fitPicture(picture.resources, 0, SIZE_MAX, offsets));
    const size_t whole = picture.rowOffsets.back();

    size_t smallest = whole;
    // Levels stay coarsened from one round to the next. The loop ends at the first refusal, which
    // may come only when no macroblock can get coarser.
    for (size_t space = whole; encoder::fitPicture(picture.resources, 0, space, offsets); space = space * 15 / 16) {
      smallest = picture.rowOffsets.back();
      ASSERT_LE(smallest, space);
      std::vector<uint8_t> output(smallest);
      ASSERT_EQ(picture.encode(output), 0) << "in " << space << " of " << whole << " bytes";
    }
    EXPECT_LT(smallest, whole / 4);
    for (uint32_t m = 0; m < count; ++m) ASSERT_EQ(arrays.mbLevel[m], picture.resources.coarsestLevel());
  }
}

}  // namespace
