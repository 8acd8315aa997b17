#include "Runtime/Utilities/Assert.h"

#include <cstdlib>

#include "Runtime/Utilities/Report.h"

void FailAssertion(const char* condition, std::source_location where) {
    ReportFatal(std::string("Assertion failed: ") + condition, nullptr, where);
    std::abort();
}
