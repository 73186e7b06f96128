/*
 * Drives the pool from outside: tasks are plain functions with a pointer argument, queued by
 * add_task, run by the threads that set_threads obtained, and collected through wait_all, wait or
 * get. Shared atomic counters show how many tasks really ran. Tasks may be queued before there are
 * any threads, and waiting for them has to end even when one throws or the pool is destroyed
 * first.
 */
#include "ruk/thread_pool.h"

#include <gtest/gtest.h>

#include <atomic>
#include <future>
#include <stdexcept>
#include <string>

#include "threads/refused_threads.h"
#include "threads/stress.h"

namespace {

using Tasks = std::vector<std::shared_ptr<ruk::thread_task>>;

void *count(void *counter) {
  ++*static_cast<std::atomic<int> *>(counter);
  return counter;
}

void *fail(void *) { throw std::runtime_error("no luck"); }

void *waitFor(void *gate) {
  static_cast<std::shared_future<void> *>(gate)->wait();
  return nullptr;
}

TEST(ThreadPool, HoldsTheThreadsAskedForUpToItsLimit) {
  ruk::thread_pool pool;
  for (const auto &[asked, held] : std::vector<std::pair<unsigned long, unsigned long>>{
           {0, 0}, {4, 4}, {4, 4}, {48, 32}, {40, 32}, {3, 3}, {0, 0}, {4, 4}}) {
    EXPECT_EQ(pool.set_threads(asked), held);
    EXPECT_EQ(pool.num_threads(), held);
  }
  EXPECT_EQ(pool.add_threads(100), 1);
  // With 32 threads held, taking away 33 is refused and changes nothing, so taking away 30 leaves
  // 2.
  EXPECT_EQ(pool.sub_threads(33), 0);
  EXPECT_EQ(pool.sub_threads(30), 1);
  EXPECT_EQ(pool.num_threads(), 2u);
  EXPECT_GE(pool.num_cores(), 1);
}

TEST(ThreadPool, CountsOnlyThreadsThatExist) {
  ruk::thread_pool pool;
  threadsGranted = 2;
  EXPECT_EQ(pool.set_threads(4), 2u);
  // The limit is global to the program and has to be lifted again, or later tests would get no
  // threads.
  threadsGranted = -1;
  EXPECT_EQ(pool.set_threads(4), 4u);
}

TEST(ThreadPool, RunsTasksInOrder) {
  static std::string order;
  ruk::thread_pool pool;
  Tasks tasks;
  char names[] = "abc";
  for (char *name = names; *name; ++name)
    tasks.push_back(pool.add_task(
        [](void *name) {
          order += *static_cast<char *>(name);
          return name;
        },
        name));
  // All three tasks are queued before the only worker exists, so the order seen is that of the
  // queue.
  pool.set_threads(1);
  EXPECT_EQ(pool.wait_all(tasks), 1);
  EXPECT_EQ(order, "abc");
  EXPECT_EQ(tasks[1]->get(), names + 1);
}

TEST(ThreadPool, WaitsForEveryTaskBeforeItReportsAFailure) {
  ruk::thread_pool pool;
  pool.set_threads(2);
  std::atomic<int> ran = 0;
  Tasks none, missing{nullptr, pool.add_task(count, &ran)};
  EXPECT_EQ(pool.wait_all(none), 1);
  EXPECT_EQ(pool.wait_all(missing), 0);
  EXPECT_EQ(ran, 1);

  Tasks failing{pool.add_task(fail, nullptr)};
  while (failing.size() < 100) failing.push_back(pool.add_task(count, &ran));
  EXPECT_THROW(pool.wait_all(failing), std::runtime_error);
  // One task ran above and 99 follow the failing one, so 100 shows that wait_all throws only after
  // the whole batch has finished.
  EXPECT_EQ(ran, 100);
  EXPECT_THROW(failing[0]->get(), std::runtime_error);
}

TEST(ThreadPool, RunsNothingAfterItsEnd) {
  std::promise<void> open;
  std::shared_future<void> gate = open.get_future();
  std::atomic<int> ran = 0;
  Tasks tasks;
  // The opener, the gate and the counter are declared outside the block because the pool may be
  // destroyed while its first task still waits for the gate.
  std::thread opener;
  {
    ruk::thread_pool pool;
    pool.set_threads(1);
    tasks = {pool.add_task(waitFor, &gate), pool.add_task(count, &ran)};
    opener = std::thread([&] {
      std::this_thread::sleep_for(std::chrono::milliseconds(20));
      open.set_value();
    });
  }
  EXPECT_LE(ran, 1);
  const int ranBefore = ran;
  for (const auto &task : tasks) EXPECT_EQ(task->wait(), 1);
  EXPECT_EQ(ran, ranBefore);
  opener.join();
}

// Frames of tasks, as a decoder queues them, with failures among them and the pool resized between frames.
TEST(ThreadPool, SurvivesManySmallTasks) {
  constexpr int perFrame = 40;
  ruk::thread_pool pool;
  std::atomic<int> ran = 0;
  int failures = 0;
  const int frames = stressJobs() / perFrame;
  for (int frame = 0; frame < frames; ++frame) {
    if (frame % 1000 == 0) pool.set_threads(1 + frame / 1000 % 8);
    Tasks tasks;
    // A frame has at most one failing task, and only if frame % 100 is below 40, so counting
    // failed frames counts failed tasks: 2500 frames give 1000 failures and 99000 counted tasks.
    for (int i = 0; i < perFrame; ++i) tasks.push_back(pool.add_task(i == frame % 100 ? fail : count, &ran));
    try {
      pool.wait_all(tasks);
    } catch (const std::runtime_error &) {
      ++failures;
    }
  }
  EXPECT_EQ(ran + failures, frames * perFrame);
  EXPECT_GT(failures, 0);
}

TEST(ThreadPool, ServesTheWholeProcessOnRequest) {
  EXPECT_EQ(ruk::threadpool(), nullptr);
  EXPECT_EQ(ruk::threadpool_init(), 0);
  EXPECT_EQ(ruk::threadpool_init(), 1);
  EXPECT_EQ(ruk::threadpool()->num_threads(), 0u);
  ruk::threadpool_deinit();
  EXPECT_EQ(ruk::threadpool(), nullptr);
}

}  // namespace
