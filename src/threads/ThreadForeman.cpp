/*
 * Spreads the jobs of a list over worker threads and, when none is idle, the calling thread.
 * Worker i shares params[i] with the caller, and the entry's event is the hand-over: reset before
 * the worker starts, set once it is through. For each job HandOutJobs takes an idle entry, gives
 * that entry's last job back, fetches and prepares the next one on the calling thread, and starts
 * it. The number of threads and the list must be set before ExecuteJob.
 */
#include "threads/ThreadForeman.h"

#include <algorithm>
#include <cstdio>
#include <exception>
#include <new>

#include "kro.h"
#include "threads/IJobHandler.h"
#include "threads/IJobMgr.h"
#include "threads/Job.h"
#include "threads/WorkThread.h"

namespace {

constexpr unsigned maxWorkers = 255;

void failJob(Job &job, const char *reason) {
  job.SetJobStatus(JOB_STATUS_FAILED);
  job.SetJobError(KRO_ERROR_EXCEPTION);
  job.SetJobErrorString(reason);
}

}  // namespace

ThreadForeman::ThreadForeman() { CreateSyncEvent(0); }

int ThreadForeman::SetNumOfThreads(unsigned count) {
  if (running || count > maxWorkers) return -1;
  // Counts the workers that have a thread. If the third of four gets none, 2 stays here against 4
  // workers, and ExecuteJob refuses to run.
  numThreads = 0;
  try {
    CreateSyncEvent(count);
    CreateWorkerThreadObjects(count);
  } catch (const std::bad_alloc &) {
    return -1;
  }
  for (const auto &worker : workers) {
    if (worker->GetState() == WORKER_NO_THREAD) {
      worker->SetThreadCallback(this);
      if (const int error = worker->CreateThread(numThreads)) return error;
    }
    ++numThreads;
  }
  return 0;
}

void ThreadForeman::CreateSyncEvent(unsigned count) {
  for (const auto &param : params) TF_RemoveEventFromGroup(param.syncEvent);
  params.clear();
  // The calling thread's event is set and comes last, so that it is found when no worker is idle.
  params.reserve(count + 1);
  while (params.size() <= count) params.push_back({nullptr, nullptr, TF_AddEventToGroup(group.get(), true, true)});
}

void ThreadForeman::CreateWorkerThreadObjects(unsigned count) {
  if (count < workers.size()) workers.resize(count);
  while (workers.size() < count) workers.push_back(std::make_unique<WorkThread>());
}

int ThreadForeman::DestroyThreads() {
  if (running) return -1;
  for (const auto &worker : workers)
    if (const int error = worker->DestroyThread()) return error;
  return 0;
}

int ThreadForeman::SetPriorityForThreads(int priority) {
  for (const auto &worker : workers)
    if (worker->SetPriorityForThread(priority)) break;
  return 0;
}

int ThreadForeman::SetCodecJob(IJobMgr *list) {
  if (running) return -1;
  jobList = list;
  return 0;
}

int ThreadForeman::ExecuteJob(_ErrorMode_t_ mode, unsigned) {
  if (numThreads == 0 || numThreads != workers.size() || !jobList) return -1;
  running = true;
  Outcome outcome = Outcome::FAILED;
  try {
    outcome = HandOutJobs(mode);
  } catch (...) {
    // Workers may still be busy: the run ends below like any other that failed.
  }
  // Busy workers hold pointers to their entries and jobs, so the call must not return before they
  // are through, however the run went.
  TF_WaitForAllEvents(group.get());
  if (outcome == Outcome::NOT_STARTED) PrintDiagnosticError();
  running = false;
  return outcome == Outcome::DONE ? 0 : -1;
}

