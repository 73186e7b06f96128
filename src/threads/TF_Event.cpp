/*
 * Builds events from a flag, a mutex and a condition variable. Setting raises the flag and a wait
 * checks it under the same lock, so an event set before the wait begins isn't missed.
 */
#include "threads/TF_Event.h"

#include <chrono>
#include <condition_variable>
#include <mutex>

namespace {

struct EventImpl : dummy_EventObj_type {
  EventImpl(bool manualReset, bool signalled) : manualReset(manualReset), signalled(signalled) {}

  const bool manualReset;
  bool signalled;
  std::condition_variable condition;
  std::mutex mutex;  // guards signalled
};

EventImpl &impl(dummy_EventObj_type *event) { return *static_cast<EventImpl *>(event); }

}  // namespace

dummy_EventObj_type *TF_CreateEvent(bool manualReset, bool initialState) {
  return new EventImpl(manualReset, initialState);
}

void TF_DestroyEvent(dummy_EventObj_type *event) { delete &impl(event); }

void TF_SetEvent(dummy_EventObj_type *handle) {
  EventImpl &event = impl(handle);
  std::lock_guard lock(event.mutex);
  event.signalled = true;
  // Notified under the lock: a woken waiter can't return and destroy the event until this call has
  // finished with the condition.
  event.manualReset ? event.condition.notify_all() : event.condition.notify_one();
}

void TF_ResetEvent(dummy_EventObj_type *event) {
  std::lock_guard lock(impl(event).mutex);
  impl(event).signalled = false;
}

int TF_WaitForEvent(dummy_EventObj_type *event) { return TF_WaitForEventTimed(event, -1); }

int TF_WaitForEventTimed(dummy_EventObj_type *handle, int milliseconds) {
  EventImpl &event = impl(handle);
  const auto signalled = [&] { return event.signalled; };
  std::unique_lock lock(event.mutex);
  if (milliseconds < 0)
    event.condition.wait(lock, signalled);
  else if (!event.condition.wait_for(lock, std::chrono::milliseconds(milliseconds), signalled))
    return 0;
  // Two sets before one wait count as one: an automatic event is cleared here, and the next wait
  // sleeps.
  event.signalled = event.manualReset;
  return 1;
}
