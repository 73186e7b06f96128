#pragma once

#include <cstddef>
#include <vector>

#include "threads/IJobMgr.h"

class JobListMgr : public IJobMgr {
 public:
  int SetCodecJob(Job **newJobs, unsigned count) override;
  int SetJobResources(IJobHandler **handlers, unsigned count) override;
  int ClearAlljobs() override;
  int ClearAllResources() override;
  int Clear() override;
  int refresh() override;
  int GetNextJobAndResource(Job **job, IJobHandler **handler) override;
  int JobCompleted(Job *job, IJobHandler *handler) override;
  void SetJobListMngErrorCode(int code) override { errorCode = code; }
  char *GetJobListMngErrorString(char *text) override;

  // The jobs of a list are independent and of one type: there is nothing to order and nothing to select.
  int SetCodecJob(Job **, unsigned, unsigned *) override { return 0; }
  int SetJobDependency(_zelUID, unsigned, unsigned) override { return 0; }
  int SetJobDependencies(_zelUID, unsigned, unsigned *, unsigned) override { return 0; }
  int Configure(_zelUID) override { return 0; }
  int ClearJobs(int) override { return 0; }
  int ClearResources(int) override { return 0; }

 private:
  std::vector<Job *> jobs;
  size_t firstReady = 0;  // jobs before it are out until the next refresh: workers write their status
  std::vector<IJobHandler *> resources;
  std::vector<IJobHandler *> freeResources;  // free longest first
  std::vector<IJobHandler *> busyResources;
  int errorCode = 0;
};
