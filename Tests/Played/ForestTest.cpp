#include <gtest/gtest.h>

#include "Tests/Played/PlayedGame.h"

using Lines = std::vector<std::string>;

// One game for all tests, each of which checks one step of Forester.cs.
class Forest : public testing::Test {
 protected:
    static const PlayedGame& GetGame() {
        static const PlayedGame game = Play("Forest", "200 quit\n");
        return game;
    }
    void TearDown() override {
        if (HasFailure()) printf("%s", GetGame().GetOutput().c_str());
    }
};

TEST_F(Forest, TreesAreScaledAndSway) {
    EXPECT_EQ(GetGame().GetJournal("Scale"),
              (Lines{"(2, 1) covers 2 times the area", "(2, 3) covers 6 times the area",
                     "reaches into the view: True", "sways: True"}));
}

TEST_F(Forest, TheScreenShowsTheTreesThatTheDataHas) {
    EXPECT_EQ(GetGame().GetJournal("Trees"),
              (Lines{"added: 3 True", "removed: 1 False", "while disabled: 1 True",
                     "none left to remove: 1 False", "planted while hidden: 1 True"}));
}

TEST_F(Forest, PaintShowsInTheBaseMapAndInTheAddPass) {
    EXPECT_EQ(GetGame().GetJournal("Paint"), Lines(2, "blue beside green"));
}

TEST_F(Forest, OddSettingsDoNotStopTheDrawing) {
    EXPECT_EQ(GetGame().GetJournal("Settings"), Lines{"green"});
    EXPECT_FALSE(GetGame().Says("Exception"));
    EXPECT_EQ(GetGame().GetExitStatus(), 0);
}

TEST_F(Forest, BothCamerasSeeANeighborWhileItIsEnabled) {
    EXPECT_EQ(GetGame().GetJournal("Neighbor"),
              (Lines{"green blue blue", "green sky sky", "green blue blue"}));
}

TEST_F(Forest, ATerrainShowsItsCurrentData) {
    EXPECT_EQ(GetGame().GetJournal("Data"), (Lines{"replaced: blue, patches without a level of detail: 0",
                                                   "destroyed: sky", "restored: green"}));
}
