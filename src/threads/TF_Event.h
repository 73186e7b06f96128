#pragma once

// Stand-alone events. A manual-reset event stays set until it is reset and wakes every waiter; any other wakes one, and
// the wait that returns clears it.

struct dummy_EventObj_type {};

dummy_EventObj_type *TF_CreateEvent(bool manualReset, bool initialState);
void TF_DestroyEvent(dummy_EventObj_type *event);

void TF_SetEvent(dummy_EventObj_type *event);
void TF_ResetEvent(dummy_EventObj_type *event);

// Returns 1 once the event is set.
int TF_WaitForEvent(dummy_EventObj_type *event);
// Returns 0 when the limit passes first. A negative limit waits for ever.
int TF_WaitForEventTimed(dummy_EventObj_type *event, int milliseconds);
