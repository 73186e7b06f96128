/*
 * Declares a worker that owns one thread and the two events that steer it, and that is at any time
 * without a thread, free or busy. The worker's own thread reads the callback and the parameter and
 * writes only the state, which is atomic because the controlling thread checks it before each
 * start.
 */
#pragma once

#include <atomic>

#include "threads/ICodecWorkThread.h"
#include "threads/TF_EventGroup.h"

class WorkThread : public ICodecWorkThread {
 public:
  WorkThread();
  WorkThread(const WorkThread &) = delete;
  WorkThread &operator=(const WorkThread &) = delete;
  ~WorkThread() override;

  int CreateThread(unsigned id) override;
  int DestroyThread() override;
  int SetThreadCallback(IThreadCallback *newCallback) override;
  int StartThread(void *newParam) override;
  int ClearJob(unsigned) override { return 0; }
  int GetState() override { return state; }
  int GetJobStatus() override;
  const char *GetThreadErrorMessage() override;
  int SetPriorityForThread(int priority) override;

  // Ends the thread after the work it is doing.
  void WaitAndKill();

 private:
  static int ThreadProc(void *worker);

  OwnedEventGroup group{TF_CreateEventGroup(), TF_DestroyEventGroup};
  dummy_GroupableEventObj_type *killEvent;  // added first, so it wins over startEvent
  dummy_GroupableEventObj_type *startEvent;
  IThreadCallback *callback = nullptr;
  void *param = nullptr;
  void *thread = nullptr;
  std::atomic<WorkThreadState> state = WORKER_NO_THREAD;
  // Code of the last failure; a later success doesn't clear it.
  int errorCode = 0;
};
