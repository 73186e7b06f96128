/*
 * Measures what it costs to hand out work and wait for it, using jobs and tasks that do nothing.
 * runStage sends a list of jobs through a ThreadForeman, runPass adds tasks to a thread pool and
 * waits for them all. Both use as many pieces of work as threads, and count real time because the
 * work is done elsewhere.
 */
#include <benchmark/benchmark.h>

#include "ruk/thread_pool.h"
#include "threads/IJobHandler.h"
#include "threads/Job.h"
#include "threads/JobListMgr.h"
#include "threads/ThreadForeman.h"

namespace {

struct Handler : IJobHandler {
  // Marking the job as done is all the work there is.
  int doJob(Job *job) override { return job->SetJobStatus(JOB_STATUS_DONE); }
  int doJobCompletion(Job *) override { return 0; }
  int PrepareJob(Job *) override { return 0; }
  int SetJobType(int) override { return 0; }
  int GetJobType(int *) override { return 0; }
};

// An encoder's stage with one empty job per worker.
void runStage(benchmark::State &state) {
  const auto workers = static_cast<unsigned>(state.range(0));
  std::vector<Job> jobs(workers);
  std::vector<Handler> handlers(workers);
  JobListMgr list;
  for (unsigned i = 0; i < workers; ++i) {
    Job *job = &jobs[i];
    IJobHandler *handler = &handlers[i];
    list.SetCodecJob(&job, 1);
    list.SetJobResources(&handler, 1);
  }
  // Declared after the list, jobs and handlers, so it is destroyed before the things it points to.
  ThreadForeman foreman;
  foreman.SetNumOfThreads(workers);
  foreman.SetCodecJob(&list);
  for (auto _ : state) {
    // The previous pass left each job marked as done, so the list is refreshed before it is
    // executed again.
    list.refresh();
    if (foreman.ExecuteJob(ERROR_MODE_STOP, 0)) state.SkipWithError("a job failed");
  }
}
BENCHMARK(runStage)->Arg(1)->Arg(4)->Arg(8)->UseRealTime();

// A decoder's pass with one empty task per thread.
void runPass(benchmark::State &state) {
  const auto threads = static_cast<unsigned>(state.range(0));
  ruk::thread_pool pool;
  pool.set_threads(threads);
  std::vector<std::shared_ptr<ruk::thread_task>> tasks;
  for (auto _ : state) {
    // Drops the finished tasks of the previous pass but keeps the vector's memory.
    tasks.clear();
    for (unsigned i = 0; i < threads; ++i)
      tasks.push_back(pool.add_task([](void *argument) { return argument; }, nullptr));
    pool.wait_all(tasks);
  }
}
BENCHMARK(runPass)->Arg(1)->Arg(4)->Arg(8)->UseRealTime();

}  // namespace
