#pragma once
#include <sched.h>
#include <smmintrin.h>

#include <atomic>
#include <chrono>
#include <cstdint>
#include <vector>

#include "Common/types/status.h"

namespace encoder {

// Steps that several threads take together, one after another. Each step consists of pieces, which any thread can do;
// a thread goes on to the next step when all of them are done. So nobody waits for a thread that has harder pieces, or
// that comes late.
class SharedSteps {
 public:
  static constexpr int mostSteps = 8;

  void resize(uint32_t threadCount, uint32_t mostPieces) {
    threads = threadCount;
    cpu_set_t cores;
    const bool coreEach = !sched_getaffinity(0, sizeof cores, &cores) && threads <= uint32_t(CPU_COUNT(&cores));
    patience = std::chrono::microseconds(coreEach ? 200 : 0);
    taken = std::vector<std::atomic<uint8_t>>(mostPieces);
  }

  // Before the first thread arrives.
  void restart() {
    for (std::atomic<uint8_t> &steps : taken) steps.store(0, std::memory_order_relaxed);
    for (std::atomic<uint32_t> &pieces : done) pieces = 0;
    failure = KRO_SUCCESS;
  }

  // Calls work(piece), which returns 0 or a status, for pieces that no other thread has taken. After a failure those
  // that are left are passed over. Every thread begins at a place of its own, the same in every step: there its caches
  // hold what it wrote before.
  template <class Work>
  void take(int step, uint32_t thread, uint32_t pieces, Work work) {
    const uint32_t first = thread * pieces / threads;
    const auto bit = uint8_t(1 << step);
    uint32_t mine = 0;
    for (uint32_t i = 0; i < pieces; ++i) {
      const uint32_t piece = first + i < pieces ? first + i : first + i - pieces;
      if (taken[piece] & bit || taken[piece].fetch_or(bit) & bit) continue;
      if (!failure) perform(work, piece);
      ++mine;
    }
    if (mine && (done[step] += mine) == pieces) done[step].notify_all();

    // Others are on their last piece, which takes less time than to sleep and wake up, unless they need this core.
    using std::chrono::steady_clock;
    for (const auto until = steady_clock::now() + patience; done[step] < pieces && steady_clock::now() < until;)
      _mm_pause();
    for (uint32_t before; (before = done[step]) < pieces;) done[step].wait(before);
  }

  // 0, or the status of a piece that failed.
  int status() const { return failure; }

 private:
  template <class Work>
  void perform(Work &work, uint32_t piece) {
    int status = KRO_ERROR_EXCEPTION;
    try {
      status = work(piece);
    } catch (...) {
    }
    if (status) failure = status;
  }

  uint32_t threads = 1;
  std::chrono::microseconds patience{};
  std::vector<std::atomic<uint8_t>> taken;  // by piece, a bit for every step
  std::atomic<uint32_t> done[mostSteps];    // pieces
  std::atomic<int> failure;
};

}  // namespace encoder
