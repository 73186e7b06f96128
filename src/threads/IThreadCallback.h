#pragma once

// What a worker thread calls for each piece of work it is given.
class IThreadCallback {
 public:
  virtual ~IThreadCallback() = default;

  virtual int DoThreadJob(void *param) = 0;
  // Follows DoThreadJob, when the worker is free again.
  virtual int JobCompletion(void *param) = 0;
};
