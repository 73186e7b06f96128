#pragma once

// Threads whose end can be awaited with a time limit, behind opaque handles. Every handle must be destroyed.

// Runs function(argument), unless that is null, on a new thread. Returns null when the system refuses one.
void *TF_CreateThread(int (*function)(void *), void *argument);
// Returns 1 once the thread's function has returned, 0 when the limit passes first or the handle is null. A negative
// limit waits for ever.
int TF_WaitForThread(void *thread, int milliseconds);
// Asks the system to cancel the thread, which must be in code that survives that.
void TF_TerminateThread(void *thread);
// Joins the thread, then releases the handle.
void TF_DestroyThread(void *thread);
// Threads keep the priority of the process.
bool TF_SetThreadPriority(void *thread, int priority);
