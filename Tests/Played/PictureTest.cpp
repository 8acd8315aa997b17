#include <gtest/gtest.h>

#include <memory>

#include "Tests/Played/PlayedGame.h"

// What cameras make of small levels. All of them are shown in one game, for 20 frames each.
class Pictures : public testing::Test {
 protected:
    static void SetUpTestSuite() {
        std::string input;
        for (size_t i = 0; i < std::size(kLevels); ++i)
            input += std::to_string(20 * i + 15) + " picture " + kLevels[i] + "\n";
        for (int orientation = 1; orientation <= 4; ++orientation) {
            // The phone is turned in frame 0 of 5. In points from the top left: on the box, then beside it.
            const char* const touches[2][2] = {{"32 72", "128 72"}, {"48 48", "192 48"}};
            const auto& [box, beside] = touches[orientation >= 3];
            const auto add = [&](int frame, const std::string& event) {
                input += std::to_string(20 * 4 + 5 * (orientation - 1) + frame) + " " + event + "\n";
            };
            add(2, std::string("touch 1 began ") + box);
            add(3, std::string("touch 1 ended ") + box);
            add(3, std::string("touch 2 began ") + beside);
            add(4, std::string("touch 2 ended ") + beside);
            add(4, "picture Cameras" + std::to_string(orientation));
        }
        s_Game = std::make_unique<PlayedGame>(
            Play("Pictures", input + std::to_string(20 * std::size(kLevels) + 10) + " quit\n"));
    }
    static void TearDownTestSuite() { s_Game.reset(); }

    void Show(const std::string& name) {
        m_Picture = s_Game->GetPicture(name);
        ASSERT_FALSE(m_Picture.IsEmpty()) << s_Game->GetOutput();
    }
    // At a place given as parts of the picture's width and height, from the bottom left.
    ColorRGBA32 GetColor(float x, float y) {
        const ColorRGBAf color = GetImagePixel(m_Picture, static_cast<int32_t>(x * m_Picture.GetWidth()),
                                               static_cast<int32_t>(y * m_Picture.GetHeight()));
        return ColorRGBA32::FromColorRGBAf(color);
    }
    void ExpectColor(float x, float y, const ColorRGBA32& expected, int tolerance = 1) {
        const ColorRGBA32 color = GetColor(x, y);
        const auto differs = [tolerance](int a, int b) { return std::abs(a - b) > tolerance; };
        if (differs(color.r, expected.r) || differs(color.g, expected.g) || differs(color.b, expected.b))
            ADD_FAILURE() << "at " << x << ", " << y << ": " << +color.r << ", " << +color.g << ", "
                          << +color.b << " instead of " << +expected.r << ", " << +expected.g << ", "
                          << +expected.b;
    }

    static constexpr const char* kLevels[] = {"Sun", "Noon",   "Lamp", "Glass",  "Cameras",   "Sky",
                                              "Fog", "Layers", "Glow", "Flares", "Projectors"};
    static std::unique_ptr<PlayedGame> s_Game;
    Image m_Picture;
};
std::unique_ptr<PlayedGame> Pictures::s_Game;

static constexpr ColorRGBA32 kBlack{0, 0, 0, 255}, kWhite{255, 255, 255, 255}, kRed{255, 0, 0, 255},
    kGreen{0, 255, 0, 255}, kBlue{0, 0, 255, 255}, kYellow{255, 255, 0, 255}, kCyan{0, 255, 255, 255},
    kMagenta{255, 0, 255, 255};

TEST_F(Pictures, LightBrightensWhatItShinesOn) {
    Show("Sun");
    ExpectColor(0.5f, 0.5f, {178, 178, 178, 255});
    ExpectColor(0.1f, 0.5f, kBlue);
    Show("Noon");
    ExpectColor(0.5f, 0.58f, {178, 178, 178, 255});
    ExpectColor(0.5f, 0.42f, {51, 51, 51, 255});
}

TEST_F(Pictures, LightStaysWhereItIsForEveryCamera) {
    Show("Lamp");
    EXPECT_GT(GetColor(0.35f, 0.25f).r, GetColor(0.65f, 0.25f).r + 100);
    EXPECT_GT(GetColor(0.65f, 0.75f).r, GetColor(0.35f, 0.75f).r + 100);
}

TEST_F(Pictures, TransparentObjectsBlendFromFarToNear) {
    Show("Glass");
    ExpectColor(0.5f, 0.35f, {64, 128, 0, 255}, 2);
    ExpectColor(0.5f, 0.65f, {64, 128, 0, 255}, 2);
}

