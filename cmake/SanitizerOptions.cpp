// Part of every program of a sanitised build: what the sanitisers have to know of the libraries.

extern "C" {

// A library that is gone by the time leaks are looked for has no name to suppress: none is unloaded.
int dlclose(void*) {
    return 0;
}

// The search for leaks would stumble over the thread-local data of the graphics driver's threads, which end
// at the same time.
const char* __asan_default_options() {
    return "intercept_tls_get_addr=0";
}

// The script runtime and the graphics driver keep what they allocate until the process ends.
const char* __lsan_default_suppressions() {
    return "leak:libmonosgen-2.0\n"
           "leak:vasprintf\n";
}
}
