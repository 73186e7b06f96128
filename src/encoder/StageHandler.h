#pragma once
#include "kro/status.h"
#include "threads/IJobHandler.h"
#include "threads/Job.h"

namespace encoder {

// What the handlers of the three stages share: how a job gets its record, and how it ends.
template <class Record>
class StageHandler : public IJobHandler {
 public:
  int doJob(Job *job) final {
    if (!job) return KRO_ERROR_JOBS;
    void *record = nullptr;
    job->GetCodecJob(&record);
    int status = KRO_ERROR_NOT_INITIALIZED;
    if (record) try {
        status = run(*static_cast<const Record *>(record), job->GetJobIdentifier());
      } catch (...) {
        status = KRO_ERROR_EXCEPTION;
      }
    job->SetJobError(status);
    job->SetJobErrorString(textOf(status));
    job->SetJobStatus(status ? JOB_STATUS_FAILED : JOB_STATUS_DONE);
    return status;
  }

  int doJobCompletion(Job *) override { return 0; }
  int PrepareJob(Job *) override { return 0; }
  int SetJobType(int type) override { return jobType = type, 0; }
  int GetJobType(int *type) override { return *type = jobType; }

 protected:
  // Returns 0 or a status.
  virtual int run(const Record &record, int identifier) = 0;

 private:
  int jobType = 0;
};

}  // namespace encoder
