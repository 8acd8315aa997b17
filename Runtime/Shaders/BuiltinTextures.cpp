#include "Runtime/Shaders/BuiltinTextures.h"

#include <algorithm>
#include <cmath>

#include "External/lumishade/Library/LumishadeLibrary.h"
#include "External/lumishade/Library/PropertySheet.h"
#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/GfxDevice/TextureSettings.h"
#include "Runtime/Graphics/Texture2D.h"

namespace {

// Built-in textures survive level loads.
Texture2D* MakeTexture(int32_t width, int32_t height, TextureFormat format) {
    Texture2D* texture = NewObject<Texture2D>();
    texture->SetHideFlags(kHideFlagsAll);
    texture->Initialize(width, height, format, false);
    return texture;
}

template <class GetColor>
Texture2D* MakeColored(int32_t width, int32_t height, GetColor getColor) {
    Texture2D* texture = MakeTexture(width, height, kTextureFormatARGB32);
    const ImageView image = texture->GetImage();
    for (int32_t y = 0; y < height; ++y)
        for (int32_t x = 0; x < width; ++x) SetImagePixel(image, x, y, getColor(x, y));
    texture->Apply(false);
    return texture;
}

Texture2D* MakePlain(int32_t size, const ColorRGBAf& color) {
    return MakeColored(size, size, [&](int32_t, int32_t) { return color; });
}

// Creates the texture on first use, and again after an engine shutdown has destroyed it.
template <class Make>
Texture2D* GetOrMake(PPtr<Texture2D>& texture, Make make) {
    Texture2D* existing = texture.Resolve();
    if (!existing) texture = existing = make();
    return existing;
}

// The attenuation of vertex lights, rescaled to reach 0 at the range. The distance is a fraction of the
// range.
float GetAttenuation(float squaredDistance) {
    constexpr float kAtRange = 1 / 26.0f;
    return std::max((1 / (1 + 25 * squaredDistance) - kAtRange) / (1 - kAtRange), 0.0f);
}

Texture2D* MakeRoundAttenuation() {
    constexpr int32_t kSize = 64;
    Texture2D* texture = MakeColored(kSize, kSize, [](int32_t x, int32_t y) {
        const float dx = (x + 0.5f) / kSize * 2 - 1, dy = (y + 0.5f) / kSize * 2 - 1;
        const float light = GetAttenuation(dx * dx + dy * dy);
        return ColorRGBAf{light, light, light, light};
    });
    texture->SetWrapMode(kTextureWrapClamp);
    return texture;
}

constexpr int32_t kRampWidth = 256;

// A gradient texture; `getColor` receives 0 at the left edge and 1 at the right.
template <class GetColor>
Texture2D* MakeRamp(GetColor getColor) {
    Texture2D* ramp =
        MakeColored(kRampWidth, 1, [&](int32_t x, int32_t) { return getColor(x / (kRampWidth - 1.0f)); });
    ramp->SetWrapMode(kTextureWrapClamp);
    return ramp;
}

// A value split over two channels for precision: a coarse step and the remainder within it.
struct FineNumber {
    float step, rest;
    explicit FineNumber(float value)
        : step(std::floor(value * 15) / 15), rest(value * 15 - std::floor(value * 15)) {}
};

void Install(const char* name, Texture2D* texture) {
    GetGlobalPropertySheet()->SetTexture(FastPropertyName(name), texture);
}

}  // namespace

Texture2D* GetWhiteTexture() {
    static PPtr<Texture2D> white;
    return GetOrMake(white, [] { return MakePlain(4, {1, 1, 1, 1}); });
}

Texture2D* GetAttenuationTexture(AttenuationTextureKind kind) {
    static PPtr<Texture2D> round, ramp;
    if (kind == kAttenuationRadial) return GetOrMake(round, MakeRoundAttenuation);
    return GetOrMake(ramp, [] {
        return MakeRamp([](float squaredDistance) {
            const float light = GetAttenuation(squaredDistance);
            return ColorRGBAf{light, light, light, light};
        });
    });
}

int32_t GetBuiltinTexture(TextureDimension dimension) {
    static PPtr<Texture2D> plain;
    if (dimension == kTextureDimension3D || dimension == kTextureDimensionCube) return 0;
    return GetOrMake(plain, [] { return MakePlain(16, {1, 1, 1, 1}); })->GetGLTextureName();
}

Texture2D* MakeBuiltinTexture(int32_t width, int32_t height, TextureFormat format,
                              uint8_t (*getPixel)(int32_t x, int32_t y, int32_t width, int32_t height)) {
    Texture2D* texture = MakeTexture(width, height, format);
    const ImageView image = texture->GetImage();
    for (int32_t y = 0; y < height; ++y)
        for (int32_t x = 0; x < width; ++x) image.GetRow(y)[x] = getPixel(x, y, width, height);
    texture->Apply(false);
    return texture;
}

void InitializeBuiltinTextures() {
    InitializeLumishade();
    Install("white", GetWhiteTexture());
    Install("black", MakePlain(4, {0, 0, 0, 0}));
    // The normal of a flat surface.
    Install("bump", MakePlain(4, {0.5f, 0.5f, 1, 0.5f}));
    Texture2D* grey = MakePlain(4, {0.5f, 0.5f, 0.5f, 0.5f});
    Install("gray", grey);
    Install("grey", grey);
    GetGlobalPropertySheet()
        ->SetTexture(FastPropertyName("lightmap"), GetWhiteTexture())
        .SetLightmapMode(true);
    Texture2D* greyRamp = MakeRamp([](float value) { return ColorRGBAf{value, value, value, value}; });
    Install("greyscaleRamp", greyRamp);
    Install("grayscaleRamp", greyRamp);
    Install("RainbowRG", MakeRamp([](float value) {
                const FineNumber number(value);
                return ColorRGBAf{number.step, number.rest, 0, 0};
            }));
    Install("RainbowBA", MakeRamp([](float value) {
                const FineNumber number(value);
                return ColorRGBAf{0, 0, number.step, number.rest};
            }));
    Install("_2DFalloff", GetAttenuationTexture(kAttenuationRadial));
}
