// shadersheet FILE.png: every built-in shader on a ball, in the order of their names, row by row from the top
// left.

#include <cstdio>
#include <cstring>

#include "Runtime/Graphics/Texture2D.h"
#include "Runtime/Images/PictureFiles.h"
#include "Tests/Shaders/ShaderStage.h"

// A checkerboard whose every second square is transparent.
static Texture2D* MakeChecks() {
    constexpr int kSize = 64;
    Texture2D* texture = NewObject<Texture2D>();
    texture->Initialize(kSize, kSize, kTextureFormatRGBA32, false);
    for (int y = 0; y < kSize; ++y) {
        for (int x = 0; x < kSize; ++x) {
            const bool isOdd = (x / 16 + y / 16) % 2;
            texture->SetPixel(0, x, y,
                              isOdd ? ColorRGBAf{1, 0.8f, 0.3f, 1} : ColorRGBAf{0.3f, 0.5f, 1, 0.2f});
        }
    }
    texture->Apply(false);
    return texture;
}

// A sphere map of sky over ground.
static Texture2D* MakeSurroundings() {
    constexpr int kSize = 64;
    Texture2D* texture = NewObject<Texture2D>();
    texture->Initialize(kSize, kSize, kTextureFormatRGBA32, false);
    for (int y = 0; y < kSize; ++y)
        for (int x = 0; x < kSize; ++x)
            texture->SetPixel(0, x, y,
                              y > kSize / 2 ? ColorRGBAf{0.6f, 0.8f, 1, 1} : ColorRGBAf{0.2f, 0.4f, 0.1f, 1});
    texture->Apply(false);
    return texture;
}

static void Paste(const Image& picture, Image& sheet, int column, int rowFromTop) {
    const int bottom = sheet.GetHeight() - (rowFromTop + 1) * ShaderStage::kSize;
    for (int y = 0; y < ShaderStage::kSize; ++y)
        std::memcpy(sheet.GetRow(bottom + y) + column * ShaderStage::kSize * 4, picture.GetRow(y),
                    ShaderStage::kSize * 4);
}

int main(int argumentCount, char** arguments) {
    if (argumentCount != 2) {
        std::fprintf(stderr, "usage: shadersheet FILE.png\n");
        return 2;
    }
    constexpr int kColumns = 10;
    ShaderStage stage;
    const int count = static_cast<int>(stage.GetShaders().size());
    Image sheet(kColumns * ShaderStage::kSize, (count + kColumns - 1) / kColumns * ShaderStage::kSize,
                kTextureFormatRGBA32);
    Texture2D* const checks = MakeChecks();
    Texture2D* const surroundings = MakeSurroundings();
    Texture2D* const layers[] = {
        ShaderStage::MakeTexture({1, 0, 0, 1}), ShaderStage::MakeTexture({0, 1, 0, 1}),
        ShaderStage::MakeTexture({0, 0, 1, 1}), ShaderStage::MakeTexture({1, 1, 0, 1})};
    Texture2D* const lightmap = ShaderStage::MakeTexture({0.3f, 0.3f, 0.3f, 1});
    int place = 0;
    for (const auto& [name, shader] : stage.GetShaders()) {
        Material* const material = Material::CreateMaterial(shader);
        for (const char* texture : {"_MainTex", "_Control", "_Illum", "_BaseMap", "_FrontTex", "_DecalTex"})
            if (material->HasProperty(FastPropertyName(texture)))
                material->SetTexture(FastPropertyName(texture), checks);
        if (material->HasProperty(FastPropertyName("_SphereMap")))
            material->SetTexture(FastPropertyName("_SphereMap"), surroundings);
        if (material->HasProperty(FastPropertyName("_LightMap")))
            material->SetTexture(FastPropertyName("_LightMap"), lightmap);
        for (int i = 0; i < 4; ++i) {
            const FastPropertyName layer("_Splat" + std::to_string(i));
            if (material->HasProperty(layer)) material->SetTexture(layer, layers[i]);
        }
        stage.Clear({0.35f, 0.35f, 0.35f, 1}, {0.5f, -0.5f, 0.7f});
        stage.DrawBall(*material);
        Paste(stage.ReadPicture(), sheet, place % kColumns, place / kColumns);
        std::printf("row %d, column %d: %s%s\n", place / kColumns + 1, place % kColumns + 1, name.c_str(),
                    shader->IsSupported() ? "" : " (cannot run)");
        ++place;
        DestroyObjectNow(material);
    }
    // The screen's alpha is not part of the image.
    for (int y = 0; y < sheet.GetHeight(); ++y)
        for (int x = 0; x < sheet.GetWidth(); ++x) sheet.GetRow(y)[x * 4 + 3] = 255;
    return WritePNGFile(sheet, arguments[1]) ? 0 : 1;
}
