#include "Runtime/Camera/RenderLayers/FlareManager.h"

#include <algorithm>

#include "Runtime/BaseClasses/TimeManager.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Dynamics/PhysicsManager.h"

// Objects on this layer neither occlude flares nor show any.
constexpr uint32_t kTransparentFXLayer = 1 << 1;

FlareManager& GetFlareManager() {
    static FlareManager manager;
    return manager;
}

int32_t FlareManager::AddFlare() {
    const int32_t handle = m_Flares.empty() ? 1 : m_Flares.back().handle + 1;
    m_Flares.push_back({handle, {}});
    for (auto& [camera, visibilities] : m_Visibilities) visibilities.push_back(0);
    return handle;
}

void FlareManager::UpdateFlare(int32_t handle, const FlareSource& source) {
    for (Entry& entry : m_Flares)
        if (entry.handle == handle) entry.source = source;
}

void FlareManager::RemoveFlare(int32_t handle) {
    const auto found = std::find_if(m_Flares.begin(), m_Flares.end(),
                                    [handle](const Entry& entry) { return entry.handle == handle; });
    if (found == m_Flares.end()) return;
    const auto index = found - m_Flares.begin();
    m_Flares.erase(found);
    for (auto& [camera, visibilities] : m_Visibilities) visibilities.erase(visibilities.begin() + index);
}

void FlareManager::AddCamera(InstanceID camera) {
    m_Visibilities[camera].assign(m_Flares.size(), 0);
}

void FlareManager::RemoveCamera(InstanceID camera) {
    m_Visibilities.erase(camera);
}

static bool IsSeen(const FlareSource& source, const Camera& camera) {
    constexpr float kDistanceToSun = 10000;
    const Vector3f eye = camera.GetPosition();
    const Vector3f toSource = source.isDirectional ? -source.position : source.position - eye;
    const Vector3f seen = camera.WorldToViewportPoint(eye + toSource);
    if (!(seen.x > 0 && seen.x < 1 && seen.y > 0 && seen.y < 1)) return false;
    if (!source.isDirectional && seen.z >= camera.GetFar()) return false;
    const float distance = source.isDirectional ? kDistanceToSun : Magnitude(toSource);
    RaycastHit hit;
    return !GetPhysicsManager().Raycast({eye, NormalizeVector3fSafe(toSource)}, distance,
                                        ~kTransparentFXLayer, hit, RayTargets::kSolidColliders);
}

void FlareManager::UpdateVisibility(const Camera& camera) {
    constexpr float kFadeInSpeed = 3;  // per second
    constexpr float kFadeOutSpeed = 1.5f;
    const auto found = m_Visibilities.find(camera.GetInstanceID());
    if (found == m_Visibilities.end()) return;
    const float deltaTime = GetTimeManager().GetDeltaTime();
    for (size_t i = 0; i < m_Flares.size(); ++i) {
        const FlareSource& source = m_Flares[i].source;
        if (!(source.layerMask & ~kTransparentFXLayer)) continue;
        float& visibility = found->second[i];
        visibility = IsSeen(source, camera) ? std::min(visibility + kFadeInSpeed * deltaTime, 1.0f)
                                            : std::max(visibility - kFadeOutSpeed * deltaTime, 0.0f);
    }
}

std::vector<FlareManager::VisibleFlare> FlareManager::GetVisibleFlares(const Camera& camera) const {
    std::vector<VisibleFlare> flares;
    const auto found = m_Visibilities.find(camera.GetInstanceID());
    if (found == m_Visibilities.end()) return flares;
    for (size_t i = 0; i < m_Flares.size(); ++i)
        if (found->second[i] > 0) flares.push_back({m_Flares[i].source, found->second[i]});
    return flares;
}
