#include "Runtime/Filters/Lines/TrailRenderer.h"

#include <algorithm>

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/MessageHandler.h"
#include "Runtime/BaseClasses/TimeManager.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Camera/Culler.h"
#include "Runtime/Filters/Lines/LineStrip.h"
#include "Runtime/Serialize/Transfer.h"

IMPLEMENT_ENGINE_CLASS(TrailRenderer, &TrailRenderer::InitializeClass)

void TrailRenderer::InitializeClass() {
    AddMessageHandler<TrailRenderer, &TrailRenderer::OnTransformChanged>(kOnTransformChanged);
}

template <class Context>
void TrailRenderer::Gradient::Transfer(Context& transfer) {
    static constexpr const char* kNames[] = {"m_Color[0]", "m_Color[1]", "m_Color[2]", "m_Color[3]",
                                             "m_Color[4]"};
    for (size_t i = 0; i < colors.size(); ++i) transfer.Transfer(colors[i], kNames[i]);
}

template <class Context>
void TrailRenderer::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(time, "m_Time", kMetaSetting);
    transfer.Transfer(startWidth, "m_StartWidth", kMetaSetting);
    transfer.Transfer(endWidth, "m_EndWidth", kMetaSetting);
    transfer.Transfer(m_Colors, "m_Colors", kMetaSetting);
    transfer.Transfer(m_MinVertexDistance, "m_MinVertexDistance");
    TransferAutodestruct(transfer, m_Autodestruct, "m_Autodestruct");
}
IMPLEMENT_ENGINE_FIELDS(TrailRenderer)

void TrailRenderer::SetAutodestruct(bool destroy) {
    m_Autodestruct = destroy ? Autodestruct::kArmed : Autodestruct::kOff;
    MarkChanged();
}

// An object that is used again, or kept for the next level, starts a new trail where it is then.
void TrailRenderer::OnGameObjectDeactivated(DeactivationMode mode) {
    m_Points.clear();
    m_HasMoved = true;
    if (m_Autodestruct == Autodestruct::kTriggered) m_Autodestruct = Autodestruct::kArmed;
    Super::OnGameObjectDeactivated(mode);
}

void TrailRenderer::RecordPoint(float now) {
    const Vector3f position = FindSibling<Transform>(*this)->GetPosition();
    const float minDistance = m_MinVertexDistance * m_MinVertexDistance;
    if (m_Points.empty() || SqrMagnitude(position - m_Points.front().position) > minDistance)
        m_Points.push_front({position, now});
    if (m_Points.size() > kMaxLinePoints) m_Points.pop_back();
}

void TrailRenderer::UpdateSceneNode() {
    const float now = static_cast<float>(GetTimeManager().GetCurrentTime());
    while (!m_Points.empty() && m_Points.back().time + time < now) m_Points.pop_back();
    if (m_HasMoved) RecordPoint(now);
    m_HasMoved = false;

    const bool isShown = m_Points.size() > 2;
    if (isShown && m_Autodestruct != Autodestruct::kOff) m_Autodestruct = Autodestruct::kTriggered;
    if (!isShown && m_Autodestruct == Autodestruct::kTriggered)
        ScheduleObjectDestruction(GetGameObject(), kAutodestructDelay);
    SetOwnerVisible(isShown);
    Super::UpdateSceneNode();
    SetPendingUpdate(true);
}

MinMaxAABB TrailRenderer::GetPointBounds() const {
    MinMaxAABB bounds;
    for (const Point& point : m_Points) bounds.Encapsulate(point.position);
    return bounds;
}

AABB TrailRenderer::GetWorldAABB() const {
    MinMaxAABB bounds = GetPointBounds();
    bounds.Encapsulate(FindSibling<Transform>(*this)->GetPosition());
    AABB box = bounds.ToAABB();
    box.m_Extent += Vector3f::one * (std::max(startWidth, endWidth) / 2);
    return box;
}

AABB TrailRenderer::GetLocalAABB() const {
    return m_Points.empty() ? AABB() : GetUnscaledLocalBounds(GetPointBounds().ToAABB());
}

void TrailRenderer::UpdateTransformInfo(VisibleRenderNode& visible) const {
    Super::UpdateTransformInfo(visible);
    // The game object's scale neither affects nor mirrors a trail.
    visible.bounds = GetLocalAABB();
    visible.transformType = kNoScale;
}

void TrailRenderer::Render(int32_t) {
    if (m_Points.size() < 2) return;
    // Static, to reuse the memory.
    static std::vector<Vector3f> points;
    points.clear();
    for (const Point& point : m_Points) points.push_back(point.position);
    // The trail always starts at the game object, even between two recorded points.
    points.front() = FindSibling<Transform>(*this)->GetPosition();
    DrawLineStrip(points, {startWidth, endWidth, m_Colors.colors});
}
