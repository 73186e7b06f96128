#pragma once

#include <algorithm>
#include <cstring>

enum _JobStatus_t_ { JOB_STATUS_READY = 1, JOB_STATUS_TAKEN = 2, JOB_STATUS_DONE = 3, JOB_STATUS_FAILED = 4 };

// One unit of a stage's work: the stage's own record and how its run ended.
class Job {
 public:
  int SetCodecJob(void *record) {
    codecJob = record;
    return 0;
  }
  int GetCodecJob(void **record) const {
    *record = codecJob;
    return 0;
  }
  int SetJobIdentifier(int number) {
    identifier = number;
    return 0;
  }
  int GetJobIdentifier() const { return identifier; }
  int SetJobStatus(_JobStatus_t_ newStatus) {
    status = newStatus;
    return 0;
  }
  _JobStatus_t_ GetJobStatus() const { return status; }
  int SetJobError(int code) {
    error = code;
    return 0;
  }
  int GetJobError() const { return error; }

  // Longer texts are cut to 255 characters; the reader's buffer holds at least 256 bytes.
  int SetJobErrorString(const char *text) {
    const size_t length = std::min(std::strlen(text), sizeof errorText - 1);
    std::memcpy(errorText, text, length);
    errorText[length] = 0;
    return 0;
  }
  int GetJobErrorString(char *text) const {
    std::strcpy(text, errorText);
    return 0;
  }
  int clearJobErrorString() { return SetJobErrorString(" "); }

  // Jobs of one list are all of one type.
  int SetJobType(int) { return 0; }
  int GetJobType(int *) const { return 0; }

 private:
  _JobStatus_t_ status = JOB_STATUS_READY;
  int error = 0;
  int identifier = 0;
  void *codecJob = nullptr;
  char errorText[256] = {};
};
