#include "Platform/Keyboard.h"

#include <gtest/gtest.h>

using namespace Platform;

TEST(TextFieldTest, MovesAndErasesWholeCharacters) {
    TextField field;
    field.SetText("aé€");
    field.Press(Key::kLeft);
    field.Press(Key::kBackspace);
    EXPECT_EQ(field.GetText(), "a€");
    field.Press(Key::kDelete);
    field.Press(Key::kDelete);
    field.Type("ü!");
    field.Press(Key::kHome);
    field.Press(Key::kBackspace);
    field.Press(Key::kRight);
    field.Press(Key::kRight);
    field.Type("-");
    EXPECT_EQ(field.GetText(), "aü-!");
}

TEST(KeyboardTest, ReturnEndsSingleLineInputAndBreaksLinesOtherwise) {
    Keyboard keyboard;
    int done = 0;
    int shown = 0;
    keyboard.onDone = [&] { ++done; };
    keyboard.onShown = [&](const Rect& frame) {
        ++shown;
        EXPECT_EQ(frame.y, 480);
        keyboard.PlaceStrip({0, 432, 320, 48}, {8, 440, 234, 32});
    };

    keyboard.Type("lost");
    keyboard.Open({}, "na");
    EXPECT_EQ(shown, 0) << "onShown waits for the next update";
    keyboard.Update(true);
    keyboard.Update(true);
    EXPECT_EQ(shown, 1);
    keyboard.Type("me");
    keyboard.Press(Key::kReturn);
    EXPECT_EQ(done, 1);
    EXPECT_EQ(keyboard.GetText(false), "name");
    EXPECT_FALSE(keyboard.Covers({10, 420}));
    ASSERT_TRUE(keyboard.Covers({290, 456}));
    keyboard.FingerLifted({290, 456});
    EXPECT_EQ(done, 2);
    keyboard.FingerLifted({20, 456});
    EXPECT_EQ(done, 2) << "only the button ends the typing";
    keyboard.Close();
    EXPECT_FALSE(keyboard.Covers({290, 456}));

    KeyboardSettings severalLines;
    severalLines.multiline = true;
    keyboard.Open(severalLines, "one");
    keyboard.Press(Key::kReturn);
    keyboard.Type("two");
    EXPECT_EQ(keyboard.GetText(true), "one\ntwo");
    EXPECT_EQ(keyboard.GetText(false), "name") << "the single line is another field";
    EXPECT_EQ(done, 2);
    keyboard.Press(Key::kEscape);
    EXPECT_EQ(done, 3);
    keyboard.Update(true);
    keyboard.Open({}, "next");
    EXPECT_TRUE(keyboard.Covers({290, 456})) << "the strip stays from one text to the next";
    keyboard.Close();
}
