#include "Runtime/Filters/Lines/LineRenderer.h"

#include <algorithm>

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Camera/Culler.h"
#include "Runtime/Filters/Lines/LineStrip.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Serialize/TypeConversion.h"
#include "Runtime/Utilities/Report.h"
#include "Runtime/Utilities/StringUtility.h"

IMPLEMENT_ENGINE_CLASS(LineRenderer, &LineRenderer::InitializeClass)

void LineRenderer::InitializeClass() {
    RegisterFieldRename("LineRenderer", "m_WorldSpace", "m_UseWorldSpace");
}

template <class Context>
void LineRenderer::LineParameters::Transfer(Context& transfer) {
    transfer.Transfer(startWidth, "startWidth", kMetaSetting);
    transfer.Transfer(endWidth, "endWidth", kMetaSetting);
    transfer.Transfer(colors[0], "m_StartColor", kMetaSetting);
    transfer.Transfer(colors[1], "m_EndColor", kMetaSetting);
}

template <class Context>
void LineRenderer::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Positions, "m_Positions", kMetaSetting);
    transfer.Transfer(m_Parameters, "m_Parameters", kMetaSetting);
    transfer.Transfer(m_UseWorldSpace, "m_UseWorldSpace");
}
IMPLEMENT_ENGINE_FIELDS(LineRenderer)

LineRenderer::LineRenderer(ObjectCreationMode mode) : Renderer(mode) {}

void LineRenderer::OnDataReady(DataReadyMode mode) {
    Super::OnDataReady(mode);
    SetOwnerVisible(m_Positions.size() > 1);
}

// ---- Changes

void LineRenderer::OnShapeChanged() {
    MarkChanged();
    SetPendingUpdate(true);
}

void LineRenderer::SetPosition(int32_t index, const Vector3f& position) {
    if (index < 0 || static_cast<size_t>(index) >= m_Positions.size()) {
        ReportError("LineRenderer.SetPosition index out of bounds!", this);
        return;
    }
    m_Positions[static_cast<size_t>(index)] = position;
    OnShapeChanged();
}

void LineRenderer::SetVertexCount(int32_t count) {
    if (count > kMaxLinePoints) {
        ReportError(FormatString("A line can have %d points, not %d.", kMaxLinePoints, count), this);
        return;
    }
    m_Positions.resize(static_cast<size_t>(std::max(count, 0)));
    SetOwnerVisible(count > 1);
    OnShapeChanged();
}

void LineRenderer::SetWidth(float start, float end) {
    m_Parameters.startWidth = start;
    m_Parameters.endWidth = end;
    OnShapeChanged();
}

void LineRenderer::SetColors(const ColorRGBAf& start, const ColorRGBAf& end) {
    m_Parameters.colors = {ColorRGBA32::FromColorRGBAf(start), ColorRGBA32::FromColorRGBAf(end)};
    MarkChanged();
}

void LineRenderer::SetUseWorldSpace(bool useWorldSpace) {
    m_UseWorldSpace = useWorldSpace;
    OnShapeChanged();
}

// ---- Bounds and drawing

static AABB GetBounds(const std::vector<Vector3f>& points, const Matrix4x4f& matrix) {
    MinMaxAABB bounds;
    for (const Vector3f& point : points) bounds.Encapsulate(matrix.MultiplyPoint3(point));
    return points.empty() ? AABB() : bounds.ToAABB();
}

AABB LineRenderer::GetWorldAABB() const {
    AABB bounds =
        GetBounds(m_Positions, m_UseWorldSpace ? Matrix4x4f::identity
                                               : FindSibling<Transform>(*this)->GetLocalToWorldMatrix());
    bounds.m_Extent += Vector3f::one * (std::max(m_Parameters.startWidth, m_Parameters.endWidth) / 2);
    return bounds;
}

AABB LineRenderer::GetLocalAABB() const {
    return GetBounds(m_Positions, m_UseWorldSpace ? FindSibling<Transform>(*this)->GetWorldToLocalMatrix()
                                                  : Matrix4x4f::identity);
}

void LineRenderer::UpdateTransformInfo(VisibleRenderNode& visible) const {
    Super::UpdateTransformInfo(visible);
    // The strip faces the camera, whether or not the game object's scale mirrors its points.
    visible.transformType = kNoScale;
}

void LineRenderer::Render(int32_t) {
    const LineStyle style{m_Parameters.startWidth, m_Parameters.endWidth, m_Parameters.colors};
    if (m_UseWorldSpace) {
        DrawLineStrip(m_Positions, style);
        return;
    }
    // Static, to reuse the memory.
    static std::vector<Vector3f> worldPoints;
    worldPoints.resize(m_Positions.size());
    TransformPoints3x4(FindSibling<Transform>(*this)->GetLocalToWorldMatrix(), m_Positions.data(),
                       worldPoints.data(), m_Positions.size());
    DrawLineStrip(worldPoints, style);
}
