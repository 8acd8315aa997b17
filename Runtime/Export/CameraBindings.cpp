#include <algorithm>

#include "PlatformDependent/iPhonePlayer/ScreenManager.h"
#include "Runtime/BaseClasses/BitField.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/Projector.h"
#include "Runtime/Camera/RenderLayers/Skybox.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/Export/Bind.h"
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

static const InternalCalls s_CameraCalls([] {
    Bind<"OrvelEngine.Camera::get_fieldOfView", &Camera::GetFieldOfView>();
    Bind<"OrvelEngine.Camera::set_fieldOfView", &Camera::SetFieldOfView>();
    Bind<"OrvelEngine.Camera::get_nearClipPlane", &Camera::GetNear>();
    Bind<"OrvelEngine.Camera::set_nearClipPlane", &Camera::SetNear>();
    Bind<"OrvelEngine.Camera::get_farClipPlane", &Camera::GetFar>();
    Bind<"OrvelEngine.Camera::set_farClipPlane", &Camera::SetFar>();
    Bind<"OrvelEngine.Camera::get_orthographic", &Camera::IsOrthographic>();
    Bind<"OrvelEngine.Camera::set_orthographic", &Camera::SetOrthographic>();
    Bind<"OrvelEngine.Camera::get_orthographicSize", &Camera::GetOrthographicSize>();
    Bind<"OrvelEngine.Camera::set_orthographicSize", &Camera::SetOrthographicSize>();
    Bind<"OrvelEngine.Camera::get_aspect", &Camera::GetAspect>();
    Bind<"OrvelEngine.Camera::set_aspect", &Camera::SetAspect>();
    Bind<"OrvelEngine.Camera::INTERNAL_CALL_ResetAspect", &Camera::ResetAspect>();

    Bind<"OrvelEngine.Camera::get_depth", &Camera::GetDepth>();
    Bind<"OrvelEngine.Camera::set_depth", &Camera::SetDepth>();
    Bind<"OrvelEngine.Camera::get_cullingMask", &Camera::GetCullingMask>();
    Bind<"OrvelEngine.Camera::set_cullingMask", &Camera::SetCullingMask>();
    Bind<"OrvelEngine.Camera::get_layerCullDistances", &GetLayerCullDistances>();
    Bind<"OrvelEngine.Camera::set_layerCullDistances", &SetLayerCullDistances>();
    Bind<"OrvelEngine.Camera::get_clearFlags", &Camera::GetClearFlags>();
    Bind<"OrvelEngine.Camera::set_clearFlags", &Camera::SetClearFlags>();
    Bind<"OrvelEngine.Camera::get_backgroundColor", &Camera::GetBackgroundColor>();
    Bind<"OrvelEngine.Camera::set_backgroundColor", &Camera::SetBackgroundColor>();

    Bind<"OrvelEngine.Camera::get_targetTexture", &Camera::GetTargetTexture>();
    Bind<"OrvelEngine.Camera::set_targetTexture", &Camera::SetTargetTexture>();
    Bind<"OrvelEngine.Camera::get_rect", &Camera::GetNormalizedViewportRect>();
    Bind<"OrvelEngine.Camera::set_rect", &Camera::SetNormalizedViewportRect>();
    Bind<"OrvelEngine.Camera::get_pixelRect", &Camera::GetPixelRect>();
    Bind<"OrvelEngine.Camera::set_pixelRect", &Camera::SetPixelRect>();
    Bind<"OrvelEngine.Camera::get_pixelWidth",
         [](const Camera& camera) { return camera.GetPixelRect().width; }>();
    Bind<"OrvelEngine.Camera::get_pixelHeight",
         [](const Camera& camera) { return camera.GetPixelRect().height; }>();
    Bind<"OrvelEngine.Camera::INTERNAL_CALL_GetScreenWidth",
         [](const Camera&) { return static_cast<float>(ScreenManager::Get().GetWidth()); }>();
    Bind<"OrvelEngine.Camera::INTERNAL_CALL_GetScreenHeight",
         [](const Camera&) { return static_cast<float>(ScreenManager::Get().GetHeight()); }>();

    Bind<"OrvelEngine.Camera::get_projectionMatrix", &Camera::GetProjectionMatrix>();
    Bind<"OrvelEngine.Camera::set_projectionMatrix", &Camera::SetProjectionMatrix>();
    Bind<"OrvelEngine.Camera::INTERNAL_CALL_ResetProjectionMatrix", &Camera::ResetProjectionMatrix>();
    Bind<"OrvelEngine.Camera::get_cameraToWorldMatrix", &Camera::GetCameraToWorldMatrix>();
    Bind<"OrvelEngine.Camera::get_worldToCameraMatrix", &Camera::GetWorldToCameraMatrix>();
    Bind<"OrvelEngine.Camera::set_worldToCameraMatrix", &Camera::SetWorldToCameraMatrix>();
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
         [](Camera& camera) { camera.Render(false, nullptr, ""); }>();
    Bind<"OrvelEngine.Camera::INTERNAL_CALL_RenderDontRestore",
         [](Camera& camera) { camera.Render(true, nullptr, ""); }>();
    Bind<"OrvelEngine.Camera::INTERNAL_CALL_RenderWithShader",
         [](Camera& camera, Shader* shader, const std::string& replacementTag) {
             camera.Render(false, shader, replacementTag);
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

    Bind<"OrvelEngine.Skybox::get_material", &Skybox::GetMaterial>();
    Bind<"OrvelEngine.Skybox::set_material", &Skybox::SetMaterial>();
});

static const InternalCalls s_ProjectorCalls([] {
    Bind<"OrvelEngine.Projector::get_nearClipPlane", &Projector::GetNear>();
    Bind<"OrvelEngine.Projector::set_nearClipPlane", &Projector::SetNear>();
    Bind<"OrvelEngine.Projector::get_farClipPlane", &Projector::GetFar>();
    Bind<"OrvelEngine.Projector::set_farClipPlane", &Projector::SetFar>();
    Bind<"OrvelEngine.Projector::get_fieldOfView", &Projector::GetFieldOfView>();
    Bind<"OrvelEngine.Projector::set_fieldOfView", &Projector::SetFieldOfView>();
    Bind<"OrvelEngine.Projector::get_aspectRatio", &Projector::GetAspectRatio>();
    Bind<"OrvelEngine.Projector::set_aspectRatio", &Projector::SetAspectRatio>();
    Bind<"OrvelEngine.Projector::get_orthographic", &Projector::IsOrthographic>();
    Bind<"OrvelEngine.Projector::set_orthographic", &Projector::SetOrthographic>();
    Bind<"OrvelEngine.Projector::get_orthographicSize", &Projector::GetOrthographicSize>();
    Bind<"OrvelEngine.Projector::set_orthographicSize", &Projector::SetOrthographicSize>();
    Bind<"OrvelEngine.Projector::get_ignoreLayers", &Projector::GetIgnoreLayers>();
    Bind<"OrvelEngine.Projector::set_ignoreLayers", &Projector::SetIgnoreLayers>();
    Bind<"OrvelEngine.Projector::get_material", &Projector::GetMaterial>();
    Bind<"OrvelEngine.Projector::set_material", &Projector::SetMaterial>();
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
