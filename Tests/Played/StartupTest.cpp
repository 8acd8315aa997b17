#include <gtest/gtest.h>

#include <filesystem>

#include "Tests/Played/PlayedGame.h"

using Lines = std::vector<std::string>;

TEST(Startup, WithoutMainDataNothingIsShown) {
    const std::string bundle = MakeHome();
    std::filesystem::create_directory(bundle + "/Data");
    for (const auto& entry : std::filesystem::directory_iterator(GetBundleOf("Callbacks") + "/Data"))
        if (entry.is_symlink())
            std::filesystem::copy_symlink(entry.path(), bundle + "/Data/" + entry.path().filename().string());
    const PlayedGame game = PlayBundle(bundle, "0 quit\n");
    EXPECT_EQ(game.GetExitStatus(), 1);
    EXPECT_TRUE(game.Says("No mainData file was found, quitting player!\n   engine intialization failed\n"))
        << game.GetOutput();
}

TEST(Startup, ScriptsNeedTheirOwnNativeModule) {
    const std::string bundle = CopyBundleOf("Callbacks");
    const std::string module = bundle + "/Data/Callbacks.Data.Scripts.dll.so";
    ASSERT_TRUE(std::filesystem::remove(module));
    for (const char* state : {"missing", "of another assembly"}) {
        const PlayedGame game = PlayBundle(bundle, "0 quit\n");
        EXPECT_EQ(game.GetExitStatus(), 1) << state;
        EXPECT_TRUE(game.Says("   mono intialization failed\n")) << game.GetOutput();
        std::filesystem::remove(module);
        std::filesystem::copy_symlink(GetBundleOf("Levels") + "/Data/Levels.Data.Scripts.dll.so", module);
    }
}

TEST(Startup, CallbacksComeInOrder) {
    const PlayedGame game = Play("Callbacks", "6 inactive\n8 inactive\n9 active\n12 quit\n");
    EXPECT_EQ(game.GetExitStatus(), 0);
    EXPECT_EQ(game.GetJournal(), (Lines{"Awake",
                                        "Start",
                                        "FixedUpdate 0.02",
                                        "Update 0.02",
                                        "LateUpdate",  //
                                        "FixedUpdate 0.02",
                                        "FixedUpdate 0.02",
                                        "Update 0.04",
                                        "LateUpdate",
                                        "FixedUpdate 0.02",
                                        "FixedUpdate 0.02",
                                        "Update 0.04",
                                        "LateUpdate",
                                        "FixedUpdate 0.02",
                                        "FixedUpdate 0.02",
                                        "Update 0.04",
                                        "LateUpdate",
                                        "OnApplicationPause True",
                                        "OnApplicationPause False",
                                        "OnApplicationQuit"}))
        << game.GetOutput();
}
