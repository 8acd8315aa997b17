#include "Platform/Device.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <fstream>
#include <sstream>

#include "Platform/Folders.h"
#include "Platform/Location.h"
#include "Platform/Tilt.h"
#include "Tests/Platform/TemporaryFolder.h"

using namespace Platform;

TEST(DeviceTest, URLsReachTheHandlerUnchanged) {
    TemporaryFolder folder;
    const std::string opened = folder / "opened";
    std::ofstream(folder / "xdg-open") << "#!/bin/sh\nprintf '%s|%s' $# \"$1\" > " << opened << ".new\nmv "
                                       << opened << ".new " << opened << "\n";
    std::filesystem::permissions(folder / "xdg-open", std::filesystem::perms::owner_all);
    const std::string path = getenv("PATH");
    setenv("PATH", (folder.Path() + ":" + path).c_str(), 1);

    EXPECT_TRUE(OpenURL("http://example.org/?a=$(id);b&c='d'"));
    for (int i = 0; i < 3000 && !std::filesystem::exists(opened); ++i) usleep(10000);
    std::stringstream arguments;
    arguments << std::ifstream(opened).rdbuf();
    EXPECT_EQ(arguments.str(), "1|http://example.org/?a=$(id);b&c='d'");

    std::filesystem::remove(opened);
    for (const char* bad : {"", "--help", "example.org", "http://a b", "-x:y", ":", "http://a\nb"}) {
        EXPECT_FALSE(OpenURL(bad)) << bad;
    }
    EXPECT_FALSE(std::filesystem::exists(opened));
    setenv("PATH", path.c_str(), 1);
}

TEST(DeviceTest, TheIdentifierIsPersistentAndUnique) {
    std::string identifiers[2];
    for (std::string& identifier : identifiers) {
        TemporaryFolder home;
        setenv("ORVEL_HOME", home.Path().c_str(), 1);
        identifier = GetDeviceIdentifier();
        EXPECT_EQ(identifier.size(), 40u);
        EXPECT_EQ(GetDeviceIdentifier(), identifier);
        unsetenv("ORVEL_HOME");
    }
    EXPECT_NE(identifiers[0], identifiers[1]);
}

TEST(FoldersTest, EachGameHasItsOwnHomeFolder) {
    TemporaryFolder folder;
    setenv("XDG_DATA_HOME", folder.Path().c_str(), 1);
    const auto getHome = [&](const char* bundle, const char* info) {
        std::filesystem::create_directory(folder / bundle);
        std::ofstream(folder / bundle + "/Info") << info;
        setenv("ORVEL_BUNDLE", (folder / bundle).c_str(), 1);
        return GetHomePath();
    };
    EXPECT_EQ(getHome("a", "name=Tetra"), folder / "orvel/Tetra");
    EXPECT_EQ(getHome("b", "name=Tetra"), folder / "orvel/Tetra") << "a moved game keeps its saves";
    const std::string unnamed = getHome("a", "");
    EXPECT_NE(getHome("b", ""), unnamed);
    EXPECT_EQ(getHome("b/../a/", ""), unnamed);
    for (const char* info : {"name=..", "name=x/../..", "name=/tmp"}) EXPECT_EQ(getHome("a", info), unnamed);
    unsetenv("ORVEL_BUNDLE");
    unsetenv("XDG_DATA_HOME");
}

TEST(LocationTest, ReportsMovesAndFailsWithoutASource) {
    LocationService service;
    std::string log;
    service.onUpdate = [&](const Location& location) {
        log += std::to_string(int(location.latitude * 100)) + " ";
    };
    service.onFailure = [&] { log += "failed "; };
    service.Start(500);
    EXPECT_EQ(log, "") << "Start must not call back";
    service.Update();
    service.Update();
    EXPECT_EQ(log, "failed ");

    Location here;
    here.latitude = 50.001;
    service.SetSource([&] { return here; });
    service.Start(500);
    service.Update();
    here.latitude += 0.004;  // 445 metres
    service.Update();
    here.latitude += 0.01;
    service.Update();
    service.Stop();
    here.latitude += 1;
    service.Update();
    EXPECT_EQ(log, "failed 5000 5001 ");
}

TEST(TiltTest, DerivesTheOrientationFromGravity) {
    const std::pair<Acceleration, Orientation> cases[] = {
        {{0, -1, 0.1f, 0}, kPortrait},    {{0.2f, 0.9f, 0, 0}, kPortraitUpsideDown},
        {{-1, 0, 0, 0}, kLandscapeLeft},  {{0.8f, 0, -0.6f, 0}, kLandscapeRight},
        {{0, -0.3f, -0.95f, 0}, kFaceUp}, {{0, 0, 1, 0}, kFaceDown},
    };
    for (const auto& [sample, orientation] : cases) {
        FeedAccelerometer(sample);
        EXPECT_EQ(GetDeviceOrientation(), orientation);
    }
}
