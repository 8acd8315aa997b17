// Part of every program of a sanitised build: what the sanitisers have to know of the libraries.

#include <cstdarg>
#include <cstdio>
#include <cstdlib>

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

// The script runtime forgets texts that the C library made for it. That library's frames have names only
// where its debug symbols are installed; this one always has.
int __vasprintf_chk(char** text, int, const char* format, va_list arguments) {
    va_list measured;
    va_copy(measured, arguments);
    const int length = std::vsnprintf(nullptr, 0, format, measured);
    va_end(measured);
    if (length < 0) return -1;
    *text = static_cast<char*>(std::malloc(static_cast<size_t>(length) + 1));
    return *text ? std::vsnprintf(*text, static_cast<size_t>(length) + 1, format, arguments) : -1;
}

// The script runtime and the graphics driver keep what they allocate until the process ends.
const char* __lsan_default_suppressions() {
    return "leak:libmonosgen-2.0\n"
           "leak:vasprintf\n";
}
}
