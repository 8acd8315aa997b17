#include <gtest/gtest.h>

#include "Tests/Played/PlayedGame.h"

using Lines = std::vector<std::string>;

static const PlayedGame& GetGame() {
    static const PlayedGame game = Play("Components", "4 quit\n");
    return game;
}

TEST(Components, RequirementsAreAddedAndGuarded) {
    const PlayedGame& game = GetGame();
    EXPECT_EQ(game.GetJournal("add"),
              (Lines{"Transform Rigidbody AudioSource AudioSource", "Transform Halo Filter Behaviour",
                     "Transform Garden.Switch Garden.Sprinkler",
                     "Transform Rigidbody HingeJoint HingeJoint ConstantForce",
                     "Transform Rigidbody HingeJoint HingeJoint ConstantForce",
                     "Transform Rigidbody HingeJoint HingeJoint", "Transform Rigidbody Wheel Cart Wheel",
                     "Transform Rigidbody Wheel Cart Wheel", "Transform Rigidbody Cart Wheel",
                     "Transform Rigidbody Cart Wheel"}))
        << game.GetOutput();
    for (
        const char* refusal :
        {"Can't add component 'Rigidbody' to Thing because such a component is already added to the game object!",
         "Can't add component because 'Material' is not derived from Component.",
         "Can't add component because class 'Nonsense' doesn't exist!",
         "Can't add component because class 'Pool`1' doesn't exist!",
         "Can't add component because the component 'ParticleEmitter' can't be produced. "
         "Add one of: EllipsoidParticleEmitter, MeshParticleEmitter.",
         "Can't remove Rigidbody because HingeJoint, HingeJoint, ConstantForce depend on it!",
         "Can't remove Rigidbody because Cart (Script) depend on it!",
         "Can't remove Wheel (Script) because Cart (Script) depend on it!"})
        EXPECT_TRUE(game.Says(refusal)) << refusal;
}

TEST(Components, ScriptsMayStandInNamespacesAndOtherClasses) {
    EXPECT_EQ(GetGame().GetJournal("sprinkler"), Lines{"Garden.Switch Garden.Sprinkler+Nozzle"});
}

TEST(Components, UserTagsAndLayersAreKnownByName) {
    EXPECT_EQ(GetGame().GetJournal("tag"),
              (Lines{"Pit Trap True Assembler", "Tag: Gaol is not defined! Goal", "Ground 9 -1 []"}));
}

TEST(Components, SetActiveWithChildrenStartsAtTheLeaves) {
    Lines journal = GetGame().GetJournal("switch");
    journal.resize(3);  // quitting disables both again
    EXPECT_EQ(journal, (Lines{"leaf off", "root off", "True True"}));
}

TEST(Components, DestroyImmediateIsRefusedInPhysicsCallbacks) {
    EXPECT_EQ(GetGame().GetJournal("trap"), Lines{"ball survives True"});
    EXPECT_TRUE(GetGame().Says("Destroying object immediately is not permitted during physics trigger"));
}

TEST(Components, TransformsMoveInTheFrameThatIsAskedFor) {
    EXPECT_EQ(GetGame().GetJournal("transform"),
              (Lines{"Translate at 12,0,0 facing 1,0,0", "Translate in world at 10,0,2 facing 1,0,0",
                     "Translate along other at 10,0,-2 facing 1,0,0", "Rotate at 10,0,0 facing 0,-1,0",
                     "Rotate in world at 10,0,0 facing 0,1,0", "Rotate about axis at 10,0,0 facing 0,1,0",
                     "RotateAround at 7,0,-3 facing 0,0,-1", "LookAt at 10,0,0 facing -1,0,0",
                     "Transform child out of bounds"}));
}
