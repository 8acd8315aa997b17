#include <gtest/gtest.h>

#include "Tests/Played/PlayedGame.h"

using Lines = std::vector<std::string>;

TEST(Assets, AreLoadedByNameAndTypeAndReadAgainAfterCollection) {
    const PlayedGame game = Play("Assets", "1 quit\n");
    SCOPED_TRACE(game.GetOutput());
    EXPECT_EQ(game.GetExitStatus(), 0);
    EXPECT_EQ(game.GetJournal("resources"),
              (Lines{"GameObject/Lamp Light/Lamp null null GameObject/AssetLoader", "Material/Paint",
                     "Mesh/Cube null"}));
    EXPECT_EQ(game.GetJournal("bundle"),
              (Lines{"PhysicMaterial/Ice PhysicMaterial/Ice Light/Lamp null", "GameObject/Lamp"}));
    EXPECT_TRUE(game.Says("Resource file has already been unloaded."));
    EXPECT_EQ(game.GetJournal("utility"), (Lines{"PhysicMaterial/New null Mesh/Cube null", "True 0"}));
    EXPECT_TRUE(game.Says("SaveAsset is not supported in the player!"));
    EXPECT_TRUE(game.Says("AddAssetToSameFile is not supported in the player!"));
    EXPECT_EQ(game.GetJournal("collection"), (Lines{"Material/Changed", "Material/Paint"}));
}
