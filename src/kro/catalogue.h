#pragma once

#include <array>
#include <cstdint>

#include "Common/transforms/CoefficientOrder.h"
#include "Common/types/VcId.h"

// Frame size of an ID of any size for a picture of `refMacroblocks`.
struct riinfo_struct {
  uint32_t compressionID;
  uint32_t refMacroblocks;
  uint32_t refFrameSize;
};

extern const std::array<struct_vc_id, 33> vc_id_table;
extern const std::array<riinfo_struct, 5> riinfos;

// Scan index of each natural position, for bringing the weights into scan order.
inline constexpr const auto &DCT_ZigZag1 = ZigZagShort;

// Null for an unknown ID.
const struct_vc_id *find_vcid_struct(uint16_t compressionID);
const riinfo_struct *find_riinfo_struct(uint16_t compressionID);

namespace catalogue {

// Bytes of a compressed frame, for the IDs of any size.
uint64_t frameSizeFor(const riinfo_struct &reference, uint32_t mbColumns, uint32_t mbRows);

}  // namespace catalogue
