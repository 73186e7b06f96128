#pragma once

class IJobHandler;
class Job;

using _zelUID = unsigned;

// The jobs of one stage and the handlers that can run them. Used by one thread at a time; owns neither.
class IJobMgr {
 public:
  virtual ~IJobMgr() = default;

  virtual int SetCodecJob(Job **jobs, unsigned count) = 0;
  virtual int SetCodecJob(Job **jobs, unsigned count, unsigned *order) = 0;
  virtual int SetJobResources(IJobHandler **handlers, unsigned count) = 0;
  virtual int SetJobDependency(_zelUID id, unsigned job, unsigned dependency) = 0;
  virtual int SetJobDependencies(_zelUID id, unsigned job, unsigned *dependencies, unsigned count) = 0;
  virtual int Configure(_zelUID id) = 0;
  virtual int ClearJobs(int type) = 0;
  virtual int ClearResources(int type) = 0;
  virtual int ClearAlljobs() = 0;
  virtual int ClearAllResources() = 0;
  virtual int Clear() = 0;

  // Makes every job ready and every handler free.
  virtual int refresh() = 0;

  // Pairs the first ready job with the handler that has been free longest. Returns 1 when no job is ready; 0 with both
  // pointers null when no handler is free.
  virtual int GetNextJobAndResource(Job **job, IJobHandler **handler) = 0;
  // Frees the handler of a finished job.
  virtual int JobCompleted(Job *job, IJobHandler *handler) = 0;

  virtual void SetJobListMngErrorCode(int code) = 0;
  // Fills a buffer of at least 60 bytes and returns it.
  virtual char *GetJobListMngErrorString(char *text) = 0;
};
