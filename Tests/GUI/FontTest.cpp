#include "Runtime/GUI/Font.h"

#include "GameData/Builder/BuildInput.h"
#include "GameData/Builder/JsonFieldSource.h"
#include "GameData/Builder/JsonReader.h"
#include "GameData/Builder/ObjectNames.h"
#include "Runtime/GUI/GUIText.h"
#include "Runtime/Serialize/MemoryCacher.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Serialize/TransferUtility.h"
#include "Tests/BaseClasses/EngineFixture.h"

class FontTest : public EngineTest {
 protected:
    void SetUp() override { m_Font = NewObject<Font>(); }
    void TearDown() override { DestroyObjectNow(m_Font); }

    Font& Load(const char* fields) {
        static const std::string file = "Font";
        BuildInput input;
        std::optional<JsonValue> text = ParseJson(fields, file, input);
        const ObjectNames names;
        JsonFieldSource source(*text, "Font", nullptr, names, input);
        NamedFieldRead transfer(source);
        m_Font->TransferByName(transfer);
        source.Finish();
        EXPECT_EQ(input.GetErrorCount(), 0);
        m_Font->OnDataReady(kDataReadyFromFile);
        return *m_Font;
    }

 private:
    Font* m_Font = nullptr;
};

static Rectf GetGlyphUV(const Font& font, int32_t code) {
    Rectf vert, uv;
    font.GetCharacterRects(code, vert, uv);
    return uv;
}

TEST_F(FontTest, GridFontsDivideTheTexture) {
    const Font& font = Load(R"({ "m_AsciiStartOffset": 32, "m_Kerning": 0.5,
        "m_PerCharacterKerning": [[105, 0.5], [105, 2]] })");
    EXPECT_EQ(GetGlyphUV(font, 'A'), (Rectf{0.0625f, 0.8125f, 0.0625f, 0.0625f}));
    EXPECT_EQ(font.GetCharacterWidth('A'), 0.5f);
    EXPECT_EQ(font.GetCharacterWidth('i'), 0.25f);
    EXPECT_TRUE(font.HasCharacter(32 + 255));
    EXPECT_FALSE(font.HasCharacter(32 + 256));
}

TEST_F(FontTest, CharactersAreFoundByTheirIndex) {
    const Font& font =
        Load(R"({ "m_GridFont": false, "m_Kerning": 2, "m_ConvertCase": 1, "m_CharacterRects": [
        { "index": -1, "width": 1 }, { "index": -1, "width": 2 },
        { "index": 65, "width": 3 }, { "index": 65, "width": 4 },
        { "index": 300, "width": 5 }, { "index": 300, "width": 6 }, { "index": -7, "width": 7 }],
        "m_KerningValues": [[[65, 66], -1.5]] })");
    const struct {
        int32_t code;
        float width;
    } cases[] = {{0, 2}, {1, 4}, {'a', 8}, {'A', 8}, {300, 10}, {301, 0}, {-7, 0}, {'1', 0}};
    for (const auto& item : cases) {
        EXPECT_EQ(font.GetCharacterWidth(item.code), item.width) << item.code;
        EXPECT_EQ(font.HasCharacter(item.code), item.width != 0) << item.code;
    }
    EXPECT_EQ(font.GetKerning('A', 'B'), -1.5f);
    EXPECT_EQ(font.GetKerning('B', 'A'), 0);
}

TEST_F(FontTest, OutOfRangeFieldsAreClamped) {
    const Font& font = Load(R"({ "m_FontCountX": 0, "m_FontCountY": -5, "m_AsciiStartOffset": -2147483648,
        "m_PerCharacterKerning": [[-2147483648, 1]] })");
    EXPECT_EQ(font.GetCharacterWidth('A'), 1);
    EXPECT_FALSE(font.HasCharacter('A'));
    GetGlyphUV(font, 'A');
}

// Reads the object's own bytes back as if they, and the character records among them, had an older version.
static void ReloadAsVersion(Object& object, int32_t version) {
    std::vector<uint8_t> bytes;
    WriteObjectToVector(object, bytes);
    TypeTree type;
    BuildObjectTypeTree(object, type);
    type.m_Version = version;
    for (TypeTree& field : type.m_Children)
        if (field.m_Name == "m_CharacterRects") field.m_Children.front().m_Children.back().m_Version = 1;
    MemoryCacher cache(bytes);
    SafeBinaryRead reader(cache, 0, cache.GetFileLength(), type);
    object.TransferSafeRead(reader);
    object.OnDataReady(kDataReadyFromFile);
}

TEST_F(FontTest, OldFontsAndTextsAreConverted) {
    Font& font = Load(R"({ "m_GridFont": false, "m_LineSpacing": 9,
        "m_CharacterRects": [{ "index": 65, "vert": [0, 0, 7, -9], "width": 3 }] })");
    ReloadAsVersion(font, 1);
    EXPECT_EQ(font.GetLineSpacing(), 10);
    EXPECT_EQ(font.GetCharacterWidth('A'), 7) << "the width of its rectangle";

    // Line spacing was added to the font's; now it is a factor.
    for (const int32_t version : {1, 2}) {
        GUIText& text = *NewObject<GUIText>();
        text.SetFont(&font);
        text.lineSpacing = 5;
        ReloadAsVersion(text, version);
        EXPECT_EQ(text.lineSpacing, 1.5f) << version;
        std::vector<uint8_t> bytes;
        WriteObjectToVector(text, bytes);
        EXPECT_EQ(bytes.back() != 0, version == 2)
            << "m_PixelCorrect, the last field, in version " << version;
        DestroyObjectNow(&text);
    }
}
