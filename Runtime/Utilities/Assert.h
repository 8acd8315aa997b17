#pragma once

#include <source_location>

#ifdef ORVEL_ASSERTIONS
constexpr bool kAssertionsEnabled = true;
#else
constexpr bool kAssertionsEnabled = false;
#endif

[[noreturn]] void FailAssertion(const char* condition,
                                std::source_location where = std::source_location::current());

// States an invariant of the engine itself; what scripts, files or peers get wrong is reported instead. Only
// the sanitised build evaluates the condition, so it may be slow but must have no effect.
#define ORVEL_ASSERT(...)                                                      \
    do {                                                                       \
        if (kAssertionsEnabled && !(__VA_ARGS__)) FailAssertion(#__VA_ARGS__); \
    } while (false)
