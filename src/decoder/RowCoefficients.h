#pragma once

#include <cstdint>

#include "Common/types/VcId.h"
#include "Common/types/ZelBool.h"
#include "decoder/RowTables.h"

namespace decoder {

// Reads the macroblock row of the codes in data to end as the inverse transform classes take it, with the flag of every
// macroblock. The tables must not be prescaled. Returns the bits that follow the row, negative for a damaged one.
int64_t readCoefficients(const struct_vc_id &record, const RowTables &tables, const uint8_t *data, const uint8_t *end,
                         int16_t *coefficients, _zelBool *flags);

}  // namespace decoder
