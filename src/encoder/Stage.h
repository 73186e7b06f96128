#pragma once
#include <memory>
#include <vector>

#include "encoder/StageRecords.h"
#include "threads/JobListMgr.h"
#include "threads/ThreadForeman.h"

namespace encoder {

// One stage of the encoder: the jobs that a frame needs, each with its record, and the handlers that perform them.
template <class Handler, class Record>
class Stage {
 public:
  void create(const StageResources &resources, size_t handlerCount, size_t jobCount) {
    handlers.clear();
    for (size_t i = 0; i < handlerCount; ++i) handlers.push_back(std::make_unique<Handler>(resources));
    records.assign(jobCount, {});
    jobs.assign(jobCount, {});

    std::vector<IJobHandler *> handlerList;
    for (const auto &handler : handlers) handlerList.push_back(handler.get());
    std::vector<Job *> jobList;
    for (size_t i = 0; i < jobCount; ++i) jobs[i].SetCodecJob(&records[i]), jobList.push_back(&jobs[i]);
    list.Clear();
    list.SetCodecJob(jobList.data(), unsigned(jobList.size()));
    list.SetJobResources(handlerList.data(), unsigned(handlerList.size()));
  }

  // Returns 0, or the status of the first job that failed.
  int run(ThreadForeman &foreman) {
    list.refresh();
    foreman.SetCodecJob(&list);
    const int result = foreman.ExecuteJob(ERROR_MODE_STOP, 0);
    for (const Job &job : jobs)
      if (job.GetJobError()) return job.GetJobError();
    return result;
  }

  std::vector<Record> records;
  std::vector<Job> jobs;

 private:
  std::vector<std::unique_ptr<Handler>> handlers;
  JobListMgr list;
};

}  // namespace encoder
