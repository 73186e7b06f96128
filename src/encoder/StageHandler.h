#pragma once
#include <atomic>
#include <vector>

#include "kro/status.h"
#include "threads/IJobHandler.h"
#include "threads/Job.h"

namespace encoder {

// What there is to do in a stage. Its jobs all point here, and each takes pieces until none is left, so that no thread
// waits for one that has harder pieces.
template <class Piece>
struct StageWork {
  std::vector<Piece> pieces;
  std::atomic<size_t> next = 0;
};

// What the handlers of the three stages share: how a job gets its pieces, and how it ends.
template <class Piece>
class StageHandler : public IJobHandler {
 public:
  int doJob(Job *job) final {
    if (!job) return KRO_ERROR_JOBS;
    void *codecJob = nullptr;
    job->GetCodecJob(&codecJob);
    const int status = codecJob ? perform(*static_cast<StageWork<Piece> *>(codecJob)) : KRO_ERROR_NOT_INITIALIZED;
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
  virtual int run(const Piece &piece) = 0;

 private:
  int perform(StageWork<Piece> &work) try {
    for (size_t i; (i = work.next++) < work.pieces.size();)
      if (const int status = run(work.pieces[i])) return status;
    return 0;
  } catch (...) {
    return KRO_ERROR_EXCEPTION;
  }

  int jobType = 0;
};

}  // namespace encoder
