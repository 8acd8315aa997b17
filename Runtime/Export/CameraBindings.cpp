#include <algorithm>

#include "PlatformDependent/iPhonePlayer/ScreenManager.h"
#include "Runtime/BaseClasses/BitField.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/Projector.h"
#include "Runtime/Camera/RenderLayers/Skybox.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/Export/Bind.h"
#include "Runtime/Filters/Deformation/SkinnedMeshRenderer.h"
#include "Runtime/Graphics/Cubemap.h"
#include "Runtime/Graphics/RenderTexture.h"
#include "Runtime/Math/AABB.h"
#include "Runtime/Math/Frustum.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/Shader.h"
#include "Runtime/Utilities/Report.h"

// The bindings of cameras, frustum tests, skyboxes and projectors.

using LayerDistances = std::array<float, kLayerCount>;

static std::span<const float> GetLayerCullDistances(const Camera& camera) {
    return camera.GetLayerCullDistances();
}

static void SetLayerCullDistances(Camera& camera, std::span<const float> values) {
    LayerDistances distances;
    if (values.size() != distances.size())
        RaiseOrvelException(" Array needs to contain exactly 32 floats for layerCullDistances.");
    std::copy(values.begin(), values.end(), distances.begin());
    camera.SetLayerCullDistances(distances);
}

static bool IsThere(const Texture* cubemap) {
    if (!cubemap) ReportError("Cubemap must not be null");
    return cubemap != nullptr;
}

static void RenderOnRequest(Camera& camera, bool dontRestore, Shader* replacementShader,
                            const std::string& replacementTag) {
    SkinnedMeshRenderer::ExpectNewPoses();
    camera.Render(dontRestore, replacementShader, replacementTag);
    SkinnedMeshRenderer::ExpectNewPoses();
}

static const InternalCalls s_CameraCalls([] {
    BindProperty<"OrvelEngine.Camera", "fieldOfView", &Camera::GetFieldOfView, &Camera::SetFieldOfView>();
    BindProperty<"OrvelEngine.Camera", "nearClipPlane", &Camera::GetNear, &Camera::SetNear>();
    BindProperty<"OrvelEngine.Camera", "farClipPlane", &Camera::GetFar, &Camera::SetFar>();
    BindProperty<"OrvelEngine.Camera", "orthographic", &Camera::IsOrthographic, &Camera::SetOrthographic>();
    BindProperty<"OrvelEngine.Camera", "orthographicSize", &Camera::GetOrthographicSize,
                 &Camera::SetOrthographicSize>();
    BindProperty<"OrvelEngine.Camera", "aspect", &Camera::GetAspect, &Camera::SetAspect>();
    Bind<"OrvelEngine.Camera::INTERNAL_CALL_ResetAspect", &Camera::ResetAspect>();

    BindProperty<"OrvelEngine.Camera", "depth", &Camera::GetDepth, &Camera::SetDepth>();
    BindProperty<"OrvelEngine.Camera", "cullingMask", &Camera::GetCullingMask, &Camera::SetCullingMask>();
    BindProperty<"OrvelEngine.Camera", "layerCullDistances", &GetLayerCullDistances,
                 &SetLayerCullDistances>();
    BindProperty<"OrvelEngine.Camera", "clearFlags", &Camera::GetClearFlags, &Camera::SetClearFlags>();
    BindProperty<"OrvelEngine.Camera", "backgroundColor", &Camera::GetBackgroundColor,
                 &Camera::SetBackgroundColor>();

    BindProperty<"OrvelEngine.Camera", "targetTexture", &Camera::GetTargetTexture,
                 &Camera::SetTargetTexture>();
    BindProperty<"OrvelEngine.Camera", "rect", &Camera::GetNormalizedViewportRect,
                 &Camera::SetNormalizedViewportRect>();
    BindProperty<"OrvelEngine.Camera", "pixelRect", &Camera::GetPixelRect, &Camera::SetPixelRect>();
    Bind<"OrvelEngine.Camera::get_pixelWidth",
         [](const Camera& camera) { return camera.GetPixelRect().width; }>();
    Bind<"OrvelEngine.Camera::get_pixelHeight",
         [](const Camera& camera) { return camera.GetPixelRect().height; }>();
    Bind<"OrvelEngine.Camera::INTERNAL_CALL_GetScreenWidth",
         [](const Camera&) { return static_cast<float>(ScreenManager::Get().GetWidth()); }>();
    Bind<"OrvelEngine.Camera::INTERNAL_CALL_GetScreenHeight",
         [](const Camera&) { return static_cast<float>(ScreenManager::Get().GetHeight()); }>();

    BindProperty<"OrvelEngine.Camera", "projectionMatrix", &Camera::GetProjectionMatrix,
                 &Camera::SetProjectionMatrix>();
    Bind<"OrvelEngine.Camera::INTERNAL_CALL_ResetProjectionMatrix", &Camera::ResetProjectionMatrix>();
    Bind<"OrvelEngine.Camera::get_cameraToWorldMatrix", &Camera::GetCameraToWorldMatrix>();
    BindProperty<"OrvelEngine.Camera", "worldToCameraMatrix", &Camera::GetWorldToCameraMatrix,
                 &Camera::SetWorldToCameraMatrix>();
    Bind<"OrvelEngine.Camera::INTERNAL_CALL_ResetWorldToCameraMatrix", &Camera::ResetWorldToCameraMatrix>();
    Bind<"OrvelEngine.Camera::get_velocity", &Camera::GetVelocity>();

    Bind<"OrvelEngine.Camera::INTERNAL_CALL_WorldToScreenPoint", &Camera::WorldToScreenPoint>();
    Bind<"OrvelEngine.Camera::INTERNAL_CALL_WorldToViewportPoint", &Camera::WorldToViewportPoint>();
    Bind<"OrvelEngine.Camera::INTERNAL_CALL_ViewportToWorldPoint", &Camera::ViewportToWorldPoint>();
    Bind<"OrvelEngine.Camera::INTERNAL_CALL_ScreenToWorldPoint", &Camera::ScreenToWorldPoint>();
    Bind<"OrvelEngine.Camera::INTERNAL_CALL_ScreenToViewportPoint", &Camera::ScreenToViewportPoint>();
    Bind<"OrvelEngine.Camera::INTERNAL_CALL_ViewportToScreenPoint", &Camera::ViewportToScreenPoint>();
    Bind<"OrvelEngine.Camera::INTERNAL_CALL_ViewportPointToRay", &Camera::ViewportPointToRay>();
    Bind<"OrvelEngine.Camera::INTERNAL_CALL_ScreenPointToRay", &Camera::ScreenPointToRay>();

    Bind<"OrvelEngine.Camera::get_current", [] { return GetRenderManager().GetCurrentCamera(); }>();
    Bind<"OrvelEngine.Camera::get_allCameras", [] { return GetRenderManager().GetScreenCameras(); }>();
    Bind<"OrvelEngine.Camera::INTERNAL_CALL_CopyFrom",
         [](Camera& camera, const Camera& other) { camera.CopyFrom(other); }>();
    Bind<"OrvelEngine.Camera::INTERNAL_CALL_SetupCurrent", &Camera::SetupCurrent>();
    Bind<"OrvelEngine.Camera::INTERNAL_CALL_DoClear", &Camera::DoClear>();
    Bind<"OrvelEngine.Camera::INTERNAL_CALL_Render",
         [](Camera& camera) { RenderOnRequest(camera, false, nullptr, ""); }>();
    Bind<"OrvelEngine.Camera::INTERNAL_CALL_RenderDontRestore",
         [](Camera& camera) { RenderOnRequest(camera, true, nullptr, ""); }>();
    Bind<"OrvelEngine.Camera::INTERNAL_CALL_RenderWithShader",
         [](Camera& camera, Shader* shader, const std::string& replacementTag) {
             RenderOnRequest(camera, false, shader, replacementTag);
         }>();
    Bind<"OrvelEngine.Camera::INTERNAL_CALL_SetReplacementShader", &Camera::SetReplacementShader>();
    Bind<"OrvelEngine.Camera::INTERNAL_CALL_ResetReplacementShader", &Camera::ResetReplacementShader>();
    Bind<"OrvelEngine.Camera::INTERNAL_CALL_Internal_RenderToCubemapTexture",
         [](Camera& camera, const Cubemap* cubemap, int32_t faceMask) {
             return IsThere(cubemap) && camera.RenderToCubemap(cubemap, faceMask);
         }>();
    Bind<"OrvelEngine.Camera::INTERNAL_CALL_Internal_RenderToCubemapRT",
         [](Camera& camera, const RenderTexture* cubemap, int32_t faceMask) {
             return IsThere(cubemap) && camera.RenderToCubemapRT(*cubemap, faceMask);
         }>();

    BindProperty<"OrvelEngine.Skybox", "material", &Skybox::GetMaterial, &Skybox::SetMaterial>();
});

