#include "engine/base/main_thread.h"

#include <cstdio>
#include <cstdlib>
#include <thread>

bool IsMainThread() {
    static const auto mainThread = std::this_thread::get_id();
    return std::this_thread::get_id() == mainThread;
}

// The first call names the main thread, so it must come before any other thread exists.
[[maybe_unused]] static const bool isNamed = IsMainThread();

#ifndef NDEBUG
void AssertMainThread(const char* what) {
    if (IsMainThread()) return;
    std::fprintf(stderr, "%s is used outside the main thread\n", what);
    std::abort();
}
#endif
