#include "Runtime/GUI/TextGenerator.h"

#include "Tests/BaseClasses/EngineFixture.h"
#include "Tests/GUI/TestFont.h"

class TextGeneratorTest : public EngineTest {
 protected:
    void SetUp() override { m_Font = &MakeTestFont(); }
    void TearDown() override { DestroyObjectNow(m_Font); }

    TextGenerator Make(const char* text) { return TextGenerator(*m_Font, text); }

 private:
    Font* m_Font = nullptr;
};

// The upper left corner of each unit's quad.
static std::vector<Vector3f> GetPlaces(const TextGenerator& generator) {
    std::vector<TextVertex> vertices(generator.GetUnitCount() * TextGenerator::kVerticesPerUnit);
    std::vector<uint16_t> indices(generator.GetUnitCount() * TextGenerator::kIndicesPerUnit);
    const TextGenerator::Counts counts = generator.Generate(vertices.data(), indices.data());
    EXPECT_EQ(counts.vertices, vertices.size());
    std::vector<Vector3f> places;
    for (size_t i = 0; i < vertices.size(); i += TextGenerator::kVerticesPerUnit)
        places.push_back(vertices[i].position);
    return places;
}

TEST_F(TextGeneratorTest, TheBlockIsPlacedByItsAnchor) {
    TextGenerator text = Make("ab\nc\n");
    text.anchor = kMiddleCenter;
    text.offsetZ = 3;
    // Nothing follows the last line break: two lines.
    EXPECT_EQ(text.GetBounds(), (AABB{{0, 0, 3}, {10, 12.4f, 0}}));
    text.anchor = kLowerRight;
    text.lineSpacing = 0.5f;
    text.scale = 2;
    EXPECT_EQ(text.GetBounds(), (AABB{{-20, 12.4f, 3}, {20, 12.4f, 0}}));
    EXPECT_EQ(Make("").GetBounds(), AABB());
    EXPECT_EQ(Make("a\x80").GetUnitCount(), 2u);  // not UTF-8
}

TEST_F(TextGeneratorTest, LinesAreAlignedWithinTheBlock) {
    TextGenerator text = Make("abc\nd");
    text.alignment = kAlignRight;
    EXPECT_EQ(GetPlaces(text),
              (std::vector<Vector3f>{{0, 0, 0}, {10, 0, 0}, {20, 0, 0}, {0, -12.4f, 0}, {20, -12.4f, 0}}));
    text.alignment = kAlignCenter;
    EXPECT_EQ(GetPlaces(text).back(), (Vector3f{10, -12.4f, 0}));
    text.isPixelCorrect = true;
    EXPECT_EQ(GetPlaces(text).back(), (Vector3f{10, -12, 0}));
}

TEST_F(TextGeneratorTest, TabsGoToTheNextStop) {
    TextGenerator text = Make("a\tb\tc");
    text.tabSize = 2;
    text.scale = 0.5f;
    // Stops are 10 apart.
    EXPECT_EQ(GetPlaces(text),
              (std::vector<Vector3f>{{0, 0, 0}, {10, 0, 0}, {10, 0, 0}, {20, 0, 0}, {20, 0, 0}}));
    text.tabSize = 0;
    EXPECT_EQ(GetPlaces(text).back(), (Vector3f{10, 0, 0}));

    TextGenerator aligned = Make("abcd\na\tb");
    aligned.tabSize = 2;
    aligned.alignment = kAlignRight;
    EXPECT_EQ(GetPlaces(aligned).back(), (Vector3f{30, -12.4f, 0}));

    // Rounding leaves the end of the word just before the first stop.
    TextGenerator rounded = Make("abcde\tf");
    rounded.tabSize = 5;
    rounded.scale = 0.3f;
    EXPECT_FLOAT_EQ(GetPlaces(rounded).back().x, 30);
}

TEST_F(TextGeneratorTest, ATextOnWholePixelsLooksTheSameAtEveryAnchor) {
    TextGenerator text = Make("ab\tc\nde");
    text.tabSize = 2;
    text.scale = 0.5f;
    text.alignment = kAlignCenter;
    text.lineSpacing = 2.5f;
    text.isPixelCorrect = true;
    // 25 pixels wide, and "b" ends at the first tab stop. The lines are 15.5 pixels apart.
    for (const TextAnchor anchor : {kUpperLeft, kMiddleCenter, kLowerRight}) {
        text.anchor = anchor;
        const std::vector<Vector3f> places = GetPlaces(text);
        EXPECT_EQ(places[3].x - places[0].x, 20) << "from a to c at anchor " << anchor;
        EXPECT_EQ(places[5] - places[0], (Vector3f{8, -16, 0})) << "from a to d at anchor " << anchor;
    }
}
