#include "Runtime/Camera/Camera.h"

#include <algorithm>

#include "Runtime/BaseClasses/BitField.h"
#include "Runtime/BaseClasses/ComponentRequirement.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/MessageHandler.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Camera/CameraWork.h"
#include "Runtime/Camera/RenderLayers/Skybox.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/Camera/RenderSettings.h"
#include "Runtime/Graphics/RenderTexture.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Serialize/TypeConversion.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/Shader.h"

IMPLEMENT_ENGINE_CLASS(Camera, &Camera::InitializeClass)
REQUIRE_COMPONENT(Camera, Transform)

void Camera::InitializeClass() {
    RegisterFieldRename("Camera", "is ortho graphic", "orthographic");
    AddMessageHandler<Camera, &Camera::OnTransformChanged>(kOnTransformChanged);
}

Camera::Camera(ObjectCreationMode mode)
    : Behaviour(mode),
      m_BackGroundColor(ColorRGBAf::FromColorRGBA32({49, 77, 121, 5})),
      m_Work(std::make_unique<CameraWork>()) {}

Camera::~Camera() = default;

void Camera::Withdraw() {
    Super::Withdraw();
    // A disabled camera has a visible list too when it was rendered on request.
    m_Work->culler.Flush();
    // Their scripts can no longer find the camera to leave it.
    m_Work->imageFilters.RemoveAllFilters();
}

template <class Context>
void Camera::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(2);
    transfer.TransferAs("unsigned int", m_ClearFlags, "m_ClearFlags", kMetaSetting);
    transfer.Transfer(m_BackGroundColor, "m_BackGroundColor", kMetaSetting);
    transfer.Transfer(m_NormalizedViewPortRect, "m_NormalizedViewPortRect");
    if (transfer.IsVersion(1)) {
        transfer.Transfer(m_View, "m_Viewport");
    } else {
        transfer.Transfer(m_View.nearClip, "near clip plane");
        transfer.Transfer(m_View.farClip, "far clip plane");
        transfer.Transfer(m_View.fieldOfView, "field of view", kMetaSetting);
        transfer.Transfer(m_View.isOrthographic, "orthographic");
        transfer.Align();
        transfer.Transfer(m_View.orthographicSize, "orthographic size");
    }
    transfer.Transfer(m_Depth, "m_Depth");
    transfer.Transfer(m_CullingMask, "m_CullingMask");
    transfer.Transfer(m_TargetTexture, "m_TargetTexture");
}
IMPLEMENT_ENGINE_FIELDS(Camera)

void Camera::OnDataReady(DataReadyMode mode) {
    Super::OnDataReady(mode);
    // The depth or the target texture may have changed.
    if (mode != kDataReadyFromFile && IsAddedToManager()) GetRenderManager().AddCamera(*this);
    InvalidateView();
    InvalidateProjection();
    RefreshAutomaticAspect();
    UpgradeClearFlags();
}

// Older files store a mask of GL buffer bits.
void Camera::UpgradeClearFlags() {
    if (m_ClearFlags >= kClearWithSkybox && m_ClearFlags <= kClearNothing) return;
    constexpr uint32_t kDepthBuffer = 256;
    constexpr uint32_t kColorBuffer = 16384;
    const Skybox* skybox = FindSibling<Skybox>(*this);
    if (skybox && skybox->GetEnabled() && GetRenderSettings().GetSkyboxMaterial() && !m_View.isOrthographic) {
        m_ClearFlags = kClearWithSkybox;
    } else if (m_ClearFlags == kDepthBuffer) {
        m_ClearFlags = kClearDepth;
    } else if (m_ClearFlags == kColorBuffer || m_ClearFlags == (kColorBuffer | kDepthBuffer)) {
        m_ClearFlags = kClearColorAndDepth;
    } else {
        m_ClearFlags = m_ClearFlags == 0 ? kClearNothing : kClearWithSkybox;
    }
}

