#include <gtest/gtest.h>

#include "Tests/Played/PlayedGame.h"

using Lines = std::vector<std::string>;

// The game's scripts in small levels of their own. One run goes through all of them; each test looks at a
// part.
class Fireflies : public testing::Test {
 protected:
    static const PlayedGame& GetGame() {
        static const PlayedGame game = Play("Fireflies", kInput);
        return game;
    }
    // What was told between two lines, without them.
    static Lines Hear(const std::string& after, const std::string& before) {
        const Lines journal = GetGame().GetJournal();
        const auto first = std::find(journal.begin(), journal.end(), after);
        if (first == journal.end()) return {};
        return {first + 1, std::find(first, journal.end(), before)};
    }
    void TearDown() override {
        if (HasFailure()) printf("%s", GetGame().GetOutput().c_str());
    }

 private:
    static constexpr const char* kInput =
        // Through the fireflies to the lantern, and a jump, in which time runs out. A touch goes on, but not
        // while the thumbs are still busy.
        "10 touch 1 began 64 256\n11 touch 1 moved 64 200\n100 touch 1 ended 64 200\n"
        "125 touch 2 began 416 256\n126 touch 2 ended 416 256\n"
        "128 touch 2 began 416 256\n129 touch 2 ended 416 256\n"
        "160 touch 1 began 64 256\n161 touch 1 ended 64 256\n"
        "200 touch 1 began 10 10\n201 touch 1 ended 10 10\n"
        // A finger takes one stick by its ring, pushes it and slides onto the other; three taps, after which
        // the finger stays.
        "220 touch 1 began 30 256\n222 touch 1 moved 88 256\n224 touch 1 moved 300 246\n"
        "226 touch 1 moved 416 256\n228 touch 1 ended 416 256\n"
        "245 touch 1 began 64 256\n246 touch 1 ended 64 256\n248 touch 1 began 64 256\n"
        "249 touch 1 ended 64 256\n251 touch 1 began 64 256\n270 touch 1 moved 88 256\n"
        "272 touch 1 ended 88 256\n"
        // Two fingers rest on one stick.
        "285 touch 1 began 64 256\n297 touch 2 began 88 256\n"
        "310 touch 1 ended 64 256\n310 touch 2 ended 88 256\n"
        // A tap on the ground, one on the jump button, a twist, a pinch, and a finger that leads to the
        // balloon.
        "380 touch 1 began 240 200\n382 touch 1 ended 240 200\n430 touch 1 began 440 300\n431 touch 1 ended "
        "440 300\n"
        "470 touch 1 began 200 200\n470 touch 2 began 300 200\n472 touch 2 moved 300 190\n"
        "476 touch 2 ended 300 180\n478 touch 1 ended 200 200\n"
        "480 touch 1 began 200 200\n481 touch 2 began 300 200\n482 touch 2 moved 340 200\n"
        "490 touch 2 ended 380 200\n492 touch 1 ended 200 200\n"
        "500 touch 1 began 240 120\n520 touch 1 ended 240 120\n700 quit\n";
};

TEST_F(Fireflies, AreCarriedToTheLantern) {
    const Lines expected = {
        "1 carried, 0 brought", "the lantern is dark", "2 carried, 0 brought",
        "the sign is shown",    "the lantern is lit",  "Your hands are full!",
        "0 carried, 2 brought", "the sign is gone",    "the lantern is dark",
    };
    EXPECT_EQ(Hear("0 carried, 0 brought", "Well done! Touch to go on"), expected);
    // Whoever is in the air when the level ends still lands.
    EXPECT_EQ(
        Hear("Well done! Touch to go on", "Move Stick 0.00 0.00, 0 taps; Turn Stick 0.00 0.00, 0 taps; "),
        Lines{"jumped 2.1"});
}

TEST_F(Fireflies, SticksShareTheFingers) {
    Lines sticks;
    for (const std::string& line : GetGame().GetJournal())
        if (line.starts_with("Move Stick")) sticks.push_back(line);
    const Lines expected = {
        "Move Stick 0.00 0.00, 0 taps; Turn Stick 0.00 0.00, 0 taps; ",
        "Move Stick -0.66 0.00, 1 taps; Turn Stick 0.00 0.00, 0 taps; ",
        "Move Stick 0.41 0.00, 1 taps; Turn Stick 0.00 0.00, 0 taps; ",
        "Move Stick 1.00 0.07, 1 taps; Turn Stick 0.00 0.00, 0 taps; ",
        "Move Stick 1.00 0.00, 1 taps; Turn Stick 0.00 0.00, 1 taps; ",
        "Move Stick 0.00 0.00, 1 taps; Turn Stick 0.00 0.00, 1 taps; ",
        "Move Stick 0.00 0.00, 0 taps; Turn Stick 0.00 0.00, 1 taps; ",
        "Move Stick 0.00 0.00, 0 taps; Turn Stick 0.00 0.00, 0 taps; ",
        "Move Stick 0.00 0.00, 1 taps; Turn Stick 0.00 0.00, 0 taps; ",
        "Move Stick 0.00 0.00, 2 taps; Turn Stick 0.00 0.00, 0 taps; ",
        "Move Stick 0.00 0.00, 3 taps; Turn Stick 0.00 0.00, 0 taps; ",
        "Move Stick 0.00 0.00, 0 taps; Turn Stick 0.00 0.00, 0 taps; ",
        "Move Stick 0.41 0.00, 0 taps; Turn Stick 0.00 0.00, 0 taps; ",
        "Move Stick 0.00 0.00, 0 taps; Turn Stick 0.00 0.00, 0 taps; ",
        "Move Stick 0.00 0.00, 1 taps; Turn Stick 0.00 0.00, 0 taps; ",
        "Move Stick 0.00 0.00, 0 taps; Turn Stick 0.00 0.00, 0 taps; ",
        "Move Stick 0.41 0.00, 1 taps; Turn Stick 0.00 0.00, 0 taps; ",
        "Move Stick 0.41 0.00, 0 taps; Turn Stick 0.00 0.00, 0 taps; ",
        "Move Stick 0.00 0.00, 0 taps; Turn Stick 0.00 0.00, 0 taps; ",
    };
    EXPECT_EQ(sticks, expected);
}

