#include "levels/CodeTables.h"

namespace encoder {

CodeTables::CodeTables(const struct_vc_id &vcid)
    : acCodes(*vcid.acCodes),
      runCodes(*vcid.runCodes),
      escapeBits(vcid.bitDepth - 4),
      maxLevel(64 << escapeBits),
      endOfBlockBits(acCodes.endOfBlock().length) {
  // The bits of a difference follow the code of their count; a negative one has its ones' complement.
  const int dcSizes = vcid.bitDepth == 8 ? 11 : 13;
  for (int difference = 1 - (1 << dcSizes); difference < 1 << dcSizes; ++difference) {
    const int size = difference ? 32 - __builtin_clz(unsigned(std::abs(difference))) : 0;
    const catalogue::Code &code = (*vcid.dcCodes)[size_t(size)];
    const int following = difference < 0 ? difference + (1 << size) - 1 : difference;
    dcCodes[size_t(difference + dcRange)] =
        (uint32_t(code.bits) << size | uint32_t(following)) << 8 | uint32_t(code.length + size);
  }
}

}  // namespace encoder
