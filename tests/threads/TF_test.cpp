/*
 * Exercises events, event groups and threads through the plain functions that create, wait for and
 * destroy them. An event is either manual, staying set until it is reset, or cleared by the wait
 * that it satisfies. Timed waits return 0 when the time runs out and 1 on success, and a time of
 * -1 waits for the end of a thread however long it takes.
 */
#include <gtest/gtest.h>
#include <unistd.h>

#include <atomic>
#include <thread>

#include "threads/TF_Event.h"
#include "threads/TF_EventGroup.h"
#include "threads/TF_Thread.h"

namespace {

TEST(EventGroup, ReturnsTheFirstSetEventAndClearsItUnlessManual) {
  auto *group = TF_CreateEventGroup();
  TF_WaitForAllEvents(group);
  auto *removed = TF_AddEventToGroup(group, true, true);
  auto *manual = TF_AddEventToGroup(group, true, true);
  auto *first = TF_AddEventToGroup(group, false, true);
  auto *second = TF_AddEventToGroup(group, false, true);
  TF_RemoveEventFromGroup(removed);

  // The removed event was set too but no longer belongs to the group. The manual one stays set and
  // so hides those added after it.
  EXPECT_EQ(TF_WaitForAnyEvent(group), manual);
  EXPECT_EQ(TF_WaitForAnyEvent(group), manual);
  TF_ResetEvent(manual);
  EXPECT_EQ(TF_WaitForAnyEvent(group), first);
  EXPECT_EQ(TF_WaitForAnyEvent(group), second);
  EXPECT_EQ(TF_WaitForEventTimed(second, 0), 0);

  std::thread setter([&] {
    for (auto *event : {second, first, manual}) TF_SetEvent(event);
  });
  // Needs all three events, whatever the order in which they are set, and clears only those that
  // are not manual.
  TF_WaitForAllEvents(group);
  setter.join();
  EXPECT_EQ(TF_WaitForEventTimed(first, 0), 0);
  TF_WaitForEvent(manual);
  EXPECT_EQ(TF_WaitForEventTimed(manual, 0), 1);
  TF_DestroyEventGroup(group);
}

TEST(Event, IsClearedByAWaitUnlessManual) {
  for (const bool manual : {false, true}) {
    auto *event = TF_CreateEvent(manual, false);
    EXPECT_EQ(TF_WaitForEventTimed(event, 1), 0);
    std::thread setter([&] { TF_SetEvent(event); });
    EXPECT_EQ(TF_WaitForEvent(event), 1);
    setter.join();
    EXPECT_EQ(TF_WaitForEventTimed(event, 0), manual);
    TF_SetEvent(event);
    TF_ResetEvent(event);
    EXPECT_EQ(TF_WaitForEventTimed(event, 0), 0);
    TF_DestroyEvent(event);
  }
}

TEST(Thread, ReportsItsEnd) {
  std::atomic<bool> mayEnd = false;
  const auto untilTold = [](void *told) {
    while (!*static_cast<std::atomic<bool> *>(told)) usleep(100);
    return 0;
  };
  void *thread = TF_CreateThread(untilTold, &mayEnd);
  EXPECT_EQ(TF_WaitForThread(thread, 5), 0);
  mayEnd = true;
  EXPECT_EQ(TF_WaitForThread(thread, -1), 1);
  EXPECT_EQ(TF_WaitForThread(thread, 0), 1);
  TF_DestroyThread(thread);

  // Without a function there is still a handle to wait for and destroy, and its wait reports the
  // end.
  thread = TF_CreateThread(nullptr, nullptr);
  EXPECT_EQ(TF_WaitForThread(thread, -1), 1);
  TF_DestroyThread(thread);

  EXPECT_EQ(TF_WaitForThread(nullptr, -1), 0);
  TF_TerminateThread(nullptr);
  TF_DestroyThread(nullptr);
}

TEST(Thread, CanBeCancelledWhereItSleeps) {
  // This thread does not end by itself; pause is a cancellation point, where a cancel request
  // takes effect.
  void *thread = TF_CreateThread([](void *) { return pause(); }, nullptr);
  TF_TerminateThread(thread);
  TF_DestroyThread(thread);
}

}  // namespace
