#include <gtest/gtest.h>

#include "Runtime/Math/Rect.h"
#include "Tests/Played/PlayedGame.h"

static constexpr ColorRGBAf kRed{1, 0, 0, 1}, kGreen{0, 1, 0, 1}, kBlue{0, 0, 1, 1};

// Pixels of nearly white letters in a rectangle, with its origin at the lower left.
static int CountLetterPixels(const Image& picture, const RectInt& rect) {
    int count = 0;
    for (int32_t y = rect.y; y < rect.y + rect.height; ++y)
        for (int32_t x = rect.x; x < rect.x + rect.width; ++x)
            count += GetImagePixel(picture, x, y).g > 0.85f && GetImagePixel(picture, x, y).r > 0.85f;
    return count;
}

// Texts and textures are drawn over the camera's view, and scripts' controls over them.
TEST(Overlay, IsDrawnAndTouchedHoweverThePhoneIsHeld) {
    const PlayedGame game = Play("Overlay",
                                 "5 touch 1 began 80 40\n6 touch 1 ended 80 40\n"
                                 "8 touch 1 began 120 45\n9 touch 1 ended 120 45\n"
                                 "11 touch 1 began 160 240\n12 touch 1 ended 160 240\n"
                                 "15 picture Portrait\n25 picture Landscape\n"
                                 "26 touch 1 began 240 160\n27 touch 1 ended 240 160\n30 quit\n");
    EXPECT_EQ(
        game.GetJournal(),
        (std::vector<std::string>{
            "Back is painted", "Front is painted",
            // On both buttons: the front one takes it.
            "Front hears of a press at (80, 40)", "Front is clicked",
            // On the back one alone. What lies behind it is not touched.
            "Front hears of a press at (120, 45)", "Back hears of a press at (120, 45)", "Back is clicked",
            // Beside the buttons.
            "Front hears of a press at (160, 240)", "Back hears of a press at (160, 240)",
            "Frame is touched",  //
            "Front hears of a press at (240, 160)", "Back hears of a press at (240, 160)",
            "Frame is touched"}))
        << game.GetOutput();

    for (const char* name : {"Portrait", "Landscape"}) {
        SCOPED_TRACE(name);
        const Image picture = game.GetPicture(name);
        ASSERT_FALSE(picture.IsEmpty()) << game.GetOutput();
        const int32_t width = picture.GetWidth(), height = picture.GetHeight();
        const int32_t left = width / 2 - 60, top = height / 2 + 29;
        // The picture's edges keep their four pixels, with the mark in the upper left corner.
        EXPECT_EQ(GetImagePixel(picture, width / 2, height / 2), kGreen);
        EXPECT_EQ(GetImagePixel(picture, left, top), kBlue);
        EXPECT_EQ(GetImagePixel(picture, left + 3, height / 2), kRed);
        EXPECT_EQ(GetImagePixel(picture, width / 2, top - 3), kRed);
        EXPECT_GT(GetImagePixel(picture, width / 2, top - 10).g, 0.9f);

        const int32_t kLineHeight = 17;
        EXPECT_GT(CountLetterPixels(picture, {width / 2 - 25, height - 22, 50, 18}), 50) << "the title";
        EXPECT_GT(CountLetterPixels(picture, {width - 30, 0, 30, 2 * kLineHeight}), 80) << "both lines";
        EXPECT_EQ(CountLetterPixels(picture, {width - 150, kLineHeight + 2, 110, kLineHeight}), 0)
            << "left of the short line";
        EXPECT_GT(CountLetterPixels(picture, {width / 10, height / 4 - 50, width / 4, 50}), 100)
            << "the text that grows with the screen";
        EXPECT_GT(CountLetterPixels(picture, {width / 3, height * 3 / 4 - 10, width / 3, 20}), 100)
            << "the text in the world";

        // Both texts say the same, but the edge of the screen cuts the first letters of one.
        constexpr int32_t kCutOff = 20;
        const RectInt rest = {0, height * 3 / 8 - kLineHeight, 30, kLineHeight};
        EXPECT_GT(CountLetterPixels(picture, rest), 20);
        int differences = 0;
        for (int32_t y = rest.y; y < rest.y + rest.height; ++y)
            for (int32_t x = 0; x < rest.width; ++x)
                differences +=
                    GetImagePixel(picture, x, y) != GetImagePixel(picture, width / 2 + kCutOff + x, y);
        EXPECT_EQ(differences, 0) << "beside the edge";
    }
}
