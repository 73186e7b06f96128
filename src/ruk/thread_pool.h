#pragma once

#include <array>
#include <condition_variable>
#include <exception>
#include <memory>
#include <mutex>
#include <vector>

namespace ruk {

// One call queued on a thread_pool.
class thread_task {
 public:
  thread_task(void *(*function)(void *), void *argument) : function(function), argument(argument) {}

  // Returns 1 once the task has run, or was dropped by a pool that ended first.
  int wait();
  // Waits, then returns what the function returned or throws what it threw.
  void *get();

 private:
  friend class thread_pool;

  void restart(void *(*newFunction)(void *), void *newArgument);
  void run();
  void finish(void *value, std::exception_ptr error);

  void *(*function)(void *);
  void *argument;
  void *result = nullptr;
  std::exception_ptr failure;
  bool done = false;
  std::mutex mutex;  // guards result, failure and done
  std::condition_variable condition;
  std::shared_ptr<thread_task> next;  // in the pool's queue
};

struct thread_wrapper;

// A fixed set of threads that take tasks from one first-in-first-out queue. One thread at a time may control a pool.
class thread_pool {
 public:
  static constexpr unsigned long max_threads = 32;

  thread_pool();
  thread_pool(const thread_pool &) = delete;
  thread_pool &operator=(const thread_pool &) = delete;
  // Running tasks end first; tasks still queued are marked done without running.
  ~thread_pool();

  // Makes the pool hold min(n, max_threads) threads and returns how many it holds then: fewer when the system refuses
  // more. Removed threads finish the task they run.
  unsigned long set_threads(unsigned long n);
  int add_threads(unsigned long n);
  int sub_threads(unsigned long n);
  unsigned long num_threads() const { return workers.size(); }
  static long num_cores();

  std::shared_ptr<thread_task> add_task(void *(*function)(void *), void *argument);

  // Waits for every task, then throws what the first failed one threw. Returns 1, or 0 when a handle was empty.
  int wait_all(std::vector<std::shared_ptr<thread_task>> &tasks);

 private:
  void thread_main(const thread_wrapper &worker);
  void stop_threads(unsigned long keep);
  std::shared_ptr<thread_task> take_first();

  std::mutex mutex;  // guards the queue and every worker's stop flag
  std::condition_variable condition;
  std::shared_ptr<thread_task> first;
  thread_task *last = nullptr;
  std::vector<std::unique_ptr<thread_wrapper>> workers;  // oldest first

  // Tasks to use again: a frame queues at most one per thread, so those of the frame before last are free.
  std::array<std::shared_ptr<thread_task>, 2 * max_threads> made;
  size_t nextMade = 0;
};

// The process-wide pool: null until threadpool_init has made it (0 made, 1 existed already, -1 no memory).
thread_pool *threadpool();
int threadpool_init();
void threadpool_deinit();

}  // namespace ruk
