#include "Runtime/Utilities/PathUtility.h"

#include <gtest/gtest.h>

TEST(PathUtility, JoinsWithOneSeparator) {
    EXPECT_EQ(JoinPath("Data/", "/mainData"), "Data/mainData");
    EXPECT_EQ(JoinPath("Data", "mainData"), "Data/mainData");
    EXPECT_EQ(JoinPath("Data/", "mainData"), "Data/mainData");
    EXPECT_EQ(JoinPath("Data", "/mainData"), "Data/mainData");
    EXPECT_EQ(JoinPath("", "x"), "x");
    EXPECT_EQ(JoinPath("x", ""), "x");

    SetBaseDirectory("/base");
    EXPECT_EQ(MakeAbsolutePath(""), "/base");
    EXPECT_EQ(MakeAbsolutePath("level0"), "/base/level0");
    EXPECT_EQ(MakeAbsolutePath("/level0"), "/level0");
    SetBaseDirectory("");
}

TEST(PathUtility, TakesPathsApart) {
    EXPECT_EQ(StripPathExtension("a.b/c"), "a.b/c");
    EXPECT_EQ(StripPathExtension("dir/level.dat"), "dir/level");
    EXPECT_EQ(StripPathExtension("level.old.dat"), "level.old");
    EXPECT_EQ(GetPathLastComponent("dir/level.dat"), "level.dat");
    EXPECT_EQ(GetPathLastComponent("level.dat"), "level.dat");

    EXPECT_TRUE(PathStartsWithFolder("Fonts/Arial", "fonts"));
    EXPECT_FALSE(PathStartsWithFolder("FontsX/Arial", "Fonts"));
    EXPECT_TRUE(PathStartsWithFolder("Fonts", "Fonts"));
    EXPECT_TRUE(PathStartsWithFolder("Fonts", ""));
    EXPECT_FALSE(PathStartsWithFolder("Fon", "Fonts"));
}
