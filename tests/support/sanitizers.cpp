// Linked into sanitized programs only. Graphics drivers are unloaded before leaks are looked for, which makes all that
// they still hold look lost: keep them loaded.
extern "C" int dlclose(void*) { return 0; }
