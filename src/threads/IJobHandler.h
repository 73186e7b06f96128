#pragma once

class Job;

// Performs the jobs of one stage, one at a time.
class IJobHandler {
 public:
  virtual ~IJobHandler() = default;

  // Runs on a worker thread. Leaves the job JOB_STATUS_DONE, or JOB_STATUS_FAILED with its error code and text.
  virtual int doJob(Job *job) = 0;
  virtual int doJobCompletion(Job *job) = 0;
  // Runs on the foreman's thread before the job is handed out; anything but 0 ends the stage.
  virtual int PrepareJob(Job *job) = 0;
  virtual int SetJobType(int type) = 0;
  virtual int GetJobType(int *type) = 0;
};
