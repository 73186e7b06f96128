// The codes of a compression ID as the encoder uses them, built once per configuration.
#pragma once
#include <array>
#include <cstdint>
#include <cstdlib>

#include "Common/types/VcId.h"

namespace encoder {

struct CodeTables {
  struct Code {
    uint32_t bits;  // right-aligned
    int length;
  };

  explicit CodeTables(const struct_vc_id &vcid);

  // A level from 1 to maxLevel, either sign, with its sign and escape bits: 23 bits at most. `run`: zeros stand before
  // it, and their code follows.
  Code levelCode(bool run, int level) const {
    const int magnitude = std::abs(level), escape = (magnitude - 1) / 64;
    const bool escaped = magnitude >= 64;
    const catalogue::Code &code = acCodes.code(unsigned(magnitude - 64 * escape), escaped, run);
    const uint32_t withSign = uint32_t(code.bits) << 1 | (level < 0);
    if (!escaped) return {withSign, code.length + 1};
    return {withSign << escapeBits | uint32_t(escape), code.length + 1 + escapeBits};
  }

  int levelBits(bool run, int level) const { return levelCode(run, level).length; }
  int runBits(int run) const { return run ? runCodes[size_t(run)].length : 0; }  // 0 to 62

  const catalogue::AcCodes &acCodes;
  const catalogue::RunCodes &runCodes;
  int escapeBits;
  int maxLevel;  // 1024 or 4096
  int endOfBlockBits;

  // DC differences, code << 8 | length, from -dcRange on.
  static constexpr int dcRange = 8191;
  std::array<uint32_t, 2 * dcRange + 1> dcCodes{};
};

}  // namespace encoder
