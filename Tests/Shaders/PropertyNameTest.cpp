#include <gtest/gtest.h>

#include "Runtime/Shaders/FastPropertyName.h"
#include "Runtime/Shaders/ShaderKeywords.h"

TEST(FastPropertyName, NamesKeepTheirNumbers) {
    const FastPropertyName first("_NameTestA");
    const FastPropertyName second("_NameTestB");
    EXPECT_EQ(second.index, first.index + 1);
    EXPECT_EQ(FastPropertyName("_NameTestA"), first);
    EXPECT_NE(FastPropertyName("_nametesta"), first);
    EXPECT_EQ(first.GetName(), "_NameTestA");
    EXPECT_EQ(FastPropertyName().GetName(), "<noninit>");
    FastPropertyName unknown;
    unknown.index = 1'000'000;
    EXPECT_EQ(unknown.GetName(), "<noninit>");
}

TEST(ShaderKeywords, LateKeywordsShareTheLastBit) {
    CleanupShaderKeywords();
    EXPECT_EQ(GetShaderKeywordIndex("SPOT"), 0);
    EXPECT_EQ(GetShaderKeywordIndex("SHADOWS_PCF4"), 10);
    for (int32_t index = 11; index < 63; ++index)
        EXPECT_EQ(GetShaderKeywordIndex("KEYWORD" + std::to_string(index)), index);
    EXPECT_EQ(GetShaderKeywordIndex("LATE"), 63);
    EXPECT_EQ(GetShaderKeywordIndex("LATER"), 63);
    EXPECT_EQ(GetShaderKeywordIndex("KEYWORD62"), 62);

    EXPECT_TRUE(GetShaderKeywordMask().none());
    EnableShaderKeyword(31);
    EnableShaderKeyword(63);
    DisableShaderKeyword(40);
    EXPECT_EQ(GetShaderKeywordMask().to_ullong(), 1ull << 31 | 1ull << 63);
    CleanupShaderKeywords();
    EXPECT_TRUE(GetShaderKeywordMask().none());
}
