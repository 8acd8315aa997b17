#include <gtest/gtest.h>

#include <algorithm>

#include "Runtime/Utilities/StringUtility.h"
#include "Tests/Played/PlayedGame.h"

// "x y width height: value" of the pixels that have something in the channel, from the top left; the value is
// the greatest among them, in percent. Empty when there are none.
static std::string DescribeChannel(const Image& screenshot, float ColorRGBAf::*channel) {
    constexpr int kSampleSize = 130;
    int left = kSampleSize, top = kSampleSize, right = 0, bottom = 0;
    float greatest = 0;
    for (int y = 0; y < kSampleSize; ++y) {
        for (int x = 0; x < kSampleSize; ++x) {
            const float value = GetImagePixel(screenshot, x, screenshot.GetHeight() - 1 - y).*channel;
            if (value == 0) continue;
            left = std::min(left, x);
            top = std::min(top, y);
            right = std::max(right, x + 1);
            bottom = std::max(bottom, y + 1);
            greatest = std::max(greatest, value);
        }
    }
    if (greatest == 0) return "";
    return FormatString("%d %d %d %d: %.0f", left, top, right - left, bottom - top, 100 * greatest);
}

TEST(Styles, DrawBackgroundImageTextAndSelectionInTheirPlaces) {
    // In the order of Styles/StyleSamples.cs. Only the part of the background that is left uncovered counts.
    const struct {
        const char* name;
        const char* background;
        const char* imageOrSelection;
        const char* text;
    } samples[] = {
        {"TextureInGroup", "", "10 20 50 10: 100", ""},
        {"ImageAtTheTop", "10 60 40 60: 100", "10 20 40 40: 100", ""},
        {"ImageInTheMiddle", "10 20 40 100: 100", "10 50 40 40: 100", ""},
        {"ImageLeftOfText", "10 20 80 40: 100", "10 20 60 30: 100", "70 29 20 12: 100"},
        {"ImageAboveText", "10 20 80 42: 100", "10 20 60 30: 100", "29 50 20 12: 100"},
        {"FractionalRect", "11 21 100 30: 100", "", ""},
        {"NarrowerThanItsBorders", "10 20 4 30: 100", "", ""},
        {"PaddingOffsetAndOverflow", "6 18 84 42: 100", "", "55 44 20 12: 100"},
        {"WrappedGridFont", "10 20 40 50: 100", "", "20 50 30 20: 100"},
        {"Clipped", "10 20 40 20: 100", "", "10 20 35 12: 100"},
        {"NotClipped", "10 32 40 8: 100", "", "10 20 60 12: 100"},
        {"Tinted", "10 20 80 40: 25", "10 20 60 30: 75", "70 29 20 12: 50"},
        {"Disabled", "10 20 80 40: 50", "10 20 60 30: 50", "70 29 20 12: 50"},
        {"Cursor", "", "30 20 1 12: 100", ""},
        {"SelectionBackwards", "", "20 20 21 12: 100", ""},
        {"SelectionOverLines", "", "10 20 80 36: 100", ""},
        {"SelectionUpToLineStart", "", "30 20 60 12: 100", ""},
        {"LongerThanAMesh", "10 20 80 40: 100", "", "10 20 20 12: 100"},
    };
    std::string input;
    std::vector<std::string> names;
    for (const auto& sample : samples) {
        names.push_back(sample.name);
        input += FormatString("%zu picture %s\n", names.size(), sample.name);
    }
    const PlayedGame game = Play("Styles", input + FormatString("%zu quit\n", names.size() + 1));
    ASSERT_EQ(game.GetJournal(), names) << game.GetOutput();
    for (const auto& sample : samples) {
        const Image screenshot = game.GetPicture(sample.name);
        EXPECT_EQ(DescribeChannel(screenshot, &ColorRGBAf::b), sample.background) << sample.name;
        EXPECT_EQ(DescribeChannel(screenshot, &ColorRGBAf::r), sample.imageOrSelection) << sample.name;
        EXPECT_EQ(DescribeChannel(screenshot, &ColorRGBAf::g), sample.text) << sample.name;
    }
}
