/*
 * Hands out the jobs of a stage in the order they were added, each paired with a free handler.
 * GetNextJobAndResource moves a handler from the free list to the busy one, and JobCompleted moves
 * it back. refresh puts jobs and handlers back to the start for another run.
 */
#include "threads/JobListMgr.h"

#include <algorithm>
#include <cstring>
#include <iterator>

#include "threads/Job.h"

namespace {

enum ListError { NO_HANDLER = 0, NO_JOB = 1 };

constexpr const char *ErrorString1[] = {
    "Job Handler List Is Empty\t\t ",
    "Job Parameter List Is Empty\t ",
};

}  // namespace

int JobListMgr::SetCodecJob(Job **newJobs, unsigned count) {
  jobs.insert(jobs.end(), newJobs, newJobs + count);
  return 0;
}

int JobListMgr::SetJobResources(IJobHandler **handlers, unsigned count) {
  resources.insert(resources.end(), handlers, handlers + count);
  freeResources.insert(freeResources.end(), handlers, handlers + count);
  // A handler is busy at most once, so push_back in GetNextJobAndResource has room without
  // allocating.
  busyResources.reserve(resources.size());
  return 0;
}

int JobListMgr::ClearAlljobs() {
  jobs.clear();
  firstReady = 0;
  return 0;
}

int JobListMgr::ClearAllResources() {
  resources.clear();
  return 0;
}

int JobListMgr::Clear() {
  ClearAllResources();
  return ClearAlljobs();
}

int JobListMgr::refresh() {
  for (Job *job : jobs) {
    job->SetJobStatus(JOB_STATUS_READY);
    job->SetJobError(0);
  }
  firstReady = 0;
  busyResources.clear();
  freeResources = resources;
  return 0;
}

int JobListMgr::GetNextJobAndResource(Job **job, IJobHandler **handler) {
  *job = nullptr;
  *handler = nullptr;
  if (!jobs.empty() && resources.empty()) {
    errorCode = NO_HANDLER;
    return 0;
  }
  while (firstReady < jobs.size() && jobs[firstReady]->GetJobStatus() != JOB_STATUS_READY) ++firstReady;
  if (firstReady == jobs.size()) {
    errorCode = NO_JOB;
    return 1;
  }
  if (freeResources.empty()) {
    errorCode = NO_HANDLER;
    return 0;
  }
  // Handlers leave at the front and JobCompleted returns them at the back, so with three free ones
  // the first is used again only after the other two.
  busyResources.push_back(freeResources.front());
  freeResources.erase(freeResources.begin());
  *handler = busyResources.back();
  *job = jobs[firstReady++];
  (*job)->SetJobStatus(JOB_STATUS_TAKEN);
  return 0;
}

int JobListMgr::JobCompleted(Job *, IJobHandler *handler) {
  const auto busy = std::find(busyResources.begin(), busyResources.end(), handler);
  // A handler that isn't busy is ignored, so a repeated call can't put it in the free list twice.
  if (busy == busyResources.end()) return 0;
  busyResources.erase(busy);
  freeResources.push_back(handler);
  return 0;
}

char *JobListMgr::GetJobListMngErrorString(char *text) {
  const bool known = errorCode >= 0 && errorCode < static_cast<int>(std::size(ErrorString1));
  return std::strcpy(text, known ? ErrorString1[errorCode] : "");
}
