// Linked into sanitized programs only. OpenGL drivers leak, and their threads can hang the search for leaks: whatever
// has drawn is not searched.
#include <dlfcn.h>

extern "C" int __lsan_is_turned_off() { return dlopen("libEGL.so.1", RTLD_LAZY | RTLD_NOLOAD) != nullptr; }

/// Keeps libraries loaded, so that a driver shows after its use too.
extern "C" int dlclose(void*) { return 0; }
