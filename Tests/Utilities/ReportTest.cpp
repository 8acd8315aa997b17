#include "Runtime/Utilities/Report.h"

#include <gtest/gtest.h>

#include <functional>

static std::string Printed(const std::function<void()>& speak) {
    testing::internal::CaptureStdout();
    speak();
    return testing::internal::GetCapturedStdout();
}

TEST(Report, FormatFollowsErrorNumberAndNewline) {
    struct Case {
        const char* message;
        int32_t errorNumber;
        const char* expected;
    };
    const Case cases[] = {
        {"hello", 0, "hello (Filename: a.cpp Line: 7)\n"},
        {"two\nlines", 0, "two\nlines \n(Filename: a.cpp Line: 7)\n\n"},
        {"ends\n", 0, "ends\n \n(Filename: a.cpp Line: 7)\n\n"},
        {"bad", -1, "bad (Error: -1 Filename: a.cpp Line: 7)\n"},
        {"bad\n", 3, "bad\n \n(Error: 3 Filename: a.cpp Line: 7)\n\n"},
    };
    for (const Case& c : cases)
        EXPECT_EQ(Printed([&] { ReportMessage(c.message, c.errorNumber, "a.cpp", 7, kReportError); }),
                  c.expected);
}

TEST(Report, ShortFormNamesItsCallerByRelativePath) {
    const std::string text = Printed([] { ReportError("oops"); });
    EXPECT_EQ(text.find("oops (Filename: Tests/Utilities/ReportTest.cpp Line: "), 0u) << text;
}
