/*
 * Runs lists of jobs with planned outcomes through a ThreadForeman and compares its result, the
 * job errors and the number of jobs run with the plan. A Stage owns the jobs, the handlers and the
 * list that points to them; its run method refreshes the list, hands it to the foreman and
 * executes it, so one stage can be run many times. Handler acts out the fate stored in a job's
 * identifier. Further tests change or withhold threads between runs.
 */
#include "threads/ThreadForeman.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <stdexcept>

#include "kro.h"
#include "threads/IJobHandler.h"
#include "threads/Job.h"
#include "threads/JobListMgr.h"
#include "threads/WorkThread.h"
#include "threads/refused_threads.h"
#include "threads/stress.h"

namespace {

enum Fate { SUCCEEDS, FAILS, THROWS, REFUSED };

struct Handler : IJobHandler {
  int doJob(Job *job) override {
    ++running;
    ++ran;
    const int fate = job->GetJobIdentifier();
    // The throw skips the decrement below, so the counter is lowered first; otherwise the check in
    // Stage::run would fail.
    if (fate == THROWS) --running, throw std::runtime_error("thrown");
    // A failure is told through the job's status, since doJob returns 0 either way.
    job->SetJobStatus(fate == FAILS ? JOB_STATUS_FAILED : JOB_STATUS_DONE);
    if (fate == FAILS) job->SetJobError(-3);
    --running;
    return 0;
  }
  int PrepareJob(Job *job) override { return job->GetJobIdentifier() == REFUSED; }
  int doJobCompletion(Job *) override { return 0; }
  int SetJobType(int) override { return 0; }
  int GetJobType(int *) override { return 0; }

  // Both counters are shared by all handlers, whatever their stage, so Stage::run has to clear the
  // second before it starts.
  static inline std::atomic<int> running = 0;
  static inline std::atomic<int> ran = 0;
};

// A list of jobs, each with its fate, and handlers: unless told, for 8 workers and the calling thread.
struct Stage {
  // The list is given the addresses of elements, so both vectors get their full size first and
  // must not grow later.
  explicit Stage(const std::vector<Fate> &fates, size_t handlerCount = 9) : jobs(fates.size()), handlers(handlerCount) {
    for (size_t i = 0; i < jobs.size(); ++i) {
      Job *job = &jobs[i];
      job->SetJobIdentifier(fates[i]);
      list.SetCodecJob(&job, 1);
    }
    for (IJobHandler &handler : handlers) {
      IJobHandler *pointer = &handler;
      list.SetJobResources(&pointer, 1);
    }
  }

  int run(ThreadForeman &foreman, _ErrorMode_t_ mode = ERROR_MODE_STOP) {
    Handler::ran = 0;
    list.refresh();
    EXPECT_EQ(foreman.SetCodecJob(&list), 0);
    const int result = foreman.ExecuteJob(mode, 0);
    // By the time ExecuteJob returns, no handler may still be at work, even after a failure or an
    // exception.
    EXPECT_EQ(Handler::running, 0);
    return result;
  }

