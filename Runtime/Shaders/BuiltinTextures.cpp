#include "Runtime/Shaders/BuiltinTextures.h"

#include <algorithm>
#include <cmath>

#include "External/lumishade/Library/LumishadeLibrary.h"
#include "External/lumishade/Library/PropertySheet.h"
#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/GfxDevice/TextureSettings.h"
#include "Runtime/Graphics/Texture2D.h"

namespace {

// These belong to the engine, whatever scenes come and go.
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

// One that is asked for again and again, and made again after the engine was shut down.
template <class Make>
Texture2D* GetOrMake(PPtr<Texture2D>& texture, Make make) {
    Texture2D* existing = texture.Resolve();
    if (!existing) texture = existing = make();
    return existing;
}

// The light that is left at a distance, in parts of the range: the curve of vertex lights, brought to 0 at
// the end.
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
    texture->SetWrapMode(1);
    return texture;
}

constexpr int32_t kRampWidth = 256;

// From 0 at the left to 1 at the right.
template <class GetColor>
Texture2D* MakeRamp(GetColor getColor) {
    Texture2D* ramp =
        MakeColored(kRampWidth, 1, [&](int32_t x, int32_t) { return getColor(x / (kRampWidth - 1.0f)); });
    ramp->SetWrapMode(1);
    return ramp;
}

// A number in two channels: one tells its sixteenth, the other the place within that.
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

Texture2D* GetAttenuationTexture(int32_t kind) {
    static PPtr<Texture2D> round, ramp;
    if (kind == 1) return GetOrMake(round, MakeRoundAttenuation);
    return GetOrMake(ramp, [] {
        return MakeRamp([](float squaredDistance) {
            const float light = GetAttenuation(squaredDistance);
            return ColorRGBAf{light, light, light, light};
        });
    });
}

int32_t GetBuiltinTexture(int32_t dimension) {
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
    // A normal that points straight out.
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
    Install("_2DFalloff", GetAttenuationTexture(1));
}
