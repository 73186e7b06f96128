#pragma once
#include <memory>

#include "encoder/StageHandler.h"
#include "encoder/StageRecords.h"
#include "threads/JobListMgr.h"
#include "threads/ThreadForeman.h"

namespace encoder {

// One stage of the encoder: what there is to do, and a job with a handler for every thread.
template <class Handler, class Piece>
class Stage {
 public:
  void create(const StageResources &resources, size_t threads) {
    list.Clear();
    handlers.clear();
    jobs.assign(threads, {});
    for (Job &job : jobs) {
      job.SetCodecJob(&work);
      handlers.push_back(std::make_unique<Handler>(resources));
      Job *newJob = &job;
      IJobHandler *handler = handlers.back().get();
      list.SetCodecJob(&newJob, 1);
      list.SetJobResources(&handler, 1);
    }
  }

  // Returns 0, or the status of the first job that failed.
  int run(ThreadForeman &foreman) {
    work.next = 0;
    list.refresh();
    foreman.SetCodecJob(&list);
    const int result = foreman.ExecuteJob(ERROR_MODE_STOP, 0);
    for (const Job &job : jobs)
      if (job.GetJobError()) return job.GetJobError();
    return result;
  }

  StageWork<Piece> work;

 private:
  std::vector<Job> jobs;
  std::vector<std::unique_ptr<Handler>> handlers;
  JobListMgr list;
};

}  // namespace encoder
