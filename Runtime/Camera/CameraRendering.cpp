// The camera's culling and rendering. Scripts are called at every step and may change anything, even destroy
// the camera.

#include <chrono>
#include <cmath>

#include <algorithm>
#include "External/lumishade/Library/LumishadeLibrary.h"
#include "External/lumishade/Library/PropertySheet.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/Message.h"
#include "Runtime/BaseClasses/TimeManager.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/CameraWork.h"
#include "Runtime/Camera/RenderLayers/GUILayer.h"
#include "Runtime/Camera/RenderLayers/Skybox.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/Camera/Renderer.h"
#include "Runtime/Camera/ViewportMapping.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Graphics/RenderTexture.h"
#include "Runtime/Math/FloatConversion.h"
#include "Runtime/Mono/ScriptTerrains.h"
#include "Runtime/Shaders/Shader.h"
#include "Runtime/Utilities/Report.h"

static const MessageIdentifier kOnPreCull("OnPreCull", kScriptMessage);
static const MessageIdentifier kOnPreRender("OnPreRender", kScriptMessage);
static const MessageIdentifier kOnPostRender("OnPostRender", kScriptMessage);

static const FastPropertyName kWorldToCamera("_WorldToCamera");
static const FastPropertyName kCameraToWorld("_CameraToWorld");
static const FastPropertyName kReflection("_Reflection");
static const FastPropertyName kTime("_Time");
static const FastPropertyName kSinTime("_SinTime");
static const FastPropertyName kCosTime("_CosTime");
static const FastPropertyName kPiTime("_PiTime");
static const FastPropertyName kProjectionParams("_ProjectionParams");
static const FastPropertyName kZBufferParams("_ZBufferParams");

bool Camera::HasView() const {
    constexpr float kSmallestPart = 1e-5f;
    return m_NormalizedViewPortRect.width > kSmallestPart &&
           m_NormalizedViewPortRect.height > kSmallestPart && m_View.farClip > m_View.nearClip &&
           (m_View.isOrthographic || m_View.nearClip > 0);
}

void Camera::Cull(bool cullEvenIfDisabled, const Vector3f& position) {
    if (!HasView()) return;
    if (m_Work->isBusy) {
        ReportError("Recursive culling with the same camera is not possible", this);
        return;
    }
    const auto start = std::chrono::steady_clock::now();
    const CullingScope scope;
    GetRenderManager().NoteCulling(*this);
    m_Work->isBusy = true;
    CullScene(cullEvenIfDisabled, position);
    m_Work->isBusy = false;
    gGfxDevice->GetStats().cullingTicks +=
        std::chrono::nanoseconds(std::chrono::steady_clock::now() - start).count();
}

void Camera::ReleaseVisibleRenderers() {
    m_Work->culler.Flush();
}

void Camera::CullScene(bool cullEvenIfDisabled, const Vector3f& position) {
    RenderableWalk(GetRenderManager()).VisitUpTo(INT32_MAX, [](Renderable& renderable, int32_t) {
        renderable.PreCull();
    });
    DispatchMessageToGameObject(kOnPreCull, {});
    // Scripts may have shown renderers, for this camera alone.
    Renderer::ProcessPendingUpdates();
    m_Work->culler.ClearVisibleNodes();
    if (IsDestroyed() || !HasView() || !(IsAddedToManager() || cullEvenIfDisabled)) return;
    CullScriptTerrains();
    if (IsDestroyed()) return;

    CullingParameters parameters;
    parameters.position = position;
    parameters.worldToClip = GetWorldToClipMatrix();
    parameters.cullingMask = m_CullingMask.m_Bits;
    parameters.layerFarPlaneOffsets = GetLayerFarPlaneOffsets();
    parameters.useVisibilityTree = true;
    parameters.ownRenderers = &m_Work->intermediateRenderers;
    m_Work->culler.Cull(parameters);
}

void Camera::RenderCamera(CameraRenderFlags flags, Shader* replacementShader,
                          const std::string& replacementTag) {
    if (!HasView() || m_Work->isBusy || IsDestroyed()) return;
    const bool isReplaced = replacementShader != nullptr;
    const CullingScope scope;
    m_Work->isBusy = true;
    DrawPicture(flags, isReplaced, isReplaced ? replacementShader : m_ReplacementShader.Resolve(),
                isReplaced ? replacementTag : m_ReplacementTag);
    m_Work->isBusy = false;
    m_Work->intermediateRenderers.clear();
}

