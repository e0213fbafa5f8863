// The scene, references, events, waits and settings belong to the main thread. Other threads hand over plain values
// through a CallQueue.
#pragma once

/// True on the thread that started the program.
bool IsMainThread();

#ifdef NDEBUG
inline void AssertMainThread(const char*) {}
#else
/// In the check build, ends the program with a message when `what` is used on another thread.
void AssertMainThread(const char* what);
#endif
