#pragma once

#include "Common/transforms/CInverseDCT.h"

// The inverse transforms at half and quarter resolution. COpt classes use SIMD; CBase classes do nearly the same one
// value at a time.
namespace transforms {

template <int depth, bool simd>
class ReducedInverse : public CInverseDCT {
 public:
  int InverseDCT(const short *src, short *dst, unsigned short blockCount, const unsigned char *blockTypes,
                 const IDCTStruct *idct) override;
};

}  // namespace transforms

class COptIDCT_8Bit_Half_QuartRes_IEEE final : public transforms::ReducedInverse<8, true> {};
class COptIDCT_10Bit_Half_QuartRes_IEEE final : public transforms::ReducedInverse<10, true> {};
class CBaseIDCT_8Bit_Half_QuartRes_IEEE final : public transforms::ReducedInverse<8, false> {};
class CBaseIDCT_10Bit_Half_QuartRes_IEEE final : public transforms::ReducedInverse<10, false> {};

// 12-bit coefficients have the scale of 10-bit ones, and reduced pictures are delivered with 10 bits at most.
class COptIDCT_12Bit_Half_QuartRes_IEEE final : public transforms::ReducedInverse<10, true> {};
