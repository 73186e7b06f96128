/*
 * Runs queued function calls on a set of worker threads. add_task links a task to the end of the
 * queue and wakes a worker, which unlinks it, runs it outside the pool's lock and marks it done,
 * so that wait and get return. Each task has a mutex of its own for its outcome, apart from the
 * pool's.
 */
#include "ruk/thread_pool.h"

#include <unistd.h>

#include <algorithm>
#include <new>
#include <system_error>
#include <thread>
#include <utility>

namespace ruk {

int thread_task::wait() {
  std::unique_lock lock(mutex);
  condition.wait(lock, [this] { return done; });
  return 1;
}

void *thread_task::get() {
  wait();
  if (failure) std::rethrow_exception(failure);
  return result;
}

void thread_task::restart(void *(*newFunction)(void *), void *newArgument) {
  std::lock_guard lock(mutex);
  function = newFunction;
  argument = newArgument;
  result = nullptr;
  failure = nullptr;
  done = false;
}

void thread_task::run() {
  void *value = nullptr;
  std::exception_ptr error;
  try {
    value = function(argument);
  } catch (...) {
    error = std::current_exception();
  }
  finish(value, std::move(error));
}

// The caller must hold a reference to the task, since a waiter may drop its own before notify_all
// is reached.
void thread_task::finish(void *value, std::exception_ptr error) {
  {
    std::lock_guard lock(mutex);
    result = value;
    failure = std::move(error);
    done = true;
  }
  condition.notify_all();
}

struct thread_wrapper {
  bool stop = false;
  std::thread thread;
};

// With room for the maximum, push_back in set_threads never reallocates, which could throw while
// the new thread runs.
thread_pool::thread_pool() { workers.reserve(max_threads); }

thread_pool::~thread_pool() {
  stop_threads(0);
  while (const auto task = take_first()) task->finish(nullptr, nullptr);
}

void thread_pool::thread_main(const thread_wrapper &worker) {
  for (;;) {
    std::unique_lock lock(mutex);
    // The stop flag wins over a filled queue, so a removed worker leaves waiting tasks to the
    // others.
    condition.wait(lock, [&] { return worker.stop || first; });
    if (worker.stop) return;
    const auto task = take_first();
    lock.unlock();
    task->run();
  }
}

// Needs the mutex, or a pool without threads. last must become null with the last task, because
// add_task reads it to tell an empty queue.
std::shared_ptr<thread_task> thread_pool::take_first() {
  auto task = std::move(first);
  if (task) first = std::move(task->next);
  if (!first) last = nullptr;
  return task;
}

unsigned long thread_pool::set_threads(unsigned long n) {
  n = std::min(n, max_threads);
  if (n < workers.size()) stop_threads(n);
  while (workers.size() < n) {
    auto worker = std::make_unique<thread_wrapper>();
    try {
      worker->thread = std::thread(&thread_pool::thread_main, this, std::cref(*worker));
    } catch (const std::system_error &) {
      break;
    }
    workers.push_back(std::move(worker));
  }
  return workers.size();
}

void thread_pool::stop_threads(unsigned long keep) {
  {
    std::lock_guard lock(mutex);
    for (auto i = keep; i < workers.size(); ++i) workers[i]->stop = true;
  }
  condition.notify_all();
  // Joined without the lock, which a worker needs to see its flag and leave.
  for (auto i = keep; i < workers.size(); ++i) workers[i]->thread.join();
  workers.resize(keep);
}

int thread_pool::add_threads(unsigned long n) {
  set_threads(workers.size() + std::min(n, max_threads));
  return 1;
}

int thread_pool::sub_threads(unsigned long n) {
  if (n > workers.size()) return 0;
  stop_threads(workers.size() - n);
  return 1;
}

long thread_pool::num_cores() { return sysconf(_SC_NPROCESSORS_ONLN); }

std::shared_ptr<thread_task> thread_pool::add_task(void *(*function)(void *), void *argument) {
  std::shared_ptr<thread_task> task;
  {
    std::lock_guard lock(mutex);
    auto &reused = made[nextMade++ % made.size()];
    // A count of 1 means that no queue, worker or caller holds the task any more. Otherwise a new
    // one takes its place in the ring.
    if (reused && reused.use_count() == 1)
      reused->restart(function, argument);
    else
      reused = std::make_shared<thread_task>(function, argument);
    task = reused;
    (last ? last->next : first) = task;
    last = task.get();
  }
  condition.notify_one();
  return task;
}

int thread_pool::wait_all(std::vector<std::shared_ptr<thread_task>> &tasks) {
  bool complete = true;
  std::exception_ptr failure;
  for (const auto &task : tasks) {
    if (!task) {
      complete = false;
      continue;
    }
    // Nothing is thrown before the last task has ended, so none still uses its argument when the
    // caller unwinds.
    task->wait();
    if (!failure) failure = task->failure;
  }
  if (failure) std::rethrow_exception(failure);
  return complete;
}

namespace {
std::unique_ptr<thread_pool> processPool;
}

thread_pool *threadpool() { return processPool.get(); }

int threadpool_init() {
  if (processPool) return 1;
  processPool.reset(new (std::nothrow) thread_pool);
  return processPool ? 0 : -1;
}

void threadpool_deinit() { processPool.reset(); }

}  // namespace ruk
