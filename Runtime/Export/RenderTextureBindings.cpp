#include <bit>

#include "External/lumishade/Library/PropertySheet.h"
#include "Runtime/Export/Bind.h"
#include "Runtime/Graphics/RenderBufferManager.h"
#include "Runtime/Graphics/RenderTexture.h"

// The bindings of render textures and movie textures.

static bool IsPowerOfTwo(int32_t size) {
    return size > 0 && std::has_single_bit(static_cast<uint32_t>(size));
}

static const InternalCalls s_RenderTextureCalls([] {
    Bind<"OrvelEngine.RenderTexture::INTERNAL_CALL_Internal_CreateRenderTexture",
         [](MonoObject* wrapper) { AttachManagedWrapper(*NewObject<RenderTexture>(), wrapper); }>();
    Bind<"OrvelEngine.RenderTexture::INTERNAL_CALL_GetTemporary",
         [](int32_t width, int32_t height, int32_t depthBits, int32_t format) {
             // Materials refuse textures of other sizes.
             const bool isPowerOfTwo = IsPowerOfTwo(width) && IsPowerOfTwo(height);
             return GetRenderBufferManager().GetTempBuffer(
                 width, height, RenderTexture::GetDepthFormat(depthBits), format, false, isPowerOfTwo);
         }>();
    Bind<"OrvelEngine.RenderTexture::INTERNAL_CALL_ReleaseTemporary",
         [](RenderTexture* texture) { GetRenderBufferManager().ReleaseTempBuffer(texture); }>();

    Bind<"OrvelEngine.RenderTexture::INTERNAL_CALL_Internal_GetWidth", &RenderTexture::GetDataWidth>();
    Bind<"OrvelEngine.RenderTexture::INTERNAL_CALL_Internal_SetWidth", &RenderTexture::SetWidth>();
    Bind<"OrvelEngine.RenderTexture::INTERNAL_CALL_Internal_GetHeight", &RenderTexture::GetDataHeight>();
    Bind<"OrvelEngine.RenderTexture::INTERNAL_CALL_Internal_SetHeight", &RenderTexture::SetHeight>();
    BindProperty<"OrvelEngine.RenderTexture", "depth", &RenderTexture::GetDepth, &RenderTexture::SetDepth>();
    BindProperty<"OrvelEngine.RenderTexture", "format", &RenderTexture::GetColorFormat,
                 &RenderTexture::SetColorFormat>();
    BindProperty<"OrvelEngine.RenderTexture", "isPowerOfTwo", &RenderTexture::IsPowerOfTwo,
                 &RenderTexture::SetPowerOfTwo>();
    BindProperty<"OrvelEngine.RenderTexture", "useMipMap", &RenderTexture::UsesMipMap,
                 &RenderTexture::SetMipMap>();
    BindProperty<"OrvelEngine.RenderTexture", "isCubemap", &RenderTexture::IsCubemap,
                 &RenderTexture::SetCubemap>();

    Bind<"OrvelEngine.RenderTexture::INTERNAL_CALL_Create", &RenderTexture::Create>();
    Bind<"OrvelEngine.RenderTexture::INTERNAL_CALL_Release", &RenderTexture::Release>();
    Bind<"OrvelEngine.RenderTexture::INTERNAL_CALL_IsCreated", &RenderTexture::IsCreated>();
    BindProperty<"OrvelEngine.RenderTexture", "active", &RenderTexture::GetActive,
                 [](RenderTexture* texture) { RenderTexture::SetActive(texture); }>();
    BindProperty<"OrvelEngine.RenderTexture", "enabled", &RenderTexture::IsEnabled,
                 &RenderTexture::SetEnabled>();

    Bind<"OrvelEngine.RenderTexture::INTERNAL_CALL_SetGlobalShaderProperty",
         [](RenderTexture& texture, const std::string& name) {
             GetGlobalPropertySheet()->SetTexture(FastPropertyName(name), &texture);
         }>();
    Bind<"OrvelEngine.RenderTexture::INTERNAL_CALL_SetBorderColor", &RenderTexture::SetBorderColor>();
    // OpenGL needs no half-texel offset.
    Bind<"OrvelEngine.RenderTexture::INTERNAL_CALL_Internal_GetTexelOffset",
         [](const RenderTexture&, Vector2f& offset) {
             offset = {0, 0};
         }>();
});

// Movies play full-screen only, so movie textures do nothing.
static const InternalCalls s_MovieTextureCalls([] {
    Bind<"OrvelEngine.MovieTexture::INTERNAL_CALL_Play", [](const Texture&) {}>();
    Bind<"OrvelEngine.MovieTexture::INTERNAL_CALL_Stop", [](const Texture&) {}>();
    Bind<"OrvelEngine.MovieTexture::INTERNAL_CALL_Pause", [](const Texture&) {}>();
    Bind<"OrvelEngine.MovieTexture::get_audioClip", [](const Texture&) -> MonoObject* { return nullptr; }>();
    BindProperty<"OrvelEngine.MovieTexture", "loop", [](const Texture&) { return false; },
                 [](const Texture&, bool) {}>();
    Bind<"OrvelEngine.MovieTexture::get_isPlaying", [](const Texture&) { return false; }>();
    Bind<"OrvelEngine.MovieTexture::get_isReadyToPlay", [](const Texture&) { return false; }>();
});