TEST_F(Fireflies, CamerasKeepTheirTargetInView) {
    Lines cameras;
    for (const std::string& line : Hear("Well done! Touch to go on", ""))
        if (line.find("Stick") == std::string::npos && line.find(": ") != std::string::npos)
            cameras.push_back(line);
    const Lines expected = {
        "a wall pulls the camera in: -5.0",
        "it looks through the character's layer and goes back: -5.0",
        "until it is there: -10.0",
        "it goes back as far as another wall: -13.0",
        "wanted 8, gets 5: -5.0",
        "it gets past a wall after a drift: 1.5",
        "turned to 45: 10 30 0, followed at 1 2 3 10 30 0",
        "others: 30 90 0, 0 100 0",
        "turned to -50: 10 330 0, followed at 1 2 3 10 330 0",
        "others: 330 90 0, 0 260 0",
        "turned to 20: 10 20 0, followed at 1 2 3 10 20 0",
        "others: 20 90 0, 0 60 0",
        "messages: 1",
    };
    EXPECT_EQ(cameras, expected);
}

TEST_F(Fireflies, FingersShowTheWay) {
    // The level has ended in the balloon, and not again when the time was over.
    const Lines expected = {"stands at 0 -2", "in the air", "messages: 1"};
    EXPECT_EQ(Hear("others: 20 90 0, 0 60 0", ""), expected);
    EXPECT_TRUE(GetGame().Says("Rotating"));
    EXPECT_TRUE(GetGame().Says("Zooming"));
    EXPECT_EQ(GetGame().GetExitStatus(), 0);
}

// The real game, as the player sees it: from the menu through a level and back.
class TheGame : public testing::Test {
 protected:
    void Show(const std::string& name) {
        m_Picture = m_Game.GetPicture(name);
        ASSERT_FALSE(m_Picture.IsEmpty()) << m_Game.GetOutput();
    }
    // How many pixels are nearly of the colour, in an area given in points from the top left.
    int Count(const ColorRGBAf& color, int left, int top, int right, int bottom) {
        int count = 0;
        for (int y = top; y < bottom; ++y) {
            for (int x = left; x < right; ++x) {
                const ColorRGBAf pixel = GetImagePixel(m_Picture, x, m_Picture.GetHeight() - 1 - y);
                count += std::abs(pixel.r - color.r) < 0.1f && std::abs(pixel.g - color.g) < 0.1f &&
                         std::abs(pixel.b - color.b) < 0.1f;
            }
        }
        return count;
    }

    PlayedGame m_Game = PlayBundle(GAME_BUNDLE,
                                   // The seed of the game's chances is the clock's number times the tilt:
                                   // with hardly any it is 0 every time.
                                   "0 tilt 0.0000000001 -1 0\n"
                                   "10 picture menu\n20 touch 1 began 240 256\n22 touch 1 ended 240 256\n"
                                   "30 touch 1 began 90 160\n32 touch 1 ended 90 160\n"
                                   "130 picture start\n131 touch 1 began 64 256\n132 touch 1 moved 64 200\n"
                                   // The walker stands still while the lantern fades in.
                                   "175 touch 1 moved 64 256\n225 picture lantern\n226 touch 1 moved 64 200\n"
                                   "231 touch 1 moved 109 200\n301 picture home\n"
                                   // One thumb still rests on the screen when another finger goes on.
                                   "311 touch 2 began 240 100\n313 touch 2 ended 240 100\n"
                                   "326 picture again\n327 quit\n");
    Image m_Picture;
};

TEST_F(TheGame, IsPlayedFromTheMenuToTheMenu) {
    constexpr ColorRGBAf kWhite{1, 1, 1, 1}, kLampLight{1, 1, 0.45f, 1};
    const auto hasPlayButton = [&] { return Count(kWhite, 225, 240, 255, 272) > 200; };
    const auto hasMessage = [&] { return Count(kWhite, 170, 90, 310, 130) > 300; };
    Show("menu");
    EXPECT_TRUE(hasPlayButton());
    Show("start");
    EXPECT_FALSE(hasPlayButton());
    EXPECT_FALSE(hasMessage());
    EXPECT_LT(Count(kLampLight, 215, 60, 265, 145), 20);
    Show("lantern");
    EXPECT_GT(Count(kLampLight, 215, 60, 265, 145), 100);
    Show("home");
    EXPECT_TRUE(hasMessage());
    Show("again");
    EXPECT_TRUE(hasPlayButton());
    EXPECT_FALSE(m_Game.Says("Exception")) << m_Game.GetOutput();
    EXPECT_FALSE(m_Game.Says("LevelGameManager")) << m_Game.GetOutput();
    EXPECT_EQ(m_Game.GetExitStatus(), 0);
}
