#pragma once

class IThreadCallback;

enum WorkThreadState : unsigned { WORKER_NO_THREAD = 0, WORKER_FREE = 1, WORKER_BUSY = 2 };

// A thread that sleeps until it is given work. Operations return 0 or one of the worker's error codes.
class ICodecWorkThread {
 public:
  virtual ~ICodecWorkThread() = default;

  virtual int CreateThread(unsigned id) = 0;
  virtual int DestroyThread() = 0;
  virtual int SetThreadCallback(IThreadCallback *callback) = 0;
  virtual int StartThread(void *param) = 0;
  virtual int ClearJob(unsigned id) = 0;
  virtual int GetState() = 0;
  virtual int GetJobStatus() = 0;
  virtual const char *GetThreadErrorMessage() = 0;
  virtual int SetPriorityForThread(int priority) = 0;
};
