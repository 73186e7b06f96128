#pragma once

class IJobMgr;

// What becomes of the jobs not yet handed out when one fails.
enum _ErrorMode_t_ { ERROR_MODE_STOP = 0, ERROR_MODE_CONTINUE = 2 };

// Runs the jobs of a list on worker threads while its caller waits.
class ISyncThreadForeman {
 public:
  virtual int CreateThreads(unsigned count) = 0;
  virtual int DestroyThreads() = 0;
  virtual int SetNumOfThreads(unsigned count) = 0;
  virtual int GetNumOfThreads() = 0;
  virtual int SetCodecJob(IJobMgr *list) = 0;
  virtual int ExecuteJob(_ErrorMode_t_ mode, unsigned) = 0;
  virtual int PrintDiagnosticError() = 0;

 protected:
  ~ISyncThreadForeman() = default;
};
