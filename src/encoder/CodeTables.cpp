/*
 * Fills, once for a struct_vc_id, the tables that turn levels, runs and DC differences into codes.
 * Each entry holds a code's bits above its length, so one lookup yields both. The last table leads
 * from a stored level and a quantiser level to a row of the short codes, so both must number their
 * levels alike.
 */
#include "encoder/CodeTables.h"

namespace encoder {

CodeTables::CodeTables(const struct_vc_id &vcid)
    : acCodes(*vcid.acCodes),
      runCodes(*vcid.runCodes),
      escapeBits(vcid.bitDepth - 4),
      maxLevel(64 << escapeBits),
      endOfBlockBits(acCodes.endOfBlock().length) {
  for (int level = -shortLevels; level <= shortLevels; ++level)
    for (int run = 0; level && run <= 62; ++run) {
      const Code code = levelCode(run > 0, level);
      const int length = code.length + runBits(run);
      if (length <= shortBits)
        shortCodes[size_t(level + shortLevels)][size_t(run)] =
            (code.bits << runBits(run) | runCodes[size_t(run)].bits) << 5 | uint32_t(length);
    }
  // The bits of a difference follow the code of their count; a negative one has its ones' complement.
  const int dcSizes = vcid.bitDepth == 8 ? 11 : 13;
  for (int difference = 1 - (1 << dcSizes); difference < 1 << dcSizes; ++difference) {
    // The number of significant bits. 0 is handled apart because __builtin_clz is undefined for
    // it.
    const int size = difference ? 32 - __builtin_clz(unsigned(std::abs(difference))) : 0;
    const catalogue::Code &code = (*vcid.dcCodes)[size_t(size)];
    // With size 2, -3 gives -3 + 4 - 1 = 0, written as 00, while 3 stays 11.
    const int following = difference < 0 ? difference + (1 << size) - 1 : difference;
    dcCodes[size_t(difference + dcRange)] =
        (uint32_t(code.bits) << size | uint32_t(following)) << 8 | uint32_t(code.length + size);
  }
  for (int q = 0; q < levelCount; ++q)
    for (int stored = -128; stored < 128; ++stored) {
      // Stored magnitudes from 127 on go to the row of level 0, which the first loop leaves alone,
      // and so do levels beyond shortLevels. At q = 2, -20 has magnitude 5.
      const int magnitude = std::abs(stored) < 127 ? std::abs(stored) >> q : 0;
      const int level = magnitude > shortLevels ? 0 : stored < 0 ? -magnitude : magnitude;
      shortCodeRows[size_t(q)][uint8_t(stored)] = uint16_t((level + shortLevels) * 64);
    }
}

}  // namespace encoder
