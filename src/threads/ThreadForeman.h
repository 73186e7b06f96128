#pragma once

#include <memory>
#include <vector>

#include "threads/ICodecWorkThread.h"
#include "threads/ISyncThreadForeman.h"
#include "threads/IThreadCallback.h"
#include "threads/TF_EventGroup.h"

class IJobHandler;
class Job;

// What a worker is given with each job.
struct ThreadJobParam {
  Job *job = nullptr;
  IJobHandler *handler = nullptr;
  dummy_GroupableEventObj_type *syncEvent = nullptr;  // set while the worker is idle
};

class ThreadForeman : public IThreadCallback, public ISyncThreadForeman {
 public:
  ThreadForeman();
  ThreadForeman(const ThreadForeman &) = delete;
  ThreadForeman &operator=(const ThreadForeman &) = delete;

  int DoThreadJob(void *param) override;
  int JobCompletion(void *param) override;

  int CreateThreads(unsigned count) override { return SetNumOfThreads(count); }
  // Ends the threads and keeps the workers; SetNumOfThreads gives them threads again.
  int DestroyThreads() override;
  // At most 255 workers. After a failure ExecuteJob returns -1 until a later call succeeds.
  int SetNumOfThreads(unsigned count) override;
  int GetNumOfThreads() override { return static_cast<int>(numThreads); }
  int SetCodecJob(IJobMgr *list) override;
  // Runs every job of the list, which the caller has refreshed: on the workers and, while all of them are busy, on the
  // calling thread, as many at a time as the list has handlers. Returns 0 when all jobs ended JOB_STATUS_DONE, else -1,
  // as it does without workers or handlers; either way none is running any more.
  int ExecuteJob(_ErrorMode_t_ mode, unsigned) override;
  int PrintDiagnosticError() override;

  int SetPriorityForThreads(int priority);

 private:
  enum class Outcome { DONE, FAILED, NOT_STARTED };

  void CreateSyncEvent(unsigned count);
  void CreateWorkerThreadObjects(unsigned count);
  Outcome HandOutJobs(_ErrorMode_t_ mode);
  ThreadJobParam *AwaitIdleThread();
  ThreadJobParam *AwaitEndOfJob();
  bool CollectJob(const ThreadJobParam &param);

  bool running = false;
  unsigned numThreads = 0;  // workers that have their threads
  IJobMgr *jobList = nullptr;
  OwnedEventGroup group{TF_CreateEventGroup(), TF_DestroyEventGroup};
  std::vector<ThreadJobParam> params;                      // one per worker, and the last for the calling thread
  std::vector<std::unique_ptr<ICodecWorkThread>> workers;  // last, so that their threads end first
};