void Camera::DrawPicture(CameraRenderFlags flags, bool isReplaced, Shader* shader, const std::string& tag) {
    const auto drawsOverlays = [&] {
        return !IsDestroyed() && (GetEnabled() || (flags & kRenderDisabledCamera));
    };
    UpdateVelocity();
    GetRenderManager().SetCurrentCamera(this);
    const bool hasTarget = SetupRenderState(isReplaced ? flags : flags | kPrepareImageFilters);
    if (hasTarget) {
        CallPreRenderLayers(shader, tag);
        DrawCulledObjects(!isReplaced, shader, tag);
        if (drawsOverlays()) CallPostRenderLayers(shader, tag);
        if (drawsOverlays()) m_Work->imageFilters.Run(m_TargetTexture, RoundRectToInt(GetPixelRect()));
    }
    m_Work->imageFilters.ReleaseTemporaries();
    m_CurrentTarget = m_TargetTexture;
    if (hasTarget && drawsOverlays()) DrawGUILayer(isReplaced ? shader : nullptr, tag);
}

void Camera::DrawCulledObjects(bool sendsMessages, Shader* shader, const std::string& tag) {
    if (sendsMessages) DispatchMessageToGameObject(kOnPreRender, {});
    if (IsDestroyed()) return;
    static int64_t pictureCount = 0;
    m_PictureNumber = ++pictureCount;
    ClearOrDrawSky(shader, tag);
    m_Work->queue.BuildRenderQueue(m_Work->culler.GetVisibleNodes(), {GetPosition(), GetWorldToCameraMatrix(),
                                                                      m_View.isOrthographic, shader, tag});
    gGfxDevice->SetMirrorFlip(false);
    if (sendsMessages) DispatchMessageToGameObject(kOnPostRender, {});
}

// A layer may add or remove layers while it is called.
void Camera::CallPreRenderLayers(Shader* shader, const std::string& tag) {
    for (size_t i = m_RenderLayers.size(); i > 0; --i) {
        if (i <= m_RenderLayers.size() && !IsDestroyed()) m_RenderLayers[i - 1]->PreRender(shader, tag);
    }
}

void Camera::CallPostRenderLayers(Shader* shader, const std::string& tag) {
    for (size_t i = 0; !IsDestroyed() && i < m_RenderLayers.size(); ++i)
        m_RenderLayers[i]->PostRender(shader, tag);
}

void Camera::DrawGUILayer(Shader* shader, const std::string& tag) const {
    GUILayer* layer = FindSibling<GUILayer>(*this);
    if (layer && layer->GetEnabled()) layer->DrawElements(shader, tag);
}

void Camera::UpdateVelocity() {
    const Vector3f position = GetPosition();
    m_Velocity = (position - m_LastPosition) * GetTimeManager().GetInverseDeltaTime();
    m_LastPosition = position;
}

void Camera::SetupCurrent(Camera* camera) {
    GetRenderManager().SetCurrentCamera(camera);
    if (camera) {
        camera->SetupRenderState(kSetTargetAndViewport);
    } else {
        RenderTexture::SetActive(nullptr);
    }
}

void Camera::PrepareImageFilters(RenderTexture* target, const RectInt& viewport) {
    // The copy filter would hide the screen's colours from this camera, and this camera's depth from the
    // others.
    const bool sharesBuffers =
        !ClearsColor() ||
        std::ranges::any_of(GetRenderManager().GetScreenCameras(),
                            [](const Camera* camera) { return camera->m_ClearFlags == kClearNothing; });
    CameraImageFilterChain& filters = m_Work->imageFilters;
    filters.Prepare(target, viewport.width, viewport.height, !target && !sharesBuffers);

    // A camera that does not clear draws over the target's image, so its temporary starts as a copy of that.
    RenderTexture* temporary = filters.GetTarget(0, target);
    if (ClearsColor() || temporary == target || !RenderTexture::SetActive(target)) return;
    SetViewportFromRect(GetPixelRect());
    temporary->CopyFromViewport();
    if (RenderTexture::SetActive(temporary)) GLClear(kClearDepthBuffer, {}, 1);
}

