#include <gtest/gtest.h>

#include "Tests/Played/PlayedGame.h"

using Lines = std::vector<std::string>;

TEST(Scripts, GetTheirFieldsFromTheLevelAndGoOnInTime) {
    const PlayedGame game = Play("Scripts", "20 quit\n");
    EXPECT_EQ(game.GetExitStatus(), 0);
    const std::string fields = " 3 Hurried 3 good day A letter. Far 12 2.5 House 2 Far True True -1";
    EXPECT_EQ(game.GetJournal(),
              (Lines{"Postman" + fields, "Postman(Clone)" + fields, "Postman(Clone)" + fields,
                     "after 5 frames", "in a fixed step", "at the end of the frame", "rested"}))
        << game.GetOutput();
    // The script's mistake is told with its place, and ends the routine only.
    EXPECT_TRUE(game.Says("NullReferenceException"));
    EXPECT_TRUE(game.Says("(Filename: Tests/Played/Scripts/Postman.cs Line: 60)")) << game.GetOutput();
}

TEST(Scripts, DrawWhenTheirCameraDoes) {
    const PlayedGame game = Play("Drawing", "3 quit\n");
    Lines expected;
    for (const char* update : {"frame 1", "frame 2"})
        expected.insert(expected.end(),
                        {update, "OnPreCull", "OnPreRender", "OnRenderObject", "OnPostRender"});
    // Switched off, the script still hears of its camera, but neither updates nor draws.
    expected.insert(expected.end(), {"OnPreCull", "OnPreRender", "OnPostRender"});
    EXPECT_EQ(game.GetJournal(), expected) << game.GetOutput();
}
