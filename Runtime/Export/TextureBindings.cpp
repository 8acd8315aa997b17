#include "Runtime/Export/Bind.h"
#include "Runtime/Graphics/Cubemap.h"
#include "Runtime/Graphics/Texture2D.h"
#include "Runtime/Graphics/TextureAtlas.h"

// The bindings of textures whose pixels scripts read and write.

template <class T>
static void CreateTexture(MonoObject* wrapper, int32_t width, int32_t height, TextureFormat format,
                          bool hasMipMap, int32_t imageCount) {
    T* texture = NewObject<T>();
    if (!texture->Initialize(width, height, format, hasMipMap, imageCount)) {
        DestroyObjectNow(texture);
        RaiseOrvelException("Failed to create texture because of invalid parameters.");
    }
    AttachManagedWrapper(*texture, wrapper);
}

static void CreateTexture2D(MonoObject* wrapper, int32_t width, int32_t height, TextureFormat format,
                            bool hasMipMap) {
    if (IsCompressedTextureFormat(format))
        RaiseOrvelException("Failed to create texture (can't create with compressed format).");
    CreateTexture<Texture2D>(wrapper, width, height, format, hasMipMap, 1);
}

static Texture2D& Readable(Texture2D& texture) {
    if (!texture.IsReadable())
        RaiseOrvelException(
            "Texture is not readable, the texture memory can not be accessed from scripts. You can make the "
            "texture readable in the Texture Import Settings.");
    return texture;
}

static std::vector<ColorRGBAf> GetPixels(Texture2D& texture, int32_t x, int32_t y, int32_t width,
                                         int32_t height, int32_t level) {
    std::vector<ColorRGBAf> colors;
    Readable(texture).GetPixels({x, y, width, height}, colors, level);
    return colors;
}

static std::optional<std::vector<uint8_t>> EncodeToPNG(Texture2D& texture) {
    std::vector<uint8_t> file = Readable(texture).EncodeToPNG();
    if (file.empty()) return std::nullopt;
    return file;
}

static std::optional<std::vector<Rectf>> PackIntoAtlas(Texture2D& atlas,
                                                       const std::vector<Texture2D*>& textures,
                                                       int32_t padding, int32_t maximumSize) {
    std::vector<Rectf> places;
    if (!PackTextures(atlas, textures, padding, maximumSize, places)) return std::nullopt;
    return places;
}

static const InternalCalls s_TextureCalls([] {
    BindProperty<"OrvelEngine.Texture", "masterTextureLimit", &GetMasterTextureLimit,
                 &SetMasterTextureLimit>();
    BindProperty<"OrvelEngine.Texture", "anisotropicFiltering", &GetAnisotropicFilteringMode,
                 &SetAnisotropicFilteringMode>();
    Bind<"OrvelEngine.Texture::INTERNAL_CALL_Internal_GetWidth", &Texture::GetDataWidth>();
    Bind<"OrvelEngine.Texture::INTERNAL_CALL_Internal_GetHeight", &Texture::GetDataHeight>();
    BindProperty<"OrvelEngine.Texture", "filterMode", &Texture::GetFilterMode, &Texture::SetFilterMode>();
    BindProperty<"OrvelEngine.Texture", "wrapMode", &Texture::GetWrapMode, &Texture::SetWrapMode>();
    BindProperty<"OrvelEngine.Texture", "anisoLevel", &Texture::GetAnisoLevel, &Texture::SetAnisoLevel>();
    BindProperty<"OrvelEngine.Texture", "mipMapBias", &Texture::GetMipBias, &Texture::SetMipBias>();
});

