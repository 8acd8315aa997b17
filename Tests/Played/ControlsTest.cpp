#include <gtest/gtest.h>

#include <array>
#include <memory>

#include "Runtime/Utilities/StringUtility.h"
#include "Tests/Played/PlayedGame.h"

// Recorded touches use the controls: in portrait first, and in landscape from frame 100 on.
class Controls : public testing::Test {
 protected:
    static void SetUpTestSuite() {
        std::string input = "3 picture Upright\n103 picture Sideways\n200 quit\n";
        for (const int start : {0, 100}) {
            const auto add = [&](int frame, const std::string& event) {
                input += std::to_string(start + frame) + " " + event + "\n";
            };
            int frame = 5;
            // Where the finger comes down and where it goes from there.
            for (const auto& [from, to] : std::array<std::pair<const char*, const char*>, 12>{{
                     {"20 20", "30 30"},      // the first button
                     {"20 20", "20 50"},      // beside it in the end
                     {"150 20", "150 20"},    // the one that counts while it is held
                     {"235 26", "235 26"},    // the toggle
                     {"100 65", "160 65"},    // the slider
                     {"180 130", "180 130"},  // the toolbar
                     {"50 180", "50 180"},    // a button in the scroll view
                     {"145 180", "145 240"},  // its scrollbar
                     {"50 200", "50 200"},    // a button that was out of sight
                     {"220 170", "230 210"},  // the window's title
                     {"210 300", "210 300"},  // the window's button
                     {"50 100", "50 100"},    // the text field
                 }}) {
                add(frame, std::string("touch 1 began ") + from);
                add(frame + 2, std::string("touch 1 moved ") + to);
                add(frame + 4, std::string("touch 1 ended ") + to);
                frame += 6;
            }
            add(frame, "text abel");
            add(frame + 3, "key return");
        }
        s_Game = std::make_unique<PlayedGame>(Play("Controls", input));
    }
    static void TearDownTestSuite() { s_Game.reset(); }

    static std::unique_ptr<PlayedGame> s_Game;
};
std::unique_ptr<PlayedGame> Controls::s_Game;

// What the panel logs first.
static const std::vector<std::string> kMeasures = {"styles as wide as 70 and 80",
                                                   "letters that the font lacks: ",
                                                   "a red text has the letters of its new font: True",
                                                   "the skin's font counts at once: True",
                                                   "a laid out text is as high as its font: True",
                                                   "an empty window as high as 26"};

TEST_F(Controls, AnswerTouchesHoweverThePhoneIsHeld) {
    const std::vector<std::string> once = {"pressed",         "held for 5",    "sound True", "volume 4",
                                           "volume 7",        "page 1",        "level 0",    "level 5",
                                           "yes at 175, 200", "player Annabel"};
    std::vector<std::string> twice = kMeasures;
    twice.insert(twice.end(), once.begin(), once.end());
    twice.push_back("dragged by 70, 100");
    twice.insert(twice.end(), once.begin(), once.end());
    EXPECT_EQ(s_Game->GetJournal(), twice) << s_Game->GetOutput();
}

TEST_F(Controls, DrawTexturesInTheirPlaces) {
    const Image upright = s_Game->GetPicture("Upright");
    ASSERT_FALSE(upright.IsEmpty()) << s_Game->GetOutput();
    constexpr ColorRGBA32 kBackground{51, 77, 102, 255}, kRed{255, 0, 0, 255}, kGreen{0, 255, 0, 255},
        kBlue{0, 0, 255, 255}, kDarkRed{128, 0, 0, 255};
    // From the top left.
    const struct {
        int x, y;
        ColorRGBA32 color;
        const char* what;
    } cases[] = {
        {15, 325, kRed, "stretched, its left"},
        {45, 325, kBackground, "stretched, where it is transparent"},
        {62, 325, kGreen, "cropped, its left"},
        {98, 355, kGreen, "cropped, its right"},
        {112, 325, kBackground, "fitted, above it"},
        {112, 340, kRed, "fitted, its left"},
        {148, 340, kBlue, "fitted, opaque"},
        {165, 325, kRed, "in a group"},
        {185, 325, kBackground, "right of the group"},
        {165, 345, kBackground, "below the group"},
        {205, 325, kBackground, "opaque, left of the group"},
        {228, 325, kBlue, "opaque, in the group"},
        {265, 325, kDarkRed, "tinted"},
        {45, 383, kRed, "turned clockwise, its top"},
        {15, 395, kGreen, "turned clockwise, below its top"},
        {68, 415, kRed, "enlarged, its left"},
        {88, 415, kGreen, "enlarged, its right"},
    };
    for (const auto& c : cases) {
        const ColorRGBA32 color =
            ColorRGBA32::FromColorRGBAf(GetImagePixel(upright, c.x, upright.GetHeight() - 1 - c.y));
        EXPECT_TRUE(std::abs(color.r - c.color.r) <= 1 && std::abs(color.g - c.color.g) <= 1 &&
                    std::abs(color.b - c.color.b) <= 1)
            << c.what << ": " << +color.r << ", " << +color.g << ", " << +color.b;
    }
}

