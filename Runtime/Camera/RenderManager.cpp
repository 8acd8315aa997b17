#include "Runtime/Camera/RenderManager.h"

#include <algorithm>
#include <utility>

#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/ViewportMapping.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Graphics/RenderTexture.h"

IMPLEMENT_ENGINE_CLASS(RenderManager)

RenderManager& GetRenderManager() {
    return *static_cast<RenderManager*>(GetManagerBySlot(kRenderManagerSlot));
}

// Appends the parts of an area that lie outside the hole.
static void Subtract(const RectInt& area, const RectInt& hole, std::vector<RectInt>& rest) {
    const int32_t areaRight = area.x + area.width, areaTop = area.y + area.height;
    const int32_t left = std::max(area.x, hole.x), right = std::min(areaRight, hole.x + hole.width);
    const int32_t bottom = std::max(area.y, hole.y), top = std::min(areaTop, hole.y + hole.height);
    if (left >= right || bottom >= top) {
        rest.push_back(area);
        return;
    }
    for (const RectInt& part : {RectInt{area.x, area.y, area.width, bottom - area.y},
                                RectInt{area.x, top, area.width, areaTop - top},
                                RectInt{area.x, bottom, left - area.x, top - bottom},
                                RectInt{right, bottom, areaRight - right, top - bottom}})
        if (part.width > 0 && part.height > 0) rest.push_back(part);
}

// The screen still shows the last frame, with its GUI. A camera clears its own part as its settings say.
void RenderManager::ClearAroundCameras() {
    std::vector<RectInt> views = std::exchange(m_RequestedViews, {});
    for (const Camera* camera : GetScreenCameras())
        if (camera->IsAddedToManager() && camera->HasView())
            views.push_back(RoundRectToInt(camera->GetPixelRect()));
    std::vector<RectInt> uncovered = {RoundRectToInt(GetWindowRectAtOrigin())};
    for (const RectInt& view : views)
        for (const RectInt& area : std::exchange(uncovered, {})) Subtract(area, view, uncovered);
    if (uncovered.empty()) return;

    RenderTexture::SetActive(nullptr);
    gGfxDevice->SetScissorEnabled(true);
    for (const RectInt& area : uncovered) {
        gGfxDevice->SetScissorRect(MapRectToScreen(area));
        gGfxDevice->Clear(kClearColorBuffer, {0, 0, 0, 1}, 1);
    }
    gGfxDevice->SetScissorEnabled(false);
}

void RenderManager::RenderCameras() {
    ClearAroundCameras();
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
    // The GUI belongs on the screen, whatever target a script has left behind.
    RenderTexture::SetActive(nullptr);
    ApplyPendingCameraChanges();
}

void RenderManager::KeepRequestedView(const RectInt& view) {
    if (!m_IsRendering) m_RequestedViews.push_back(view);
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

void RenderManager::DeleteIntermediateRenderersAfterFrame(Camera& camera) {
    m_CamerasWithIntermediates.push_back(&camera);
}

void RenderManager::DeleteIntermediateRenderers() {
    for (Camera* camera : std::exchange(m_CamerasWithIntermediates, {}))
        if (camera) camera->DeleteIntermediateRenderers();
}

void RenderManager::NoteCulling(Camera& camera) {
    m_CullingCameras.push_back(&camera);
}

void RenderManager::ReleaseIdleCameras() {
    const CameraList previous = std::exchange(m_LastCullingCameras, std::exchange(m_CullingCameras, {}));
    for (const PPtr<Camera>& entry : previous) {
        Camera* camera = entry;
        if (camera && std::ranges::find(m_LastCullingCameras, entry) == m_LastCullingCameras.end())
            camera->ReleaseVisibleRenderers();
    }
}
