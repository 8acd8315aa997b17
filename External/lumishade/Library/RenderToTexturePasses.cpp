#include <array>
#include <cmath>

#include "External/lumishade/Library/IntShader.h"
#include "External/lumishade/Library/LumishadeLibrary.h"
#include "External/lumishade/Library/SpecialPasses.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/Culler.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/Camera/ViewportMapping.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Graphics/RenderBufferManager.h"
#include "Runtime/Graphics/RenderTexture.h"

void (*gPassFinishCallback)() = nullptr;

void RunPassFinishCallback() {
    if (!gPassFinishCallback) return;
    void (*const callback)() = gPassFinishCallback;
    gPassFinishCallback = nullptr;
    callback();
}

// One texture for each kind of pass.
static std::array<PPtr<RenderTexture>, 2> s_Textures;

void ClearR2TTextureSizes() {
    s_Textures = {};
}

namespace Lumishade {

static const FastPropertyName s_GrabTexture("_GrabTexture");
static const FastPropertyName s_OffScreenTexture("_OffScreenTexture");
static const FastPropertyName s_BorderSize("_BorderSize");

bool R2TPass::InitializeSupported() {
    return RenderTexture::IsEnabled() && Pass::InitializeSupported();
}

std::shared_ptr<Pass> R2TPass::Clone() const {
    return std::make_shared<R2TPass>(*this);
}

RenderTexture* R2TPass::GetRenderTexture() const {
    int32_t width = renderSize;
    int32_t height = renderSize;
    if (renderSize == 0) {
        const RenderTexture* target = RenderTexture::GetActive();
        const Rectf& screen = GetRenderManager().GetWindowRect();
        const float targetWidth = target ? static_cast<float>(target->GetDataWidth()) : screen.width;
        const float targetHeight = target ? static_cast<float>(target->GetDataHeight()) : screen.height;
        width = static_cast<int32_t>(std::lround(targetWidth * renderScale));
        height = static_cast<int32_t>(std::lround(targetHeight * renderScale));
    }

    PPtr<RenderTexture>& place = s_Textures[m_TextureSlot];
    RenderTexture* texture = place;
    if (texture && (texture->GetDataWidth() != width || texture->GetDataHeight() != height)) {
        GetRenderBufferManager().ReleaseTempBuffer(texture);
        texture = nullptr;
    }

    if (!texture) place = texture = GetRenderBufferManager().GetTempBuffer(width, height, kDepth24Bits);
    return texture;
}

void R2TPass::SetBorderSize(const RenderTexture& texture) const {
    const float size = ResolveFloatValue(borderScale) * static_cast<float>(texture.GetDataWidth()) * 0.1f;
    GetGlobalPropertySheet()->SetFloat(s_BorderSize, size);
}

// The texture coordinates are generated from the screen position, so they suit any geometry.
void R2TPass::PublishTexture(RenderTexture& texture, FastPropertyName property) {
    const Camera* const camera = GetRenderManager().GetCurrentCamera();
    if (!gCurrentVisibleRenderNode || !camera) return;
    // The screen's -1 to 1 becomes the texture's 0 to 1.
    Matrix4x4f matrix = Matrix4x4f::identity;
    matrix.Translate({0.5f, 0.5f, 0.5f});
    matrix.Scale({0.5f, 0.5f, 0.5f});
    matrix.MultiplyAssign(camera->GetProjectionMatrix());
    TexEnv& texEnv = GetGlobalPropertySheet()->SetTexture(property, &texture);
    texEnv.SetTextureMatrix(matrix);
    texEnv.SetTexGen(kTexGenEyeLinear);
}

static Pass* GetBlitPass() {
    static const std::unique_ptr<IntShader> shader = ParseShader(
        "Shader \"_GrabTexture\" {\n  SubShader {\n    Pass {\n\t   ZWrite Off Cull Off ZTest Always\n"
        "      SetTexture [_GrabTexture] { combine texture }\n    }\n  }\n}\n");
    if (!shader) return nullptr;
    gCurrentShader = shader.get();
    return shader->GetPass(0, 0);
}

// Scales what the viewport shows so far into the texture.
static void Grab(RenderTexture& texture) {
    RenderTexture* const target = RenderTexture::GetActive();
    const RectInt viewport = gGfxDevice->GetViewport();
    // Neither the screen nor a part of a texture can be sampled as it is.
    const bool needsCopy =
        !target || viewport != RectInt{0, 0, target->GetDataWidth(), target->GetDataHeight()};
    RenderTexture* const picture =
        needsCopy ? GetRenderBufferManager().GetTempBuffer(0, 0, kDepthNone) : target;
    if (needsCopy && picture) picture->CopyFromViewport();
    IntShader* const shader = gCurrentShader;
    gGfxDevice->PushMatrices();
    if (RenderTexture::SetActive(&texture)) {
        GLClear(kClearColorBuffer, {0, 1, 0, 0}, 1);
        GetGlobalPropertySheet()->SetTexture(s_GrabTexture, picture).ResetMatrix();
        GetGlobalPropertySheet()->FindTexEnv(s_GrabTexture)->SetTexGen(kTexGenNone);
        LoadOrthoProjection();
        if (Pass* blit = picture ? GetBlitPass() : nullptr; blit && blit->ApplyPass()) DrawFullScreenQuad();
    }
    if (needsCopy) GetRenderBufferManager().ReleaseTempBuffer(picture);
    RenderTexture::SetActive(target);
    gGfxDevice->SetViewport(viewport);
    gGfxDevice->PopMatrices();
    gCurrentShader = shader;
}

bool GrabPass::ApplyPass() {
    const Camera* const camera = GetRenderManager().GetCurrentCamera();
    if (!gCurrentVisibleRenderNode || !camera) return false;
    RenderTexture* const texture = GetRenderTexture();
    if (!texture) return false;

    // The image is grabbed once for each picture that a camera draws, however many objects use it. A pass
    // with another size has a texture of its own.
    static int64_t grabbedPicture = 0;
    static PPtr<RenderTexture> grabbedTexture;
    if (grabbedPicture != camera->GetPictureNumber() || grabbedTexture != PPtr<RenderTexture>(texture)) {
        Grab(*texture);
        grabbedPicture = camera->GetPictureNumber();
        grabbedTexture = texture;
    }
    SetBorderSize(*texture);
    PublishTexture(*texture, s_GrabTexture);
    return false;
}

std::shared_ptr<Pass> GrabPass::Clone() const {
    return std::make_shared<GrabPass>(*this);
}

void GrabPass::ComputeChannelBindings(VertexChannelBindings& complete, bool& needsScreenGrab) {
    Pass::ComputeChannelBindings(complete, needsScreenGrab);
    needsScreenGrab = true;
}

// The state of the off-screen pass in progress.
static PPtr<RenderTexture> s_OuterTarget;
static RectInt s_OuterViewport;
static PPtr<RenderTexture> s_DrawnTexture;

void OffScreenPass::Finish() {
    RenderTexture::SetActive(s_OuterTarget);
    gGfxDevice->SetViewport(s_OuterViewport);
    if (RenderTexture* texture = s_DrawnTexture) PublishTexture(*texture, s_OffScreenTexture);
    s_OuterTarget = {};
    s_DrawnTexture = {};
}

bool OffScreenPass::ApplyPass() {
    RenderTexture* const outerTarget = RenderTexture::GetActive();
    const RectInt outerViewport = gGfxDevice->GetViewport();
    RenderTexture* const texture = GetRenderTexture();
    if (!texture || !RenderTexture::SetActive(texture)) return false;
    s_OuterTarget = outerTarget;
    s_OuterViewport = outerViewport;
    s_DrawnTexture = texture;
    gPassFinishCallback = &Finish;

    GLClear(kClearColorBuffer | kClearDepthBuffer, {1, 1, 0, 0}, 1);
    if (const Camera* camera = GetRenderManager().GetCurrentCamera()) {
        gGfxDevice->SetProjectionMatrix(camera->GetProjectionMatrix());
        gGfxDevice->SetWorldMatrix(camera->GetWorldToCameraMatrix());
    }
    GLClear(clearedBuffers, ResolveColorValue(clearColor), 1);
    return Pass::ApplyPass();
}

std::shared_ptr<Pass> OffScreenPass::Clone() const {
    return std::make_shared<OffScreenPass>(*this);
}

}  // namespace Lumishade
