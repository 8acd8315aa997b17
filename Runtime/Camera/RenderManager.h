#pragma once

#include <map>
#include <vector>

#include <unordered_map>
#include "Runtime/BaseClasses/GameManager.h"
#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Camera/Renderable.h"
#include "Runtime/Math/Rect.h"

class Camera;

// Keeps the cameras and renderables in drawing order, and renders them each frame.
class RenderManager : public GlobalGameManager {
    ENGINE_CLASS(RenderManager, GlobalGameManager, 30)

    using GlobalGameManager::GlobalGameManager;

    // Culls and renders every screen camera, in order. What none of them covers becomes black.
    void RenderCameras();
    // Keeps what a script has already rendered to this part of the screen in this frame.
    void KeepRequestedView(const RectInt& view);

    // Inserts the camera by depth, after those of equal depth. Changes during RenderCameras are deferred to
    // its end.
    void AddCamera(Camera& camera);
    void RemoveCamera(Camera& camera);
    // The cameras that render to the screen, in order. Those with a target texture render on request only.
    std::vector<Camera*> GetScreenCameras() const;

    // The camera that is being drawn, or was drawn last.
    Camera* GetCurrentCamera() const;
    void SetCurrentCamera(Camera* camera);

    // The part of the screen that the game covers, in pixels of the picture as the player sees it.
    void SetWindowRects(const Rectf& windowRect);
    const Rectf& GetWindowRect() const { return m_WindowRect; }
    Rectf GetWindowRectAtOrigin() const { return {0, 0, m_WindowRect.width, m_WindowRect.height}; }

    // A renderable may be added to several queues.
    void AddRenderable(Renderable& renderable, int32_t queue);
    void RemoveRenderable(Renderable& renderable);

    // A camera deletes the meshes queued for it when it has drawn them. These two cover cameras that do not
    // draw.
    void DeleteIntermediateRenderersAfterFrame(Camera& camera);
    void DeleteIntermediateRenderers();

    // Each culling camera reports here. At the end of the first frame in which it no longer does, nothing is
    // visible to it any more.
    void NoteCulling(Camera& camera);
    void ReleaseIdleCameras();

 private:
    friend class RenderableWalk;
    using CameraList = std::vector<PPtr<Camera>>;
    // Renderables draw by queue, and within a queue in the order in which they were added.
    struct RenderableKey {
        int32_t queue;
        uint64_t serial;
        auto operator<=>(const RenderableKey&) const = default;
    };

    void ClearAroundCameras();
    void EraseFromPending(const PPtr<Camera>& camera);
    void EraseFromLists(const PPtr<Camera>& camera);
    void ApplyPendingCameraChanges();

    PPtr<Camera> m_CurrentCamera;
    CameraList m_ScreenCameras;
    CameraList m_OffscreenCameras;
    CameraList m_PendingAdditions;
    CameraList m_PendingRemovals;
    CameraList m_CamerasWithIntermediates;
    CameraList m_CullingCameras;  // of this frame, then those of the last one
    CameraList m_LastCullingCameras;
    bool m_IsRendering = false;
    std::vector<RectInt> m_RequestedViews;
    Rectf m_WindowRect = {0, 0, 128, 128};
    std::map<RenderableKey, Renderable*> m_Renderables;
    std::unordered_multimap<const Renderable*, RenderableKey> m_RenderableKeys;
    uint64_t m_LastSerial = 0;
};

RenderManager& GetRenderManager();

// Visits the renderables that existed at its creation in queue order. Callbacks may add and remove
// renderables.
class RenderableWalk {
 public:
    explicit RenderableWalk(const RenderManager& manager)
        : m_Manager(manager), m_LastSerial(manager.m_LastSerial) {}

    // Calls `visit(renderable, queue)` for those not visited yet whose queue is at most the limit.
    template <class Visitor>
    void VisitUpTo(int32_t queueLimit, Visitor visit) {
        while (true) {
            const auto next = m_Manager.m_Renderables.upper_bound(m_Visited);
            if (next == m_Manager.m_Renderables.end() || next->first.queue > queueLimit) return;
            m_Visited = next->first;
            if (m_Visited.serial <= m_LastSerial) visit(*next->second, m_Visited.queue);
        }
    }

 private:
    const RenderManager& m_Manager;
    // Renderables added after this one wait for the next walk.
    const uint64_t m_LastSerial;
    RenderManager::RenderableKey m_Visited = {INT32_MIN, 0};
};