bool Camera::SetupRenderState(CameraRenderFlags flags) {
    const RectInt viewport = RoundRectToInt(GetPixelRect());
    RenderTexture* target = m_TargetTexture;
    if (flags & kPrepareImageFilters) PrepareImageFilters(target, viewport);
    RenderTexture* currentTarget = m_Work->imageFilters.GetTarget(0, target);
    m_CurrentTarget = currentTarget;

    if (!target) gGfxDevice->SetScreenViewport(MapRectToScreen(viewport));
    if (flags & kSetTargetAndViewport) {
        if (!RenderTexture::SetActive(currentTarget)) return false;
        SetViewportFromRect(GetRenderTargetRect());
    }
    gGfxDevice->SetProjectionMatrix(GetProjectionMatrix());
    gGfxDevice->SetWorldMatrix(GetWorldToCameraMatrix());
    SetShaderTimeGlobals();
    return true;
}

static Matrix4x4f RemoveTranslation(Matrix4x4f matrix) {
    matrix.SetTranslation(Vector3f::zero);
    return matrix;
}

void Camera::SetShaderTimeGlobals() const {
    PropertySheet& properties = *GetGlobalPropertySheet();
    const Transform& transform = *FindSibling<Transform>(*this);
    properties.SetMatrix(kWorldToCamera, RemoveTranslation(transform.GetWorldToLocalMatrixNoScale()));
    Matrix4x4f cameraToWorld = RemoveTranslation(transform.GetLocalToWorldMatrixNoScale());
    cameraToWorld.Scale({1, -1, 1});
    properties.SetMatrix(kCameraToWorld, cameraToWorld);
    properties.SetMatrix(kReflection, cameraToWorld);

    const float t = static_cast<float>(GetTimeManager().GetCurrentTime());
    properties.SetVector(kTime, t / 20, t, 2 * t, 3 * t);
    properties.SetVector(kSinTime, std::sin(t / 8), std::sin(t / 4), std::sin(t / 2), std::sin(t));
    properties.SetVector(kCosTime, std::cos(t / 8), std::cos(t / 4), std::cos(t / 2), std::cos(t));
    properties.SetVector(kPiTime, std::fmod(t, kPI), std::fmod(2 * t, kPI), std::fmod(3 * t, kPI),
                         std::fmod(4 * t, kPI));
    properties.SetVector(kProjectionParams, gGfxDevice->GetProjectionFlip() ? -1 : 1, m_View.nearClip,
                         m_View.farClip, 1 / m_View.farClip);
    const double farClip = m_View.farClip;
    const double ratio = farClip / m_View.nearClip;
    properties.SetVector(kZBufferParams, static_cast<float>(1 - ratio), static_cast<float>(ratio),
                         static_cast<float>((1 - ratio) / farClip), static_cast<float>(ratio / farClip));
}

void Camera::ClearTarget(ClearedBuffers buffers) const {
    gGfxDevice->SetScissorEnabled(true);
    gGfxDevice->SetScissorRect(OrientViewportRect(RoundRectToInt(GetRenderTargetRect())));
    GLClear(buffers, m_BackGroundColor, 1);
    gGfxDevice->SetScissorEnabled(false);
}

void Camera::ClearOrDrawSky(Shader* shader, const std::string& tag) const {
    Material* sky = m_ClearFlags == kClearWithSkybox ? GetSkyboxMaterial() : nullptr;
    if (sky) {
        const bool clearsBefore = gGraphicsCaps.preclearsSkybox || gGraphicsCaps.clearsSkyboxColor;
        if (clearsBefore)
            ClearTarget(gGraphicsCaps.clearsSkyboxColor ? kClearColorBuffer | kClearDepthBuffer
                                                        : kClearDepthBuffer);
        Skybox::DrawSky(sky, !clearsBefore, shader, tag);
    } else if (ClearsColor()) {
        ClearTarget(kClearColorBuffer | kClearDepthBuffer);
    } else if (m_ClearFlags == kClearDepth) {
        ClearTarget(kClearDepthBuffer);
    }
}

void Camera::DoClear() {
    ClearOrDrawSky(nullptr, "");
}
