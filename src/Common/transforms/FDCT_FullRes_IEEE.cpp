/*
 * Runs the forward transforms over whole macroblocks and puts the coefficients in the order the
 * caller asked for. The 8-bit class switches between the scalar Lee form, its default, and the
 * register form; the deeper ones have the register form alone. Each block is read completely
 * before its coefficients are stored, so a transform in place works.
 */
#include "Common/transforms/FDCT_FullRes_IEEE.h"

#include <algorithm>

#include "Common/transforms/FDCTLeeForm.h"
#include "Common/transforms/ForwardKernels.h"

namespace transforms {
namespace {

// Not a plain copy when given to storeOrdered: forwardBlock leaves the lanes as frequencies 0, 2,
// 1, 3, 4, 5, 7, 6, and this order sorts them.
constexpr std::array<int16_t, 64> naturalOrder = [] {
  std::array<int16_t, 64> order{};
  for (int i = 0; i < 64; ++i) order[i] = int16_t(i);
  return order;
}();

template <int Depth>
void transformBlocks(const int16_t *src, int16_t *dst, size_t blocks, bool scanOrder, int naturalShift) {
  for (const int16_t *end = src + 64 * blocks; src != end; src += 64, dst += 64) {
    Short8 samples[8], rows[8];
    for (int y = 0; y < 8; ++y) samples[y] = Short8::load(src + 8 * y);
    forwardBlock<Depth>(samples, rows);
    if (scanOrder) {
      storeOrdered<ZigZagShort>(rows, dst);
    } else {
      for (Short8 &row : rows) row = row << naturalShift;
      storeOrdered<naturalOrder>(rows, dst);
    }
  }
}

// Limited before it is rounded: a quotient beyond 32 bits would lose its sign.
int16_t divided(int16_t coefficient, float divisor) {
  // In the default rounding mode halves go to the even neighbour: 5 / 2 gives 2, 7 / 2 gives 4.
  return int16_t(_mm_cvtss_si32(_mm_set_ss(std::clamp(float(coefficient) / divisor, -32768.f, 32767.f))));
}

}  // namespace

template <Member M>
int ForwardDCT8<M>::SetForwardDCTFunc(_zelBool select) {
  forwardDCTFunc = select == 1 ? &ForwardDCT8::ForwardDCT_Type2 : &ForwardDCT8::ForwardDCT_Type1;
  return 0;
}

template <Member M>
int ForwardDCT8<M>::ForwardDCT_Type1(const short *src, short *dst, unsigned short mbCount,
                                     const unsigned char *blockTypes, const FDCTStruct *fdct) {
  if (!parametersSet) return -1;
  // Block types and divisors are read only in this case; otherwise both may be null.
  const bool divides = M == Member::Opt && !scanOrderOutput;
  if (!src || !dst || (divides && (!blockTypes || !fdct))) return -2;
  for (size_t i = 0; i < size_t(mbCount) * blocksPerMB; ++i, src += 64, dst += 64) {
    const LeeBlock f = forwardLee(src);
    const float *divisors = nullptr;
    // The types of one macroblock serve for all: with 8 blocks each, block 13 takes type 5 % 8.
    // Types 4 to 6 get the chroma divisors too.
    if (divides) divisors = blockTypes[i % blocksPerMB] == 1 ? fdct->lumaDivisors : fdct->chromaDivisors;
    for (int v = 0; v < 8; ++v)
      for (int u = 0; u < 8; ++u) {
        // Divisors are indexed by scan position, so divided coefficients leave in zigzag order
        // although scanOrderOutput is 0.
        const int k = ZigZagShort[8 * v + u];
        if (divides)
          dst[k] = divided(f[v][u], divisors[k]);
        else
          dst[scanOrderOutput ? k : 8 * u + BitReversal[8 * v]] = f[v][u];
      }
  }
  return 0;
}

template <Member M>
int ForwardDCT8<M>::ForwardDCT_Type2(const short *src, short *dst, unsigned short mbCount, const unsigned char *,
                                     const FDCTStruct *) {
  if (!parametersSet) return -1;
  if (!src || !dst) return -2;
  // Opt delivers zigzag order whatever scanOrderOutput says, and never divides.
  transformBlocks<8>(src, dst, size_t(mbCount) * blocksPerMB, scanOrderOutput || M == Member::Opt, 0);
  return 0;
}

template <int Depth, Member M>
int ForwardDCTDeep<Depth, M>::ForwardDCT(const short *src, short *dst, unsigned short mbCount, const unsigned char *,
                                         const FDCTStruct *) {
  if (!parametersSet) return -1;
  if (!src || !dst) return -2;
  transformBlocks<Depth>(src, dst, size_t(mbCount) * blocksPerMB, scanOrderOutput, M == Member::Opt ? 3 : 0);
  return 0;
}

// The member definitions are visible only here, so a further depth or member needs its own line to
// link.
template class ForwardDCT8<Member::Base>;
template class ForwardDCT8<Member::Opt>;
template class ForwardDCTDeep<10, Member::Base>;
template class ForwardDCTDeep<10, Member::Opt>;
template class ForwardDCTDeep<12, Member::Opt>;

}  // namespace transforms