TEST_F(Controls, LookTheSameHoweverThePhoneIsHeld) {
    const Image upright = s_Game->GetPicture("Upright"), sideways = s_Game->GetPicture("Sideways");
    ASSERT_EQ(sideways.GetWidth(), 480) << s_Game->GetOutput();
    int differences = 0;
    // The part that both screenshots cover.
    for (int y = 1; y <= 315; ++y) {
        for (int x = 0; x < 320; ++x) {
            // The text field has kept the focus from the first round.
            if (x >= 10 && x < 210 && y > 85 && y <= 113) continue;
            const ColorRGBAf a = GetImagePixel(upright, x, upright.GetHeight() - y);
            const ColorRGBAf b = GetImagePixel(sideways, x, sideways.GetHeight() - y);
            differences += std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b) > 0.05f;
        }
    }
    EXPECT_EQ(differences, 0);
}

TEST(TwoThumbs, LeaveEachOthersControlsAlone) {
    const PlayedGame game = Play("Controls",
                                 // One is lifted in the frame in which the other comes down.
                                 "5 touch 1 began 20 20\n"
                                 "8 touch 1 ended 20 20\n"
                                 "8 touch 2 began 235 26\n"
                                 "11 touch 2 ended 235 26\n"
                                 // The slider stays where its thumb leaves it.
                                 "15 touch 1 began 100 65\n"
                                 "17 touch 1 moved 130 65\n"
                                 "19 touch 2 began 20 440\n"
                                 "20 touch 1 moved 160 65\n"
                                 "21 touch 1 ended 160 65\n"
                                 // What moves on is not dragged in the GUI.
                                 "22 touch 2 moved 20 400\n"
                                 "23 touch 2 ended 20 400\n"
                                 // Both come down as a tap within one frame ends.
                                 "25 touch 1 began 20 20\n"
                                 "25 touch 1 ended 20 20\n"
                                 "26 touch 1 began 20 440\n"
                                 "26 touch 2 began 40 440\n"
                                 "28 touch 1 ended 20 440\n"
                                 "28 touch 2 ended 40 440\n"
                                 // A call comes while one is on a button.
                                 "30 touch 1 began 20 20\n"
                                 "32 inactive\n"
                                 "33 active\n"
                                 "35 touch 1 ended 20 20\n"
                                 // Each of these taps begins before the previous one has ended.
                                 "40 touch 1 began 20 20\n"
                                 "42 touch 2 began 235 26\n"
                                 "43 touch 1 ended 20 20\n"
                                 "44 touch 1 began 20 20\n"
                                 "45 touch 2 ended 235 26\n"
                                 "47 touch 1 ended 20 20\n"
                                 // A finger that stays is no tap, nor are two lifted together.
                                 "50 touch 1 began 20 440\n"
                                 "51 touch 2 began 20 20\n"
                                 "52 touch 1 ended 20 440\n"
                                 "61 touch 2 ended 20 20\n"
                                 "65 touch 1 began 20 440\n"
                                 "66 touch 2 began 20 20\n"
                                 "68 touch 1 ended 20 440\n"
                                 "68 touch 2 ended 20 20\n"
                                 "101 quit\n");
    std::vector<std::string> expected = kMeasures;
    expected.insert(expected.end(), {"pressed", "sound True", "volume 4", "volume 6", "volume 7", "pressed",
                                     "pressed", "sound False", "pressed", "dragged by 45, 0"});
    EXPECT_EQ(game.GetJournal(), expected) << game.GetOutput();
}

