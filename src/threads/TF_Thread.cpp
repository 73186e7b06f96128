/*
 * Keeps a std::thread and a manual-reset event together in one heap object, which callers hold as
 * an opaque pointer. The new thread runs the caller's function and then sets the event, so a timed
 * wait looks at the event and leaves the thread joinable. The join happens in the destructor,
 * which blocks until the thread has ended.
 */
#include "threads/TF_Thread.h"

#include <pthread.h>

#include <exception>
#include <memory>
#include <thread>

#include "threads/TF_Event.h"

namespace {

class thread_impl {
 public:
  thread_impl(int (*function)(void *), void *argument)
      : function(function), argument(argument), thread(&thread_impl::ThreadProc, this) {}
  ~thread_impl() { thread.join(); }

  int wait_for(int milliseconds) { return TF_WaitForEventTimed(finished.get(), milliseconds); }
  void kill() { pthread_cancel(thread.native_handle()); }

 private:
  void ThreadProc() {
    if (function) function(argument);
    TF_SetEvent(finished.get());
  }

  int (*function)(void *);
  void *argument;
  // Declared before the thread, so that the event exists when ThreadProc starts and is still there
  // until the join is over.
  std::unique_ptr<dummy_EventObj_type, void (*)(dummy_EventObj_type *)> finished{TF_CreateEvent(true, false),
                                                                                 TF_DestroyEvent};
  std::thread thread;
};

thread_impl *impl(void *thread) { return static_cast<thread_impl *>(thread); }

}  // namespace

void *TF_CreateThread(int (*function)(void *), void *argument) {
  try {
    return new thread_impl(function, argument);
  } catch (const std::exception &) {
    return nullptr;
  }
}

int TF_WaitForThread(void *thread, int milliseconds) { return thread ? impl(thread)->wait_for(milliseconds) : 0; }

void TF_TerminateThread(void *thread) {
  if (thread) impl(thread)->kill();
}

void TF_DestroyThread(void *thread) { delete impl(thread); }

bool TF_SetThreadPriority(void *, int) { return true; }
