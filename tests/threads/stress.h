#pragma once

#include <cstdlib>

// A number that an environment variable can raise for a longer run.
inline int stressNumber(const char *variable, int usual) {
  const char *value = std::getenv(variable);
  return value ? std::atoi(value) : usual;
}

// Small jobs that a stress test runs.
inline int stressJobs() { return stressNumber("KRO_STRESS_JOBS", 100000); }