TEST(SlowFrames, HoldWholeTapsAndSwipes) {
    const PlayedGame game = Play("Controls",
                                 // Two taps on the button, then one on the toggle.
                                 "5 touch 1 began 20 20\n"
                                 "5 touch 1 ended 20 20\n"
                                 "5 touch 1 began 20 20\n"
                                 "5 touch 1 ended 20 20\n"
                                 "5 touch 2 began 235 26\n"
                                 "5 touch 2 ended 235 26\n"
                                 // The slider goes with its thumb.
                                 "10 touch 1 began 100 65\n"
                                 "10 touch 1 moved 130 65\n"
                                 "10 touch 1 ended 160 65\n"
                                 // Swipes that end on the button, in the same frame and in the next one.
                                 "15 touch 1 began 20 440\n"
                                 "15 touch 1 moved 20 20\n"
                                 "15 touch 1 ended 20 20\n"
                                 "20 touch 1 began 20 440\n"
                                 "20 touch 1 moved 20 20\n"
                                 "21 touch 1 ended 20 20\n"
                                 // A pinch presses nothing.
                                 "25 touch 1 began 50 20\n"
                                 "25 touch 2 began 60 20\n"
                                 "25 touch 1 ended 20 20\n"
                                 "25 touch 2 ended 100 20\n"
                                 // Nor does a tap with two fingers, whatever is below them.
                                 "28 touch 1 began 20 20\n"
                                 "28 touch 2 began 235 26\n"
                                 "28 touch 1 ended 20 20\n"
                                 "28 touch 2 ended 235 26\n"
                                 "32 quit\n");
    std::vector<std::string> expected = kMeasures;
    expected.insert(expected.end(), {"pressed", "pressed", "sound True", "volume 4", "volume 7"});
    EXPECT_EQ(game.GetJournal(), expected) << game.GetOutput();
}

TEST(TextField, TakesTheKeyboardWithItWhenItGoes) {
    const PlayedGame game = Play("Controls",
                                 "5 touch 1 began 50 100\n6 touch 1 ended 50 100\n"
                                 "9 touch 1 began 280 260\n10 touch 1 ended 280 260\n"  // "No"
                                 "20 quit\n");
    EXPECT_TRUE(game.Says("closed with the keyboard gone")) << game.GetOutput();
}

TEST(TextField, LeavesTheKeyboardToAScriptThatShowsItsOwn) {
    const PlayedGame game = Play("Controls",
                                 "2 touch 1 began 235 26\n3 touch 1 ended 235 26\n"  // "Sound"
                                 "5 touch 1 began 50 100\n6 touch 1 ended 50 100\n"
                                 "9 touch 1 began 280 260\n10 touch 1 ended 280 260\n"  // "No"
                                 "20 quit\n");
    EXPECT_TRUE(game.Says("closed with the keyboard left")) << game.GetOutput();
}

static PlayedGame TapOnForms(std::initializer_list<const char*> points) {
    std::string input;
    int frame = 2;
    for (const char* point : points) {
        input += FormatString("%d touch 1 began %s\n%d touch 1 ended %s\n", frame, point, frame + 2, point);
        frame += 4;
    }
    return Play("Forms", input + FormatString("%d quit\n", frame));
}

TEST(Forms, TabMovesTheFocusThroughAllScripts) {
    const char *const kTab = "300 450", *const kShiftTab = "20 450", *const kFocusFirstTop = "50 120";
    const PlayedGame game = TapOnForms({kFocusFirstTop, kTab, kTab, kTab, kTab, kShiftTab, kFocusFirstTop});
    const std::vector<std::string> expected = {
        "focus on First top", "focus on First bottom",  "focus on Second top", "focus on Second bottom",
        "focus on First top", "focus on Second bottom", "focus on First top"};
    EXPECT_EQ(game.GetJournal(), expected) << game.GetOutput();
    EXPECT_FALSE(game.Says("There is no style")) << "the first scroll view of a run finds its thumbs";
}

TEST(Forms, ButtonsWithoutLayoutOutliveOtherControlsTheSkinAndTheFont) {
    const char *const kClick = "50 20", *const kVanish = "150 20";
    const char *const kDestroySkin = "50 70", *const kDestroyFonts = "150 70";
    const PlayedGame game =
        TapOnForms({kClick, kVanish, kClick, kDestroySkin, kClick, kDestroyFonts, kClick});
    EXPECT_EQ(game.GetJournal(), std::vector<std::string>(4, "clicked in GameSkin")) << game.GetOutput();
    for (const char* message : {"Couldn't load default font or font material!", "could not be loaded"}) {
        EXPECT_TRUE(game.Says(message)) << game.GetOutput();
        EXPECT_EQ(game.GetOutput().find(message), game.GetOutput().rfind(message)) << message;
    }
}
