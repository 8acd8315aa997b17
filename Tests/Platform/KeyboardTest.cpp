#include "Platform/Keyboard.h"

#include <gtest/gtest.h>

using namespace Platform;

TEST(TextFieldTest, MovesAndErasesWholeCharacters) {
    TextField field;
    field.SetText("aé€");
    field.Press(Key::Left);
    field.Press(Key::Backspace);
    EXPECT_EQ(field.GetText(), "a€");
    field.Press(Key::Delete);
    field.Press(Key::Delete);
    field.Type("ü!");
    field.Press(Key::Home);
    field.Press(Key::Backspace);
    field.Press(Key::Right);
    field.Press(Key::Right);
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
    keyboard.Press(Key::Return);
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
    keyboard.Press(Key::Return);
    keyboard.Type("two");
    EXPECT_EQ(keyboard.GetText(true), "one\ntwo");
    EXPECT_EQ(keyboard.GetText(false), "name") << "the single line is another field";
    EXPECT_EQ(done, 2);
    keyboard.Press(Key::Escape);
    EXPECT_EQ(done, 3);
    keyboard.Close();
}