static const InternalCalls s_Texture2DCalls([] {
    Bind<"OrvelEngine.Texture2D::INTERNAL_CALL_Internal_Create", &CreateTexture2D>();
    Bind<"OrvelEngine.Texture2D::get_format", &Texture2D::GetFormat>();
    Bind<"OrvelEngine.Texture2D::get_mipmapCount", &Texture2D::GetMipLevelCount>();
    Bind<"OrvelEngine.Texture2D::INTERNAL_CALL_Resize", &Texture2D::Resize>();
    Bind<"OrvelEngine.Texture2D::INTERNAL_CALL_Internal_ResizeWH",
         [](Texture2D& texture, int32_t width, int32_t height) {
             return Readable(texture).Resize(width, height, texture.GetFormat(), texture.HasMipMap());
         }>();

    Bind<"OrvelEngine.Texture2D::INTERNAL_CALL_SetPixel",
         [](Texture2D& texture, int32_t x, int32_t y, const ColorRGBAf& color) {
             Readable(texture).SetPixel(0, x, y, color);
         }>();
    Bind<"OrvelEngine.Texture2D::INTERNAL_CALL_GetPixel",
         [](Texture2D& texture, int32_t x, int32_t y) { return Readable(texture).GetPixel(0, x, y); }>();
    Bind<"OrvelEngine.Texture2D::INTERNAL_CALL_GetPixelBilinear",
         [](Texture2D& texture, float u, float v) { return Readable(texture).GetPixelBilinear(0, u, v); }>();
    Bind<"OrvelEngine.Texture2D::INTERNAL_CALL_SetPixels",
         [](Texture2D& texture, int32_t x, int32_t y, int32_t width, int32_t height,
            const std::vector<ColorRGBAf>& colors, int32_t level) {
             Readable(texture).SetPixels({x, y, width, height}, colors, level);
         }>();
    Bind<"OrvelEngine.Texture2D::INTERNAL_CALL_GetPixels", &GetPixels>();
    Bind<"OrvelEngine.Texture2D::INTERNAL_CALL_Apply",
         [](Texture2D& texture, bool updateMipMaps) { Readable(texture).Apply(updateMipMaps); }>();
    Bind<"OrvelEngine.Texture2D::INTERNAL_CALL_ReadPixels",
         [](Texture2D& texture, const Rectf& source, int32_t x, int32_t y, bool updateMipMaps) {
             Readable(texture).ReadPixels(0, source, x, y, updateMipMaps);
         }>();

    Bind<"OrvelEngine.Texture2D::INTERNAL_CALL_LoadImage",
         [](Texture2D& texture, std::span<const uint8_t> file) {
             return texture.LoadImage(file.data(), file.size());
         }>();
    Bind<"OrvelEngine.Texture2D::INTERNAL_CALL_EncodeToPNG", &EncodeToPNG>();
    Bind<"OrvelEngine.Texture2D::INTERNAL_CALL_PackTextures", &PackIntoAtlas>();
});

static const InternalCalls s_CubemapCalls([] {
    Bind<"OrvelEngine.Cubemap::INTERNAL_CALL_Internal_Create",
         [](MonoObject* wrapper, int32_t size, TextureFormat format, bool hasMipMap) {
             CreateTexture<Cubemap>(wrapper, size, size, format, hasMipMap, 6);
         }>();
    Bind<"OrvelEngine.Cubemap::get_format", [](const Cubemap& cubemap) { return cubemap.GetFormat(); }>();
    Bind<"OrvelEngine.Cubemap::INTERNAL_CALL_SetPixel",
         [](Cubemap& cubemap, int32_t face, int32_t x, int32_t y, const ColorRGBAf& color) {
             cubemap.SetPixel(face, x, y, color);
         }>();
    Bind<"OrvelEngine.Cubemap::INTERNAL_CALL_GetPixel",
         [](Cubemap& cubemap, int32_t face, int32_t x, int32_t y) { return cubemap.GetPixel(face, x, y); }>();
    Bind<"OrvelEngine.Cubemap::INTERNAL_CALL_Apply",
         [](Cubemap& cubemap, bool updateMipMaps) { cubemap.Apply(updateMipMaps); }>();
});
