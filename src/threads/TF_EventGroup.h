#pragma once

#include <memory>

// Events that share one lock, so that a thread can wait for any or all of them. A group serves one waiting thread at a
// time; any thread may set and reset its events.

struct dummy_EventGroupObj_type {};
struct dummy_GroupableEventObj_type {};

dummy_EventGroupObj_type *TF_CreateEventGroup();
// Releases the events still in the group, too.
void TF_DestroyEventGroup(dummy_EventGroupObj_type *group);
using OwnedEventGroup = std::unique_ptr<dummy_EventGroupObj_type, decltype(&TF_DestroyEventGroup)>;

// A manual-reset event stays set until it is reset; any other is cleared by the wait that returns it.
dummy_GroupableEventObj_type *TF_AddEventToGroup(dummy_EventGroupObj_type *group, bool manualReset, bool initialState);
void TF_RemoveEventFromGroup(dummy_GroupableEventObj_type *event);

void TF_SetEvent(dummy_GroupableEventObj_type *event);
void TF_ResetEvent(dummy_GroupableEventObj_type *event);

void TF_WaitForEvent(dummy_GroupableEventObj_type *event);
// Returns 1 when the event was set in time, else 0. A negative limit waits for ever; every event that is set in the
// group starts the limit again.
int TF_WaitForEventTimed(dummy_GroupableEventObj_type *event, int milliseconds);
void TF_WaitForAllEvents(dummy_EventGroupObj_type *group);
// Returns the event added first among those that are set.
dummy_GroupableEventObj_type *TF_WaitForAnyEvent(dummy_EventGroupObj_type *group);
