#include "Runtime/Utilities/StringUtility.h"

#include <gtest/gtest.h>

#include "Runtime/Utilities/UTF.h"

TEST(StringUtility, FoldsTheCaseOfASCIILettersOnly) {
    EXPECT_EQ(ToLowerCopy("Level \xC3\x89 [Z]"), "level \xC3\x89 [z]");
    EXPECT_EQ(ToUpperCopy("Level \xC3\xA9 {z}"), "LEVEL \xC3\xA9 {Z}");
    EXPECT_EQ(CompareStringsNoCase("Level", "level"), 0);
    EXPECT_LT(CompareStringsNoCase("LEVEL1", "level2"), 0);
    EXPECT_GT(CompareStringsNoCase("level1", "LEVEL"), 0);
}

TEST(StringUtility, FormattedTextIsCutAtItsLimit) {
    EXPECT_EQ(FormatString("%s %d", "level", 3), "level 3");
    EXPECT_EQ(FormatString("%s", std::string(20000, 'x').c_str()), std::string(10239, 'x'));
}

TEST(UTF, ConvertsLegalTextAndReplacesOtherBytes) {
    const struct {
        const char* text;
        std::u16string units;
    } cases[] = {
        {"", {}},
        {"h\xC3\xA9", {0x68, 0xE9}},
        {"\xE2\x82\xAC", {0x20AC}},
        {"\xF0\x9F\x98\x80", {0xD83D, 0xDE00}},
        {"\xF4\x8F\xBF\xBF", {0xDBFF, 0xDFFF}},
        {"ab\xC3", {'a', 'b', 0xFFFD}},
        {"\xED\xA0\x80", {0xFFFD, 0xFFFD, 0xFFFD}},              // a surrogate
        {"\xC0\x80", {0xFFFD, 0xFFFD}},                          // longer than needed
        {"\xE0\x80\x80", {0xFFFD, 0xFFFD, 0xFFFD}},              // longer than needed
        {"\xF4\x90\x80\x80", {0xFFFD, 0xFFFD, 0xFFFD, 0xFFFD}},  // above 0x10FFFF
        {"a\x80", {'a', 0xFFFD}},
        {"a\xC3z", {'a', 0xFFFD, 'z'}},
    };
    for (const auto& item : cases) EXPECT_EQ(UTF8ToUTF16(item.text), item.units) << item.text;
}
