/*
 * Provides events that share one mutex and one condition variable, so that a thread can wait for
 * one of them, for all or for whichever comes first. Setting an event raises its flag under the
 * group's lock and then wakes at most one thread, so a group suits one waiting thread at a time.
 * The group owns its events, and each event refers back to the group to reach the lock.
 */
#include "threads/TF_EventGroup.h"

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <memory>
#include <mutex>
#include <vector>

namespace {

struct EventGroupImpl;

struct GroupableEventImpl : dummy_GroupableEventObj_type {
  GroupableEventImpl(EventGroupImpl &group, bool manualReset, bool isSet)
      : group(group), manualReset(manualReset), isSet(isSet) {}

  // For a wait that returns this event.
  void consume() { isSet = manualReset; }

  EventGroupImpl &group;
  const bool manualReset;
  bool isSet;
};

struct EventGroupImpl : dummy_EventGroupObj_type {
  std::condition_variable condition;
  std::mutex mutex;  // guards everything below
  std::vector<std::unique_ptr<GroupableEventImpl>> events;
  bool waitsForAll = false;  // the waiter sleeps until the last event is set

  bool allSet() const {
    return std::all_of(events.begin(), events.end(), [](const auto &event) { return event->isSet; });
  }
};

EventGroupImpl &impl(dummy_EventGroupObj_type *group) { return *static_cast<EventGroupImpl *>(group); }
GroupableEventImpl &impl(dummy_GroupableEventObj_type *event) { return *static_cast<GroupableEventImpl *>(event); }

}  // namespace

dummy_EventGroupObj_type *TF_CreateEventGroup() { return new EventGroupImpl; }

// Deletes the events still in the group too, so their handles end with it.
void TF_DestroyEventGroup(dummy_EventGroupObj_type *group) { delete &impl(group); }

dummy_GroupableEventObj_type *TF_AddEventToGroup(dummy_EventGroupObj_type *handle, bool manualReset,
                                                 bool initialState) {
  EventGroupImpl &group = impl(handle);
  std::lock_guard lock(group.mutex);
  // Each event has its own allocation, so its handle stays valid when the vector grows or others
  // are removed.
  return group.events.emplace_back(std::make_unique<GroupableEventImpl>(group, manualReset, initialState)).get();
}

void TF_RemoveEventFromGroup(dummy_GroupableEventObj_type *event) {
  // Fetched first, because the event is gone after the erase while the lock must still be
  // released.
  EventGroupImpl &group = impl(event).group;
  std::lock_guard lock(group.mutex);
  std::erase_if(group.events, [&](const auto &other) { return other.get() == event; });
}

void TF_SetEvent(dummy_GroupableEventObj_type *event) {
  // The waiter may remove the event as soon as the lock is released, but not the group.
  EventGroupImpl &group = impl(event).group;
  bool wakes;
  {
    std::lock_guard lock(group.mutex);
    impl(event).isSet = true;
    // With four events awaited together, the first three sets cause no wake-up and the fourth
    // does.
    wakes = !group.waitsForAll || group.allSet();
  }
  if (wakes) group.condition.notify_one();
}

void TF_ResetEvent(dummy_GroupableEventObj_type *event) {
  std::lock_guard lock(impl(event).group.mutex);
  impl(event).isSet = false;
}

void TF_WaitForEvent(dummy_GroupableEventObj_type *event) { TF_WaitForEventTimed(event, -1); }

int TF_WaitForEventTimed(dummy_GroupableEventObj_type *handle, int milliseconds) {
  GroupableEventImpl &event = impl(handle);
  EventGroupImpl &group = event.group;
  std::unique_lock lock(group.mutex);
  // The condition serves the whole group, so a wake-up may be due to another event.
  while (!event.isSet) {
    if (milliseconds < 0)
      group.condition.wait(lock);
    else if (group.condition.wait_for(lock, std::chrono::milliseconds(milliseconds)) == std::cv_status::timeout)
      return 0;
  }
  event.consume();
  return 1;
}

void TF_WaitForAllEvents(dummy_EventGroupObj_type *handle) {
  EventGroupImpl &group = impl(handle);
  std::unique_lock lock(group.mutex);
  group.waitsForAll = true;
  // An empty group counts as all set and returns at once.
  group.condition.wait(lock, [&] { return group.allSet(); });
  group.waitsForAll = false;
  for (const auto &event : group.events) event->consume();
}

dummy_GroupableEventObj_type *TF_WaitForAnyEvent(dummy_EventGroupObj_type *handle) {
  EventGroupImpl &group = impl(handle);
  std::unique_lock lock(group.mutex);
  auto set = group.events.end();
  group.condition.wait(lock, [&] {
    // Events added earlier go first: with the second and third set, both automatic, this call
    // returns the second and the next call the third.
    set = std::find_if(group.events.begin(), group.events.end(), [](const auto &event) { return event->isSet; });
    return set != group.events.end();
  });
  (*set)->consume();
  return set->get();
}