static const InternalCalls s_ProjectorCalls([] {
    BindProperty<"OrvelEngine.Projector", "nearClipPlane", &Projector::GetNear, &Projector::SetNear>();
    BindProperty<"OrvelEngine.Projector", "farClipPlane", &Projector::GetFar, &Projector::SetFar>();
    BindProperty<"OrvelEngine.Projector", "fieldOfView", &Projector::GetFieldOfView,
                 &Projector::SetFieldOfView>();
    BindProperty<"OrvelEngine.Projector", "aspectRatio", &Projector::GetAspectRatio,
                 &Projector::SetAspectRatio>();
    BindProperty<"OrvelEngine.Projector", "orthographic", &Projector::IsOrthographic,
                 &Projector::SetOrthographic>();
    BindProperty<"OrvelEngine.Projector", "orthographicSize", &Projector::GetOrthographicSize,
                 &Projector::SetOrthographicSize>();
    BindProperty<"OrvelEngine.Projector", "ignoreLayers", &Projector::GetIgnoreLayers,
                 &Projector::SetIgnoreLayers>();
    BindProperty<"OrvelEngine.Projector", "material", &Projector::GetMaterial, &Projector::SetMaterial>();
});

// Only the first 32 planes are tested.
static bool IsAnythingInside(std::span<const Plane> planes, const AABB& box) {
    const uint32_t planeMask = planes.size() < 32 ? (1u << planes.size()) - 1 : ~0u;
    uint32_t unused;
    return IntersectAABBPlanes(box, planes.data(), planeMask, unused);
}

static const InternalCalls s_GeometryUtilityCalls([] {
    Bind<"OrvelEngine.GeometryUtility::INTERNAL_CALL_Internal_ExtractPlanes",
         [](std::span<Plane> planes, const Matrix4x4f& worldToClip) {
             Plane extracted[kPlaneFrustumNum];
             ExtractProjectionPlanes(worldToClip, extracted);
             std::copy_n(extracted, std::min(planes.size(), std::size(extracted)), planes.begin());
         }>();
    Bind<"OrvelEngine.GeometryUtility::INTERNAL_CALL_TestPlanesAABB", &IsAnythingInside>();
});