void Camera::AddToManager() {
    GetRenderManager().AddCamera(*this);
    RefreshAutomaticAspect();
    m_LastPosition = GetPosition();
    m_Velocity = Vector3f::zero;
}

void Camera::RemoveFromManager() {
    GetRenderManager().RemoveCamera(*this);
    // Last: OnBecameInvisible may enable the camera again.
    m_Work->culler.Flush();
}

void Camera::SetDepth(float depth) {
    m_Depth = depth;
    if (IsAddedToManager()) GetRenderManager().AddCamera(*this);
}

RenderTexture* Camera::GetTargetTexture() const {
    return m_TargetTexture;
}

void Camera::SetTargetTexture(RenderTexture* texture) {
    if (m_TargetTexture == PPtr<RenderTexture>(texture)) return;
    m_TargetTexture = texture;
    MarkChanged();
    RefreshAutomaticAspect();
    if (IsAddedToManager()) GetRenderManager().AddCamera(*this);
}

std::array<float, kLayerCount> Camera::GetLayerFarPlaneOffsets() const {
    std::array<float, kLayerCount> offsets{};
    for (size_t layer = 0; layer < offsets.size(); ++layer)
        if (m_LayerCullDistances[layer] != 0) offsets[layer] = m_LayerCullDistances[layer] - m_View.farClip;
    return offsets;
}

void Camera::CopyFrom(const Camera& other) {
    Transform& transform = *FindSibling<Transform>(*this);
    const Transform& otherTransform = *FindSibling<Transform>(other);
    transform.SetLocalScale(otherTransform.GetLocalScale());
    transform.SetPositionAndRotation(otherTransform.GetPosition(), otherTransform.GetRotation());
    GetGameObject()->SetLayer(other.GetGameObject()->GetLayer());

    m_ClearFlags = other.m_ClearFlags;
    m_BackGroundColor = other.m_BackGroundColor;
    m_NormalizedViewPortRect = other.m_NormalizedViewPortRect;
    m_View = other.m_View;
    m_CullingMask = other.m_CullingMask;
    m_WorldToCamera = other.m_WorldToCamera;
    m_Projection = other.m_Projection;
    m_WorldToClip = other.m_WorldToClip;
    m_IsAspectAutomatic = other.m_IsAspectAutomatic;
    m_Velocity = other.m_Velocity;
    m_LastPosition = other.m_LastPosition;
    m_CurrentTarget = other.m_CurrentTarget;
    m_ReplacementShader = other.m_ReplacementShader;
    m_ReplacementTag = other.m_ReplacementTag;
    SetDepth(other.m_Depth);
    SetTargetTexture(other.m_TargetTexture);
    MarkChanged();
}

void Camera::SetReplacementShader(Shader* shader, const std::string& tag) {
    m_ReplacementShader = shader;
    m_ReplacementTag = tag;
}

void Camera::RemoveCameraRenderable(CameraRenderable& renderable) {
    const auto place = std::find(m_RenderLayers.begin(), m_RenderLayers.end(), &renderable);
    if (place != m_RenderLayers.end()) m_RenderLayers.erase(place);
}

CameraImageFilterChain& Camera::GetImageFilters() {
    return m_Work->imageFilters;
}

void Camera::AddIntermediateRenderer(std::unique_ptr<IntermediateRenderer> renderer) {
    if (m_Work->intermediateRenderers.empty())
        GetRenderManager().DeleteIntermediateRenderersAfterFrame(*this);
    m_Work->intermediateRenderers.push_back(std::move(renderer));
}

void Camera::DeleteIntermediateRenderers() {
    m_Work->intermediateRenderers.clear();
}

const IntermediateRenderers& Camera::GetIntermediateRenderers() const {
    return m_Work->intermediateRenderers;
}

Material* Camera::GetSkyboxMaterial() const {
    const Skybox* skybox = FindSibling<Skybox>(*this);
    Material* own = skybox && skybox->GetEnabled() ? skybox->GetMaterial() : nullptr;
    return own ? own : GetRenderSettings().GetSkyboxMaterial();
}
