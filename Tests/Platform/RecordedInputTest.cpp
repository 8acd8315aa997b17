#include "Platform/RecordedInput.h"

#include <gtest/gtest.h>

using namespace Platform;
using Kind = RecordedEvent::Kind;

TEST(RecordedInputTest, ReadsEveryKindOfEventInTheOrderOfFrames) {
    const RecordedInput input = ParseRecordedInput(
        "7 quit\n"
        "0 touch 2 began 10 479.5\r\n"
        "\n"
        "  0\ttouch 2 moved -1e1 20\n"
        "1 touch 2 ended 0 0\n"
        "1 tilt 0 -0.5 0.25\n"
        "2 text  two  words é \n"
        "2 key backspace\n"
        "3 picture menu\n"
        "4 inactive\n"
        "5 active",
        "run.txt");
    ASSERT_EQ(input.error, "");

    std::vector<std::pair<int, Kind>> order;
    for (const RecordedEvent& event : input.events) order.emplace_back(event.frame, event.kind);
    EXPECT_EQ(order, (std::vector<std::pair<int, Kind>>{{0, Kind::kTouchBegan},
                                                        {0, Kind::kTouchMoved},
                                                        {1, Kind::kTouchEnded},
                                                        {1, Kind::kTilt},
                                                        {2, Kind::kText},
                                                        {2, Kind::kKey},
                                                        {3, Kind::kPicture},
                                                        {4, Kind::kInactive},
                                                        {5, Kind::kActive},
                                                        {7, Kind::kQuit}}));
    EXPECT_EQ(input.events[0].finger, 2);
    EXPECT_EQ(input.events[0].point.y, 479.5f);
    EXPECT_EQ(input.events[1].point.x, -10.0f);
    EXPECT_EQ(input.events[3].tilt.y, -0.5f);
    EXPECT_EQ(input.events[4].words, " two  words é ");
    EXPECT_EQ(input.events[5].key, Key::kBackspace);
    EXPECT_EQ(input.events[6].words, "menu");
}

TEST(RecordedInputTest, SaysWhichLineIsWrongAndWhy) {
    const struct {
        const char *text, *error;
    } cases[] = {
        {"0 quit\n\nquit", "run.txt:3: the frame's number \"quit\" is not a number"},
        {"-1 quit", "run.txt:1: the frame's number is negative"},
        {"5", "run.txt:1: the event is missing"},
        {"0 leap", "run.txt:1: there is no event \"leap\""},
        {"0 quit now", "run.txt:1: unexpected \"now\""},
        {"0 touch 1 hit 5 5", "run.txt:1: a touch is began, moved or ended, not \"hit\""},
        {"0 touch 1 began 5", "run.txt:1: y is missing"},
        {"0 touch 1 began 5 5px", "run.txt:1: y \"5px\" is not a number"},
        {"0 tilt 0 0 nan", "run.txt:1: z is not a finite number"},
        {"0 key hyper", "run.txt:1: there is no key \"hyper\""},
        {"0 text", "run.txt:1: the text is missing"},
        {"0 picture ../menu", "run.txt:1: \"../menu\" is not a plain file name"},
        {"3 touch 1 began 0 0\n2 touch 1 ended 0 0", "run.txt:2: finger 1 is not down"},
        {"0 touch 1 began 0 0\n1 touch 1 began 0 0", "run.txt:2: finger 1 is down already"},
    };
    for (const auto& bad : cases) {
        const RecordedInput input = ParseRecordedInput(bad.text, "run.txt");
        EXPECT_EQ(input.error, bad.error);
        EXPECT_TRUE(input.events.empty());
    }
    EXPECT_EQ(ReadRecordedInput("/nowhere/run.txt").error,
              "/nowhere/run.txt: the file of recorded input cannot be read");
}
