#include "Runtime/GUI/GUIStyle.h"

#include "Runtime/GUI/TextMeshCache.h"
#include "Runtime/Graphics/Texture2D.h"
#include "Tests/BaseClasses/EngineFixture.h"
#include "Tests/GUI/TestFont.h"

class GUIStyleTest : public EngineTest {
 protected:
    void SetUp() override {
        m_Font = &MakeTestFont();
        m_Image = NewObject<Texture2D>();
        m_Image->Initialize(100, 50, kTextureFormatAlpha8, false);
        GetGUIAppearance().defaultFont = m_Font;
        style.padding = {1, 2, 3, 4};
    }
    void TearDown() override {
        GetGUIAppearance() = {};
        TextMeshCache::Clear();
        DestroyObjectNow(m_Image);
        DestroyObjectNow(m_Font);
    }

    GUIContent GetContent(std::u16string_view text, bool hasImage = false) {
        return {text, hasImage ? m_Image : nullptr};
    }
    PPtr<Texture2D> GetBackground() { return m_Image; }

    GUIStyle style;

 private:
    Font* m_Font = nullptr;
    Texture2D* m_Image = nullptr;
};

TEST_F(GUIStyleTest, TheControlsStateSelectsTheStyleState) {
    const auto getState = [this](const GUIControlState& control) -> std::string {
        const GUIStyleState* state = &style.GetState(control);
        const std::pair<const char*, const GUIStyleState*> names[] = {
            {"normal", &style.normal},     {"hover", &style.hover},        {"active", &style.active},
            {"focused", &style.focused},   {"onNormal", &style.onNormal},  {"onHover", &style.onHover},
            {"onActive", &style.onActive}, {"onFocused", &style.onFocused}};
        for (const auto& [name, candidate] : names)
            if (candidate == state) return name;
        return "";
    };
    constexpr GUIControlState kHover{true, false, false, false}, kPressed{true, true, false, false},
        kPressedOutside{false, true, false, false}, kFocused{false, false, false, true},
        kOnPressed{true, true, true, true}, kOn{false, false, true, false};
    for (const GUIControlState& control : {kHover, kPressed, kFocused, kOnPressed, kOn})
        EXPECT_EQ(getState(control), "normal") << "without backgrounds";
    style.hover.background = style.active.background = style.onNormal.background = GetBackground();
    EXPECT_EQ(getState(kHover), "hover");
    EXPECT_EQ(getState(kPressed), "active");
    EXPECT_EQ(getState(kPressedOutside), "normal");
    EXPECT_EQ(getState(kFocused), "hover");
    EXPECT_EQ(getState(kOnPressed), "onNormal");
    style.focused.background = style.onActive.background = GetBackground();
    EXPECT_EQ(getState(kFocused), "focused");
    EXPECT_EQ(getState(kOnPressed), "onActive");
    GetGUIAppearance().isEnabled = false;
    EXPECT_EQ(getState(kPressed), "normal");
    EXPECT_EQ(getState(kOnPressed), "onNormal");
}

TEST_F(GUIStyleTest, ControlsAreAsLargeAsTheirContent) {
    const struct {
        ImagePosition position;
        Vector2f size;  // of a text of 30 x 12 and an image of 100 x 50, with padding
    } cases[] = {
        {kImageLeft, {133, 57}}, {kImageAbove, {103, 69}}, {kImageOnly, {103, 57}}, {kTextOnly, {33, 19}}};
    for (const auto& item : cases) {
        style.imagePosition = item.position;
        EXPECT_EQ(style.CalcSize(GetContent(u"abc", true)), item.size) << item.position;
        EXPECT_EQ(style.CalcHeight(GetContent(u"abc", true), 500), item.size.y) << item.position;
    }
    style.imagePosition = kImageLeft;
    EXPECT_EQ(style.CalcSize(GetContent(u"")), (Vector2f{3, 12.4f + 7}));

    style.wordWrap = true;
    const GUIContent words = GetContent(u"abcd efgh");
    EXPECT_EQ(style.CalcSize(words), (Vector2f{93, 19})) << "in one line";
    EXPECT_EQ(style.CalcHeight(words, 53), 31) << "in two";
    float least = 0, most = 0;
    style.CalcMinMaxWidth(words, least, most);
    EXPECT_EQ(least, 35);
    EXPECT_EQ(most, 93);
    style.fixedWidth = 40;
    EXPECT_EQ(style.CalcSize(words), (Vector2f{40, 19}));
    style.CalcMinMaxWidth(words, least, most);
    EXPECT_EQ(least, 40);
    EXPECT_EQ(most, 40);
}

TEST_F(GUIStyleTest, CursorPositionsFollowAlignmentAndOffset) {
    style.alignment = kUpperRight;
    style.contentOffset = {5, 6};
    const Rectf rect = {100, 200, 103, 50};
    const GUIContent content = GetContent(u"abc");
    EXPECT_EQ(style.GetCursorPixelPosition(rect, content, 1), (Vector2f{186, 209}));
    EXPECT_EQ(style.GetCursorStringIndex(rect, content, {187, 212}), 1);
    EXPECT_EQ(style.GetCursorPixelPosition(rect, content, 99), (Vector2f{206, 209}));
    style.imagePosition = kImageOnly;
    EXPECT_EQ(style.GetCursorPixelPosition(rect, content, 1), Vector2f());
}

TEST_F(GUIStyleTest, TextsAreLaidOutOnce) {
    const auto get = [](std::u16string_view text, std::optional<TextAnchor> anchor, float wrapWidth) {
        return TextMeshCache::Get(text, GetGUIAppearance().defaultFont, anchor, wrapWidth, 16);
    };
    const TextMeshCacheEntry* entry = get(u"abc", kMiddleCenter, 0);
    EXPECT_EQ(get(u"abc", kMiddleCenter, 0), entry);
    EXPECT_EQ(get(u"abc", TextMeshCache::kAnyAnchor, 0), entry);
    EXPECT_NE(get(u"abc", kUpperLeft, 0), entry);
    EXPECT_EQ(get(u"abc", kMiddleCenter, 50), entry) << "no line is too long";
    EXPECT_NE(get(u"abc", kMiddleCenter, 25), entry);
    EXPECT_NE(get(u"abd", kMiddleCenter, 0), entry);
}
