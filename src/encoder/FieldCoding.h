#pragma once
#include <cstdint>

namespace encoder {

// Decides whether a macroblock of samples is better coded by field, and if so brings the lines of the first field into
// the upper blocks and those of the second into the lower ones. 4:2:2 coding, 8-bit samples.
bool codeByField(int16_t *macroblock);

}  // namespace encoder
