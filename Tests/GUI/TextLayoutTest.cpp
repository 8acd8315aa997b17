#include "Runtime/GUI/TextLayout.h"

#include <algorithm>
#include <cmath>

#include "Tests/BaseClasses/EngineFixture.h"
#include "Tests/GUI/TestFont.h"

class TextLayoutTest : public EngineTest {
 protected:
    void SetUp() override { m_Font = &MakeTestFont(); }
    void TearDown() override { DestroyObjectNow(m_Font); }

    TextLayout LayOut(std::u16string_view text, TextAnchor anchor = kUpperLeft, float wrapWidth = 0) {
        return TextLayout(text, *m_Font, anchor, wrapWidth, 16);
    }

 private:
    Font* m_Font = nullptr;
};

static void PrintTo(const Vector2f& point, std::ostream* stream) {
    *stream << "(" << point.x << ", " << point.y << ")";
}

TEST_F(TextLayoutTest, LinesAreWrappedAndAligned) {
    const struct {
        const char* what;
        std::u16string_view text;
        TextAnchor anchor;
        float wrapWidth;
        std::vector<Vector2f> cursors;
        Rectf bounds;
    } cases[] = {
        {"no text", u"", kUpperLeft, 0, {{0, 0}}, {0, 0, 0, 12}},
        {"two lines",
         u"ab\ncd",
         kUpperLeft,
         0,
         {{0, 0}, {10, 0}, {20, 0}, {0, 12}, {10, 12}, {20, 12}},
         {0, 0, 20, 24}},
        {"right",
         u"ab\nc",
         kUpperRight,
         0,
         {{-20, 0}, {-10, 0}, {0, 0}, {-10, 12}, {0, 12}},
         {-20, 0, 20, 24}},
        {"centre",
         u"ab\nc",
         kLowerCenter,
         0,
         {{-10, 0}, {0, 0}, {10, 0}, {-5, 12}, {5, 12}},
         {-10, 0, 20, 24}},
        {"spaces count within a line only",
         u"a b ",
         kUpperRight,
         0,
         {{-30, 0}, {-20, 0}, {-10, 0}, {0, 0}, {10, 0}},
         {-30, 0, 30, 12}},
        {"a word moves to the next line",
         u"a bc",
         kUpperLeft,
         35,
         {{0, 0}, {10, 0}, {0, 12}, {10, 12}, {20, 12}},
         {0, 0, 20, 24}},
        {"so does its alignment",
         u"a bc",
         kUpperRight,
         35,
         {{-10, 0}, {0, 0}, {-20, 12}, {-10, 12}, {0, 12}},
         {-20, 0, 20, 24}},
        {"a long word breaks", u"abc", kUpperLeft, 25, {{0, 0}, {10, 0}, {0, 12}, {10, 12}}, {0, 0, 20, 24}},
        {"tab stops", u"a\tb", kUpperLeft, 0, {{0, 0}, {10, 0}, {16, 0}, {26, 0}}, {0, 0, 26, 12}},
        {"a tab beyond the end",
         u"ab\tc",
         kUpperLeft,
         30,
         {{0, 0}, {10, 0}, {20, 0}, {16, 12}, {26, 12}},
         {0, 0, 26, 24}},
        {"letters wider than a line", u"ab", kUpperLeft, 5, {{0, 0}, {0, 12}, {10, 12}}, {0, 0, 10, 24}},
    };
    for (const auto& item : cases) {
        const TextLayout layout = LayOut(item.text, item.anchor, item.wrapWidth);
        EXPECT_EQ(layout.cursors, item.cursors) << item.what;
        EXPECT_EQ(layout.bounds, item.bounds) << item.what;
        // Lines that were not wrapped stay the same at that width.
        const TextLayout wide = LayOut(item.text, item.anchor, std::min(layout.leastWrapWidth, 1000.0f));
        EXPECT_EQ(wide.cursors == item.cursors, std::isfinite(layout.leastWrapWidth)) << item.what;
    }
}

TEST_F(TextLayoutTest, GlyphsFollowTheCursors) {
    const TextLayout layout = LayOut(u"a b", kUpperLeft, 15);
    // The space has no triangles; "b" has moved to the second line.
    EXPECT_EQ(layout.triangles, (std::vector<uint16_t>{1, 2, 0, 2, 3, 0, 9, 10, 8, 10, 11, 8}));
    EXPECT_EQ(layout.positions[8], (Vector3f{0, 12, 0}));
    EXPECT_EQ(layout.positions[10], (Vector3f{10, 24, 0}));
    EXPECT_EQ(layout.uvs[8], (Vector2f{0, 0.5f}));

    const TextLayout endless = LayOut(std::u16string(20000, u'a'));
    EXPECT_EQ(endless.triangles.size(), TextLayout::kMaxDrawnUnits * 6);
}

TEST_F(TextLayoutTest, TheNearestCursorIsFound) {
    const TextLayout layout = LayOut(u"ab\ncd");
    const struct {
        Vector2f point;
        int32_t cursor;
    } cases[] = {{{-50, 5}, 0}, {{4, 5}, 0},   {{6, 5}, 1},  {{90, 5}, 2},  {{-50, 15}, 3},
                 {{14, 15}, 4}, {{90, 15}, 5}, {{5, -9}, 0}, {{5, 100}, 5}, {{14, 11.9f}, 1}};
    for (const auto& item : cases)
        EXPECT_EQ(layout.FindCursor(item.point), item.cursor) << item.point.x << ", " << item.point.y;
    EXPECT_EQ(LayOut(u"").FindCursor({5, 5}), 0);
}
