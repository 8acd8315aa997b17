#pragma once

#include <array>
#include <vector>

#include "Runtime/Camera/Renderer.h"
#include "Runtime/Math/Color.h"

// Draws a camera-facing ribbon through a list of points.
class LineRenderer : public Renderer {
    ENGINE_CLASS(LineRenderer, Renderer, 120)
    ENGINE_FIELDS

    explicit LineRenderer(ObjectCreationMode mode);
    static void InitializeClass();

    void OnDataReady(DataReadyMode mode) override;
    void UpdateTransformInfo(VisibleRenderNode& visible) const override;
    void Render(int32_t subset) override;
    AABB GetWorldAABB() const override;
    // Of the points only, without the width.
    AABB GetLocalAABB() const override;

    void SetPosition(int32_t index, const Vector3f& position);
    void SetVertexCount(int32_t count);
    void SetWidth(float start, float end);
    void SetColors(const ColorRGBAf& start, const ColorRGBAf& end);
    bool GetUseWorldSpace() const { return m_UseWorldSpace; }
    void SetUseWorldSpace(bool useWorldSpace);

 private:
    struct LineParameters {
        static constexpr const char* kTypeName = "LineParameters";
        template <class Context>
        void Transfer(Context& transfer);

        float startWidth = 1;
        float endWidth = 1;
        std::array<ColorRGBA32, 2> colors = {{kOpaqueWhite, kOpaqueWhite}};
    };

    void OnShapeChanged();

    std::vector<Vector3f> m_Positions = {Vector3f::zero, Vector3f::zAxis};
    LineParameters m_Parameters;
    bool m_UseWorldSpace = true;
};
