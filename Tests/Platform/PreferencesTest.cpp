#include "Platform/Preferences.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <fstream>

#include "Tests/Platform/TemporaryFolder.h"

using namespace Platform;

TEST(PreferencesTest, AnyTextSurvivesARestart) {
    TemporaryFolder folder;
    const std::pair<std::string, std::string> texts[] = {
        {"level", "3"}, {"a=b\\", "=x\\n"}, {"", "empty key"}, {"two\nlines", "one\n\ntwo\\\n"}, {"é ", ""},
    };
    {
        Preferences preferences(folder / "Preferences");
        for (const auto& [key, value] : texts) preferences.Set(key, value);
        preferences.Set("gone", "1");
        preferences.Remove("gone");
        ASSERT_TRUE(preferences.Save());
    }
    Preferences preferences(folder / "Preferences");
    for (const auto& [key, value] : texts) {
        const std::string* found = preferences.Find(key);
        ASSERT_NE(found, nullptr) << key;
        EXPECT_EQ(*found, value);
    }
    EXPECT_EQ(preferences.Find("gone"), nullptr);
    preferences.Clear();
    ASSERT_TRUE(preferences.Save());
    EXPECT_EQ(Preferences(folder / "Preferences").Find("level"), nullptr);
}

TEST(PreferencesTest, TwoPlayersOfOneGameKeepEachOthersChanges) {
    TemporaryFolder folder;
    Preferences old(folder / "Preferences");
    for (const char* key : {"level", "name", "volume"}) old.Set(key, "old");
    ASSERT_TRUE(old.Save());

    Preferences first(folder / "Preferences"), second(folder / "Preferences");
    first.Set("level", "1");
    first.Remove("volume");
    second.Set("name", "2");
    ASSERT_TRUE(first.Save());
    ASSERT_TRUE(second.Save());
    EXPECT_EQ(*second.Find("level"), "old") << "a running game's values do not change under its hands";

    const Preferences both(folder / "Preferences");
    EXPECT_EQ(*both.Find("level"), "1");
    EXPECT_EQ(*both.Find("name"), "2");
    EXPECT_EQ(both.Find("volume"), nullptr);
}

// A child process keeps saving states whose values are all equal, until it is killed.
TEST(PreferencesTest, AKillDuringTheWriteLeavesOneWholeState) {
    TemporaryFolder folder;
    const std::string path = folder / "Preferences";
    constexpr int kKeys = 2000;
    for (int round = 0; round < 15; ++round) {
        const pid_t writer = fork();
        if (writer == 0) {
            Preferences preferences(path);
            for (int state = 0;; ++state) {
                for (int key = 0; key < kKeys; ++key) {
                    preferences.Set(std::to_string(key), std::to_string(round) + ":" + std::to_string(state));
                }
                preferences.SaveInBackground();
            }
        }
        while (!std::filesystem::exists(path)) usleep(1000);
        usleep(5000 + round * 1700);
        kill(writer, SIGKILL);
        waitpid(writer, nullptr, 0);

        const Preferences preferences(path);
        const std::string* first = preferences.Find("0");
        ASSERT_NE(first, nullptr);
        for (int key = 0; key < kKeys; ++key) {
            const std::string* value = preferences.Find(std::to_string(key));
            ASSERT_NE(value, nullptr) << key;
            ASSERT_EQ(*value, *first);
        }
    }
    Preferences last(path);
    last.Set("0", "last");
    ASSERT_TRUE(last.Save());
    for (const auto& file : std::filesystem::directory_iterator(folder.Path())) EXPECT_EQ(file.path(), path);
}

TEST(PreferencesTest, AFailedWriteIsReportedAndKeepsTheOldFile) {
    TemporaryFolder folder;
    Preferences inMissingFolder(folder / "missing/Preferences");
    inMissingFolder.Set("level", "3");
    EXPECT_FALSE(inMissingFolder.Save());

    // An existing but unreadable file must not be overwritten.
    std::filesystem::create_directory(folder / "Preferences");
    std::ofstream(folder / "Preferences/inside") << "kept";
    Preferences unreadable(folder / "Preferences");
    unreadable.Set("level", "3");
    unreadable.SaveInBackground();
    EXPECT_FALSE(unreadable.Save());
    EXPECT_TRUE(std::filesystem::exists(folder / "Preferences/inside"));

    std::filesystem::remove_all(folder / "Preferences");
    unreadable.SaveInBackground();
    EXPECT_TRUE(unreadable.Save());
    EXPECT_NE(Preferences(folder / "Preferences").Find("level"), nullptr) << "nothing was forgotten";
}
