#include <gtest/gtest.h>

#include "Tests/Played/PlayedGame.h"

using Lines = std::vector<std::string>;

TEST(Meshes, AreMadeChangedAndDrawnByScripts) {
    const PlayedGame game = Play("Meshes", "4 picture Meshes\n5 quit\n");
    EXPECT_EQ(game.GetJournal(), (Lines{"Cube 24 36 (1, 1, 1)",                        //
                                        "Cube Instance True False",                    //
                                        "(0, 0, -1) (1, 1, 0) 0",                      //
                                        "6",                                           //
                                        "refused, 4 normals",                          //
                                        "refused, 4 normals",                          //
                                        "center (0, 3, 10), extents (1, 0.5, 0.5) 1",  //
                                        "Blue (Instance) (0, 0, 1, 1)"}))
        << game.GetOutput();
    EXPECT_TRUE(game.Says("Mesh.uv is out of bounds."));
    EXPECT_TRUE(game.Says("Some indices are referencing out of bounds vertices."));

    const Image picture = game.GetPicture("Meshes");
    ASSERT_FALSE(picture.IsEmpty());
    // The box with a material of its own, and squares of the shared one in the colours of their calls.
    EXPECT_EQ(GetImagePixel(picture, 115, 384), (ColorRGBAf{1, 0, 0, 1}));
    EXPECT_EQ(GetImagePixel(picture, 64, 240), (ColorRGBAf{0, 1, 0, 1}));
    EXPECT_EQ(GetImagePixel(picture, 256, 240), (ColorRGBAf{1, 1, 1, 1}));
    EXPECT_EQ(GetImagePixel(picture, 160, 240), (ColorRGBAf{0, 0, 0, 1}));
}
