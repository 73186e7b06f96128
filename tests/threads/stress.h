#pragma once

#include <cstdlib>

// Small jobs that a stress test runs; KRO_STRESS_JOBS asks for a longer run.
inline int stressJobs() {
  const char *jobs = std::getenv("KRO_STRESS_JOBS");
  return jobs ? std::atoi(jobs) : 100000;
}
