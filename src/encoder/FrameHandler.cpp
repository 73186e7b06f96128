/*
 * Lets a thread take part in a frame and leaves the outcome in its job as error, text and state.
 */
#include "encoder/FrameHandler.h"

#include "encoder/HDEncoder.h"
#include "threads/Job.h"

namespace encoder {

int FrameHandler::doJob(Job *job) {
  if (!job) return -1;
  const int status = encoder.takePart(*this);
  job->SetJobError(status);
  job->SetJobErrorString(textOf(status));
  job->SetJobStatus(status ? JOB_STATUS_FAILED : JOB_STATUS_DONE);
  return status;
}

}  // namespace encoder