  std::vector<Job> jobs;
  std::vector<Handler> handlers;
  JobListMgr list;
};

TEST(ThreadForeman, RunsEveryJobOnceAndReportsFailures) {
  struct Case {
    std::vector<Fate> fates;
    _ErrorMode_t_ mode;
    // The least and most jobs run differ where timing decides: once a job fails in stop mode, the
    // other three may or may not have been started.
    int result, error, leastRun, mostRun;
    size_t handlers = 9;
  };
  const Case cases[] = {
      {{}, ERROR_MODE_STOP, 0, 0, 0, 0},
      {std::vector(100, SUCCEEDS), ERROR_MODE_STOP, 0, 0, 100, 100},
      {{FAILS}, ERROR_MODE_STOP, -1, -3, 1, 1},
      {{THROWS}, ERROR_MODE_STOP, -1, KRO_ERROR_EXCEPTION, 1, 1},
      {{FAILS, SUCCEEDS, SUCCEEDS, SUCCEEDS}, ERROR_MODE_STOP, -1, -3, 1, 4},
      {{FAILS, SUCCEEDS, SUCCEEDS, SUCCEEDS}, ERROR_MODE_CONTINUE, -1, -3, 4, 4},
      {std::vector(100, SUCCEEDS), ERROR_MODE_STOP, 0, 0, 100, 100, 2},
      {std::vector(100, SUCCEEDS), ERROR_MODE_STOP, 0, 0, 100, 100, 1},
      {{SUCCEEDS}, ERROR_MODE_STOP, -1, 0, 0, 0, 0},
      {{FAILS, SUCCEEDS}, ERROR_MODE_CONTINUE, -1, -3, 1, 1, 1},  // a failed job keeps its handler
  };
  // One foreman serves all cases, so each case also shows that the failures before it do not
  // affect later runs.
  ThreadForeman foreman;
  ASSERT_EQ(foreman.SetNumOfThreads(2), 0);
  for (const Case &c : cases) {
    Stage stage(c.fates, c.handlers);
    EXPECT_EQ(stage.run(foreman, c.mode), c.result);
    EXPECT_EQ(stage.jobs.empty() ? 0 : stage.jobs[0].GetJobError(), c.error);
    EXPECT_GE(Handler::ran, c.leastRun);
    EXPECT_LE(Handler::ran, c.mostRun);
  }
}

TEST(ThreadForeman, ListsWhatKeptAJobFromStarting) {
  Stage stage({SUCCEEDS, SUCCEEDS, REFUSED, SUCCEEDS});
  ThreadForeman foreman;
  ASSERT_EQ(foreman.SetNumOfThreads(2), 0);
  testing::internal::CaptureStdout();
  EXPECT_EQ(stage.run(foreman), -1);
  EXPECT_NE(testing::internal::GetCapturedStdout().find("Thread Index = 1, Job Status Worker Thread Succesful"),
            std::string::npos);
  // The two jobs before the refused one still run, the one after it does not, and the refused job
  // stays marked as taken.
  EXPECT_EQ(Handler::ran, 2);
  EXPECT_EQ(stage.jobs[2].GetJobStatus(), JOB_STATUS_TAKEN);

  EXPECT_EQ(foreman.DestroyThreads(), 0);
  testing::internal::CaptureStdout();
  EXPECT_EQ(stage.run(foreman), -1);
  EXPECT_NE(testing::internal::GetCapturedStdout().find("0, Job Status Worker Thread Error Thread Not free to start"),
            std::string::npos);
}

TEST(ThreadForeman, WorksAgainAfterAnyChangeOfItsThreads) {
  Stage stage(std::vector(50, SUCCEEDS));
  ThreadForeman foreman;
  EXPECT_EQ(stage.run(foreman), -1);
  for (const unsigned threads : {4, 0, 4, 1, 8}) {
    EXPECT_EQ(foreman.SetNumOfThreads(threads), 0);
    EXPECT_EQ(foreman.GetNumOfThreads(), static_cast<int>(threads));
    EXPECT_EQ(stage.run(foreman), threads ? 0 : -1);
  }
  EXPECT_EQ(foreman.DestroyThreads(), 0);
  EXPECT_EQ(foreman.DestroyThreads(), -5);
  EXPECT_EQ(foreman.CreateThreads(4), 0);
  EXPECT_EQ(foreman.SetPriorityForThreads(1), 0);
  EXPECT_EQ(stage.run(foreman), 0);

  threadsGranted = 2;
  // Only two of the eight threads are granted. The foreman reports an error and cannot run the
  // stage until its threads are set anew.
  EXPECT_EQ(foreman.SetNumOfThreads(8), -3);
  threadsGranted = -1;
  EXPECT_EQ(stage.run(foreman), -1);
  EXPECT_EQ(foreman.SetNumOfThreads(8), 0);
  EXPECT_EQ(stage.run(foreman), 0);
  EXPECT_EQ(foreman.SetNumOfThreads(256), -1);
}

TEST(ThreadForeman, TakesNoChangeWhileItRuns) {
  struct Meddler : Handler {
    int PrepareJob(Job *) override {
      // PrepareJob is called during ExecuteJob of this same foreman, so these three calls arrive
      // in the middle of a run and must be refused with -1.
      results = {foreman.SetNumOfThreads(2), foreman.DestroyThreads(), foreman.SetCodecJob(nullptr)};
      return 0;
    }
    ThreadForeman foreman;
    std::vector<int> results;
  } meddler;
  Stage stage({SUCCEEDS}, 0);
  IJobHandler *handler = &meddler;
  stage.list.SetJobResources(&handler, 1);
  ASSERT_EQ(meddler.foreman.SetNumOfThreads(1), 0);
  EXPECT_EQ(stage.run(meddler.foreman), 0);
  EXPECT_EQ(meddler.results, std::vector(3, -1));
}

TEST(WorkThread, HasOneThreadAtMost) {
  WorkThread worker;
  ASSERT_EQ(worker.CreateThread(0), 0);
  // A worker refuses a second thread and stays usable with its first, which DestroyThread then
  // ends.
  EXPECT_EQ(worker.CreateThread(0), -4);
  EXPECT_STREQ(worker.GetThreadErrorMessage(), "Worker Thread Error Thread Not free to create\t");
  EXPECT_EQ(worker.ClearJob(0), 0);
  EXPECT_EQ(worker.GetJobStatus(), JOB_STATUS_DONE);
  EXPECT_EQ(worker.GetState(), WORKER_FREE);
  EXPECT_EQ(worker.DestroyThread(), 0);
  EXPECT_EQ(worker.GetState(), WORKER_NO_THREAD);
}

// Stages as an encoder runs them, one job per worker, with a failure now and then.
TEST(ThreadForeman, SurvivesManySmallJobs) {
  constexpr unsigned workers = 4;
  Stage good(std::vector(workers, SUCCEEDS)), bad({SUCCEEDS, FAILS, THROWS, SUCCEEDS});
  ThreadForeman foreman;
  ASSERT_EQ(foreman.SetNumOfThreads(workers), 0);
  for (int i = 0; i < stressJobs() / static_cast<int>(workers); ++i) {
    // Every tenth run uses the bad stage, and the good run that follows must succeed with the same
    // threads.
    const bool fails = i % 10 == 9;
    ASSERT_EQ((fails ? bad : good).run(foreman), fails ? -1 : 0);
  }
}

}  // namespace
