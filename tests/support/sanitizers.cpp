// Linked into sanitized programs only. Graphics drivers are unloaded before leaks are looked for, which makes all that
// they still hold look lost: keep them loaded.
extern "C" int dlclose(void*) { return 0; }

// `intercept_tls_get_addr`: the leak check asks where the C library has put the thread-local values of loaded drivers.
// The sanitizer guesses that from the bytes before them, and now and then reads at an address that never was one.
// `handle_abort`: a failed assertion of the standard library names no line of ours, but its stack does.
extern "C" const char* __asan_default_options() { return "intercept_tls_get_addr=0:handle_abort=1"; }