ThreadForeman::Outcome ThreadForeman::HandOutJobs(_ErrorMode_t_ mode) {
  for (auto &param : params) param.job = nullptr;
  bool allDone = true;
  for (bool lacksHandler = false;;) {
    ThreadJobParam *const param = lacksHandler ? AwaitEndOfJob() : AwaitIdleThread();
    // No handler is free and no entry holds one, so a wait would never end.
    if (!param) return Outcome::FAILED;
    allDone &= CollectJob(*param);
    if (!allDone && mode != ERROR_MODE_CONTINUE) return Outcome::FAILED;

    // A non-zero answer ends the list. Success with a null job means that no handler is free: the
    // next round must then wait for a job to end, not just for an idle thread.
    if (jobList->GetNextJobAndResource(&param->job, &param->handler)) break;
    lacksHandler = !param->job;
    if (lacksHandler) continue;
    if (param->handler->PrepareJob(param->job)) return Outcome::NOT_STARTED;

    if (param == &params.back()) {
      DoThreadJob(param);
      continue;
    }
    // Reset before the start, as a quick worker could otherwise set the event first and the reset
    // would wipe out its end.
    TF_ResetEvent(param->syncEvent);
    if (workers[param - params.data()]->StartThread(param)) {
      // No worker will set it now, and the wait for all events would hang.
      TF_SetEvent(param->syncEvent);
      return Outcome::NOT_STARTED;
    }
  }
  TF_WaitForAllEvents(group.get());
  for (const auto &param : params) allDone &= CollectJob(param);
  return allDone ? Outcome::DONE : Outcome::FAILED;
}

ThreadJobParam *ThreadForeman::AwaitIdleThread() {
  // The events are in the order of params and stay set after the wait. When workers 1 and 2 of 0
  // to 2 are idle, this finds params[1].
  const auto *idle = TF_WaitForAnyEvent(group.get());
  return &*std::ranges::find(params, idle, &ThreadJobParam::syncEvent);
}

// Passes over the threads that hold no job, and so no handler. Null when none holds one.
ThreadJobParam *ThreadForeman::AwaitEndOfJob() {
  if (std::ranges::none_of(params, &ThreadJobParam::job)) return nullptr;
  // Threads without a job would end the wait at once with nothing to give back, so their events
  // are reset for its length. They must be set again afterwards, or a wait for all events would
  // hang.
  for (const auto &param : params)
    if (!param.job) TF_ResetEvent(param.syncEvent);
  ThreadJobParam *const ended = AwaitIdleThread();
  for (const auto &param : params)
    if (!param.job) TF_SetEvent(param.syncEvent);
  return ended;
}

// Gives the handler of a worker's last job back to the list; false when that job failed.
bool ThreadForeman::CollectJob(const ThreadJobParam &param) {
  if (!param.job) return true;
  if (param.job->GetJobStatus() != JOB_STATUS_DONE) return false;
  jobList->JobCompleted(param.job, param.handler);
  return true;
}

int ThreadForeman::DoThreadJob(void *param) {
  const auto &work = *static_cast<ThreadJobParam *>(param);
  // An exception that left a worker's thread function would end the process. It becomes a failed
  // status instead, which CollectJob finds later.
  try {
    work.handler->doJob(work.job);
  } catch (const std::exception &failure) {
    failJob(*work.job, failure.what());
  } catch (...) {
    failJob(*work.job, "Unknown exception");
  }
  return 0;
}

int ThreadForeman::JobCompletion(void *param) {
  TF_SetEvent(static_cast<ThreadJobParam *>(param)->syncEvent);
  return 0;
}

int ThreadForeman::PrintDiagnosticError() {
  constexpr const char *line = "Thread Index = %d, Job Status %s \n";
  char text[256];
  std::printf("Job Parameter Error :\n");
  for (size_t i = 0; i < params.size(); ++i) {
    if (!params[i].job) continue;
    params[i].job->GetJobErrorString(text);
    std::printf(line, static_cast<int>(i), text);
  }
  std::printf("Worker Thread Errors :\n");
  for (size_t i = 0; i < workers.size(); ++i)
    std::printf(line, static_cast<int>(i), workers[i]->GetThreadErrorMessage());
  std::printf("Job List Manager Error's :\n");
  if (jobList) std::printf("%s\n", jobList->GetJobListMngErrorString(text));
  return 0;
}
