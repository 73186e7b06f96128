/*
 * Runs a thread that sleeps on two events and calls back for each piece of work. StartThread
 * stores the parameter and sets the start event; the thread then calls DoThreadJob, marks itself
 * free and reports through JobCompletion. WaitAndKill sets the kill event and joins the thread.
 * The callback must be set before the first start.
 */
#include "threads/WorkThread.h"

#include "threads/IThreadCallback.h"
#include "threads/Job.h"
#include "threads/TF_Thread.h"

namespace {

enum WorkerError { NOT_CREATED = -3, NOT_FREE_TO_CREATE = -4, NOT_FREE_TO_DELETE = -5, NOT_FREE_TO_START = -6 };

// Indexed by the negated code.
constexpr const char *WTErrorString[] = {
    "Worker Thread Succesful\t\t\t\t\t\t",
    "Worker Thread Error during memory allocation\t",
    "Worker Thread Error during Create Sync Event\t",
    "Worker Thread Error during Thread creation\t\t",
    "Worker Thread Error Thread Not free to create\t",
    "Worker Thread Error Thread Not free to delete\t",
    "Worker Thread Error Thread Not free to start new job",
};

}  // namespace

WorkThread::WorkThread()
    : killEvent(TF_AddEventToGroup(group.get(), false, false)),
      startEvent(TF_AddEventToGroup(group.get(), false, false)) {}

WorkThread::~WorkThread() { WaitAndKill(); }

int WorkThread::CreateThread(unsigned) {
  if (state != WORKER_NO_THREAD) return errorCode = NOT_FREE_TO_CREATE;
  // When a kill overtakes a start, the start event stays set, and a new thread would run the old
  // parameter again.
  TF_ResetEvent(killEvent);
  TF_ResetEvent(startEvent);
  thread = TF_CreateThread(ThreadProc, this);
  if (!thread) return errorCode = NOT_CREATED;
  state = WORKER_FREE;
  return 0;
}

int WorkThread::DestroyThread() {
  if (state == WORKER_NO_THREAD) return errorCode = NOT_FREE_TO_DELETE;
  WaitAndKill();
  state = WORKER_NO_THREAD;
  return 0;
}

void WorkThread::WaitAndKill() {
  TF_SetEvent(killEvent);
  TF_DestroyThread(thread);
  thread = nullptr;
}

int WorkThread::SetThreadCallback(IThreadCallback *newCallback) {
  callback = newCallback;
  return 0;
}

int WorkThread::StartThread(void *newParam) {
  if (state != WORKER_FREE) return errorCode = NOT_FREE_TO_START;
  state = WORKER_BUSY;
  param = newParam;
  // Set last, because the thread reads param as soon as it wakes.
  TF_SetEvent(startEvent);
  return 0;
}

int WorkThread::GetJobStatus() { return JOB_STATUS_DONE; }

// Only 0 and -3 to -6 are ever stored, so the index stays within the table. The -8 of
// SetPriorityForThread is returned but not kept.
const char *WorkThread::GetThreadErrorMessage() { return WTErrorString[-errorCode]; }

int WorkThread::SetPriorityForThread(int priority) {
  constexpr int refused = -8;
  return !thread || TF_SetThreadPriority(thread, priority) ? 0 : refused;
}

int WorkThread::ThreadProc(void *worker) {
  auto &self = *static_cast<WorkThread *>(worker);
  while (TF_WaitForAnyEvent(self.group.get()) == self.startEvent) {
    // Once free, the worker may be given its next work.
    void *const param = self.param;
    self.callback->DoThreadJob(param);
    // Free before the report, since JobCompletion lets the caller start this worker again at once
    // and StartThread refuses a busy one.
    self.state = WORKER_FREE;
    self.callback->JobCompletion(param);
  }
  return 0;
}
