#pragma once

#include <dlfcn.h>
#include <pthread.h>

#include <atomic>
#include <cerrno>

// How many more threads the system grants to this program; below 0 there is no limit.
inline std::atomic<int> threadsGranted = -1;

extern "C" int pthread_create(pthread_t *thread, const pthread_attr_t *attributes, void *(*function)(void *),
                              void *argument) noexcept {
  if (threadsGranted == 0) return EAGAIN;
  if (threadsGranted > 0) --threadsGranted;
  static const auto create = reinterpret_cast<decltype(&pthread_create)>(dlsym(RTLD_NEXT, "pthread_create"));
  return create(thread, attributes, function, argument);
}
