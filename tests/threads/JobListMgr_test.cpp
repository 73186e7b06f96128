/*
 * Checks how the list pairs waiting jobs with free handlers. load fills and refreshes a list,
 * expectNext draws one pair from it, and JobCompleted gives the handler back for later pairs. A
 * result of 0 with null pointers means that no handler is free for the jobs that remain, whereas 1
 * means that no job is left.
 */
#include "threads/JobListMgr.h"

#include <gtest/gtest.h>

#include <string>

#include "threads/Job.h"

namespace {

// The list only passes handlers on.
IJobHandler *const a = reinterpret_cast<IJobHandler *>(0x100);
IJobHandler *const b = reinterpret_cast<IJobHandler *>(0x200);

struct JobListMgrTest : testing::Test {
  void load(unsigned jobCount, unsigned handlerCount) {
    Job *pointers[] = {&jobs[0], &jobs[1], &jobs[2]};
    IJobHandler *handlers[] = {a, b};
    list.Clear();
    list.SetCodecJob(pointers, jobCount);
    list.SetJobResources(handlers, handlerCount);
    list.refresh();
  }

  void expectNext(int result, Job *job, IJobHandler *handler) {
    // Both are left unset, so the list has to write them even when it has no pair to give.
    Job *nextJob;
    IJobHandler *nextHandler;
    EXPECT_EQ(list.GetNextJobAndResource(&nextJob, &nextHandler), result);
    EXPECT_EQ(nextJob, job);
    EXPECT_EQ(nextHandler, handler);
  }

  std::string errorText() {
    char text[60];
    return list.GetJobListMngErrorString(text);
  }

  Job jobs[3];
  JobListMgr list;
};

TEST_F(JobListMgrTest, PairsJobsInOrderWithTheHandlerFreeLongest) {
  load(3, 2);
  expectNext(0, &jobs[0], a);
  expectNext(0, &jobs[1], b);
  expectNext(0, nullptr, nullptr);
  EXPECT_EQ(jobs[2].GetJobStatus(), JOB_STATUS_READY);
  list.JobCompleted(&jobs[1], b);
  list.JobCompleted(&jobs[0], a);
  list.JobCompleted(&jobs[0], a);
  // b came back before a and so goes out first; the repeated completion of jobs[0] does not change
  // that.
  expectNext(0, &jobs[2], b);
  expectNext(1, nullptr, nullptr);

  jobs[1].SetJobStatus(JOB_STATUS_FAILED);
  jobs[1].SetJobError(-3);
  jobs[1].SetJobErrorString("lost");
  // Resets the error code and starts the pairing over from the first job and handler, but keeps
  // the error text.
  list.refresh();
  char text[256];
  jobs[1].GetJobErrorString(text);
  EXPECT_STREQ(text, "lost");
  EXPECT_EQ(jobs[1].GetJobError(), 0);
  expectNext(0, &jobs[0], a);
  expectNext(0, &jobs[1], b);
}

TEST_F(JobListMgrTest, SaysWhatIsMissing) {
  load(1, 0);
  expectNext(0, nullptr, nullptr);
  EXPECT_EQ(errorText(), "Job Handler List Is Empty\t\t ");
  load(0, 1);
  expectNext(1, nullptr, nullptr);
  EXPECT_EQ(errorText(), "Job Parameter List Is Empty\t ");
  list.SetJobListMngErrorCode(2);  // no such text
  EXPECT_EQ(errorText(), "");
}

TEST_F(JobListMgrTest, KnowsNeitherTypesNorDependencies) {
  load(2, 2);
  Job *third = &jobs[2];
  unsigned second = 1;
  // A braced list is evaluated from left to right, so these calls run in order. None of them
  // changes what is handed out below, and jobs[2] does not appear.
  for (const int result :
       {jobs[0].SetJobType(1), list.SetJobDependency(0, 0, 1), list.SetJobDependencies(0, 0, &second, 1),
        list.Configure(0), list.SetCodecJob(&third, 1, &second), list.ClearJobs(jobs[0].GetJobType(nullptr)),
        list.ClearResources(0)})
    EXPECT_EQ(result, 0);
  expectNext(0, &jobs[0], a);
  expectNext(0, &jobs[1], b);
  expectNext(1, nullptr, nullptr);
}

TEST(Job, CutsErrorTextsToItsRoom) {
  Job job;
  char text[256];
  job.SetJobErrorString(std::string(1000, 'x').c_str());
  job.GetJobErrorString(text);
  // 255 characters and the terminating zero fill the 256 bytes of text.
  EXPECT_EQ(text, std::string(255, 'x'));
  job.clearJobErrorString();
  job.GetJobErrorString(text);
  EXPECT_STREQ(text, " ");
}

}  // namespace