TEST_F(Pictures, CamerasCoverTheirPartsHoweverThePhoneIsHeld) {
    for (int orientation = 1; orientation <= 4; ++orientation) {
        SCOPED_TRACE("orientation " + std::to_string(orientation));
        Show("Cameras" + std::to_string(orientation));
        EXPECT_EQ(m_Picture.GetWidth() > m_Picture.GetHeight(), orientation >= 3);
        ExpectColor(0.75f, 0.25f, kBlue);
        ExpectColor(0.75f, 0.75f, kBlue);
        ExpectColor(0.25f, 0.25f, kGreen);
        ExpectColor(0.4f, 0.75f, kRed);
        ExpectColor(0.1f, 0.85f, kWhite);
    }
    EXPECT_EQ(s_Game->GetJournal(),
              (std::vector<std::string>{"Portrait: the box", "Portrait: nothing",
                                        "PortraitUpsideDown: the box", "PortraitUpsideDown: nothing",
                                        "LandscapeLeft: the box", "LandscapeLeft: nothing",
                                        "LandscapeRight: the box", "LandscapeRight: nothing"}))
        << s_Game->GetOutput();
}

TEST_F(Pictures, SkySurroundsTheCameras) {
    Show("Sky");
    const ColorRGBA32 sides[] = {kRed, kGreen, kBlue, kYellow, kCyan, kMagenta, kWhite, kBlack};
    for (int i = 0; i < 8; ++i) ExpectColor((static_cast<float>(i) + 0.5f) / 8, 0.5f, sides[i]);
}

TEST_F(Pictures, FogThickensWithTheDistance) {
    Show("Fog");
    // What is left of the white: exp(-(density * distance) ^ 2).
    ExpectColor(0.5f, 0.5f, {255, 253, 253, 255}, 3);
    ExpectColor(0.5f, 0.9f, {255, 94, 94, 255}, 4);
    ExpectColor(0.5f, 0.1f, kRed, 3);
    ExpectColor(0.05f, 0.5f, kBlack);
}

TEST_F(Pictures, CamerasSeeTheirLayersAndKeepWhatTheyDoNotClear) {
    Show("Layers");
    ExpectColor(0.5f, 0.25f, kRed);
    ExpectColor(0.5f, 0.75f, kWhite);
    ExpectColor(0.9f, 0.25f, kRed);
    ExpectColor(0.9f, 0.75f, kRed);
    ExpectColor(0.9f, 0.4f, kBlue);
}

TEST_F(Pictures, HalosGlowAroundTheirMiddle) {
    Show("Glow");
    ExpectColor(0.5f, 0.222f, {255, 128, 0, 255}, 15);
    ExpectColor(0.5f, 0.778f, {0, 128, 0, 255}, 10);
    ExpectColor(0.5f, 0.5f, kBlack);
}

TEST_F(Pictures, FlaresLineUpWhereCamerasSeeTheirSource) {
    Show("Flares");
    ExpectColor(0.167f, 0.815f, kWhite);
    ExpectColor(0.167f, 0.5f, {0, 204, 0, 255}, 2);
    // The picture's bright corner points at the sun.
    ExpectColor(0.167f, 0.215f, kRed);
    ExpectColor(0.167f, 0.155f, kBlack);
    // Without a texture it is filled to its corners.
    ExpectColor(0.079f, 0.54f, kYellow);

    ExpectColor(0.5f, 0.815f, kBlack);
    ExpectColor(0.5f, 0.5f, kBlack);
    ExpectColor(0.5f, 0.327f, kBlue);

    ExpectColor(0.833f, 0.815f, kBlack);
    ExpectColor(0.833f, 0.5f, kBlack);
}

TEST_F(Pictures, ProjectorsCastTheirMaterialOnWhatTheyReach) {
    Show("Projectors");
    constexpr ColorRGBA32 kGround{128, 128, 128, 255}, kLitGround{255, 128, 128, 255};
    ExpectColor(0.5f, 0.5f, kGround);
    ExpectColor(0.37f, 0.49f, kBlack);
    ExpectColor(0.35f, 0.63f, kWhite);
    ExpectColor(0.58f, 0.5f, kLitGround, 4);
    ExpectColor(0.665f, 0.55f, kLitGround, 4);
    ExpectColor(0.605f, 0.53f, kGreen);
}
