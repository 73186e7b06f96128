#pragma once
#include "encoder/HDBitStreamGen.h"
#include "encoder/InputFormatAndFDCTRes.h"
#include "ratecontrol/HDEncMainBody.h"
#include "threads/IJobHandler.h"

class HDEncoder;

namespace encoder {

// Takes one thread through the encoding of a frame, beside all the others. Every thread has its own.
class FrameHandler final : public IJobHandler {
 public:
  FrameHandler(HDEncoder &encoder, uint32_t number, const StageResources &resources)
      : number(number), input(resources), rateControl(resources), rowCoder(resources), encoder(encoder) {}

  int doJob(Job *job) override;
  int doJobCompletion(Job *) override { return 0; }
  int PrepareJob(Job *) override { return 0; }
  int SetJobType(int type) override {
    jobType = type;
    return 0;
  }
  int GetJobType(int *type) override { return *type = jobType; }

  const uint32_t number;  // of the thread
  InputFormatAndFDCTRes input;
  HDEncMainBody rateControl;
  HDBitStreamGen rowCoder;

 private:
  HDEncoder &encoder;
  int jobType = 0;
};

}  // namespace encoder
