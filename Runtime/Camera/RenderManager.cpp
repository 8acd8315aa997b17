#include "Runtime/Camera/RenderManager.h"

#include <algorithm>
#include <utility>

#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/Camera/Camera.h"

IMPLEMENT_ENGINE_CLASS(RenderManager)

RenderManager& GetRenderManager() {
    return *static_cast<RenderManager*>(GetManagerBySlot(kRenderManagerSlot));
}

void RenderManager::RenderCameras() {
    m_IsRendering = true;
    for (const PPtr<Camera>& entry : m_ScreenCameras) {
        Camera* camera = entry;
        m_CurrentCamera = camera;
        // The list still holds cameras that scripts have disabled or deactivated during this loop.
        if (!camera || !camera->IsAddedToManager()) continue;
        camera->Cull(false, camera->GetPosition());
        if (camera->IsAddedToManager()) camera->RenderCamera(kSetTargetAndViewport, nullptr, "");
    }
    m_IsRendering = false;
    ApplyPendingCameraChanges();
}

Camera* RenderManager::GetCurrentCamera() const {
    return m_CurrentCamera;
}

void RenderManager::SetCurrentCamera(Camera* camera) {
    m_CurrentCamera = camera;
}

void RenderManager::EraseFromPending(const PPtr<Camera>& camera) {
    std::erase(m_PendingAdditions, camera);
    std::erase(m_PendingRemovals, camera);
}

void RenderManager::EraseFromLists(const PPtr<Camera>& camera) {
    std::erase(m_ScreenCameras, camera);
    std::erase(m_OffscreenCameras, camera);
    if (m_CurrentCamera == camera)
        m_CurrentCamera = m_ScreenCameras.empty() ? PPtr<Camera>() : m_ScreenCameras.front();
}

void RenderManager::AddCamera(Camera& camera) {
    if (m_IsRendering) {
        m_PendingAdditions.push_back(&camera);
        return;
    }
    EraseFromPending(&camera);
    std::erase(m_ScreenCameras, PPtr<Camera>(&camera));
    std::erase(m_OffscreenCameras, PPtr<Camera>(&camera));
    CameraList& list = camera.GetTargetTexture() ? m_OffscreenCameras : m_ScreenCameras;
    const auto isDeeper = [&camera](const PPtr<Camera>& entry) {
        const Camera* other = entry;
        return other && other->GetDepth() > camera.GetDepth();
    };
    list.insert(std::find_if(list.begin(), list.end(), isDeeper), &camera);
}

void RenderManager::RemoveCamera(Camera& camera) {
    EraseFromPending(&camera);
    if (m_IsRendering) {
        m_PendingRemovals.push_back(&camera);
    } else {
        EraseFromLists(&camera);
    }
}

void RenderManager::ApplyPendingCameraChanges() {
    for (const PPtr<Camera>& camera : std::exchange(m_PendingRemovals, {})) EraseFromLists(camera);
    for (const PPtr<Camera>& entry : std::exchange(m_PendingAdditions, {}))
        if (Camera* camera = entry) AddCamera(*camera);
}

std::vector<Camera*> RenderManager::GetScreenCameras() const {
    std::vector<Camera*> cameras;
    for (const PPtr<Camera>& entry : m_ScreenCameras)
        if (Camera* camera = entry) cameras.push_back(camera);
    return cameras;
}

void RenderManager::SetWindowRects(const Rectf& windowRect) {
    m_WindowRect = windowRect;
    for (Camera* camera : GetScreenCameras()) camera->RefreshAutomaticAspect();
}

void RenderManager::AddRenderable(Renderable& renderable, int32_t queue) {
    const RenderableKey key = {queue, ++m_LastSerial};
    m_Renderables.emplace(key, &renderable);
    m_RenderableKeys.emplace(&renderable, key);
}

void RenderManager::RemoveRenderable(Renderable& renderable) {
    const auto [first, last] = m_RenderableKeys.equal_range(&renderable);
    for (auto entry = first; entry != last; ++entry) m_Renderables.erase(entry->second);
    m_RenderableKeys.erase(first, last);
}

bool RenderManager::HasRenderable(const Renderable* renderable, int32_t queue) const {
    const auto [first, last] = m_RenderableKeys.equal_range(renderable);
    return std::any_of(first, last, [queue](const auto& entry) { return entry.second.queue == queue; });
}

void RenderManager::DeleteIntermediateRenderersAfterFrame(Camera& camera) {
    m_CamerasWithIntermediates.push_back(&camera);
}

void RenderManager::DeleteIntermediateRenderers() {
    for (Camera* camera : std::exchange(m_CamerasWithIntermediates, {}))
        if (camera) camera->DeleteIntermediateRenderers();
}
