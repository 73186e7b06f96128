#pragma once

#include "Common/transforms/CInverseDCT.h"

// The inverse transforms at full resolution. COpt classes use SIMD; CBase classes do the same one value at a time.
namespace transforms {

template <class Kernel>
class FullInverse : public CInverseDCT {
 public:
  int InverseDCT(const short *src, short *dst, unsigned short blockCount, const unsigned char *blockTypes,
                 const IDCTStruct *idct) override;
};

template <int codedDepth>
struct FullKernel;
template <int codedDepth>
struct ScalarFullKernel;

}  // namespace transforms

class COptIDCT_8Bit_FullRes_IEEE final : public transforms::FullInverse<transforms::FullKernel<8>> {};
class COptIDCT_10Bit_FullRes_IEEE final : public transforms::FullInverse<transforms::FullKernel<10>> {};
class COptIDCT_12Bit_FullRes_IEEE final : public transforms::FullInverse<transforms::FullKernel<12>> {};
class CBaseIDCT_8Bit_FullRes_IEEE final : public transforms::FullInverse<transforms::ScalarFullKernel<8>> {};
class CBaseIDCT_10Bit_FullRes_IEEE final : public transforms::FullInverse<transforms::ScalarFullKernel<10>> {};
