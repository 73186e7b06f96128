#pragma once

#include "Common/transforms/CForwardDCT.h"

// The forward transforms of 8-, 10- and 12-bit coding. COpt classes serve the codec. CBase classes give the same
// coefficients and differ in what they deliver when scanOrderOutput is 0.
namespace transforms {

enum class Member { Base, Opt };

template <Member M>
class ForwardDCT8 final : public CForwardDCT {
 public:
  int ForwardDCT(const short *src, short *dst, unsigned short mbCount, const unsigned char *blockTypes,
                 const FDCTStruct *fdct) override {
    return (this->*forwardDCTFunc)(src, dst, mbCount, blockTypes, fdct);
  }
  int SetForwardDCTFunc(_zelBool select) override;

  // The Lee form. With scanOrderOutput 0, Opt divides the coefficients by fdct's divisors, and Base leaves them in
  // columns of bit-reversed vertical frequencies.
  int ForwardDCT_Type1(const short *src, short *dst, unsigned short mbCount, const unsigned char *blockTypes,
                       const FDCTStruct *fdct);
  // The rotation form, which the encoder selects. With scanOrderOutput 0, Base delivers natural order.
  int ForwardDCT_Type2(const short *src, short *dst, unsigned short mbCount, const unsigned char *blockTypes,
                       const FDCTStruct *fdct);

 private:
  int (ForwardDCT8::*forwardDCTFunc)(const short *, short *, unsigned short, const unsigned char *,
                                     const FDCTStruct *) = &ForwardDCT8::ForwardDCT_Type1;
};

// With scanOrderOutput 0, coefficients leave in natural order, from Opt times 8.
template <int Depth, Member M>
class ForwardDCTDeep final : public CForwardDCT {
 public:
  int ForwardDCT(const short *src, short *dst, unsigned short mbCount, const unsigned char *blockTypes,
                 const FDCTStruct *fdct) override;
  int SetForwardDCTFunc(_zelBool) override { return 0; }
};

}  // namespace transforms

using CBaseFDCT_8Bit_FullRes_IEEE = transforms::ForwardDCT8<transforms::Member::Base>;
using COptFDCT_8Bit_FullRes_IEEE = transforms::ForwardDCT8<transforms::Member::Opt>;
using CBaseFDCT_10Bit_FullRes_IEEE = transforms::ForwardDCTDeep<10, transforms::Member::Base>;
using COptFDCT_10Bit_FullRes_IEEE = transforms::ForwardDCTDeep<10, transforms::Member::Opt>;
using COptFDCT_12Bit_FullRes_IEEE = transforms::ForwardDCTDeep<12, transforms::Member::Opt>;
