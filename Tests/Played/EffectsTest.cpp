#include <gtest/gtest.h>

#include "Tests/Played/PlayedGame.h"

using Lines = std::vector<std::string>;

static constexpr ColorRGBAf kBlack{0, 0, 0, 1}, kWhite{1, 1, 1, 1}, kRed{1, 0, 0, 1}, kBlue{0, 0, 1, 1};

// Geometry that is generated every frame: skins, particles, lines and trails. One game serves all tests.
class Effects : public testing::Test {
 protected:
    static const PlayedGame& GetGame() {
        static const PlayedGame game = Play("Effects", "55 picture Running\n110 picture Stopped\n111 quit\n");
        return game;
    }
    static Lines Logged(const std::string& topic) { return GetGame().GetJournal(topic); }
    static ColorRGBAf GetPixel(const std::string& picture, int32_t x, int32_t y) {
        const Image image = GetGame().GetPicture(picture);
        return image.IsEmpty() ? ColorRGBAf{} : GetImagePixel(image, x, y);
    }
    void TearDown() override {
        if (HasFailure()) printf("%s", GetGame().GetOutput().c_str());
    }
};

TEST_F(Effects, ASkinFollowsItsBonesUntilItsMeshIsDestroyed) {
    EXPECT_EQ(Logged("Skin"), (Lines{"Top Auto", "Lit 1 True", "bones: 0"}));
    EXPECT_GT(GetPixel("Running", 40, 120).r, 0.2f) << "the lower half is upright";
    EXPECT_GT(GetPixel("Running", 70, 215).r, 0.2f) << "the upper half leans to the right";
    EXPECT_EQ(GetPixel("Running", 30, 245), kBlack);
    EXPECT_EQ(GetPixel("Stopped", 40, 120), kBlack);
}

TEST_F(Effects, ASkinRestsOffScreenUnlessToldOtherwise) {
    EXPECT_EQ(Logged("Puppet"),
              (Lines{"moved off screen: False", "moved when told to: True", "moved on screen: True",
                     "leapt out of the picture to 900", "bounds at 100", "bounds at 150", "bounds at 120"}));
    EXPECT_TRUE(GetGame().Says("Number of bind poses doesn't match number of bones in skinned mesh."));
}

TEST_F(Effects, ScriptsEmitAndAssignParticles) {
    EXPECT_EQ(Logged("Emitter"), (Lines{"emitted: 6 (0, 1, 0) (1, 1, 1, 1)", "assigned: 5 (1, 0, 0, 1)",
                                        "assigned dead ones: 0", "strays: 0 True"}));
    EXPECT_TRUE(GetGame().Says("You are assigning more than 16250 particles"));
}

TEST_F(Effects, AMeshEmitterStartsParticlesOnItsMesh) {
    EXPECT_EQ(Logged("MeshEmitter"), (Lines{"x and speed: 0 2, 1 2, 2 0, 3 2, 0 2, 1 2, 2 0, ",
                                            "on the strip: 100", "energy without triangles: 0"}));
}

TEST_F(Effects, AParticleRendererTakesTilesAndCurves) {
    EXPECT_EQ(Logged("ParticleRenderer"),
              (Lines{"sheet: 4 (x:0.75, y:0, width:0.25, height:1)",
                     "tiles: 4 (x:0.5, y:0, width:0.5, height:1) Billboard", "curve keys: 2 0"}));
    EXPECT_EQ(GetPixel("Running", 49, 295), kRed);
    EXPECT_EQ(GetPixel("Running", 29, 295), kBlack) << "the width curve halves the particle";
}

TEST_F(Effects, AParticleAnimatorTakesFiveColors) {
    EXPECT_EQ(Logged("ParticleAnimator"), Lines{"(0, 0, 1, 1) 1"});
    EXPECT_TRUE(GetGame().Says(" Array needs to contain exactly 5 Colors for colorAnimation."));
    EXPECT_GT(GetPixel("Running", 159, 108).r, 0.5f) << "the fountain starts white";
}

TEST_F(Effects, ParticlesBounceAndNotifyBothObjects) {
    EXPECT_EQ(Logged("Collision"),
              (Lines{"Rain meets Floor at 20.01, going up by 2.00", "Floor meets Rain"}));
}

TEST_F(Effects, CollisionsKillWeakAndSlowParticles) {
    EXPECT_EQ(Logged("Hail"), Lines{"3 collisions, energies 4"});
}

TEST_F(Effects, ParticlesEmittedByACollisionWaitForTheNextFrame) {
    EXPECT_EQ(Logged("Spray"), Lines{"3 collisions, energies 4 4 9 9 9"});
}

TEST_F(Effects, SpentBurstsAndTrailsDestroyTheirObjects) {
    EXPECT_EQ(Logged("Autodestruct"), (Lines{"burst True, trail True", "burst False, trail False"}));
}

TEST_F(Effects, ATrailFadesAfterItsObjectStops) {
    EXPECT_EQ(Logged("Trail"), (Lines{"1 0.5 0 True", "jumped True"}));
    EXPECT_EQ(GetPixel("Running", 250, 379), kWhite);
    EXPECT_EQ(GetPixel("Stopped", 250, 379), kBlack);
    EXPECT_EQ(GetPixel("Stopped", 299, 375), kWhite) << "the cube stays";
}

TEST_F(Effects, AnObjectThatIsUsedAgainStartsANewTrail) {
    EXPECT_GT(GetPixel("Running", 65, 450).r, 0.5f);
    EXPECT_EQ(GetPixel("Running", 160, 450), kBlack);
}

TEST_F(Effects, AWideTrailOutsideThePictureIsSeenToItsEdge) {
    EXPECT_EQ(GetPixel("Running", 315, 100), kWhite);
}

TEST_F(Effects, ATrailForgetsPointsThatDoNotFitIntoItsStrip) {
    EXPECT_EQ(GetPixel("Running", 298, 18), kWhite);
}

TEST_F(Effects, AColliderFitsTheMeshAndNotTheTrail) {
    EXPECT_EQ(Logged("Shell"), Lines{"(1, 1, 1)"});
}

TEST_F(Effects, LinesComeFromLevelsAndFromScripts) {
    EXPECT_GT(GetPixel("Running", 250, 112).r, 0.9f) << "the level's line starts red";
    EXPECT_GT(GetPixel("Running", 290, 260).g, 0.9f) << "and ends green";
    EXPECT_EQ(Logged("Line"), Lines{"center (0, -7, 0), extents (1.25, 0.25, 0.25)"});
    EXPECT_EQ(GetPixel("Running", 160, 46), kBlue);
    EXPECT_TRUE(GetGame().Says("LineRenderer.SetPosition index out of bounds!"));
    EXPECT_TRUE(GetGame().Says("A line can have 32767 points, not 1073741824."));
}

TEST_F(Effects, ATextMeshIsMadeAnewAndCutToTheVertexLimit) {
    EXPECT_EQ(Logged("Text"), (Lines{"10 letters, about 10 shown", "20000 letters, about 1.64E+04 shown",
                                     "has a font: True", "grows with its font: True"}));
    EXPECT_TRUE(GetGame().Says("has 20000 characters; only the first 16383 are shown."));
}
