#include <gtest/gtest.h>

#include <cmath>

#include "Tests/Played/PlayedGame.h"

using Lines = std::vector<std::string>;

static int CountDifferentPixels(const Image& a, const Image& b) {
    int count = 0;
    for (int32_t y = 0; y < a.GetHeight(); ++y) {
        for (int32_t x = 0; x < a.GetWidth(); ++x) {
            const ColorRGBAf p = GetImagePixel(a, x, y), q = GetImagePixel(b, x, y);
            count += std::abs(p.r - q.r) + std::abs(p.g - q.g) + std::abs(p.b - q.b) > 0.1f;
        }
    }
    return count;
}

TEST(MeshCombining, LeavesThePictureUnchanged) {
    // In the order of Combiner.cs. Each has a mirrored child and a renderer with more materials than
    // sub-meshes.
    const std::string roots[] = {"Unscaled", "Doubled", "Mirrored", "Strips"};
    std::string input;
    int frame = 1;
    for (const std::string& root : roots) {
        input += std::to_string(frame) + " picture " + root + "Before\n";
        input += std::to_string(frame + 2) + " picture " + root + "After\n";
        frame += 4;
    }
    const PlayedGame game = Play("Combining", input + std::to_string(frame) + " quit\n");

    EXPECT_EQ(game.GetJournal("Combined"), (Lines{"4 False", "4 False", "4 False", "4 True"}))
        << game.GetOutput();
    EXPECT_EQ(game.GetJournal("Batch"),
              (Lines{"Combined mesh of Town: 0", "Combined mesh of Town: 1", "Combined mesh of Town 2: 0",
                     "Combined mesh of Town 2: 1", "Large: 0", "vertices: 32600"}));
    for (const std::string& root : roots) {
        const Image before = game.GetPicture(root + "Before"), after = game.GetPicture(root + "After");
        ASSERT_FALSE(before.IsEmpty() || after.IsEmpty()) << root;
        const Image black(before.GetWidth(), before.GetHeight(), kTextureFormatRGB24);
        EXPECT_GT(CountDifferentPixels(before, black), 3000) << root;
        EXPECT_LT(CountDifferentPixels(before, after), 30) << root;
    }
}
